#include "Applications/WMX/RefLine/Config.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"

namespace REF {
namespace {
using D = GUI::EditDistanceCtrlC;
using STO::AutoPosT;
using STO::OrientationT;
using STO::StakeModeT;
using STO::VisualGuidesT;
using WordT = unsigned short;

constexpr double MAX_LIMIT = 1000;
constexpr double MIN_INCREMENT = 0.01, MAX_INCREMENT = 1000;

class GeneralPageDialogC : public GUI::StandardDialogC {
public:
    explicit GeneralPageDialogC(ConfigModelC& config) : StandardDialogC(APPLICATION)
    {
        SetHelpTok(T::GeneralHelp);
        SetColonPosLong(135);
        m_oObserver.Attach(
            AddChoice(*this, ID_Orientation, T::Orientate, &config.m_eOrientation,
                      {Choice(T::AlongReference, OrientationT::Reference),
                       Choice(T::ToStation, OrientationT::ToStation), Choice(T::FromStation, OrientationT::FromStation),
                       Choice(T::ToArrow, OrientationT::MovingDirection)})
                ->GetSubject());
        AddChoice(*this, ID_Mode, T::StakeMode, &config.m_eStakeMode, {});
        AddChoice(*this, ID_Guides, T::VisualGuides, &config.m_eVisualGuides, {});
        AddLine(*this, std::make_unique<ABL::DisplayMaskCtrlC>(&config), ID_Mask);
        m_oObserver.Attach(
            AddChoice(*this, ID_Chainage, T::UseChainage, &config.m_eChainageUse, NoOrYes())->GetSubject());
        AddChoice(*this, ID_Format, T::ChainageFormat, &config.m_eChainageFormat,
                  {Choice(T::FormatPlain, D::DF_Distance), Choice(T::FormatKm, D::DF_StationKm),
                   Choice(T::Format100, D::DF_Station100), Choice(T::Format1000, D::DF_Station1000)});
        AddChoice(*this, ID_AutoPos, T::AutoPosition, &config.m_eAutoPos,
                  {Choice(T::In2D, AutoPosT::Hz), Choice(T::In3D, AutoPosT::HzAndV), Choice(T::Off, AutoPosT::Off)});
        AddChoice(*this, ID_AngleUpdate, T::UpdateAngle, &config.m_eAngleUpdate, NoOrYes());
    }

    void RefreshControls() override
    {
        OfferFor(OrientationT::FromStation);
        StandardDialogC::RefreshControls();
        OnChanged();
    }

private:
    enum : long { ID_Orientation = 1, ID_Mode, ID_Guides, ID_Mask, ID_Chainage, ID_Format, ID_AutoPos, ID_AngleUpdate };

    void OnChanged()
    {
        OfferFor(OrientationT(GetLine(*this, ID_Orientation)->GetSelectedId()));
        GetLine(*this, ID_Format)->SetInvisible(YesNoT(GetLine(*this, ID_Chainage)->GetSelectedId()) != YesNoT::Yes);
    }

    // Polar is of use only along the line of sight, and the arrow is part of the graphic.
    void OfferFor(OrientationT orientation)
    {
        const bool hasPolar =
            STO::SettingsT{.m_eOrientation = orientation, .m_eStakeMode = StakeModeT::Polar}.IsPolar();
        Offer(ID_Mode, {Choice(T::Polar, StakeModeT::Polar), Choice(T::Orthogonal, StakeModeT::Orthogonal)},
              hasPolar ? 0 : 1);
        GetLine(*this, ID_Mode)->SetCtrlState(hasPolar ? L::CS_ReadWrite : L::CS_FocusUnable);
        Offer(ID_Guides,
              {Choice(T::Off, VisualGuidesT::Off), Choice(T::Arrows, VisualGuidesT::Arrows),
               Choice(T::Graphics, VisualGuidesT::Graphics),
               Choice(T::ArrowsAndGraphics, VisualGuidesT::ArrowsAndGraphics)},
              orientation == OrientationT::MovingDirection ? 2 : 0);
    }

    // The choices from the first on; the selection stays when it is among them.
    void Offer(long id, const std::vector<GUI::ChoiceT>& choices, int first)
    {
        auto& box = *GetLine(*this, id)->GetComboBoxInputCtrl();
        const long selected = box.GetSelectedId();
        box.SetEmpty();
        for (const auto& choice : std::span(choices).subspan(first))
            box.AddItemTok(static_cast<unsigned short>(choice.tok), APPLICATION, choice.id);
        if (selected < 0 || !box.SetSelectedId(selected))
            box.SetSelectedId(choices.back().id);
    }

