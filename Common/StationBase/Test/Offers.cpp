// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Common/StationBase/Component.h"
#include "Common/StationBase/Config/Corrections.h"
#include "Common/StationBase/Config/RemoteControlMode.h"
#include "Common/StationBase/Config/TouchCalibration.h"
#include "Common/StationBase/MeasCtrl/BeginPanel.h"
#include "Common/StationBase/MeasCtrl/DistanceMeasProcedure.h"
#include "Common/StationBase/MeasCtrl/EditAzimuthCtrl.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/MeasResults.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Common/StationBase/MeasCtrl/PrismSearch.h"
#include "Common/StationBase/Status/SensorSupervisor.h"

namespace Offers {
void Use()
{
    WBL::StartSystem();
    WBL::StopSystem();
    WBL::SetTLKMode({});
}

void Use(WBL::CorrectionsModelC& corrections)
{
    corrections.SetGeometricPPM(corrections.GetGeometricPPM());
}

void Use(WBL::ConfDisplayCalibrationControllerWblC& calibration)
{
    calibration.SetKeyboardDevice(2);
}

void Use(WBL::WMXBeginPanelDialogC& panel, unsigned short message)
{
    panel.SetShowMsgTok(message);
}

void Use(WBL::EditAzimuthCtrlC& line)
{
    line.ResetAzimuthOffset();
}

void Use(WBL::MeasJobInfoC& info, const WPI::InstrumentSetupC& setup)
{
    info.InstrumentSetupEqual(setup);
}

void Use(const WBL::MeasResultsC& results)
{
    results.GetMeasurementPurpose();
}

void Use(WBL::MeasMethodC& sequence)
{
    sequence.EnablePositMessageBox(false, false);
}

void Use(WBL::MeasurementC& screen, std::unique_ptr<WBL::DistanceMeasProcedureC> procedure)
{
    screen.SetDistanceProc(std::move(procedure));
    screen.DefineNextTargetPointMeas({}, 0, 0);
    screen.IsTwoFaceMeasRunning();
}

void Use(WBL::PrismSearchControllerC& search)
{
    search.SetStopFKVisible(false);
}

void Use(WBL::SensorSupervisorC& supervisor)
{
    supervisor.Detach();
}
} // namespace Offers
