#include "Common/Veltrak/Settings/RoadConfigScreens.h"

#include "Appframe/Data/DataManagementPointCtrl.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
using Settings = RoadConfigModelC;

ABL::ControllerFactoryC<RoadConfigControllerC, CTL_RoadConfig> s_oFactory;

std::vector<GUI::ChoiceT> GetOrientations()
{
    using O = OrientateT;
    if (IsGnssInstrument())
        return {Choice(T::ToAlignment, O::Alignment),
                Choice(T::ToNorth, O::North),
                Choice(T::ToSun, O::Sun),
                Choice(T::ToLastPoint, O::LastPoint),
                Choice(T::ToKnownPoint, O::KnownPoint),
                Choice(T::ToMovement, O::Movement)};
    return {Choice(T::ToAlignment, O::Alignment), Choice(T::ToNorth, O::North), Choice(T::ToMovement, O::Movement),
            Choice(T::FromInstrument, O::FromInstrument), Choice(T::ToInstrument, O::ToInstrument)};
}

std::unique_ptr<L> MakeKnownPointLine(StringC& pointId)
{
    auto line = std::make_unique<ABL::DataManagementPointCtrlC>(nullptr);
    auto* const points = line.get();
    line->GetTextCtrl()->SetTextTok(T::KnownPoint, APPL_Road);
    line->Bind([&pointId, points](L&) { points->SelectedPoint(pointId, false); },
               [&pointId, points](L&) { pointId = points->GetSelectedPointStr(); });
    return line;
}

// The sixteen lines of an information page
class EditMaskControllerC : public GUI::ControllerC {
public:
    EditMaskControllerC(InfoPageConfigC& page, unsigned long applId) : m_oPage(page), m_alMask(page.LoadInfoMask())
    {
        constexpr unsigned short LABELS[] = {
            TXT::Line1, TXT::Line2,  TXT::Line3,  TXT::Line4,  TXT::Line5,  TXT::Line6,  TXT::Line7,  TXT::Line8,
            TXT::Line9, TXT::Line10, TXT::Line11, TXT::Line12, TXT::Line13, TXT::Line14, TXT::Line15, TXT::Line16};
        m_poDialog = AddDialog(PANEL_EditMask, std::make_unique<GUI::StandardDialogC>(), true);
        SetPanel(*m_poDialog, PANEL_EditMask);
        AddDisplayLine(*m_poDialog, L::IC_String, T::MaskMethod)
            ->SetString(GUI::TextT(page.GetSetoutNameTok()).Resolve(applId));
        m_poDialog->InsertEmptyLineHalf();
        for (std::size_t i = 0; i < m_alMask.size(); ++i) {
            L* const line = AddLine(
                *m_poDialog, {.id = long(i) + 1, .kind = L::IC_ComboBox, .label = LABELS[i], .value = &m_alMask[i]});
            Offer(*line->GetComboBoxInputCtrl());
        }
        SetFunctionKey(F1, TXT::CONT, [this] { Store(); });
        SetFunctionKey(F4, TXT::CLEAR, [this] { Show({}); });
        SetFunctionKey(F5, TXT::DEFLT, [this] { Show(m_oPage.GetDefaultMask()); });
    }

private:
    void Offer(GUI::ComboBoxCtrlC& choice) const
    {
        constexpr short SEARCH_ANYWHERE = 2;
        choice.SetSearchMode(SEARCH_ANYWHERE);
        for (const MenuItemT& line : m_oPage.GetLines())
            choice.AddItemStr(GUI::TextT(line.token).Resolve(line.applId), line.id);
    }

    void Show(const InfoPageConfigC::MaskT& mask)
    {
        m_alMask = mask;
        m_poDialog->RefreshControls();
    }

    void Store()
    {
        if (m_poDialog->TakeInput() && ABL::TellIfNotStored(m_oPage.StoreInfoMask(m_alMask)))
            Close(EC_KEY_CONT);
    }

    InfoPageConfigC& m_oPage;
    InfoPageConfigC::MaskT m_alMask;
    GUI::StandardDialogC* m_poDialog;
};

