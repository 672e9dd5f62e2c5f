#pragma once

#include "Common/PointPairs/PairEditor.h"
#include "Common/PointPairs/PairRows.h"

namespace GUI {
class ListDynCtrlC;
}

namespace PPR {
// Tokens of the application's texts
struct TableTextsT {
    unsigned long application;

    // The title has a %d for the pairs in use.
    int title, help;
    int sourceColumn, targetColumn, useColumn;
    UseTextsT uses;
    int useKey;
    ABL::MessageIdT askDelete;
    EditorTextsT editor;
};

// The pairs with NEW, EDIT, DEL and the use key on F2 to F5. The other keys are the application's:
//     SetFunctionKey(F6, T::RESID, [this] { if (Calculate()) Open(std::make_unique<PPR::ResidualControllerC>(…)); });
class PairTableControllerC : public GUI::ControllerC {
public:
    // The list outlives the screen.
    PairTableControllerC(const TableTextsT&, PairRulesT, PairListT&);

    void OnControllerActivated() override;

    // When points have moved, what was computed from them closes.
    void Resume() override;

    // Destroys the child, and refreshes
    void OnActiveControllerClosed(long id, long code) override;

protected:
    // After the list was changed from outside
    void RefreshTable();

    // A child, until it closes. Ids 0 and 1 are the editor's
    void Open(std::unique_ptr<GUI::ControllerC>, long id = CTL_Other);

private:
    enum ChildT : long { CTL_New, CTL_Edit, CTL_Other };

    void OpenEditor(const PairT* edited);
    void Delete();
    void StepUse();

    const TableTextsT m_oTexts;
    const PairRulesT m_oRules;
    PairListT& m_oList;
    ControlPointPairListIteratorC* m_poRows;
    GUI::ListDynCtrlC* m_poTable;
};
} // namespace PPR
