#include "Applications/Common/Trellan/Alignment/ElementEditor.h"

#include "Registry/Texts.h"

namespace VKE {
namespace {
std::vector<MethodT> GetMethods(const ElementKindT& kind)
{
    std::vector<MethodT> methods;
    for (const auto& each : kind.methods) {
        FieldsT& inputs = methods.emplace_back(each.method).inputs;
        inputs.insert(inputs.begin(), kind.common.begin(), kind.common.end());
    }
    return methods;
}
} // namespace

ElementControllerC::ElementControllerC(VKEditorModelC& model, const ElementKindT& kind, std::size_t index, bool isNew)
    : MethodEditorC(model, true,
                    {kind.help,
                     GetMethods(kind),
                     kind.details,
                     {.inverses = true, .points = kind.takesPoints},
                     &(model.GetConfig().*kind.method)}),
      m_oKind(kind),
      m_unIndex(index),
      m_poStored(isNew ? nullptr : GetRoad().Get(kind.chain).GetSegment(index))
{
    SetTitleTok(kind.title);
    AddMapPage(kind.chain == ChainT::Plan ? GUI::TextT(TXT::Map) : T::Plot, T::MapHelp);
    if (kind.chain == ChainT::Profile)
        OfferGradeFormat(SHF5, kind.name != T::Curve);
}

ValuesC ElementControllerC::Reset()
{
    m_poElement = m_poStored;
    if (m_poStored)
        return Describe(m_oKind.chain, *m_poStored, GetRoad().GetChainage(m_oKind.chain, m_unIndex));
    const ValuesC values = Propose(GetRoad(), m_oKind.chain, m_unIndex);
    return m_oKind.isBloss ? values.With(F_Law, GMP::SegmentC::GT_BLOSS) : values;
}

std::optional<ValuesC> ElementControllerC::Compute(std::size_t method, const ValuesC& inputs)
{
    const auto& [fields, make, refusal] = m_oKind.methods[method];
    const SegmentPtrT element = make(inputs);
    if (!element) {
        ABL::ShowMessage(refusal.value_or(m_oKind.refusal), L"");
        return std::nullopt;
    }
    const ValuesC values = Describe(m_oKind.chain, *element, inputs[F_StartChainage]);
    m_poElement = IsStored(*element, values) ? m_poStored : element;
    return values;
}

// A flat curve shows its radius in the radius alone.
bool ElementControllerC::IsStored(const GMP::SegmentC& element, const ValuesC& values) const
{
    if (!m_poStored || !GTK::IsSameElement(element, *m_poStored))
        return false;
    const ValuesC stored = Describe(m_oKind.chain, *m_poStored, values[F_StartChainage]);
    return std::ranges::none_of(std::array{F_Radius, F_StartRadius, F_EndRadius, F_K}, [&](FieldT field) {
        return std::abs(values[field] - stored[field]) >= GTK::TOLERANCE;
    });
}

bool ElementControllerC::IsEndCoordAccepted() const
{
    if (!GetSettings().confirmsEndPoint)
        return true;
    const StringC x = GUI::EditDistanceCtrlC::Value2String(m_poElement->GetToPoint().GetX(), true);
    const StringC y = GUI::EditDistanceCtrlC::Value2String(m_poElement->GetToPoint().GetY(), true);
    if (m_oKind.chain == ChainT::Profile)
        return IsYes(ABL::ShowMessage(M::AskEndHeight, y));
    const bool isNorthFirst = GUI::ConfigC::Instance()->GetFormatGrid() == GUI::ConfigC::NorthEast;
    return IsYes(isNorthFirst ? ABL::ShowMessage(M::AskEndNorthEast, y, x)
                              : ABL::ShowMessage(M::AskEndEastNorth, x, y));
}

bool ElementControllerC::Accept()
{
    if (!m_poElement || !IsEndCoordAccepted())
        return false;
    if (m_poElement == m_poStored)
        return true;
    const ChainT chain = m_oKind.chain;
    const auto movesAll = ConfirmFollowingAdjustment(GetRoad().Get(chain), m_unIndex + (m_poStored ? 1 : 0));
    if (!movesAll) {
        Close(EC_KEY_ESC);
        return false;
    }
    return ChangeChain(m_oModel, [&](RoadT& road) {
        return m_poStored ? road.Replace(chain, m_unIndex, *m_poElement, *movesAll)
                          : road.Insert(chain, m_unIndex, *m_poElement, *movesAll);
    });
}

std::optional<bool> ConfirmFollowingAdjustment(const GTK::GtkReference2DC& elements, std::size_t first)
{
    const SegmentPtrT next = elements.GetSegment(first);
    return next ? AskMovesAll(M::AskMoveFollowing, elements.IsProfile() || GTK::IsLineOrArc(*next)) : true;
}

bool ChangeChain(VKEditorModelC& model, const std::function<bool(RoadT&)>& edit)
{
    return model.Change([&](RoadT& road) {
        const bool isFitted = edit(road);
        if (!isFitted)
            ABL::ShowMessage(M::AdjustmentFailed);
        return isFitted;
    });
}
} // namespace VKE
