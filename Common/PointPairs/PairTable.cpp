#include "Common/PointPairs/PairTable.h"

#include "Appframe/Shell/Message.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace PPR {
PairTableControllerC::PairTableControllerC(const TableTextsT& texts, PairRulesT rules, PairListT& list)
    : m_oTexts(texts), m_oRules(std::move(rules)), m_oList(list)
{
    enum ColumnT : short { SOURCE, TARGET, USE };
    SetTxtApplicationId(texts.application);
    SetFunctionKey(F2, TXT::NEW, [this] { OpenEditor(nullptr); });

    auto& dialog = *AddDialog(0, std::make_unique<GUI::TableDialogC>(texts.application), true);
    dialog.SetHelpTok(texts.help);
    m_poTable = dialog.AddTable(std::make_unique<GUI::ListDynCtrlC>());
    m_poTable->SetCols({texts.sourceColumn, texts.targetColumn, texts.useColumn},
                       {{{SOURCE, 117}, {TARGET, 117}, {USE, 54, GUI::ListConfigColsC::AL_RIGHT}}});
    m_poRows = m_poTable->SetRows(std::make_unique<ControlPointPairListIteratorC>(list), [this](auto& rows, auto& row) {
        const PairT& pair = rows.GetCurrentPair();
        row.SetCellStr(SOURCE, pair.GetSourcePoint().GetPointId());
        row.SetCellStr(TARGET, pair.GetDestinationPoint().GetPointId());
        row.SetCell(USE, m_oTexts.uses[static_cast<std::size_t>(GetUse(pair))]);
    });
}

void PairTableControllerC::OnControllerActivated()
{
    ReadAnew(m_oList, m_oRules);
    RefreshTable();
    ControllerC::OnControllerActivated();
}

void PairTableControllerC::Resume()
{
    if (ReadAnew(m_oList, m_oRules)) {
        DestroyController(CTL_Other);
        RefreshTable();
    }
    ControllerC::Resume();
}

void PairTableControllerC::RefreshTable()
{
    const auto used =
        std::ranges::count_if(m_oList.pairs, [](const PairT& pair) { return GetUse(pair) != UseT::None; });
    GetDialog(0)->SetTitleStr(
        UTL::Format(GUI::TextT(m_oTexts.title).Resolve(m_oTexts.application), static_cast<int>(used)));
    m_poTable->Refresh(false);
    if (m_oList.pairs.empty()) {
        for (const short key : {F3, F4, F5})
            HideFunctionKey(key);
        return;
    }
    SetFunctionKey(F3, TXT::EDIT, [this] { OpenEditor(&m_poRows->GetCurrentPair()); });
    SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    SetFunctionKey(F5, m_oTexts.useKey, [this] { StepUse(); });
}

void PairTableControllerC::Open(std::unique_ptr<GUI::ControllerC> child, long id)
{
    AddController(id, std::move(child));
    SetActiveController(id);
}

void PairTableControllerC::OpenEditor(const PairT* edited)
{
    Open(
        std::make_unique<PairEditorControllerC>(m_oTexts.application, m_oTexts.editor, m_oRules, m_oList.pairs, edited),
        edited ? CTL_Edit : CTL_New);
}

void PairTableControllerC::OnActiveControllerClosed(long id, long code)
{
    const auto* const editor = dynamic_cast<PairEditorControllerC*>(GetController(id));
    if (editor && code == EC_KEY_CONT) {
        if (id == CTL_New) {
            m_oList.selected = m_oList.pairs.size();
            m_oList.pairs.emplace_back();
        }
        m_poRows->GetCurrentPair() = editor->GetPair();
        ReadAnew(m_oList, m_oRules); // its points are known from now on
    }
    DestroyController(id);
    RefreshTable();
}

void PairTableControllerC::Delete()
{
    if (ABL::ShowMessage(m_oTexts.askDelete) != ABL::AnswerT::MBR_Yes)
        return;
    const long place = m_poRows->GetPosition();
    m_oList.pairs.erase(m_oList.pairs.begin() + place);
    m_oList.selected = static_cast<std::size_t>(std::max(place - 1, 0L));
    RefreshTable();
}

void PairTableControllerC::StepUse()
{
    PairT& pair = m_poRows->GetCurrentPair();
    SetUse(pair, GetNextUse(GetUse(pair), m_oRules.hasPartialUses));
    RefreshTable();
}
} // namespace PPR
