#include "NimboCore/Ncf/MeasurementConfig.h"

#include "Baselink/SensorTypeProperties.h"
#include "NimboCore/Nmn/NimboSystemAccessor.h"
#include "NimboCore/Nsc/NimboStatusController.h"
#include "NimboCore/Sen/SensorLoader.h"
#include "NimboCore/Tmc/ConfStorage.h"
#include "Sensorik/Common/Converters.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF {

namespace {
using M = SDI::WMXMeasDataC;
constexpr unsigned long REFLECTORLESS = 4, TARGET_RECOGNITION = 16; // devices
constexpr unsigned long PROP_LOCK = 1061, PROP_PRECISE = 2007;      // instrument properties

bool IsFitted(unsigned long ulDevice)
{
    auto* poStatus = NMN::NimboSystemAccessorC::getNimboStatusController();
    return poStatus && poStatus->isDeviceAvailable(ulDevice);
}

// What the sensor calls the reflectors: measurement core, target recognition, and whether the constant is sent too.
struct PrismT {
    M::ReflectorKindT eKind;
    unsigned uiAim, uiTarget;
    bool bConstant;
};
constexpr PrismT PRISMS[] = {
    {M::RK_Reflectorless, 5, 3, false}, {M::RK_Circular, 1, 0, false},      {M::RK_360, 3, 2, false},
    {M::RK_Mini, 2, 5, false},          {M::RK_MiniZero, 0, 5, true},       {M::RK_Mini360, 6, 4, false},
    {M::RK_Tape, 4, 1, false},          {M::RK_UserUndefined, 0, 3, true},  {M::RK_UserPrism, 0, 0, true},
    {M::RK_UserTape, 8, 1, true},       {M::RK_ScannerTarget, 7, 1, false}, {M::RK_Machine360, 9, 6, false},
    {M::RK_Rapt27, 10, 6, false}};
} // namespace

void MeasurementConfigC::setDefaultReflectorDef()
{
    m_vecReflectors = {{L"Circular Prism", M::RK_Circular, 0, RT_Prism, L"Default"},
                       {L"Mini Prism", M::RK_Mini, 0.0175f, RT_Prism, L"Default"},
                       {L"Mini Prism 0", M::RK_MiniZero, 0, RT_Prism, L"Default"},
                       {L"Reflective Tape", M::RK_Tape, 0.0344f, RT_Tape, L"Default"},
                       {L"360 Prism", M::RK_360, 0.0231f, RT_Prism, L"Default"},
                       {L"Mini 360 Prism", M::RK_Mini360, 0.03f, RT_Prism, L"Default"},
                       {L"Reflectorless", M::RK_Reflectorless, 0.0344f, RT_Reflectorless, L"Default"},
                       {L"Scanner Target", M::RK_ScannerTarget, 0.0344f, RT_Tape, L"Default"},
                       {L"Rapt27", M::RK_Rapt27, 0.0281f, RT_Prism, L"Default"}};
    const ReflectorDefinitionC& oFirst = m_vecReflectors.front();
    m_eReflectorKind = oFirst.GetKind();
    m_strReflector = m_oLastIR.strReflector = m_oLastLR.strReflector = oFirst.GetNameStr();
}

// The motors of the simulator have no slip clutch.
bool MeasurementConfigC::getCurrentMotorSlipClutchParam(SlipClutchParamC&, bool&)
{
    return false;
}

RetCodeT MeasurementConfigC::setMotorAssistance(bool, const SlipClutchParamC&)
{
    return CPI::RC_NOT_AVAILABLE;
}

void MeasurementConfigC::FitToInstrument()
{
    if (!NMN::NimboSystemAccessorC::getNimboStatusController())
        return; // no instrument to ask
    if (!IsFitted(TARGET_RECOGNITION))
        m_eQTKMode = m_oLastIR.eQTKMode = M::AM_Off;
    if (m_eEDMKind == M::EK_IR || IsFitted(REFLECTORLESS))
        return;
    const auto oPrism = std::ranges::find(m_vecReflectors, M::RK_Circular, &ReflectorDefinitionC::GetKind);
    if (oPrism == m_vecReflectors.end())
        return setDefault();
    m_eEDMKind = M::EK_IR;
    m_eEDMMode = m_oLastIR.eEDMMode;
    m_eReflectorKind = oPrism->GetKind();
    m_strReflector = oPrism->GetNameStr();
    m_fReflectorHeight = m_oLastIR.fReflectorHeight;
    m_eReflectorHeightSource = m_oLastIR.eReflectorHeightSource;
}

// --- Activation

RetCodeT MeasurementConfigC::checkDataConsistency(CCF::USR::CommonUserConfigSetC&)
{
    if (m_eEDMMode == M::EM_Precise && !CCF::HasProperty(PROP_PRECISE))
        m_eEDMMode = M::EM_Standard;
    if (m_eQTKMode == M::AM_Lock && !CCF::HasProperty(PROP_LOCK))
        m_eQTKMode = M::AM_Off;
    if (m_eQTKMode != M::AM_On)
        m_eTargetViewMode = M::TV_Off;
    return m_vecReflectors.size() <= MAX_REFLECTORS ? RC_OK : CPI::RC_TOO_MANY;
}