    OBS::MultipleObserverC m_oObserver{&GeneralPageDialogC::OnChanged, this};
};

std::unique_ptr<GUI::StandardDialogC> MakeHeightsPage(ConfigModelC& config, bool isAtBegin)
{
    auto page = std::make_unique<GUI::StandardDialogC>(APPLICATION);
    page->SetHelpTok(T::HeightsHelp);
    if (IsReduced())
        return page;
    Enable(AddChoice(*page, 1, T::HeightsFrom, &config.m_eHeightUse,
                     {Choice(T::FromReference, HeightUseT::Reference),
                      Choice(T::FromStartPoint, HeightUseT::StartPoint), Choice(T::FromTerrain, HeightUseT::Terrain)}),
           isAtBegin);
    page->InsertEmptyLine();
    AddChoice(*page, 2, T::EditHeights, &config.m_bEditHeight, {{T::No, false}, {T::Yes, true}});
    return page;
}

class LinePageDialogC : public GUI::StandardDialogC {
public:
    explicit LinePageDialogC(RefSettingsT& settings) : StandardDialogC(APPLICATION)
    {
        using GroupT = TYPE_KeyPointsGroupT;
        using NextT = TYPE_AutoNextModeT;
        SetHelpTok(T::PolylineHelp);
        SetColonPosLong(140);
        AddChoice(*this, ID_Group, T::PointsToStake, &settings.m_eKeyPointsGroup,
                  {Choice(T::MainPoints, GroupT::Main), Choice(T::WithCorners, GroupT::WithCorners),
                   Choice(T::WithArcPoints, GroupT::WithArcPoints), Choice(T::AllPoints, GroupT::All)});
        AddChoice(*this, ID_Next, T::AutoNext, &settings.m_eAutoNext,
                  {Choice(T::StayAtPoint, NextT::Stay), Choice(T::GoToPrevious, NextT::Previous),
                   Choice(T::GoToNext, NextT::Next)});
        AddChoice(*this, ID_Tangent, T::CornerTangent, &settings.m_eTangentExtension,
                  {Choice(T::BackTangent, TYPE_TangentExtensionT::Back),
                   Choice(T::ForwardTangent, TYPE_TangentExtensionT::Forward)});
        AddChoice(*this, ID_Confirm, T::ConfirmStake, &settings.m_eConfirmStake, NoOrYes());
        InsertEmptyLineHalf();
        auto* const densify = AddChoice(*this, ID_Densify, T::DensifyCurves, &settings.m_eDensifyCurve, NoOrYes());
        m_oObserver.Attach(densify->GetSubject());
        Enable(densify, !IsReduced());
        AddLine(*this, {.id = ID_Radius,
                        .kind = L::IC_Distance,
                        .label = T::SmallRadius,
                        .value = &settings.m_dSmallRadius,
                        .min = 0,
                        .max = MAX_LENGTH});
        AddLine(*this, {.id = ID_Increment,
                        .kind = L::IC_Distance,
                        .label = T::CurveIncrement,
                        .value = &settings.m_dCurveIncrement,
                        .min = MIN_INCREMENT,
                        .max = MAX_INCREMENT});
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        EnableLines();
    }

private:
    enum : long { ID_Group = 1, ID_Next, ID_Tangent, ID_Confirm, ID_Densify, ID_Radius, ID_Increment };

    void EnableLines()
    {
        for (const long id : {ID_Radius, ID_Increment})
            Enable(GetLine(*this, id), YesNoT(GetLine(*this, ID_Densify)->GetSelectedId()) == YesNoT::Yes);
    }

    OBS::ObserverC m_oObserver{&LinePageDialogC::EnableLines, this};
};
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0, 0, 0, 0);
}

bool IsReduced()
{
    return CCF::HasProperty(CCF::PROP_SIMPLE_COGO);
}

bool IsRover()
{
    return ABL::AppSystemInfoC::GetInstrumentType() != 0;
}

ConfigModelC::ConfigModelC()
{
    SetApplicationNumber(APPLICATION);
    SetAppName(T::ApplicationName);
    SetAppVersion(GetVersion());
    SetConfigVersionNumber(6);
    SetOldestConfigVersion(1);
}

