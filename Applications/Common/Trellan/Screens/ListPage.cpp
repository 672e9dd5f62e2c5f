#include "Applications/Common/Trellan/Screens/ListPage.h"

#include "Applications/Common/Trellan/Shell/Ids.h"

namespace VKE {
void RowsC::Step(bool isForward)
{
    if (!(isForward ? Advance() : StepBack()))
        Reset(!isForward);
}

ListPageC::ListPageC(unsigned short help, RowsC& rows, const std::vector<GUI::TextT>& headers,
                     const std::vector<std::vector<GUI::ColT>>& layouts)
    : TableDialogC(APPLICATION), m_oRows(rows), m_poTable(AddTable(std::make_unique<GUI::ListDynCtrlC>()))
{
    SetHelpTok(help);
    SetAcceptKey(F3);
    m_poTable->SetCols(headers, layouts);
    m_poTable->SetRows(rows, [](RowsC& current, GUI::RowC& row) {
        short column = 0;
        for (const StringC& cell : current.GetCells())
            row.SetCellStr(column++, cell);
    });
}

void ListPageC::SetRowKey(short key, const GUI::TextT& label, std::function<void(std::size_t)> action)
{
    SetFunctionKey(key, label, [this, action = std::move(action)] { action(m_oRows.GetCurrent()); });
    m_aRowKeys.push_back(key);
}

void ListPageC::Select(std::size_t index)
{
    m_oRows.SetIndex(m_oRows.IsEmpty() ? 0 : std::min<std::size_t>(index, m_oRows.GetItemCount() - 1));
    m_poTable->Refresh(false);
    for (const short key : m_aRowKeys)
        EnableFunctionKey(key, !m_oRows.IsEmpty());
}

void ListPageC::OnShow()
{
    Select(m_oRows.GetCurrent());
    TableDialogC::OnShow();
}
} // namespace VKE
