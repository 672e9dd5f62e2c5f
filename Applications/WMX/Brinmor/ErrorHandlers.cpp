#include "Applications/WMX/Brinmor/ErrorHandlers.h"

#include "Applications/WMX/Brinmor/ComInterface.h"
#include "Common/MessageLink/MeasSettings.h"
#include "NimboCore/Sensor/Sensor.h"

namespace BMR {
using HandlingT = WBL::MeasErrorHandlerC::HandlingKindT;

HandlingT StandardErrorHandlerC::HandleMeasError(MeasErrorT error, MeasErrorSourceT source, unsigned long datum)
{
    if (MLK::IsPassedOver(error, source) || error < ME_Busy || error > ME_Detent || error == ME_LockRegained)
        return HK_NoError;
    m_oRover.SendSensorError(static_cast<U16>(source), static_cast<U16>(error), static_cast<U32>(datum));
    if ((error >= ME_Distance && error <= ME_Strong) || error == ME_Automation)
        WPI::Sensor()->ClearDistance();
    constexpr MeasErrorT DECLINED[] = {ME_NoTarget, ME_NoPrismWideRange, ME_LockLost, ME_Accuracy, ME_Detent};
    return std::ranges::count(DECLINED, error) != 0 ? HK_Declined : HK_Handled;
}
} // namespace BMR
