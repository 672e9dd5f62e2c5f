#include "Applications/Common/COGO/Shift/MatchedPoints.h"

#include "Appframe/Jobs/ConversionError.h"
#include "Applications/Common/COGO/Shift/ShiftRotateScale.h"
#include "Common/PointPairs/ResidualList.h"
#include "Registry/Messages.h"
#include "Registry/Messages10020.h"
#include "Unitswap/Error.h"

#include <numbers>

namespace COG {
namespace {
using L = GUI::ComboLineCtrlC;

constexpr PPR::TableTextsT TABLE_TEXTS{.application = APPLICATION,
                                       .title = T::PairsTitle,
                                       .help = T::PairsHelp,
                                       .sourceColumn = T::SourcePoint,
                                       .targetColumn = T::TargetPoint,
                                       .useColumn = T::UseColumn,
                                       .uses = {T::UseBoth, T::UsePosition, T::UseHeight, T::None},
                                       .useKey = T::MATCH,
                                       .askDelete = MSG10020::AskDeletePair,
                                       .editor = {.newTitle = T::NewPair,
                                                  .newHelp = T::NewPairHelp,
                                                  .editTitle = T::EditPair,
                                                  .editHelp = T::EditPairHelp,
                                                  .source = T::SourcePoint,
                                                  .target = T::TargetPoint,
                                                  .use = T::MatchType,
                                                  .uses = {T::PosAndHeight, T::PosOnly, T::HeightOnly, T::None},
                                                  .pointMissing = MSG10020::PairPointMissing,
                                                  .askDuplicate = MSG10020::AskDuplicate}};

constexpr PPR::ResidualTextsT RESIDUAL_TEXTS{.application = APPLICATION,
                                             .title = T::ResidualsTitle,
                                             .help = T::ResidualsHelp,
                                             .pointColumn = T::PointColumn,
                                             .eastColumn = T::EastColumn,
                                             .northColumn = T::NorthColumn,
                                             .heightColumn = T::HeightColumn};

ABL::MsgDefC ToMessage(const CVT::ErrorC& error)
{
    using M = ABL::MsgDefC;
    switch (error.GetKind()) {
    case CVT::ErrorC::EK_TOO_FEW_PAIRS:
        return M(MSG10020::TooFewPairs);
    case CVT::ErrorC::EK_SOURCE_POINT:
    case CVT::ErrorC::EK_DESTINATION_POINT:
        return M(MSG10020::PairPointUnusable, error.what_t());
    case CVT::ErrorC::EK_PAIR_ORTHOMETRIC:
    case CVT::ErrorC::EK_PAIR_ELLIPSOIDAL:
        return M(MSG10020::PairHeightsDiffer, error.what_t());
    case CVT::ErrorC::EK_PAIR_GEOID:
        return M(MSG10020::PairOutsideGeoid);
    case CVT::ErrorC::EK_PAIR_CSCS:
        return M(MSG10020::PairOutsideCscs);
    default:
        return M(MSG::CheckInput, 0);
    }
}

bool BringIntoGrid(PPR::PairT& pair)
{
    const auto convert = [](const PPR::PointT& point) {
        return Try([&] { return PPR::ToPoint(point.GetPointId(), ToOrthometricGrid(PPR::ToPosition(point))); });
    };
    const auto source = convert(pair.GetSourcePoint()), target = convert(pair.GetDestinationPoint());
    if (!source || !target)
        return ABL::ShowMessage(ABL::GetConversionFailedMessage()), false;
    pair.SetSourcePoint(*source);
    pair.SetDestinationPoint(*target);
    try {
        CheckHeights(pair);
        return true;
    } catch (const CVT::ErrorC& error) {
        return ABL::ShowMessage(ToMessage(error)), false;
    }
}

PPR::PairRulesT GetRules()
{
    const PPR::PointSourceT points{.surveyKey = {T::SURVY, APPLICATION}};
    return {.source = points, .target = points, .isClassCompared = true, .accept = [](PPR::PairT pair) {
                return BringIntoGrid(pair);
            }};
}

// A value that is typed is fixed at once; F4 fixes or frees that of the focused line. Free values show empty.
class FixParamDialogC : public FieldPageC {
public:
    explicit FixParamDialogC(SRSMatchPtsModelC& model)
        : FieldPageC(
              T::FixHelp, [this] { return Describe(); }, [this](long id) { OnChanged(id); }),
          m_oModel(model)
    {}

private:
    enum : long { ID_Height = 103, ID_Rotation, ID_Scale };

    struct ParameterT {
        double& value;
        bool& isFixed;

        // What the line leaves out
        double base = 0;
    };

