#include "NimboCore/Sensor/MeasCollection.h"

#include "NimboCore/Sensor/ConfStorage.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace TMC {

bool PassesSector(double dFromHz, double dToHz, double dSectorAngle)
{
    const double dTurn = std::remainder(dToHz - dFromHz, 2 * std::numbers::pi);
    return std::floor(dFromHz / dSectorAngle) != std::floor((dFromHz + dTurn) / dSectorAngle);
}

RetCodeT MeasCollectionC::start(BSS::TSK::StartModeT)
{
    m_oLastHz.reset();
    m_oObserver.Attach(SEN::getSensor().getTmc().getMeasSubject());
    return RC_OK;
}

RetCodeT MeasCollectionC::stop(BSS::TSK::StopModeT)
{
    m_oObserver.Detach();
    return RC_OK;
}

void MeasCollectionC::OnMeasurement(unsigned short unHandle, unsigned long)
{
    constexpr double STILL = 1e-6; // what the angles tremble
    BeepSettingsT oSettings;
    getConfStorage()->getBeepSettings(oSettings);
    TMC_INTERFACE_MEASURMENT_DATA oData{};
    if (!oSettings.bSectorBeep || SEN::getSensor().getTmc().getMeasurement(true, unHandle, oData) != RC_OK) {
        m_oLastHz.reset();
        return;
    }
    const double dHz = oData.Ang.dHz;
    if (m_oLastHz && std::abs(std::remainder(dHz - *m_oLastHz, 2 * std::numbers::pi)) < STILL)
        return;
    const auto oFrom = std::exchange(m_oLastHz, dHz);
    if (oFrom && PassesSector(*oFrom, dHz, oSettings.dSectorAngle))
        NIO::NioControllerC::getInstance().getBeepController().beepNormal();
}

} // namespace TMC
