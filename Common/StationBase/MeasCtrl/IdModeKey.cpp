#include "Common/StationBase/MeasCtrl/IdModeKey.h"

#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Screenkit/FunctionKey.h"

namespace WBL {
void ShowIdModeKey(GUI::FunctionKeyEventI& screen, MeasurementC& measurement)
{
    screen.SetFunctionKey(GUI::FunctionKeyEventI::SHF5, measurement.GetSurveyModel()->GetIdModeKeyTok(),
                          [&screen, &measurement] {
                              if (measurement.TogglePointIdMode())
                                  ShowIdModeKey(screen, measurement);
                          });
}
} // namespace WBL
