#pragma once

#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/TableDialog.h"

namespace VKE {
inline constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;

// The rows of a list, asked from their source whenever they are needed. The first cell names a row.
class RowsC : public GUI::IndexListIteratorC {
public:
    using CellsT = std::vector<StringC>;

    RowsC(std::function<std::size_t()> count, std::function<CellsT(std::size_t)> cells)
        : m_fnCount(std::move(count)), m_fnCells(std::move(cells))
    {}

    unsigned long GetItemCount() const override { return m_fnCount(); }
    const StringC& GetText(unsigned long index) const override { return m_strText = m_fnCells(index).at(0); }
    CellsT GetCells() const { return m_fnCells(Position()); }

    // 0 when there is none
    std::size_t GetCurrent() const { return Position(); }

    // Round the ends
    void Step(bool isForward);

private:
    const std::function<std::size_t()> m_fnCount;
    const std::function<CellsT(std::size_t)> m_fnCells;
    mutable StringC m_strText;
};

// A table of such rows, which outlive it. ENTER on a row is EDIT.
class ListPageC : public GUI::TableDialogC {
public:
    ListPageC(unsigned short help, RowsC&, const std::vector<GUI::TextT>& headers,
              const std::vector<std::vector<GUI::ColT>>& layouts);

    static auto Make(unsigned short help, RowsC& rows, const std::vector<GUI::TextT>& headers,
                     const std::vector<std::vector<GUI::ColT>>& layouts)
    {
        return std::make_unique<ListPageC>(help, rows, headers, layouts);
    }

    // A key that needs a row
    void SetRowKey(short key, const GUI::TextT& label, std::function<void(std::size_t)> action);

    // Also after the source has changed; beyond the end it is the last row.
    void Select(std::size_t index);

    void OnShow() override;

private:
    RowsC& m_oRows;
    GUI::ListDynCtrlC* m_poTable;
    std::vector<short> m_aRowKeys;
};
} // namespace VKE
