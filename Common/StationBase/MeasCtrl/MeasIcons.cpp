#include "Common/StationBase/MeasCtrl/MeasIcons.h"

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/Config/Lights.h"
#include "Common/StationBase/Status/IconStatus.h"
#include "NimboCore/Sensor/Config.h"
#include "Screenkit/Desktop.h"

namespace WBL {
namespace {
using MeasT = SDI::WMXMeasDataC;

constexpr short DISTANCE_METER_ICON = 2;
constexpr int RECOGNITION_ICON = 0;
constexpr unsigned short BEAM_ON = 0x4000;

// The laser pointer and the laser guide light the icon themselves.
bool IsLaserOn()
{
    return IsLightOn(TMC::LIGHT_LASER_POINTER) || IsLightOn(TMC::LIGHT_LASER_GUIDE);
}

bool LooksLongerForPrism(const WPI::MeasConfigC& config)
{
    const auto mode = config.GetEDMMode();
    const auto visibility = config.GetLowVisMode();
    return config.GetQTKMode() == MeasT::AM_On && (visibility == MeasT::LV_On || visibility == MeasT::LV_AlwaysOn) &&
           (mode == MeasT::EM_Standard || mode == MeasT::EM_Fast || mode == MeasT::EM_Precise);
}
} // namespace

void ShowMeasuringBeam(bool on)
{
    WPI::MeasConfigC config;
    if (IsLaserOn() || (on && !(config.Get() && config.GetEDMKind() == MeasT::EK_RL)))
        return;
    const auto code = GUI::DesktopC::IconStatusGet(DISTANCE_METER_ICON);
    GUI::DesktopC::IconStatusSet(DISTANCE_METER_ICON, on ? code | BEAM_ON : code & ~BEAM_ON);
}

void BlinkTargetRecognition(bool on)
{
    WPI::MeasConfigC config;
    if (CCF::HasProperty(CCF::PROP_SENSOR_BOARD) && config.Get() && LooksLongerForPrism(config))
        IconStatusC::Instance()->setBlinkingIcon(on, RECOGNITION_ICON);
}
} // namespace WBL