void ConfigModelC::SetDefaults()
{
    static_cast<STO::SettingsT&>(*this) = {.m_dPosLimit = 0.02,
                                           .m_dHtLimit = 0.02,
                                           .m_eVisualGuides = VisualGuidesT::ArrowsAndGraphics,
                                           .m_eAutoPos = AutoPosT::Hz};
    static_cast<RefSettingsT&>(*this) = {};
}

void ConfigModelC::Fields(ABL::FieldsC& field)
{
    YesNoT editHeight = m_bEditHeight ? YesNoT::Yes : YesNoT::No;
    field.DisplayMask();
    field.As<WordT>(m_eHeightUse, {.max = 2});
    field.As<WordT>(editHeight, {.max = 1});
    field.As<WordT>(m_eChainageUse, {.since = 4, .max = 1});
    field.As<WordT>(m_eChainageFormat, {.since = 4, .max = 4});
    field.As<WordT>(m_eKeyPointsGroup, {.since = 6, .min = 1, .max = 4});
    field.As<WordT>(m_eVerticalKeyPointsGroup, {.since = 6});
    field.As<WordT>(m_eAutoNext, {.since = 6, .max = 2});
    field.As<WordT>(m_eTangentExtension, {.since = 6, .max = 1});
    field.As<WordT>(m_eDensifyCurve, {.since = 6, .max = 1});
    field(m_dSmallRadius, {.since = 6, .min = 0, .max = MAX_LENGTH});
    field(m_dCurveIncrement, {.since = 6, .min = MIN_INCREMENT, .max = MAX_INCREMENT});
    field.As<WordT>(m_eConfirmStake, {.since = 6, .max = 1});
    m_bEditHeight = editHeight == YesNoT::Yes;
    if (GetConfigKey() == 0)
        InstrumentFields(field);
}

// Before version 3 the orientation had other numbers.
void ConfigModelC::InstrumentFields(ABL::FieldsC& field)
{
    if (field.GetVersion() < 3)
        field.Reserved(WordT{});
    field.As<WordT>(m_eOrientation, {.since = 3, .max = 11});
    field.As<WordT>(m_eStakeMode, {.max = 2});
    field.As<WordT>(m_eVisualGuides, {.max = 3});
    field.As<WordT>(m_eAutoPos, {.max = 2});
    field.As<WordT>(m_ePosCheck, {.max = 1});
    field(m_dPosLimit, {.min = 0, .max = MAX_LIMIT});
    field.As<WordT>(m_eHtCheck, {.max = 1});
    field(m_dHtLimit, {.min = 0, .max = MAX_LIMIT});
    field.As<WordT>(m_eBeepNearPt, {.max = 1});
    field(m_dBeepDist, {.min = 0, .max = MAX_LIMIT});
    field.As<WordT>(m_eAngleUpdate, {.since = 6, .max = 1});
}

void ConfigModelC::SetFixedDefaults()
{
    if (CCF::HasProperty(CCF::PROP_BASIC_COGO))
        SetDisplayMask({});
    if (!IsReduced())
        return;
    m_eHeightUse = HeightUseT::Reference;
    m_bEditHeight = true;
    m_eChainageFormat = D::DF_Distance;
    m_eDensifyCurve = YesNoT::No;
}

ConfigControllerC::ConfigControllerC(ConfigModelC& config, bool isAtBegin)
{
    SetModel(&config);
    SetTxtApplicationId(APPLICATION);
    SetTitleTok(T::SettingsTitle);
    AddPage(std::make_unique<GeneralPageDialogC>(config), APPLICATION, T::SettingsGeneralTab);
    AddPage(std::make_unique<STO::ChecksPageDialogC>(config), APPLICATION, T::ChecksTab);
    AddPage(MakeHeightsPage(config, isAtBegin), APPLICATION, T::HeightsTab);
    AddPage(std::make_unique<LinePageDialogC>(config), APPLICATION, T::PolylineTab);
    if (CCF::HasProperty(CCF::PROP_LOG_FILES))
        AddPage(std::make_unique<ABL::AppConfigLogPageC>(&config), APPLICATION, T::LogTab)
            ->SetDefaultLogFile(L"RefLine.txt");
    if (!isAtBegin)
        HideFunctionKey(F5);
}
} // namespace REF
