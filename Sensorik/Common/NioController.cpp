#include "Sensorik/Common/NioController.h"

#include "Sensorik/Common/SensorI.h"

namespace NIO {

namespace {
std::mutex s_oMutex;
std::unique_ptr<NioControllerC> s_poInstance;
} // namespace

NioControllerC& NioControllerC::getInstance()
{
    const std::lock_guard oGuard(s_oMutex);
    if (!s_poInstance)
        s_poInstance = std::make_unique<NioControllerC>();
    return *s_poInstance;
}

void NioControllerC::removeInstance()
{
    const std::lock_guard oGuard(s_oMutex);
    s_poInstance.reset();
}

void NioControllerC::connect(SEN::CentralServicesI* poCentralServices)
{
    m_poCentralServices = poCentralServices;
}

RetCodeT NioControllerC::getBoardTemperature(double& dCelsius)
{
    SEN::CentralServicesI* poCentralServices = m_poCentralServices;
    double dRead = 0;
    const RetCodeT lCode = poCentralServices ? poCentralServices->getBoardTemperature(dRead) : CPI::RC_MISSING;
    if (lCode == RC_OK)
        dCelsius = dRead;
    return lCode;
}

} // namespace NIO
