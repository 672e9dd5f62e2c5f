// The project settings: formats, and how the telescope is turned to a point
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/Veltrak/Settings/ConfigPage.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
using Settings = ProjectConfigModelC;

class ProjectGeneralPageDialogC : public ConfigPageC {
public:
    ProjectGeneralPageDialogC() : ConfigPageC(PANEL_ProjectGeneral) {}

private:
    enum LineIdT : long {
        ID_DisplayMask = 1,
        ID_ChainageFormat,
        ID_PegDistance,
        ID_SlopeFormat,
        ID_XSlopeFormat,
        ID_SlopeSigns,
        ID_TangentPoints,
        ID_ExpandLines,
        ID_UseScale,
        ID_Scale
    };
    using D = GUI::EditDistanceCtrlC;

    std::vector<long> GetLineIds() const override
    {
        return {ID_DisplayMask, ID_ChainageFormat, ID_PegDistance, ID_SlopeFormat, ID_XSlopeFormat,
                ID_SlopeSigns,  ID_TangentPoints,  ID_ExpandLines, ID_UseScale,    ID_Scale};
    }

    std::unique_ptr<L> CreateCtrl(long lineId) override
    {
        using G = GUI::ConfigC;
        using P = TangentPointModeT;
        Settings& s = GetProjectConfig();
        const GUI::ChoiceT hv{T::RatioHV, G::RatioHV}, vh{T::RatioVH, G::RatioVH}, percent{T::Percent, G::GradePercent},
            angle{T::GradeAngle, G::GradeAngle}, no{TXT::No, false}, yes{TXT::Yes, true};
        switch (lineId) {
        case ID_DisplayMask:
            return CPI::HasProperty(CCF::PROP_SIMPLE_COGO) ? nullptr : std::make_unique<ABL::DisplayMaskCtrlC>(&s);
        case ID_ChainageFormat:
            return MakeChoice(T::ChainageFormat, &s.m_eChainageFormat,
                              {{T::FormatPlain, D::DF_Distance},
                               {T::FormatKm, D::DF_StationKm},
                               {T::Format100, D::DF_Station100},
                               {T::Format1000, D::DF_Station1000},
                               {T::FormatPegs, D::DF_Pegs}});
        case ID_PegDistance:
            return MakeDistance(T::PegDistance, &s.m_dPegDistance, s.MIN_PEG_DISTANCE, s.MAX_PEG_DISTANCE);
        case ID_SlopeFormat:
            return MakeChoice(T::SlopeFormat, &s.m_eSlopeFormat, {hv, vh, percent, angle});
        case ID_XSlopeFormat:
            return MakeChoice(T::XSlopeFormat, &s.m_eXSlopeFormat, {percent, hv, vh, angle});
        case ID_SlopeSigns:
            return MakeChoice(T::SlopeSigns, &s.m_eSlopeSigns,
                              {Choice(T::SignsMathematical, SlopeSignsT::Mathematical),
                               Choice(T::SignsToCentreline, SlopeSignsT::MirrorRight),
                               Choice(T::SignsFromCentreline, SlopeSignsT::MirrorLeft)});
        case ID_TangentPoints:
            return MakeChoice(T::TangentPoints, &s.m_eTangentPoints,
                              {Choice(T::None, P::None), Choice(T::TangentHorizontal, P::Horizontal),
                               Choice(T::TangentVertical, P::Vertical), Choice(T::TangentBoth, P::Both)});
        case ID_ExpandLines:
            return MakeChoice(T::ExpandLines, &s.m_bLinesExpanded, {no, yes});
        case ID_UseScale:
            return MakeChoice(T::UseRoadScale, &s.m_bUseRoadScale, {no, yes});
        default:
            // Settings and records hold ground by grid; the user has the scale of setups, corrections and COGO.
            return GUI::MakeLine(
                {.kind = L::IC_Float,
                 .label = T::RoadScale,
                 .value = {[&s] { return 1 / s.m_dRoadScale; }, [&s](double typed) { s.m_dRoadScale = 1 / typed; }},
                 .min = 1 / s.MAX_SCALE,
                 .max = 1 / s.MIN_SCALE,
                 .decimals = 9});
        }
    }