RetCodeT MeasurementConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    if ((m_eQTKMode != M::AM_Off && !IsFitted(TARGET_RECOGNITION)) ||
        (m_eEDMKind != M::EK_IR && !IsFitted(REFLECTORLESS)))
        return CPI::RC_INVALID_VALUE;
    for (const auto pfnStep : {&MeasurementConfigC::ActivateReflector, &MeasurementConfigC::ActivateDistanceMeter,
                               &MeasurementConfigC::ActivateTargetRecognition, &MeasurementConfigC::ActivateAngles})
        if (const RetCodeT lCode = (this->*pfnStep)(); lCode != RC_OK)
            return lCode;
    SEN::getSensor().getTmc().updateCoordinate();
    return RC_OK;
}

RetCodeT MeasurementConfigC::ActivateReflector() const
{
    SEN::TmcConfigI& oConfig = SEN::getSensor().getTmc().getConfig();
    const auto* poPrism = std::ranges::find(PRISMS, m_eReflectorKind, &PrismT::eKind);
    if (poPrism == std::end(PRISMS) || (m_eReflectorKind == M::RK_Reflectorless && m_eEDMKind != M::EK_RL))
        return CPI::RC_INVALID_VALUE;
    if (poPrism->bConstant) {
        const auto oReflector = std::ranges::find(m_vecReflectors, m_strReflector, &ReflectorDefinitionC::GetNameStr);
        if (oReflector == m_vecReflectors.end())
            return CPI::RC_INVALID_VALUE;
        if (const RetCodeT lCode = oConfig.setPrismCorr(oReflector->GetConstant()); lCode != RC_OK)
            return lCode;
    }
    TMC::getConfStorage()->setReflectorKind(m_eReflectorKind);
    TMC::getConfStorage()->setReflectorName(m_eReflectorKind == M::RK_Reflectorless ? std::wstring() : m_strReflector);
    const RetCodeT lCode = oConfig.setPrismType(static_cast<TMC_AIM_TYPE>(poPrism->uiAim));
    return lCode != RC_OK ? lCode : SEN::getSensor().getAta().setTargetType(static_cast<ATA_PRISM>(poPrism->uiTarget));
}

RetCodeT MeasurementConfigC::ActivateDistanceMeter() const
{
    SEN::TmcI& oTmc = SEN::getSensor().getTmc();
    oTmc.setSynchronize(m_eEDMKind == M::EK_IR && m_eEDMMode == M::EM_SyncTracking);
    EDM_MODE eProgram{};
    RetCodeT lCode = COV::ToEdmProgram(m_eEDMKind, m_eEDMMode, m_eReflectorKind, eProgram);
    if (lCode == RC_OK)
        lCode = oTmc.getConfig().setEdmMode(eProgram);
    TMC_HEIGHT oHeight{};
    if (lCode == RC_OK)
        lCode = COV::ToTmcHeight(m_fReflectorHeight, oHeight);
    if (lCode == RC_OK)
        lCode = oTmc.getConfig().setHeight(oHeight);
    if (lCode == RC_OK)
        oTmc.getConfig().setAvgCounterLimit(m_unAveragedDistCountMax);
    return lCode;
}

RetCodeT MeasurementConfigC::ActivateTargetRecognition() const
{
    if (!IsFitted(TARGET_RECOGNITION))
        return RC_OK;
    ON_OFF_TYPE eOn{}, eLock{};
    RetCodeT lCode = COV::ToQtkOnOffState(m_eQTKMode, eOn);
    if (lCode == RC_OK)
        lCode = COV::ToQtkLockOnOffState(m_eQTKMode, eLock);
    if (lCode != RC_OK)
        return lCode;
    SEN::SensorI& oSensor = SEN::getSensor();
    oSensor.getTmc().getConfig().setQtkStatus(eOn);
    oSensor.getAta().setQtkStatus(eOn);
    lCode = oSensor.getAut().setQTKStatus(eOn);
    return lCode != RC_OK ? lCode : oSensor.getAut().setLockStatus(eLock);
}

RetCodeT MeasurementConfigC::ActivateAngles() const
{
    constexpr long RUNNING = 0;
    TMC::getConfStorage()->setDefaultMeasKind(m_lVerticalAngleMode == RUNNING);
    TMC_ANG_SWITCH oSwitch{};
    const RetCodeT lCode = COV::ToTmcAngSwitch(m_bCompensator, m_bHzCorrection, oSwitch);
    return lCode != RC_OK ? lCode : SEN::getSensor().getTmc().getConfig().setAngSwitch(oSwitch);
}

void MeasurementConfigC::Fields(CCF::RecordStreamC& s)
{
    s(m_eEDMKind, m_eEDMMode, m_eQTKMode, m_eReflectorKind, m_strReflector);
    auto unCount = static_cast<std::uint16_t>(m_vecReflectors.size());
    s(unCount);
    s.Slots(m_vecReflectors, unCount, MAX_REFLECTORS);
    s(m_fReflectorHeight, m_eReflectorHeightSource, m_unAveragedDistCountMax, m_eLowVisMode, m_eTargetViewMode,
      m_lVerticalAngleMode, m_bFaceDefinition, m_bCompensator, m_bHzCorrection, m_bRestoreCompensator,
      m_bRestoreHzCorrection);
    for (LastUsedT* poLast : {&m_oLastIR, &m_oLastRL, &m_oLastLR})
        s(poLast->eEDMMode, poLast->strReflector, poLast->fReflectorHeight, poLast->eReflectorHeightSource,
          poLast->eQTKMode);
    if (s.IsReading() && s.IsGood())
        FitToInstrument();
}

} // namespace NCF
