#include "NimboCore/Settings/UserConfigs.h"

#include "Baselink/Hardware.h"
#include "NimboCore/Ports/NimboInterfController.h"
#include "NimboCore/Sensor/ConfStorage.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/Instrument.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/SupervisorController.h"
#include "Sensorik/Common/Converters.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"

#include <utility>

namespace NCF {

namespace {
unsigned short ToBeepMode(unsigned long ulMode)
{
    return ulMode <= 2 ? static_cast<unsigned short>(ulMode) : 0;
}

std::int32_t ToWholeMetres(double dMetres, std::int32_t lWithoutLimit)
{
    return dMetres > -1 ? static_cast<std::int32_t>(std::min(dMetres, 1e9)) : lWithoutLimit;
}
} // namespace

// The user hears what has been chosen.
RetCodeT BeepsConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    using namespace CIO::BEE;
    CommonBeepControllerC& oBeeps = NIO::NioControllerC::getInstance().getBeepController();
    const unsigned short unWarning = ToBeepMode(m_ulWarningBeeps), unSector = m_ulSectorBeep == 1 ? unWarning : 0;
    const std::pair<BeepT, unsigned short> aModes[] = {{BT_NORMAL, unWarning},
                                                       {BT_LONG, unWarning},
                                                       {BT_INFO, unWarning},
                                                       {BT_ALARM, unWarning},
                                                       {BT_KEY, ToBeepMode(m_ulKeyBeeps)},
                                                       {BT_SECTOR_1, unSector},
                                                       {BT_SECTOR_2, unSector}};
    for (const auto& [eKind, unMode] : aModes)
        if (const RetCodeT lCode = oBeeps.setBeepMode(eKind, unMode); lCode != RC_OK)
            return lCode;
    const RetCodeT lCode = TMC::getConfStorage()->setBeepSettings({m_ulSectorBeep == 1, m_dSectorAngle});
    if (lCode == RC_OK && !IsMasterConfig())
        oBeeps.beepNormal();
    return lCode;
}

// --- Power

void PowerConfigC::Fields(CCF::RecordStreamC& s)
{
    if (s.IsReading())
        setDefault(); // for what an older version lacks
    s(m_ePowerDownMode, m_ulPowerDownTime, m_bPowerDownWithConfirmation);
    if (s.GetMinor() >= 2)
        s(m_ulGpsModePowerOffDelay, m_bGpsModePowerOff, m_bSwitchPortViaZA);
    if (s.GetMinor() >= 3)
        s(m_bFurther);
    if (s.GetMinor() >= 4)
        s(m_ePowerSourceMode);
}

RetCodeT PowerConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC& oSet)
{
    NimboConfiguratorC* poConfigurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
    if (!poConfigurator || !poConfigurator->getSupervisor())
        return CPI::RC_MISSING;
    if (const RetCodeT lCode = Synchronise(&SEN::SyncI::syncPowerConfig, *this); lCode != RC_OK)
        return lCode;
    poConfigurator->getSupervisor()->requestPowerDownMode(static_cast<int>(m_ePowerDownMode));
    poConfigurator->getSupervisor()->requestPowerDownTime(m_ulPowerDownTime);

    ITF::NimboInterfControllerC& oInterfaces = *poConfigurator->getNimboInterfaceController();
    const bool bPowerOff = m_bGpsModePowerOff && CCF::HasProperty(PROP_GPS_POWER_OFF);
    oInterfaces.setZephAntennaOffDelay(bPowerOff ? static_cast<long>(m_ulGpsModePowerOffDelay) : -1);
    oInterfaces.setKBXComPortViaZephAntenna(m_bSwitchPortViaZA);

    BSS::HAL::HardwareControllerC* poHardware = oSet.GetHardwareController();
    if (CCF::HasProperty(PROP_SENSOR_BOARD) && poHardware && m_ePowerSourceMode == PS_External)
        poHardware->getEFIController()->SetPreferentialBattery(1);
    return RC_OK;
}

// --- Prism search