SetoutMethodContainerC& GetMethods(const Settings& settings)
{
    return Configs().GetConfigByApplId(settings.GetApplicationNumber())->GetSetoutMethodContainer();
}
} // namespace

std::vector<long> GeneralPageDialogC::GetLineIds() const
{
    return {ID_Orientation, ID_KnownPoint,  ID_StakeMode,   ID_Guidance,       ID_OffsetRange,
            ID_SlopeMethod, ID_SlopeExpand, ID_UpdateAngle, ID_OffsetDirection};
}

std::unique_ptr<L> GeneralPageDialogC::CreateCtrl(long lineId)
{
    Settings& s = m_oSettings;
    switch (lineId) {
    case ID_Orientation:
        return MakeChoice(T::Orientation, &s.GetOrientate(), GetOrientations());
    case ID_KnownPoint:
        return IsGnssInstrument() ? MakeKnownPointLine(s.m_strKnownPoint) : nullptr;
    case ID_StakeMode:
        return MakeChoice(T::StakeMode, &s.m_eStakeMode,
                          {Choice(T::Polar, StakeModeT::Polar), Choice(T::Orthogonal, StakeModeT::Orthogonal)});
    case ID_Guidance:
        return MakeChoice(T::Guidance, &s.m_eGuidance,
                          {Choice(T::GuidanceOff, GuidanceT::Off), Choice(T::GuidanceArrows, GuidanceT::Arrows),
                           Choice(T::GuidanceGraphics, GuidanceT::Graphics),
                           Choice(T::GuidanceBoth, GuidanceT::ArrowsAndGraphics)});
    case ID_OffsetRange:
        // Left empty, it limits nothing.
        return GUI::MakeLine(
            {.kind = L::IC_Distance,
             .label = T::OffsetRange,
             .value = {[&s] { return s.m_dOffsetRange; },
                       [&s](double range) { s.m_dOffsetRange = std::isnan(range) ? s.MAX_OFFSET_RANGE : range; }},
             .min = 0,
             .max = s.MAX_OFFSET_RANGE,
             .emptyAllowed = true});
    case ID_UpdateAngle:
        if (IsGnssInstrument())
            return nullptr;
        return MakeChoice(
            T::UpdateAngle, &s.m_eUpdateAngle,
            {Choice(T::UpdateAutomatic, UpdateAngleT::Automatic), Choice(T::UpdateManual, UpdateAngleT::Manual)});
    case ID_SlopeMethod:
        return MakeChoice(
            T::SlopeStaking, &s.m_eSlopeMethod,
            {Choice(T::SlopePlain, SlopeMethodT::CatchPoint), Choice(T::SlopeReferencePeg, SlopeMethodT::ReferencePeg),
             Choice(T::SlopeSurfacePeg, SlopeMethodT::SurfacePeg), Choice(T::SlopeBatterRail, SlopeMethodT::BatterRail),
             Choice(T::SlopeTraveller, SlopeMethodT::Traveller)});
    case ID_SlopeExpand:
        return MakeChoice(T::SlopeExpand, &s.m_eSlopeExpand,
                          {Choice(T::ExpandWithWarning, SlopeExpandT::WithWarning),
                           Choice(T::ExpandAlways, SlopeExpandT::Yes), Choice(T::ExpandNever, SlopeExpandT::No)});
    case ID_OffsetDirection:
        return MakeChoice(
            T::OffsetDirection, &s.m_eOffsetDirection,
            {Choice(T::OffsetSquare, OffsetDirectionT::Square), Choice(T::OffsetAtAngle, OffsetDirectionT::AtAngle)});
    default:
        return nullptr;
    }
}

// The alignment has one stake mode, which no other orientation has.
void GeneralPageDialogC::FollowChoices()
{
    const auto orientation = GetChoice<OrientateT>(ID_Orientation);
    EnableLine(*this, ID_KnownPoint, orientation == OrientateT::KnownPoint);
    EnableLine(*this, ID_SlopeMethod, m_oSettings.m_bSlopeMethodChangeAllowed);
    EnableLine(*this, ID_StakeMode, orientation != OrientateT::Alignment);
    L* const line = GetLine(*this, ID_StakeMode);
    if (!line)
        return;
    constexpr long ALONG = static_cast<long>(StakeModeT::ChainageOffset);
    auto& modes = *line->GetComboBoxInputCtrl();
    if (orientation == OrientateT::Alignment) {
        modes.AddItemTok(T::ChainageOffset, APPL_Road, ALONG);
        modes.SetSelectedId(ALONG);
        return;
    }
    if (modes.GetSelectedId() == ALONG)
        modes.SetSelectedId(static_cast<long>(StakeModeT::Orthogonal));
    modes.RemoveItem(ALONG);
}

