#pragma once

#include "Applications/WMX/RefLine/Records.h"
#include "Applications/WMX/RefLine/ReferenceMap.h"
#include "Common/StationBase/MeasCtrl/MeasuringController.h"
#include "Screenkit/Timer.h"

namespace REF {
class SlopePageDialogC;

// The measurement, and where it lies beside the reference
class SurveyModelC : public WBL::SurveyModelC {
public:
    explicit SurveyModelC(RefLineModelC& model) : m_poModel(&model) {}

    RefLineModelC& GetRefLineModel() const { return *m_poModel; }

    // In place of the reference's
    void SetTypedHeight(ValueC height) { m_oTypedHeight = height; }

    // From the measurement that the model holds
    void RecalcResults();
    const MeasuredT& GetMeasured() const { return m_oMeasured; }

    // Heights come from the terrain, and it has none here.
    bool IsOutOfDtm() const;

    void WriteResult(ODM::DbPointResultC&) const;

private:
    const UTL::RefPtrC<RefLineModelC> m_poModel;
    ValueC m_oTypedHeight;
    MeasuredT m_oMeasured;
};

// Measures and stores points relative to the reference in force. Closes also with EC_ToReference and EC_ToStakeout.
class SurveyControllerC : public WBL::MeasuringControllerC {
public:
    explicit SurveyControllerC(RefLineModelC&);

private:
    class PageC;
    enum ChildT : long { CTL_Config, CTL_Average, CTL_Turn };

    void OnInitController() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void ShowReadyKeys() override;
    void OnConfigChanged(unsigned short event, unsigned long record) override;
    void PrepareMeasurement() override { m_oTerrainWarning.KillTimer(); }
    void SetMeasData(unsigned short handle) override;
    bool Store() override;
    void OnTargetPointMeasFinished(MeasResultT) override;
    void OnWMXInstrumentSetupChanged() override { m_oRun.OnSetupChanged(); }
    void OnEventArrived(unsigned short event, unsigned long datum) override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;

    void RefreshResults();
    void RefreshTrackPos();
    void WarnOutOfDtm();

    SurveyModelC& m_oModel;
    WBL::ApplicationRunC m_oRun;
    RunLogC m_oLog;
    PageC* m_poPage = nullptr;
    SlopePageDialogC* m_poSlopePage = nullptr;
    std::optional<ReferenceMapC> m_oMap;
    GMP::RefCountPtrC<GUI::TextSymbolC> m_poAlongText, m_poOffsetText;
    bool m_bJustStored = false;

    // Runs while the reflector stands outside the terrain model
    GUI::TimerC m_oTerrainWarning;
    OBS::ObserverC m_oWarningObserver{&SurveyControllerC::WarnOutOfDtm, this};
};
} // namespace REF
