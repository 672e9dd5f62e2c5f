#pragma once

#include "Appframe/Measuring/MeasurementGps.h"
#include "Screenkit/Controller.h"
#include "Toolbox/Observer.h"

namespace WBL {
class OnePointLocalisationModelC;
class SetupModelC;

// An occupation with the antenna on the total station
class ZephStationMeasurementC : public GPM::SetupMeasurmentGPSC {
public:
    using SetupMeasurmentGPSC::StartOccupation;

    // While raw observations are logged, the antenna is switched off as the power settings say
    bool StartOccupation() override;
    void OnOccupationDone() override;
    long GetLoggingKind() const override { return 2; }
};

// Measures the station with GNSS, stores the point and makes it the station, in the job's local grid. Closes with
// EC_KEY_CONT when that is in force.
class ZephStationNewPntControllerC : public GUI::ControllerC {
public:
    explicit ZephStationNewPntControllerC(
        SetupModelC*, std::unique_ptr<ZephStationMeasurementC> = std::make_unique<ZephStationMeasurementC>());
    ~ZephStationNewPntControllerC() override;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    bool ConfirmClose(bool byUser) override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnSHF3Pressed() override;

private:
    enum ChildT : long {
        CTL_PointAvg = 1,
        CTL_InitRTME = 2,
        CTL_OnePntLocal = 3,
        CTL_CrdSysMan = 4,
        CTL_Corrections = 209
    };
    static constexpr long DLG_NewStationPnt = 5;

    void Open(ChildT, std::unique_ptr<GUI::ControllerC>);
    void CheckCoordSystem();
    void UpdateDisplay();
    void OnStateChanged();
    void Store();
    void Continue();
    bool Localise(const SDI::PositionC&);
    bool SetStation(SDI::PositionC, const ODM::DbTechnicalPointRefC&);

    SetupModelC& m_oModel;
    const UTL::RefPtrC<GPM::SurveyModelC> m_poSurvey;
    const UTL::RefPtrC<OnePointLocalisationModelC> m_poLocalisation;
    OBS::SubjectC m_oUpdateSubject;
    OBS::SubjectC m_oStoreSubject;
    const std::unique_ptr<ZephStationMeasurementC> m_poMeasurement;
    OBS::ObserverC m_oUpdateObserver;
    OBS::ObserverC m_oStoreObserver;
};
} // namespace WBL