    void FollowChoices() override
    {
        GetLine(*this, ID_PegDistance)->SetInvisible(GetChoice<D::DisplayFormatT>(ID_ChainageFormat) != D::DF_Pegs);
        EnableLine(*this, ID_Scale, GetChoice<bool>(ID_UseScale));
    }
};

class PositPageDialogC : public ConfigPageC {
public:
    PositPageDialogC() : ConfigPageC(PANEL_ProjectPosit) {}

private:
    enum LineIdT : long { ID_Mode = 1, ID_Position, ID_Height, ID_Chainage, ID_Offset, ID_Laser, ID_Iterations };

    std::vector<long> GetLineIds() const override
    {
        return {ID_Mode, SPACE, ID_Position, ID_Height, ID_Chainage, ID_Offset, ID_Laser, ID_Iterations};
    }

    static std::unique_ptr<L> MakeTolerance(unsigned short label, double& tolerance)
    {
        return MakeDistance(label, &tolerance, Settings::MIN_TOLERANCE, Settings::MAX_TOLERANCE);
    }

    std::unique_ptr<L> CreateCtrl(long lineId) override
    {
        using A = AutoPositionT;
        PositioningInfoT& s = GetProjectConfig().m_oPositioning;
        switch (lineId) {
        case ID_Mode:
            return MakeChoice(T::AutoPosition, &s.autoPosition,
                              {Choice(T::PositOff, A::Off), Choice(T::Posit2D, A::Plan), Choice(T::Posit3D, A::Space),
                               Choice(T::PositIterated, A::Iterated), Choice(T::PositAdvanced, A::Advanced)});
        case ID_Position:
            return MakeTolerance(T::PositionTolerance, s.positionTolerance);
        case ID_Height:
            return MakeTolerance(T::HeightTolerance, s.heightTolerance);
        case ID_Chainage:
            return MakeTolerance(T::ChainageTolerance, s.chainageTolerance);
        case ID_Offset:
            return MakeTolerance(T::OffsetTolerance, s.offsetTolerance);
        case ID_Laser:
            return MakeChoice(T::Laser, &s.laser,
                              {Choice(T::LaserOff, LaserT::Off), Choice(T::LaserAtEnd, LaserT::AtEnd),
                               Choice(T::LaserAlways, LaserT::Always)});
        default:
            return MakeChoice(T::MaxIterations, &s.maxIteration, GetIterations());
        }
    }

    static std::vector<GUI::ChoiceT> GetIterations()
    {
        std::vector<GUI::ChoiceT> choices;
        for (int token = T::Iterations2; token <= T::Iterations10; ++token)
            choices.push_back({token, token - T::Iterations2});
        return choices;
    }

    void FollowChoices() override
    {
        for (long id = ID_Position; id <= ID_Iterations; ++id)
            EnableLine(*this, id, GetChoice<AutoPositionT>(ID_Mode) >= AutoPositionT::Iterated);
    }
};

class ProjectConfigControllerC : public BaseConfigControllerC {
public:
    ProjectConfigControllerC() : BaseConfigControllerC(MODEL_ProjectConfig)
    {
        SetTitleTok(T::ProjectSettingsTitle);
        AddPage(std::make_unique<ProjectGeneralPageDialogC>(), APPL_Road, T::GeneralTab);
        if (!IsGnssInstrument())
            AddPage(std::make_unique<PositPageDialogC>(), APPL_Road, T::PositTab);
    }

private:
    void OnControllerActivated() override
    {
        BaseConfigControllerC::OnControllerActivated();
        m_oMemory.Recall(*GetTabbedDialog());
    }

    void OnControllerClosed(long code) override
    {
        m_oMemory.Remember(*GetTabbedDialog());
        BaseConfigControllerC::OnControllerClosed(code);
    }

    const PageMemoryC m_oMemory{CTL_ProjectConfig};
};

ABL::ControllerFactoryC<ProjectConfigControllerC, CTL_ProjectConfig> s_oFactory;
} // namespace
} // namespace VK
