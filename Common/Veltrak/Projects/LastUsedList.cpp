#include "Common/Veltrak/Projects/LastUsedList.h"

#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Messages.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/List.h"

namespace VK {
LastUsedListDialogC::LastUsedListDialogC(LastUsedItemIteratorC& items) : TableDialogC(APPL_Road), m_oItems(items)
{
    enum : short { CO_Name, CO_Date, CO_Time };
    constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
    auto* const table = AddTable(std::make_unique<GUI::ListDynCtrlC>());
    table->SetCols({T::Name, T::Date, T::Time},
                   {{{CO_Name, 180}, {CO_Date, 108, RIGHT}}, {{CO_Name, 180}, {CO_Time, 108, RIGHT}}});
    table->SetRows(items, [](LastUsedItemIteratorC& rows, GUI::RowC& row) {
        const LastUsedItemC& item = rows.GetItem(rows.GetPosition());
        row.SetCellStr(CO_Name, item.name);
        row.SetCellStr(CO_Date, GUI::EditDateCtrlC::Date2String(item.creationTime, false));
        row.SetCellStr(CO_Time, GUI::EditTimeCtrlC::Time2String(item.creationTime, false));
    });
    SetAcceptKey(F1);
}

void LastUsedListDialogC::RefreshTable()
{
    const bool isByName = m_oItems.GetSortOrder() == SortOrderT::ByName;
    SetFunctionKey(SHF5, isByName ? T::SortByUseKey : T::SortByNameKey, [this, isByName] {
        m_oItems.SetSortOrder(isByName ? SortOrderT::ByLastUse : SortOrderT::ByName);
        RefreshControls();
    });
    static_cast<GUI::ListDynCtrlC*>(GetTable())->Refresh(false);
}

void LastUsedListDialogC::AskToDelete(const StringC& kind)
{
    if (!m_oItems.IsEmpty() &&
        ABL::ShowMessage(MSG::AskDelete, kind + L" " + m_oItems.GetElementStr()) == GUI::MessageDialogC::MBR_Yes)
        m_oItems.Delete();
    RefreshControls();
}
} // namespace VK