    ParameterT GetParameter(long id) const
    {
        auto& t = m_oModel.m_oTransformation;
        auto& fixed = m_oModel.m_oFixed;
        switch (id) {
        case ID_Easting:
            return {t.east, fixed.east};
        case ID_Northing:
            return {t.north, fixed.north};
        case ID_Height:
            return {t.height, fixed.height};
        case ID_Rotation:
            return {t.rotation, fixed.rotation};
        default:
            return {t.scale, fixed.scale, 1};
        }
    }

    FieldT Fixable(long id, L::InputControlT kind, unsigned short label, double limit = GUI::NoBound,
                   short decimals = -1) const
    {
        const auto p = GetParameter(id);
        const auto take = [p](double shown) {
            if (!std::isnan(shown))
                p.value = shown + p.base, p.isFixed = true;
        };
        return {FieldT::Plain,
                {.id = id,
                 .kind = kind,
                 .label = label,
                 .value = {[p] { return p.isFixed ? p.value - p.base : NAN; }, take},
                 .min = -limit,
                 .max = limit,
                 .decimals = decimals,
                 .emptyAllowed = true}};
    }

    FieldsT Describe() const
    {
        return {Gap(),
                Fixable(ID_Easting, L::IC_Distance, T::DeltaEasting),
                Fixable(ID_Northing, L::IC_Distance, T::DeltaNorthing),
                Fixable(ID_Height, L::IC_Distance, T::DeltaHeight),
                Gap(),
                Fixable(ID_Rotation, L::IC_Angle, T::Rotation, 2 * std::numbers::pi, 5),
                Gap(),
                Fixable(ID_Scale, L::IC_Fraction, TXT::Scale, 0.9999999999, 4)};
    }

    void OnChildFocusGot(long id) override
    {
        FieldPageC::OnChildFocusGot(id);
        ShowKey();
    }

    // A line that was emptied shows its value again: only the key frees it.
    void OnChanged(long id)
    {
        GUI::GetLine(*this, id)->Load();
        ShowKey();
    }

    void ShowKey()
    {
        const bool isFixed = GetParameter(GetFocusId()).isFixed;
        SetFunctionKey(F4, isFixed ? T::ADJST : T::FIX, [this, isFixed] {
            GetParameter(GetFocusId()).isFixed = !isFixed;
            OnChanged(GetFocusId());
        });
    }

    SRSMatchPtsModelC& m_oModel;
};

class FixParamPanelControllerC : public HostC<GUI::ControllerC> {
public:
    explicit FixParamPanelControllerC(SRSMatchPtsModelC& model)
    {
        SetTitleTok(T::FixParameters);
        auto* const page = AddDialog(0, std::make_unique<FixParamDialogC>(model), true);
        SetFunctionKey(F1, TXT::CONT, [this, page] {
            if (page->TakeInput())
                Close(EC_KEY_CONT);
        });
    }
};
} // namespace

MatchPntTablePanelControllerC::MatchPntTablePanelControllerC(const UTL::RefPtrC<SRSMatchPtsModelC>& model)
    : PairTableControllerC(TABLE_TEXTS, GetRules(), model->m_oPairs), m_poMatched(model)
{
    SetModel(model.Get());
    SetFunctionKey(F1, {T::CALC});
    SetFunctionKey(F6, {T::RESID});
    SetFunctionKey(SHF2, TXT::CONF,
                   [this] { Open(std::make_unique<ConfigControllerC>(m_poMatched->GetConfigModel())); });
    SetFunctionKey(SHF5, T::PARAM, [this] { Open(std::make_unique<FixParamPanelControllerC>(*m_poMatched)); });
}

void MatchPntTablePanelControllerC::OnControllerActivated()
{
    ShowCaption(*this);
    PairTableControllerC::OnControllerActivated();
}

bool MatchPntTablePanelControllerC::Calculate()
{
    auto& m = *m_poMatched;
    m.m_oInGrid = m.m_oPairs.pairs;
    for (auto& pair : m.m_oInGrid) {
        if (!BringIntoGrid(pair))
            return false;
    }
    try {
        m.m_oTransformation = Determine(m.m_oInGrid, m.m_oTransformation, m.m_oFixed);
        PPR::TakeResiduals(m.m_oPairs.pairs, m.m_oInGrid);
        return true;
    } catch (const CVT::ErrorC& error) {
        ABL::ShowMessage(ToMessage(error));
        return false;
    }
}

void MatchPntTablePanelControllerC::OnF1Pressed()
{
    if (Calculate())
        Open(std::make_unique<ShiftRotateScaleControllerC>(m_poMatched));
}

void MatchPntTablePanelControllerC::OnF6Pressed()
{
    const auto& config = m_poMatched->GetConfigModel();
    const PPR::ResidualsT limits{config.m_dMaxResidualY, config.m_dMaxResidualX, config.m_dMaxResidualZ};
    if (Calculate())
        Open(std::make_unique<PPR::ResidualControllerC>(RESIDUAL_TEXTS, m_poMatched->m_oPairs, limits));
}
} // namespace COG
