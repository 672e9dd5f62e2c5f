#include "Sensorik/Nimbo/Settings.h"

#include "Baselink/Registry.h"

#include <cmath>
#include <numbers>

namespace SEN {

namespace {
constexpr const char *SETTINGS = "Settings", *CONFIGURATION = "Configuration";

double ReadAngle(const char* szName, double dDefault)
{
    const double dAngle =
        std::fmod(BSS::UTI::RegistryC::Instance().GetDouble(SETTINGS, szName, dDefault), 2 * std::numbers::pi);
    return !std::isfinite(dAngle) ? dDefault : dAngle < 0 ? dAngle + 2 * std::numbers::pi : dAngle;
}
} // namespace

TargetT ReadTarget()
{
    const auto& oRegistry = BSS::UTI::RegistryC::Instance();
    const double dSlope = oRegistry.GetDouble(SETTINGS, "fSlopeDist", 10);
    return {.dHz = ReadAngle("fHzAngle", 0),
            .dV = ReadAngle("fVAngle", std::numbers::pi / 2),
            .dSlope = dSlope,
            .bThere = oRegistry.GetDword(SETTINGS, "bDistValid", 1) != 0 && std::isfinite(dSlope) && dSlope > 0,
            .dSignal = oRegistry.GetDouble(SETTINGS, "fSignal", 65),
            .dInclineLong = oRegistry.GetDouble(SETTINGS, "fInclineLength", 1e-5),
            .dInclineCross = oRegistry.GetDouble(SETTINGS, "fInclineCross", -1e-5),
            .bConnected = oRegistry.GetDword(SETTINGS, "bConnected", 1) != 0};
}

void WriteDirection(double dHz, double dV)
{
    auto& oRegistry = BSS::UTI::RegistryC::Instance();
    oRegistry.SetDouble(SETTINGS, "fHzAngle", dHz);
    oRegistry.SetDouble(SETTINGS, "fVAngle", dV);
}

DevicesT ReadDevices()
{
    const auto IsFitted = [](const char* szName, unsigned long ulDefault = 1) {
        return BSS::UTI::RegistryC::Instance().GetDword(CONFIGURATION, szName, ulDefault) != 0;
    };
    return {.bMotors = IsFitted("HWOptionMotor"),
            .bQtk = IsFitted("HWOptionQTK"),
            .bFastSearch = IsFitted("HWOptionZenscan"),
            .bGuideLight = IsFitted("HWOptionQGL"),
            .bLaserGuide = IsFitted("HWOptionGQR58", 0),
            .bLaserPointer = IsFitted("HWOptionRedLaser"),
            .uiReflectorlessClass = static_cast<unsigned>(
                BSS::UTI::RegistryC::Instance().GetDword(CONFIGURATION, "HWOptionReflectorless", 4))};
}

} // namespace SEN