// Also when its line is grey
void GeneralPageDialogC::UpdateData()
{
    ConfigPageC::UpdateData();
    if (GetLine(*this, ID_StakeMode))
        m_oSettings.m_eStakeMode = GetChoice<StakeModeT>(ID_StakeMode);
}

std::vector<long> CheckPageDialogC::GetLineIds() const
{
    return {ID_QualityCheck,     ID_ChainageLimit,    ID_OffsetLimit, ID_PositionLimit,
            ID_UpperHeightLimit, ID_LowerHeightLimit, ID_Beep,        ID_BeepDistance};
}

std::unique_ptr<L> CheckPageDialogC::CreateCtrl(long lineId)
{
    using Q = QualityCheckT;
    Settings& s = m_oSettings;
    switch (lineId) {
    case ID_QualityCheck:
        return MakeChoice(
            T::QualityCheck, &s.m_eQualityCheck,
            {Choice(T::CheckNothing, Q::None), Choice(T::CheckChainageOffsetHeight, Q::ChainageOffsetHeight),
             Choice(T::CheckChainageOffset, Q::ChainageOffset), Choice(T::CheckPositionHeight, Q::PositionHeight),
             Choice(T::CheckPosition, Q::Position), Choice(T::CheckHeight, Q::Height)});
    case ID_ChainageLimit:
        return MakeDistance(T::ChainageLimit, &s.m_dChainageLimit, s.MIN_LIMIT, s.MAX_LIMIT);
    case ID_OffsetLimit:
        return MakeDistance(T::OffsetLimit, &s.m_dOffsetLimit, s.MIN_LIMIT, s.MAX_LIMIT);
    case ID_PositionLimit:
        return MakeDistance(T::PositionLimit, &s.m_dPositionLimit, s.MIN_LIMIT, s.MAX_LIMIT);
    case ID_UpperHeightLimit:
        return MakeDistance(T::UpperHeightLimit, &s.m_dUpperHeightLimit, -s.MAX_LIMIT, s.MAX_LIMIT);
    case ID_LowerHeightLimit:
        return MakeDistance(T::LowerHeightLimit, &s.m_dLowerHeightLimit, -s.MAX_LIMIT, s.MAX_LIMIT);
    case ID_Beep:
        return MakeChoice(T::BeepNearPoint, &s.m_eBeepNearPoint,
                          {Choice(T::BeepOn, BeepNearPtT::On), Choice(T::BeepOff, BeepNearPtT::Off)});
    case ID_BeepDistance:
        return MakeDistance(T::BeepDistance, &s.m_dBeepDistance, s.MIN_BEEP_DISTANCE, s.MAX_LIMIT);
    default:
        return nullptr;
    }
}

void CheckPageDialogC::FollowChoices()
{
    using Q = QualityCheckT;
    const Q check = GetChoice<Q>(ID_QualityCheck);
    for (const long id : {ID_ChainageLimit, ID_OffsetLimit})
        EnableLine(*this, id, check == Q::ChainageOffsetHeight || check == Q::ChainageOffset);
    EnableLine(*this, ID_PositionLimit, check == Q::PositionHeight || check == Q::Position);
    for (const long id : {ID_UpperHeightLimit, ID_LowerHeightLimit})
        EnableLine(*this, id, check == Q::ChainageOffsetHeight || check == Q::PositionHeight || check == Q::Height);
    EnableLine(*this, ID_BeepDistance, GetChoice<BeepNearPtT>(ID_Beep) == BeepNearPtT::On);
}

InfoPageDialogC::InfoPageDialogC(RoadConfigModelC& settings) : ConfigPageC(PANEL_ConfigInfo), m_oSettings(settings)
{
    SetFunctionKey(F3, TXT::EDIT, [this] { EditInfoPage(); });
}

