#include "Sensorik/Nimbo/Settings.h"

#include "Baselink/Registry.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <cmath>

namespace SEN {

namespace {
constexpr const char *SETTINGS = "Settings", *CONFIGURATION = "Configuration";

void LookAtTypedTarget(TargetT& oTarget)
{
    const double dSlope = BSS::UTI::RegistryC::Instance().GetDouble(SETTINGS, "fSlopeDist", 10);
    if (std::isfinite(dSlope) && dSlope > 0)
        oTarget.odPrism = oTarget.odSurface = dSlope;
}

void LookIntoField(TargetT& oTarget, const FieldT& oField, const std::string& strFollowed)
{
    const bool bFollows = !strFollowed.empty();
    if (const PrismT* poPrism = bFollows ? FindPrism(oField, strFollowed) : PrismInSight(oField, oTarget.oSight)) {
        oTarget.odPrism = poPrism->dSlope;
        oTarget.strPrism = poPrism->strName;
        if (bFollows)
            oTarget.oSight = InFaceOf(poPrism->oDirection, oTarget.oSight);
        oTarget.bAimedAt = PrismAimedAt(oField, oTarget.oSight);
    }
    oTarget.odSurface = FirstHit(oField, oTarget.oSight);
}
} // namespace

TargetT ReadTarget(const std::string& strFollowed)
{
    const auto& oRegistry = BSS::UTI::RegistryC::Instance();
    const SceneT oScene = ReadScene();
    TargetT oTarget{.oSight = oScene.oTelescope,
                    .dSignal = oRegistry.GetDouble(SETTINGS, "fSignal", 65),
                    .dInclineLong = oRegistry.GetDouble(SETTINGS, "fInclineLength", 1e-5),
                    .dInclineCross = oRegistry.GetDouble(SETTINGS, "fInclineCross", -1e-5),
                    .bConnected = oRegistry.GetDword(SETTINGS, "bConnected", 1) != 0};
    if (IsSightBlocked())
        return oTarget;
    if (oScene.oField.IsEmpty() && strFollowed.empty())
        LookAtTypedTarget(oTarget);
    else
        LookIntoField(oTarget, oScene.oField, strFollowed);
    return oTarget;
}

bool IsSightBlocked()
{
    return BSS::UTI::RegistryC::Instance().GetDword(SETTINGS, "bDistValid", 1) == 0;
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
