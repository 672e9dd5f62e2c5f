#include "Common/StationBase/SetupAppl/SetupMethods.h"

#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/SetupAppl/KnownAzimuth.h"
#include "Common/StationBase/SetupAppl/KnownBacksight.h"
#include "Common/StationBase/SetupAppl/Resection.h"
#include "Common/StationBase/SetupAppl/SetupApp.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Registry/Texts.h"

namespace WBL {
namespace {
using SetupT = SDI::WMXSetupDataC;
using StepsT = SetupControllerC;

template <class ControllerT>
std::unique_ptr<GUI::ControllerC> Create(SetupModelC* model)
{
    return std::make_unique<ControllerT>(model);
}

constexpr SetupMethodT METHODS[] = {
    {SetupModelC::ME_SetAzimuth, TXT::SetAzimuth, 0, SetupT::SM_SetAzimuth, StepsT::CTL_KnownAzimuth, false,
     Create<KnownAzimuthTabbedControllerC>},
    {SetupModelC::ME_KnownBacksight, TXT::KnownBSPoint, CCF::PROP_KNOWN_BACKSIGHT, SetupT::SM_KnownBacksight,
     StepsT::CTL_KnownBacksight, false, Create<KnownBacksightTabbedControllerC>},
    {SetupModelC::ME_OriHeightTransfer, TXT::OriHtTransfr, CCF::PROP_ORI_HEIGHT_TRANSFER, SetupT::SM_OriHeightTransfer,
     StepsT::CTL_OriHeightTransfer, true, Create<OriHtTransferControllerC>},
    {SetupModelC::ME_Resection, TXT::Resection, CCF::PROP_RESECTION, SetupT::SM_Resection, StepsT::CTL_Resection, true,
     Create<ResectionControllerC>},
    {SetupModelC::ME_HelmertResection, TXT::ResectionHelmert, CCF::PROP_HELMERT_RESECTION, SetupT::SM_HelmertResection,
     StepsT::CTL_Resection, true, Create<ResectionControllerC>},
    {SetupModelC::ME_LocalResection, TXT::LocalResection, CCF::PROP_LOCAL_RESECTION, SetupT::SM_LocalResection,
     StepsT::CTL_LocalResection, true, Create<LocalResectionControllerC>},
};
} // namespace

bool SetupMethodT::IsOffered() const
{
    return create && (property == 0 || CCF::HasProperty(property));
}

std::span<const SetupMethodT> GetSetupMethods()
{
    return METHODS;
}

const SetupMethodT* FindSetupMethod(long id)
{
    const auto* const found = std::ranges::find(METHODS, id, &SetupMethodT::id);
    return found == std::end(METHODS) ? nullptr : found;
}

const SetupMethodT* FindSetupMethod(SetupT::SetupMethodT code)
{
    const auto* const found =
        std::ranges::find(METHODS, code == SetupT::SM_KnownAzimuth ? SetupT::SM_SetAzimuth : code, &SetupMethodT::code);
    return found == std::end(METHODS) ? nullptr : found;
}

bool IsOrientedWithOnePoint(SetupT::SetupMethodT method)
{
    return method == SetupT::SM_KnownAzimuth || method == SetupT::SM_KnownBacksight || method == SetupT::SM_SetAzimuth;
}
} // namespace WBL
