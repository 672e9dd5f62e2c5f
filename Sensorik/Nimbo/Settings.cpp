#include "Sensorik/Nimbo/Settings.h"

#include "Baselink/Registry.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <cmath>

namespace SEN {

namespace {
void LookAtTypedTarget(TargetT& oTarget, double dSlope)
{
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
    const SceneT oScene = ReadScene();
    const ConditionsT oConditions = ReadConditions();
    TargetT oTarget{.oSight = oScene.oTelescope,
                    .dSignal = oConditions.dSignal,
                    .dInclineLong = oConditions.dInclineLong,
                    .dInclineCross = oConditions.dInclineCross,
                    .bConnected = oConditions.bConnected};
    if (!oConditions.bInSight)
        return oTarget;
    if (oScene.oField.IsEmpty() && strFollowed.empty())
        LookAtTypedTarget(oTarget, oConditions.dTyped);
    else
        LookIntoField(oTarget, oScene.oField, strFollowed);
    return oTarget;
}

DevicesT ReadDevices()
{
    constexpr const char* CONFIGURATION = "Configuration";
    const auto IsFitted = [](const char* szName, unsigned long ulDefault = 1) {
        return BSS::UTI::RegistryC::Instance().GetDword(CONFIGURATION, szName, ulDefault) != 0;
    };
    const bool bMotors = IsFitted("HWOptionMotor");
    return {.bMotors = bMotors,
            .bQtk = bMotors && IsFitted("HWOptionQTK"),
            .bFastSearch = bMotors && IsFitted("HWOptionZenscan"),
            .bGuideLight = IsFitted("HWOptionQGL"),
            .bLaserGuide = IsFitted("HWOptionGQR58", 0),
            .bLaserPointer = IsFitted("HWOptionRedLaser"),
            .uiReflectorlessClass = static_cast<unsigned>(
                BSS::UTI::RegistryC::Instance().GetDword(CONFIGURATION, "HWOptionReflectorless", 4))};
}

} // namespace SEN