void PrismSearchConfigC::Fields(CCF::RecordStreamC& s)
{
    s(m_dAreaCenterHz, m_dAreaCenterV, m_dAreaRangeHz, m_dAreaRangeV, m_dAreaDistMin, m_dAreaDistMax, m_bWorkingArea,
      m_dWindowRangeHz, m_dWindowRangeV, m_ucPredictionDuration, m_eLossOfLockSearchKind);
    if (s.GetMinor() >= 2)
        s(m_dStoredRangeHz, m_dStoredRangeV);
}

// Every call is made, also after one that failed.
RetCodeT PrismSearchConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    if (IsWorkedFromController())
        return Synchronise(&SEN::SyncI::syncPrismSearchConfig, *this);
    const bool bWindow = !IsFitted(DEV_TARGET_RECOGNITION) || SendWindow();
    const bool bArea = !IsFitted(DEV_FAST_SEARCH) || SendWorkingArea();
    return bWindow && bArea ? RC_OK : CPI::RC_FAILED;
}

bool PrismSearchConfigC::SendWindow() const
{
    AUT_SEARCH_SPIRAL oSpiral{};
    const bool bPrediction = SEN::getSensor().getMot().setPredictionDuration(m_ucPredictionDuration) == RC_OK;
    return COV::ToAutSearchSpiral(m_dWindowRangeHz, m_dWindowRangeV, oSpiral) == RC_OK &&
           SEN::getSensor().getAut().setUserSpiral(oSpiral) == RC_OK && bPrediction;
}

// Not every sensor limits the distance. In an area that was never defined nothing could be found.
bool PrismSearchConfigC::SendWorkingArea() const
{
    constexpr std::int32_t NEAREST = 0, FARTHEST = 400; // metres
    const auto IsDone = [](RetCodeT lCode) { return lCode == RC_OK || lCode == CPI::RC_NOT_OFFERED; };
    SEN::AutI& oAut = SEN::getSensor().getAut();
    AUT_SEARCH_AREA oArea{};
    const bool bLimited = m_bWorkingArea && m_dAreaRangeHz > 0 && m_dAreaRangeV > 0;
    const bool bArea = COV::ToAutSearchArea(m_dAreaCenterHz, m_dAreaCenterV, m_dAreaRangeHz, m_dAreaRangeV, bLimited,
                                            oArea) == RC_OK &&
                       oAut.setSearchArea(oArea) == RC_OK;
    const bool bRange =
        IsDone(oAut.ZS_setRange(ToWholeMetres(m_dAreaDistMin, NEAREST), ToWholeMetres(m_dAreaDistMax, FARTHEST)));
    return IsDone(oAut.ZS_enableRange(m_bWorkingArea)) && bArea && bRange;
}

void PrismSearchConfigC::showTargetView(bool bOn)
{
    if (bOn == (m_dWindowRangeHz == 0 && m_dWindowRangeV == 0))
        return;
    if (bOn) {
        m_dStoredRangeHz = std::exchange(m_dWindowRangeHz, 0);
        m_dStoredRangeV = std::exchange(m_dWindowRangeV, 0);
    } else {
        m_dWindowRangeHz = m_dStoredRangeHz;
        m_dWindowRangeV = m_dStoredRangeV;
    }
}

// --- Offsets

RetCodeT OffsetConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    return std::isfinite(m_dLength + m_dRight + m_dUp) ? sendToSensor() : CPI::RC_INVALID_VALUE;
}

RetCodeT OffsetConfigC::sendToSensor() const
{
    RetCodeT lCode = SensorConfig().setOffsetMode(m_lMode == 1 ? TMC_OFFSET_ONCE : TMC_OFFSET_PERMANENT);
    if (lCode == RC_OK)
        lCode = SensorConfig().setOffsetDist({m_dLength, m_dRight, m_dUp});
    if (lCode == RC_OK)
        SEN::getSensor().getTmc().updateCoordinate();
    return lCode;
}

void OffsetConfigC::onRecord()
{
    constexpr long RESET_AFTER_RECORDING = 1;
    if (m_lMode != RESET_AFTER_RECORDING || isZero())
        return;
    m_dRight = m_dUp = m_dLength = 0;
    activate();
}

} // namespace NCF
