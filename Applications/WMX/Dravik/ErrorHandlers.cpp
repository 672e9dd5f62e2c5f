#include "Applications/WMX/Dravik/ErrorHandlers.h"

#include "Appframe/Shell/Message.h"
#include "Common/MessageLink/MeasSettings.h"
#include "Registry/Messages.h"
#include "Registry/Messages10140.h"

namespace DVK {
using HandlingT = WBL::MeasErrorHandlerC::HandlingKindT;

HandlingT StandardErrorHandlerC::HandleMeasError(MeasErrorT error, MeasErrorSourceT source, unsigned long datum)
{
    if (MLK::IsPassedOver(error, source) || error > ME_Detent)
        return HK_NoError;
    switch (error) {
    case ME_Tilt:
    case ME_NoFullCorrection:
        ABL::ShowMessage(error == ME_Tilt ? MSG::OutOfLevel : MSG::InclinationUncorrected);
        return HK_Handled;
    case ME_NoTarget:
    case ME_NoPrismWideRange:
        return ABL::ShowMessage(MSG10140::AskSearchAgain) == ABL::AnswerT::MBR_Retry ? HK_Retry : HK_Declined;
    default:
        return MeasErrorHandlerC::HandleMeasError(error, source, datum);
    }
}

HandlingT TiepointCheckErrorHandlerC::HandleMeasError(MeasErrorT error, MeasErrorSourceT source, unsigned long datum)
{
    if (MLK::IsPassedOver(error, source))
        return HK_NoError;
    if (m_bInteractive && error != ME_NoTarget)
        return StandardErrorHandlerC::HandleMeasError(error, source, datum);
    if (m_bInteractive)
        ABL::ShowMessage(MSG10140::TiePointNotFound);
    return HK_Declined;
}
} // namespace DVK
