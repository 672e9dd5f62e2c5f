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
    m_oCentrelineSearch.Forget();
    m_oSecondLineSearch.Forget();
}

void SetoutMethodI::Init()
{
    m_oWarnings = {};
    InvalidatePolyline3DInfo();
}

bool SetoutMethodI::GetChainageAlongCentreline(RCL::ChainageC& chainage) const
{
    const auto layer = GetLayerOfTask();
    return layer && layer->GetChainageAlongCentreline(chainage);
}

void SetoutMethodI::SetDefChainage(const RCL::ChainageC& chainage)
{
    for (const long id : {VAL::DefinedChainage, VAL::BaseChainage, VAL::AcceptedChainage})
        m_poModel->SetChainage(id, chainage);
}

bool SetoutMethodI::ApplyDefChainage(bool isRequested)
{
    const auto layer = GetLayerOfTask();
    const RCL::ChainageC chainage = m_poModel->GetChainage(VAL::DefinedChainage);
    const SetoutResultT result =
        layer && chainage.IsValid() ? OnChainageChanged(isRequested) : SetoutResultT::RefusedSilently;
    if (result == SetoutResultT::Accepted) {
        m_poModel->SetChainage(VAL::AcceptedChainage, chainage);
        return true;
    }
    ClearDesignPoint();
    if (result == SetoutResultT::LineNotCut)
        ABL::ShowMessage(M::LineNotAtChainage, GetLinesNotCut());
    else if (result != SetoutResultT::RefusedSilently)
        ShowChainageRange(*layer->GetChainageStringline());
    return false;
}

bool SetoutMethodI::TryDefChainage(const RCL::ChainageC& chainage, bool isRequested)
{
    const RCL::DoubleC tangent = Get(VAL::DefinedTangent);
    const RCL::ChainageC accepted = m_poModel->GetChainage(VAL::AcceptedChainage);
    m_poModel->SetChainage(VAL::DefinedChainage, chainage);
    const bool isAccepted = ApplyDefChainage(isRequested);
    if (!isAccepted) {
        m_poModel->SetChainage(VAL::DefinedChainage, accepted);
        Set(VAL::DefinedTangent, tangent);
        if (accepted.IsValid() && accepted != chainage && OnChainageChanged(false) != SetoutResultT::Accepted)
            ClearDesignPoint();
    }
    m_poModel->GetSubject()->Notify(VAL::DefinedChainage);
    return isAccepted;
}

StringC SetoutMethodI::GetLinesNotCut() const
{
    StringC names;
    for (const long id : {VAL::Error1, VAL::Error2, VAL::Error3}) {
        if (const StringC name = m_poModel->GetStr(id); !name.empty())
            names += (names.empty() ? L"" : L", ") + name;
    }
    return names;
}

bool SetoutMethodI::OnManualHeightChanged()
{
    if (m_poModel->m_oHeights.designHeight == DesignHeightT::Design)
        return false;
    Set(VAL::DesignHeight, Get(VAL::ManualHeight) + Get(VAL::StakeHeightDiff));
    return true;
}

void SetoutMethodI::SetDesignPoint(const GMP::VertexC& place, const RCL::DoubleC& height)
{
    Set(VAL::DesignEasting, place.GetX());
    Set(VAL::DesignNorthing, place.GetY());
    if (!OnManualHeightChanged()) {
        const auto onTerrain = [&] {
            return CalcHeightOnDtm(GMP::Point3DC(place), m_poModel->GetLong(VAL::DesignDtmIndex)).GetDtmHeight();
        };
        Set(VAL::DesignHeight, m_poModel->m_oHeights.isDtmActive ? onTerrain() + Get(VAL::StakeHeightDiff) : height);
    }
    m_poModel->GetSubject()->Notify(VAL::DesignEasting);
}

void SetoutMethodI::ClearDesignPoint()
{
    m_poModel->InitValue(VAL::DefinedReferencePoint);
    SetDesignPoint({}, {});
}

bool SetoutMethodI::StepDefChainage(double sense)
{
    const auto layer = GetLayerOfTask();
    if (!layer || IsCheckType(GetSetoutType()))
        return bool(layer);
    RCL::ChainageC chainage = m_poModel->GetChainage(VAL::DefinedChainage);
    if (layer->IncrementStation(chainage, m_poModel->GetChainage(VAL::BaseChainage),
                                m_poModel->GetDouble(VAL::ChainageIncrement) * sense))
        return TryDefChainage(chainage);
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
    if (!TryDefChainage(chainage))
        return false;
    Recalculate();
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