std::vector<long> InfoPageDialogC::GetLineIds() const
{
    return {ID_Method, SPACE, ID_PlotType, ID_PoleGraphic, ID_Exaggeration};
}

// It opens on the active method.
std::unique_ptr<L> InfoPageDialogC::MakeMethodLine()
{
    const unsigned long variant = m_oSettings.GetApplicationNumber();
    const auto available = LoadSetoutMethodsConfig();
    std::vector<GUI::ChoiceT> methods;
    for (const auto& method : GetMethods(m_oSettings).GetSetoutMethods()) {
        if (variant != APPL_Road || available.contains(method->GetSetoutType()))
            methods.push_back({method->GetInfoPageConfig()->GetSetoutNameTok(), method->GetSetoutType(), variant});
    }
    const auto get = [this] {
        const auto* const active = GetMethods(m_oSettings).GetActiveSetoutMethod();
        return active ? active->GetSetoutType() : m_oSettings.m_lSetoutType;
    };
    return MakeChoice(T::InfoPageOf, {get, [this](long type) { m_oSettings.m_lSetoutType = type; }}, methods);
}

std::unique_ptr<L> InfoPageDialogC::CreateCtrl(long lineId)
{
    using E = VerticalExaggerationT;
    switch (lineId) {
    case ID_Method:
        return MakeMethodLine();
    case ID_Exaggeration:
        return MakeChoice(T::Exaggeration, &m_oSettings.m_eExaggeration,
                          {Choice(T::ExaggerationHalf, E::Half), Choice(T::Exaggeration1, E::One),
                           Choice(T::Exaggeration2, E::Two), Choice(T::Exaggeration5, E::Five),
                           Choice(T::Exaggeration10, E::Ten)});
    case ID_PoleGraphic:
        return MakeChoice(T::PoleGraphic, &m_oSettings.m_ePoleGraphic,
                          {Choice(T::PoleSymbol, PoleGraphicT::Symbol), Choice(T::PoleToScale, PoleGraphicT::ToScale)});
    case ID_PlotType:
        return MakeChoice(T::PlotType, &m_oSettings.m_ePlotType,
                          {Choice(T::PlotCrossSection, PlotT::CrossSection), Choice(T::PlotPlan, PlotT::Plan),
                           Choice(T::PlotProfile, PlotT::Profile)});
    default:
        return nullptr;
    }
}

void InfoPageDialogC::OnChildFocusGot(long id)
{
    EnableFunctionKey(F3, id == ID_Method);
}

void InfoPageDialogC::EditInfoPage()
{
    if (const auto* const method = GetMethods(m_oSettings).GetSetoutMethodById(GetChoice<long>(ID_Method)))
        GUI::Open(
            *GetOwner(), CTL_EditMask,
            std::make_unique<EditMaskControllerC>(*method->GetInfoPageConfig(), m_oSettings.GetApplicationNumber()));
}

std::unique_ptr<GUI::StandardDialogC> RoadConfigControllerC::CreateDlg(long pageId)
{
    switch (pageId) {
    case PANEL_ConfigGeneral:
        return std::make_unique<GeneralPageDialogC>(GetRoadConfigModel());
    case PANEL_ConfigCheck:
        return std::make_unique<CheckPageDialogC>(GetRoadConfigModel());
    case PANEL_ConfigInfo:
        return std::make_unique<InfoPageDialogC>(GetRoadConfigModel());
    default:
        return nullptr;
    }
}

void RoadConfigControllerC::OnInitController()
{
    Settings& settings = GetRoadConfigModel();
    SetTitleTok(settings.GetApplicationNumber(), settings.GetAppName());
    AddPage(CreateDlg(PANEL_ConfigGeneral), APPL_Road, T::GeneralTab);
    AddPage(CreateDlg(PANEL_ConfigCheck), APPL_Road, T::CheckTab);
    AddPage(CreateDlg(PANEL_ConfigInfo), APPL_Road, T::InfoTab);
    AddPage(std::make_unique<ABL::AppConfigLogPageC>(&settings), 0, TXT::Logfile);
}
} // namespace VK
