#pragma once

#include "Applications/WMX/HiddenPointSurvey/THPModel.h"
#include "Common/StationBase/MeasCtrl/MeasuringController.h"

namespace THP {
// Measures the reflectors one after the other, stores them as auxiliary points and checks them against the rod.
class HptSurveyControllerC : public WBL::MeasuringControllerC {
public:
    // Beside ESC and QUIT
    enum ExitCodeT : long { EC_Config = 10, EC_RodMeasured = 11, EC_Restart = 12 };

    explicit HptSurveyControllerC(THPModelC&);

private:
    void OnControllerActivated() override;
    void ShowReadyKeys() override;
    void PrepareMeasurement() override { m_oModel.PutPoleAway(); }
    bool Store() override;
    void OnTargetPointMeasFinished(MeasResultT) override;
    void OnMeasDataUpdate(unsigned short, unsigned long) override;
    void OnWMXInstrumentSetupChanged() override { m_oModel.OnSetupChanged(); }
    void RefreshApplicationData() override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    void OnMapSHF4Pressed() override;

    void AskForReflector();
    void TurnToThirdReflector();

    THPModelC& m_oModel;

    // Updates of the measurement until the prompt shows; 0: it has
    int m_iPromptDelay = 0;
};
} // namespace THP
