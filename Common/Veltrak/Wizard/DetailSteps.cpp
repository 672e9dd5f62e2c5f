#include "Common/Veltrak/Wizard/DetailSteps.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/SlopeDrawCtrl.h"
#include "Screenkit/Drawing/Theme.h"

namespace VK {
namespace {
using O = ObjectKindT;

ABL::ControllerFactoryC<ObjectWizardSetoutSlopeControllerC, CTL_SetoutSlope> s_oFactory;

O GetKind()
{
    return GetObjectKind(Configs().GetActiveSetoutType());
}

bool HasSlopeStep()
{
    const SlopeMethodT method = Configs().GetActiveRoadConfigModel()->m_eSlopeMethod;
    return GetKind() == O::Slope && method != SlopeMethodT::CatchPoint && method != SlopeMethodT::SurfacePeg;
}

bool HasShiftStep(const TaskDataC& task)
{
    return GetKind() != O::Dtm && (task.start.shiftHoriz != ShiftT::None || task.start.shiftVert != ShiftT::None);
}

std::unique_ptr<GUI::ControllerC> CreateFirstShiftStep(const TaskDataC& task)
{
    return std::make_unique<ObjectWizardShiftControllerC>(task.start.shiftHoriz == ShiftT::None);
}

unsigned short GetShiftName(ShiftT kind, bool isVertical)
{
    switch (kind) {
    case ShiftT::Linear:
        return isVertical ? T::LinearVertShift : T::LinearHorizShift;
    case ShiftT::Constant:
        return isVertical ? T::ConstantVertShift : T::ConstantHorizShift;
    case ShiftT::Smooth:
        return isVertical ? T::SmoothVertShift : T::SmoothHorizShift;
    default:
        return isVertical ? T::TwoArcsVertShift : T::TwoArcsHorizShift;
    }
}
} // namespace

void BringOntoLayer(RCL::ChainageC& begin, RCL::ChainageC& end)
{
    const auto range = GetTask().GetChainageInfo();
    const auto isOnLayer = [&](const RCL::ChainageC& chainage) {
        return chainage.GetChainage() >= range.GetChainageMin() && chainage.GetChainage() <= range.GetChainageMax();
    };
    if (!isOnLayer(begin))
        begin = range.GetChainageMin();
    if (!isOnLayer(end))
        end = range.GetChainageMax();
}

ObjectWizardDefineDialogC::ObjectWizardDefineDialogC() : ObjectWizardBaseDialogC(PANEL_WizardDefine)
{
    if (GetKind() == O::Dtm)
        return;
    BringOntoLayer(m_oData.define.chainageMin, m_oData.define.chainageMax);
    SetFunctionKey(F5, T::WizardResetKey, [this] {
        m_oData.define.chainageMin = m_oTask.GetChainageInfo().GetChainageMin();
        m_oData.define.chainageMax = m_oTask.GetChainageInfo().GetChainageMax();
        for (const long id : {ID_ChainageMin, ID_ChainageMax})
            GetLine(*this, id)->Load();
    });
}

std::vector<long> ObjectWizardDefineDialogC::GetLineIds() const
{
    const auto withRange = [](std::vector<long> ids) {
        ids.insert(ids.end(), {SPACE, ID_UseMinMax, ID_ChainageMin, ID_ChainageMax});
        return ids;
    };
    switch (GetKind()) {
    case O::Slope:
        return withRange({ID_LeftLine, ID_RightLine, ID_Hinge});
    case O::XSlope:
    case O::Crown:
        return withRange({ID_LeftLine, ID_RightLine, ID_ReferenceLine});
    case O::ManualSlope:
        return withRange({ID_Line});
    case O::Layer:
        return withRange({ID_Centreline, SPACE, ID_ExpandEndSlope});
    case O::None:
        return withRange({ID_Centreline});
    case O::Dtm:
        return {ID_Dtm, SPACE, ID_Triangles, SPACE, ID_DtmShift};
    default:
        return withRange({ID_Line, ID_StakeMode});
    }
}

// A line without heights is staked in plan only.
std::unique_ptr<L> ObjectWizardDefineDialogC::MakeStakeModeLine()
{
    auto line = MakeChoice(
        T::StakeMode, &m_oData.define.stakeMode,
        {Choice(T::StakeWithHeight, TaskStakeModeT::WithHeight), Choice(T::StakePlanOnly, TaskStakeModeT::PlanOnly)});
    if (const auto staked = m_oTask.GetSelectedLine(LineT::Middle); staked && !staked->Has3DGeometry()) {
        m_oData.define.stakeMode = TaskStakeModeT::PlanOnly;
        line->SetCtrlState(L::CS_FocusUnable);
    }
    return line;
}

std::unique_ptr<L> ObjectWizardDefineDialogC::MakeDtmLine()
{
    auto line = MakeChoice(T::DtmChoice, &m_oData.define.dtmIndex, {});
    for (const auto& dtm : m_oTask.GetDTMs())
        line->GetComboBoxInputCtrl()->AddItemStr(dtm->GetDtmName());
    return line;
}

std::unique_ptr<L> ObjectWizardDefineDialogC::CreateCtrl(long lineId)
{
    TaskDataC::DefineT& define = m_oData.define;
    switch (lineId) {
    case ID_Line:
        return MakeText(T::PickedLine, NameOf(LineT::Middle));
    case ID_LeftLine:
        return MakeText(T::LeftLine, NameOf(LineT::Left));
    case ID_RightLine:
        return MakeText(T::RightLine, NameOf(LineT::Right));
    case ID_Centreline:
        return MakeText(T::LayerCentreline,
                        [this] { return m_oTask.GetSelectedLayer()->GetCentreline()->GetStringlineName(); });
    case ID_StakeMode:
        return MakeStakeModeLine();
    case ID_UseMinMax:
        return MakeYesNo(T::UseChainageLimits, &define.useMinMax);
    case ID_ChainageMin:
        return MakeChainage(T::ChainageMin, define.chainageMin);
    case ID_ChainageMax:
        return MakeChainage(T::ChainageMax, define.chainageMax);
    case ID_ReferenceLine:
    case ID_Hinge:
        return MakeChoice(lineId == ID_Hinge ? T::ReferenceHinge : T::ReferenceLine, &define.refHingeLine,
                          {Choice(T::LeftChoice, RefHingeLineT::Left), Choice(T::RightChoice, RefHingeLineT::Right)});
    case ID_ExpandEndSlope:
        return MakeYesNo(T::ExpandEndSlope, &define.expandEndSlope);
    case ID_Dtm:
        return MakeDtmLine();
    case ID_Triangles:
        return GUI::MakeLine({.label = T::Triangles, .state = L::CS_FocusUnable});
    case ID_DtmShift:
        if (m_oData.start.shiftVert != ShiftT::None)
            return MakeHeight(T::DtmShift, define.shiftVertDtm);
        define.shiftVertDtm = 0;
        return nullptr;
    default:
        return nullptr;
    }
}

void ObjectWizardDefineDialogC::FollowChoices()
{
    for (const long id : {ID_ChainageMin, ID_ChainageMax})
        EnableLine(*this, id, GetChoice<bool>(ID_UseMinMax));
    EnableFunctionKey(F5, GetChoice<bool>(ID_UseMinMax));
    if (L* const triangles = GetLine(*this, ID_Triangles))
        triangles->SetString(std::to_wstring(m_oTask.GetDTM(GetChoice<unsigned>(ID_Dtm))->GetTriangleCount()));
}

bool ObjectWizardDefineControllerC::IsInputValid()
{
    TaskDataC::DefineT& define = m_oTask.GetData().define;
    return GetKind() == O::Dtm || !define.useMinMax ||
           CheckRange(define.chainageMin, define.chainageMax, M::LimitsReversed);
}

bool ObjectWizardDefineControllerC::IsWizardAtEnd() const
{
    return !HasSlopeStep() && !HasShiftStep(m_oTask.GetData());
}

std::unique_ptr<GUI::ControllerC> ObjectWizardDefineControllerC::CreateNextController()
{
    return HasSlopeStep() ? std::make_unique<ObjectWizardSlopeControllerC>() : CreateFirstShiftStep(m_oTask.GetData());
}

ObjectWizardSlopeDialogC::ObjectWizardSlopeDialogC()
    : ObjectWizardBaseDialogC(PANEL_WizardSlope),
      m_eMethod(Configs().GetActiveRoadConfigModel()->m_eSlopeMethod),
      m_oValues(m_oData.slope)
{}

std::vector<long> ObjectWizardSlopeDialogC::GetLineIds() const
{
    switch (m_eMethod) {
    case SlopeMethodT::ReferencePeg:
        return {ID_RefOffset};
    case SlopeMethodT::BatterRail:
        return {ID_CutFill, ID_RailOverBatter, ID_RailOverGround};
    case SlopeMethodT::Traveller:
        return {ID_RefOffset, ID_Traveller};
    default:
        return {};
    }
}

std::unique_ptr<L> ObjectWizardSlopeDialogC::CreateCtrl(long lineId)
{
    const auto makeRail = [this](unsigned short label, double& cut, double& fill) {
        const auto value = [&, this]() -> double& { return m_bFill ? fill : cut; };
        return GUI::MakeLine({.kind = L::IC_Distance,
                              .label = label,
                              .value = {[=] { return value(); }, [=](double height) { value() = height; }}});
    };
    switch (lineId) {
    case ID_CutFill:
        return MakeChoice(T::RailSide, &m_bFill, {{T::RailInCut, false}, {T::RailInFill, true}});
    case ID_RailOverBatter:
        return makeRail(T::RailOverBatter, m_oValues.railOverBatterCut, m_oValues.railOverBatterFill);
    case ID_RailOverGround:
        return makeRail(T::RailOverGround, m_oValues.railOverGroundCut, m_oValues.railOverGroundFill);
    case ID_RefOffset:
        return MakeOffset(T::RefOffset, m_oValues.refOffset);
    default:
        return MakeHeight(T::TravellerHeight, m_oValues.travellerHeight);
    }
}

void ObjectWizardSlopeDialogC::OnInitDialog()
{
    ObjectWizardBaseDialogC::OnInitDialog();
    auto picture = std::make_unique<SlopeDrawCtrlC>();
    GUI::RectT area = GetContentRect();
    area.top += static_cast<short>(GetLineIds().size() * GUI::Theme::LINE_HEIGHT + 2);
    picture->SetId(ID_Picture);
    picture->SetSize(area);
    m_poPicture = AddCtrl(std::move(picture));
}

// The two rail lines show cut or fill; each side keeps its values.
void ObjectWizardSlopeDialogC::FollowChoices()
{
    if (GetChoice<bool>(ID_CutFill) != m_bFill) {
        for (const long id : {ID_RailOverBatter, ID_RailOverGround})
            GetLine(*this, id)->Store();
        m_bFill = !m_bFill;
        for (const long id : {ID_RailOverBatter, ID_RailOverGround})
            GetLine(*this, id)->Load();
    }
    using P = SlopeDrawCtrlC;
    if (m_eMethod == SlopeMethodT::BatterRail)
        m_poPicture->SetPicture(m_bFill ? P::RAIL_IN_FILL : P::RAIL_IN_CUT);
    else if (!GetLineIds().empty())
        m_poPicture->SetPicture(m_eMethod == SlopeMethodT::Traveller ? P::TRAVELLER : P::REFERENCE_PEG);
}

void ObjectWizardSlopeDialogC::UpdateData()
{
    ObjectWizardBaseDialogC::UpdateData();
    m_oData.slope = m_oValues;
}

bool ObjectWizardSlopeControllerC::IsWizardAtEnd() const
{
    return !HasShiftStep(m_oTask.GetData());
}

std::unique_ptr<GUI::ControllerC> ObjectWizardSlopeControllerC::CreateNextController()
{
    return CreateFirstShiftStep(m_oTask.GetData());
}

void ObjectWizardSetoutSlopeControllerC::SetFunctionKeys()
{
    SetFunctionKey(F1, TXT::CONT, [this] {
        if (m_poDialog->TakeInput())
            Close(EC_KEY_CONT);
    });
}

ObjectWizardShiftDialogC::ObjectWizardShiftDialogC(bool isVertical)
    : ObjectWizardBaseDialogC(isVertical ? PANEL_ShiftVert : PANEL_ShiftHoriz),
      m_bVertical(isVertical),
      m_eKind(isVertical ? m_oData.start.shiftVert : m_oData.start.shiftHoriz),
      m_oRange(isVertical ? m_oData.vert : m_oData.horiz)
{
    BringOntoLayer(m_oRange.chainageBegin, m_oRange.chainageEnd);
}

std::vector<long> ObjectWizardShiftDialogC::GetLineIds() const
{
    return {ID_Kind, ID_ChainageBegin, ID_ShiftBegin, ID_ChainageEnd, ID_ShiftEnd, SPACE, ID_BeforeAfter};
}

std::unique_ptr<L> ObjectWizardShiftDialogC::CreateCtrl(long lineId)
{
    const auto makeShift = m_bVertical ? MakeHeight : MakeOffset;
    switch (lineId) {
    case ID_Kind:
        return MakeText(T::ShiftKind, [this] { return Text(GetShiftName(m_eKind, m_bVertical)); });
    case ID_ChainageBegin:
        return MakeChainage(T::ShiftBeginChainage, m_oRange.chainageBegin);
    case ID_ChainageEnd:
        return MakeChainage(T::ShiftEndChainage, m_oRange.chainageEnd);
    case ID_ShiftBegin:
        return makeShift(T::ShiftAtBegin, m_oRange.shiftBegin);
    case ID_ShiftEnd:
        return m_eKind == ShiftT::Constant ? nullptr : makeShift(T::ShiftAtEnd, m_oRange.shiftEnd);
    case ID_BeforeAfter:
        return MakeChoice(T::BeforeAfter, &m_oRange.beforeAfter,
                          {Choice(T::None, BeforeAfterT::Refused), Choice(T::ShiftKept, BeforeAfterT::Continued),
                           Choice(T::ShiftDropped, BeforeAfterT::Unshifted)});
    default:
        return nullptr;
    }
}

void ObjectWizardShiftDialogC::UpdateData()
{
    ObjectWizardBaseDialogC::UpdateData();
    if (m_eKind == ShiftT::Constant)
        m_oRange.shiftEnd = m_oRange.shiftBegin;
}

std::unique_ptr<GUI::BaseDialogC> ObjectWizardShiftControllerC::CreateDlg()
{
    return std::make_unique<ObjectWizardShiftDialogC>(m_bVertical);
}

std::unique_ptr<GUI::ControllerC> ObjectWizardShiftControllerC::CreateNextController()
{
    return std::make_unique<ObjectWizardShiftControllerC>(true);
}

bool ObjectWizardShiftControllerC::IsWizardAtEnd() const
{
    return m_bVertical || m_oTask.GetData().start.shiftVert == ShiftT::None;
}

bool ObjectWizardShiftControllerC::IsInputValid()
{
    ShiftRangeT& range = m_bVertical ? m_oTask.GetData().vert : m_oTask.GetData().horiz;
    return CheckRange(range.chainageBegin, range.chainageEnd, M::ShiftRangeReversed);
}
} // namespace VK
