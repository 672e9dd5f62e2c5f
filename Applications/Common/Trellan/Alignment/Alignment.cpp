#include "Applications/Common/Trellan/Alignment/Alignment.h"

#include "Applications/Common/Trellan/Alignment/ElementEditor.h"
#include "Screenkit/MenuDialog.h"

namespace VKE {
namespace {
class ElementMenuC : public GUI::MenuDialogC {
public:
    ElementMenuC(ChainT chain, bool offersBloss, std::function<void(const ElementKindT&)> onChosen)
        : MenuDialogC(APPLICATION), m_fnOnChosen(std::move(onChosen))
    {
        SetTitleTok(chain == ChainT::Plan ? T::PlanMenuTitle : T::ProfileMenuTitle);
        SetHelpTok(chain == ChainT::Plan ? T::PlanMenuHelp : T::ProfileMenuHelp);
        SetFunctionKey(F1, TXT::CONT, [this] { OnSelectionDone(); });
        unsigned short id = 0;
        for (const ElementKindT& kind : GetElementKinds())
            if (++id; kind.chain == chain && (offersBloss || !kind.isBloss))
                AddItemTok(kind.name, APPLICATION, id);
    }

    void OnSelectionDone() override
    {
        m_fnOnChosen(GetElementKinds()[GetSelected() - 1]);
        Close(EC_KEY_CONT);
    }

private:
    const std::function<void(const ElementKindT&)> m_fnOnChosen;
};

class AlignmentControllerC : public CheckedListC {
public:
    AlignmentControllerC(VKEditorModelC& model, ChainT chain) : CheckedListC(model, M::AlignmentSound), m_eChain(chain)
    {
        const bool isPlan = chain == ChainT::Plan;
        SetTitleTok(isPlan ? T::PlanTitle : T::ProfileTitle);
        AddList(T::Elements, T::ElementsHelp, T::Element);
        AddMapPage(isPlan ? GUI::TextT(TXT::Map) : T::Plot, T::MapHelp);
        m_poList->SetRowKey(F2, TXT::ADD, [this](std::size_t row) { Add(row); });
        m_poList->SetRowKey(F3, TXT::EDIT, [this](std::size_t row) { Edit(row); });
        m_poList->SetRowKey(F4, TXT::DEL, [this](std::size_t row) { Delete(row); });
    }

private:
    const GTK::GtkReference2DC& GetElements() const { return GetRoad().Get(m_eChain); }
    std::size_t CountRows() const override { return GetElements().GetSegmentCount() + 2; }
    bool IsEnd(std::size_t row) const { return row + 1 == CountRows(); }
    const ElementKindT& GetKindAt(std::size_t row) const
    {
        return GetKind(m_eChain, *GetElements().GetSegment(row - 1));
    }
    void Draw() override { DrawChain(m_eChain); }

    RowsC::CellsT GetCells(std::size_t row) const override
    {
        return {m_oModel.FormatChainage(GetRoad().GetChainage(m_eChain, row > 0 ? row - 1 : 0)),
                LoadText(row == 0     ? T::Start
                         : IsEnd(row) ? T::End
                                      : GetKindAt(row).name)};
    }

    void Add(std::size_t row)
    {
        constexpr long DLG_Menu = 1;
        if (IsEnd(row))
            return m_poList->ShowMsgTok(T::NothingBehindEnd);
        const auto open = [=, this](const ElementKindT& kind) {
            Open(std::make_unique<ElementControllerC>(m_oModel, kind, row, true),
                 [=, this](auto&, long code) { m_poList->Select(code == EC_KEY_CONT ? row + 1 : row); });
        };
        DestroyDialog(DLG_Menu);
        AddDialog(DLG_Menu, std::make_unique<ElementMenuC>(m_eChain, GetSettings().jobType == JobTypeT::Rail, open));
        SetActiveDialog(DLG_Menu);
    }

    void Edit(std::size_t row)
    {
        if (row == 0)
            Open(MakeStartPointController(m_oModel, m_eChain));
        else if (IsEnd(row))
            m_poList->ShowMsgTok(T::EndNotEditable);
        else
            Open(std::make_unique<ElementControllerC>(m_oModel, GetKindAt(row), row - 1, false));
    }

    void Delete(std::size_t row)
    {
        if (row == 0 || IsEnd(row))
            return m_poList->ShowMsgTok(T::NotDeletable);
        const auto cells = GetCells(row);
        if (!IsYes(ABL::ShowMessage(M::AskDeleteElement, cells[1], cells[0])))
            return;
        if (const auto movesAll = ConfirmFollowingAdjustment(GetElements(), row))
            ChangeChain(m_oModel, [&](RoadT& road) { return road.Remove(m_eChain, row - 1, *movesAll); });
        m_poList->Select(row);
    }

    std::vector<FindingT> FindFaults() const override
    {
        std::vector<FindingT> findings;
        const auto add = [&](const ABL::MessageIdT& message, const GTK::BreakT& found, const StringC& size) {
            findings.push_back({found.index + 1, ABL::MsgDefC(message, size, GetCells(found.index + 1)[0]), true});
        };
        const auto findGap = [&](std::size_t first) { return GetElements().CheckContinuity(GAP_TOLERANCE, first); };
        for (auto gap = findGap(0); gap; gap = findGap(gap->index + 1))
            add(M::Gap, *gap, GUI::EditDistanceCtrlC::Value2String(gap->value, true));
        for (auto bend = FindBend(m_oModel, m_eChain); bend; bend = FindBend(m_oModel, m_eChain, bend->index + 1))
            add(m_eChain == ChainT::Plan ? M::PlanBendAt : M::ProfileBendAt, *bend,
                GUI::EditAngleCtrlC::Value2String(bend->value, 0, true));
        return findings;
    }

    const ChainT m_eChain;
};
} // namespace

std::unique_ptr<CheckedListC> MakeAlignmentController(VKEditorModelC& model, ChainT chain)
{
    return std::make_unique<AlignmentControllerC>(model, chain);
}

std::optional<GTK::BreakT> FindBend(const VKEditorModelC& model, ChainT chain, std::size_t first)
{
    const SettingsT& settings = model.GetConfig();
    const bool isPlan = chain == ChainT::Plan;
    if (settings.tangentCheck != TangentCheckT::Both &&
        settings.tangentCheck != (isPlan ? TangentCheckT::Plan : TangentCheckT::Profile))
        return std::nullopt;
    return model.GetRoad().Get(chain).CheckTangentContinuity(
        isPlan ? settings.planTolerance : settings.profileTolerance, first);
}
} // namespace VKE
