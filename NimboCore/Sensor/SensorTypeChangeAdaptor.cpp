#include "NimboCore/Sensor/SensorTypeChangeAdaptor.h"

#include "Baselink/Debug.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "Sensorik/Common/SensorI.h"

namespace ANG {

void SensorTypeChangeAdaptorC::onSensorTypeChanged(unsigned short unCode)
{
    if (m_poAng)
        m_poAng->newSensorType(NCF::SensorTypePropertiesC().getSensorAccuracy(unCode));
    else
        PANIC("false");
}

} // namespace ANG
