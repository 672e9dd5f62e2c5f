#pragma once

#include "Appframe/Codes/Codes.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Screenkit/TabbedController.h"

namespace WBL {
class ResultsSigmaDialogC;
class ResultsStationCoordsDialogC;
class SetupMapViewControllerC;
class SetupModelC;

// What came out of a setup from targets. Closes with EC_KEY_SET, EC_KEY_SURV or EC_KEY_INFO, or with 1 when a setup
// that may go on later is left as it is. It measures, so that the new azimuth follows the telescope.
class ResultsTabbedControllerC : public GUI::TabbedControllerC, public MeasurementC {
public:
    explicit ResultsTabbedControllerC(SetupModelC*);

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void Resume() override;

    // What the user has entered on the code page, in the caller's transaction
    bool StoreStationCode();

private:
    void Refresh();
    void UpdateTitle();
    void UpdateKeys();

    void Set();
    void LeaveOpen();
    void ToggleWeighting();
    void ToggleScale();
    void ToggleSolution();

    // False: the code page wants the user
    bool CheckStationCode();

    SetupModelC& m_oModel;
    ResultsStationCoordsDialogC* m_poCoords = nullptr;

    // Null in a local resection
    ResultsSigmaDialogC* m_poSigma = nullptr;

    SetupMapViewControllerC* m_poMap = nullptr;
    ABL::CodesControllerConfigC m_oCodes;
    short m_nCodePage = 0;
    bool m_bStoresCode = false;
};
} // namespace WBL
