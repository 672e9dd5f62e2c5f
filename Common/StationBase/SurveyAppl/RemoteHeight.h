#pragma once

#include "Appframe/Jobs/JobHelper.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"
#include "Toolbox/Observer.h"

namespace WBL {
class SurveyConfigModelC;
class SurveyControllerC;

class RemoteHeightModelC : public GUI::ModelC {
public:
    // Metres from the ground at the base point up to the remote one
    double GetHtDiffBaseRemote() const { return m_dDifference; }
    void SetHtDiffBaseRemote(double difference) { m_dDifference = difference; }

private:
    double m_dDifference = 0;
};

// A point above or below a measured base point, by the vertical angle alone. Works on the survey screen's model, which
// hands every new measurement over meanwhile.
class RemoteHeightControllerC : public GUI::TabbedControllerC, public MeasurementC {
public:
    RemoteHeightControllerC(SurveyConfigModelC*, SurveyControllerC*);
    ~RemoteHeightControllerC() override;

    // Before it is run
    void SetBase(const WPI::MeasDataC&);

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF4Pressed() override;
    void OnSHF2Pressed() override;
    bool Store() override;
    bool StoreResults() override;
    void SetMeasData(unsigned short handle) override;

private:
    RemoteHeightModelC* GetRemote() const { return GetModelAs<RemoteHeightModelC>(); }
    bool IsNearBase();
    void SetResult();

    UTL::RefPtrC<SurveyConfigModelC> m_poConfig;
    SurveyControllerC& m_oSurvey;
    ABL::JobHelperC m_oMeasJob;
    struct BaseT {
        double azimuth = 0;
        double horizDist = 0;
        double heightDiff = 0;
    } m_oBase;
    OBS::ObserverC m_oPointIdObserver;
};
} // namespace WBL
