#include "Common/Veltrak/Setout/SetoutMethod.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

namespace VK {
namespace {
// Null unless it has a line with chainages
RoadLayerPtrT GetLayerOfTask()
{
    const auto* const task = Configs().GetActiveObjectWizardModel();
    return task && task->GetChainageStringline() ? task->GetSelectedLayer() : nullptr;
}
} // namespace

SetoutMethodI::SetoutMethodI(UTL::RefPtrC<SetoutModelC> model, std::unique_ptr<InfoPageConfigC> infoPage,
                             MenuConfigC extras)
    : m_poModel(std::move(model)), m_poInfoPage(std::move(infoPage)), m_aoExtras(std::move(extras))
{}

std::unique_ptr<GUI::ControllerC> SetoutMethodI::CreateObjectWizardStartController() const
{
    return ABL::ControllerFactoryContainerC::CreateController(CTL_ObjectWizard);
}

void SetoutMethodI::InvalidatePolyline3DInfo()
{
    m_oCentrelineCache.RemoveAll();
    m_oSecondLineCache.RemoveAll();
}

// When it is refused, chainage and design point are those from before.
bool SetoutMethodI::TryDefChainage(const RCL::StringlineC& chainageLine, const RCL::ChainageC& chainage)
{
    SetoutModelC& values = *m_poModel;
    values.SetChainage(VAL::DefinedChainage, chainage);
    const SetoutResultT result = OnChainageChanged(true);
    if (result == SetoutResultT::Accepted) {
        values.SetChainage(VAL::AcceptedChainage, chainage);
        values.GetSubject()->Notify(VAL::DefinedChainage);
        return true;
    }
    if (result == SetoutResultT::LineNotCut)
        ABL::ShowMessage(M::LineNotAtChainage, values.GetStr(VAL::Error1), values.GetStr(VAL::Error2),
                         values.GetStr(VAL::Error3));
    else if (result != SetoutResultT::RefusedSilently)
        ShowChainageRange(chainageLine);
    values.SetChainage(VAL::DefinedChainage, values.GetChainage(VAL::AcceptedChainage));
    OnChainageChanged(false);
    return false;
}

bool SetoutMethodI::StepDefChainage(double sense)
{
    const auto layer = GetLayerOfTask();
    if (!layer || IsCheckType(GetSetoutType()))
        return bool(layer);
    RCL::ChainageC chainage = m_poModel->GetChainage(VAL::DefinedChainage);
    if (layer->IncrementStation(chainage, m_poModel->GetChainage(VAL::BaseChainage),
                                m_poModel->GetDouble(VAL::ChainageIncrement) * sense))
        return TryDefChainage(*layer->GetChainageStringline(), chainage);
    ShowChainageRange(*layer->GetChainageStringline());
    return false;
}

bool SetoutMethodI::SetDefChainageToCurrent()
{
    const auto layer = GetLayerOfTask();
    if (!layer || IsCheckType(GetSetoutType()))
        return bool(layer);
    const auto line = layer->GetChainageStringline();
    const RCL::ChainageC chainage = m_poModel->GetChainage(VAL::CurrentChainage);
    RCL::DoubleC distance;
    if (m_poModel->GetPt3D(VAL::MeasuredPoint).IsEmpty() || !line->GetDistance(chainage, distance))
        return false;
    if (distance < 0 || distance > line->GetLength2D(RCL::ALIGNMENT_HZ)) {
        ShowChainageRange(*line);
        return false;
    }
    if (!TryDefChainage(*line, chainage))
        return false;
    OnRoadModelChanged(EV_Recalculate, 0);
    return true;
}

bool SetoutMethodContainerC::AddSetoutMethod(std::unique_ptr<SetoutMethodI> method)
{
    if (!method || GetSetoutMethodById(method->GetSetoutType()))
        return false;
    m_apoMethods.push_back(std::move(method));
    return true;
}

SetoutMethodI* SetoutMethodContainerC::GetSetoutMethodById(long setoutType) const
{
    const auto found = std::ranges::find(m_apoMethods, setoutType, &SetoutMethodI::GetSetoutType);
    return found == m_apoMethods.end() ? nullptr : found->get();
}

bool SetoutMethodContainerC::SetActiveSetoutMethod(long setoutType)
{
    auto* const method = GetSetoutMethodById(setoutType);
    if (m_poActive && m_poActive != method)
        m_poActive->Deactivate();
    m_poActive = method;
    return method || setoutType == ST_None;
}
} // namespace VK
