#include "NimboCore/Ncf/UserConfigs.h"

#include "NimboCore/Ncf/NimboConfigurator.h"
#include "NimboCore/Nmn/NimboSystemAccessor.h"
#include "NimboCore/Sen/SensorLoader.h"
#include "NimboCore/Sup/SupervisorController.h"
#include "Sensorik/Common/Converters.h"
#include "Sensorik/Common/SensorI.h"

#include <utility>

namespace NCF {

RetCodeT PowerConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    constexpr unsigned long MINUTE = 60000;
    auto* poConfigurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
    if (SUP::SupervisorControllerC* poSupervisor = poConfigurator ? poConfigurator->getSupervisor() : nullptr) {
        poSupervisor->requestPowerDownMode(m_ePowerDownMode);
        poSupervisor->requestPowerDownTime(m_unPowerDownTime * MINUTE);
    }
    return RC_OK;
}

// Every call is made, also after one that failed.
RetCodeT PrismSearchConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    constexpr std::int32_t NEAREST = 0, FARTHEST = 400; // without limits, metres
    SEN::SensorI& oSensor = SEN::getSensor();
    SEN::AutI& oAut = oSensor.getAut();
    bool bGood = true;
    const auto Expect = [&](RetCodeT lCode) { bGood = bGood && (lCode == RC_OK || lCode == CPI::RC_NOT_OFFERED); };
    if (oSensor.getAta().getAtaMeas().isSensorAvailable()) {
        AUT_SEARCH_SPIRAL oSpiral{};
        Expect(oSensor.getMot().setPredictionDuration(m_ucPredictionDuration));
        Expect(COV::ToAutSearchSpiral(m_dWindowRangeHz, m_dWindowRangeV, oSpiral));
        Expect(oAut.setUserSpiral(oSpiral));
    }
    if (oSensor.getAta().getZSMeas().isSensorAvailable()) {
        AUT_SEARCH_AREA oArea{};
        Expect(COV::ToAutSearchArea(m_dAreaCenterHz, m_dAreaCenterV, m_dAreaRangeHz, m_dAreaRangeV, m_bWorkingArea,
                                    oArea));
        Expect(oAut.setSearchArea(oArea));
        Expect(oAut.ZS_setRange(m_dAreaDistMin < 0 ? NEAREST : static_cast<std::int32_t>(m_dAreaDistMin),
                                m_dAreaDistMax < 0 ? FARTHEST : static_cast<std::int32_t>(m_dAreaDistMax)));
        Expect(oAut.ZS_enableRange(m_bWorkingArea));
    }
    return bGood ? RC_OK : CPI::RC_FAILED;
}

RetCodeT OffsetConfigC::activateInSystem(CCF::USR::CommonUserConfigSetC&)
{
    return sendToSensor();
}

RetCodeT OffsetConfigC::sendToSensor() const
{
    SEN::TmcConfigI& oConfig = SEN::getSensor().getTmc().getConfig();
    RetCodeT lCode = oConfig.setOffsetMode(m_lMode == 1 ? TMC_OFFSET_ONCE : TMC_OFFSET_PERMANENT);
    if (lCode == RC_OK)
        lCode = oConfig.setOffsetDist({m_dLength, m_dRight, m_dUp});
    if (lCode == RC_OK)
        SEN::getSensor().getTmc().updateCoordinate();
    return lCode;
}

void PrismSearchConfigC::showTargetView(bool bOn)
{
    if (bOn) {
        m_dStoredRangeHz = std::exchange(m_dWindowRangeHz, 0);
        m_dStoredRangeV = std::exchange(m_dWindowRangeV, 0);
    } else {
        m_dWindowRangeHz = m_dStoredRangeHz;
        m_dWindowRangeV = m_dStoredRangeV;
    }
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
