#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/MeasurementConfig.h"
#include "Sensorik/Common/SensorI.h"
#include "Toolbox/Log.h"

#include <iomanip>
#include <sstream>

namespace NCF {

namespace {
SEN::QRX::AutI* FindService()
{
    SEN::QrxI* poQrx = SEN::getSensor().getQrx();
    return poQrx ? poQrx->getQrxAut() : nullptr;
}

RetCodeT setMotorAssistanceParam(unsigned uiLower, unsigned uiUpper, const SlipClutchParamC& oParam)
{
    std::ostringstream oCommand;
    oCommand.imbue(std::locale::classic());
    oCommand << std::fixed << "MOTSLIPCLUTCH:" << oParam.dParam1 << ',' << oParam.dParam2 << ',' << uiLower << ','
             << uiUpper;
    if (FindService()->setServiceMode(oCommand.str()) != RC_OK) {
        UTL_LOG(UTL::LL_DEBUG, "setMotorAssistanceParam() failed !\n");
        UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance() failed\n");
        return CPI::RC_FAILED;
    }
    UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance()OK\n");
    return RC_OK;
}

RetCodeT SwitchAssistanceOn(const SlipClutchParamC& oParam)
{
    UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance()activating assistance\n");
    SEN::QRX::MotI* poMotors = SEN::getSensor().getQrx()->getQrxMot();
    MOT_GEAR eGear{};
    if (!poMotors || poMotors->getGearVersion(eGear) != RC_OK) {
        UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance()unable to get motor type\n");
        return CPI::RC_FAILED;
    }
    switch (static_cast<unsigned>(eGear)) {
    case 1:
        return setMotorAssistanceParam(200, 1700, oParam);
    case 2:
        return setMotorAssistanceParam(0, 700, oParam);
    case 10: // has no slip clutch
        return CPI::RC_FAILED;
    default:
        return RC_OK;
    }
}
} // namespace

RetCodeT MeasurementConfigC::setMotorAssistance(bool bOn, const SlipClutchParamC& oParam)
{
    UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance()\n");
    if (!FindService()) {
        UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance() cannot get quorix interface\n");
        return CPI::RC_NOT_AVAILABLE;
    }
    if (bOn)
        return SwitchAssistanceOn(oParam);
    UTL_LOG(UTL::LL_DEBUG, "setMotorAssistance() DEactivating assistance\n");
    return setMotorAssistanceParam(0, 0, oParam);
}

bool MeasurementConfigC::getCurrentMotorSlipClutchParam(SlipClutchParamC& oParam, bool& bActive)
{
    SEN::QRX::AutI* poService = FindService();
    std::string strAnswer;
    if (!poService || poService->setServiceMode("GETSLIPCLUTCH") != RC_OK ||
        poService->getServiceModeResult(strAnswer) != RC_OK)
    {
        UTL_LOG(UTL::LL_DEBUG, "MeasurementConfigC::getCurrentMotorSlipClutchParam gets no answer\n");
        return false;
    }
    UTL_LOG(UTL::LL_DEBUG, "MeasurementConfigC::getCurrentMotorSlipClutchParam: %s\n", strAnswer.c_str());
    std::ranges::replace(strAnswer, ',', ' ');
    std::istringstream oAnswer(strAnswer);
    oAnswer.imbue(std::locale::classic());
    SlipClutchParamC oRead;
    if (!(oAnswer >> oRead.dParam1 >> oRead.dParam2 >> oRead.unParam3 >> oRead.unParam4))
        return false;
    oParam = oRead;
    bActive = oRead.unParam4 != 0;
    return true;
}

} // namespace NCF
