#pragma once

#include "Toolbox/Ids.h"
#include "Toolbox/Text.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace GUI {
// What a table or dynamic combo box walks. Walk all elements with
//     if (!it.IsEmpty()) { it.Reset(false); do { ... } while (it.Advance()); }
class ListIteratorC {
public:
    virtual ~ListIteratorC() = default;

    // False at the end
    virtual bool Advance() = 0;

    // False at the beginning
    virtual bool StepBack() = 0;

    // First (false) or last element
    virtual void Reset(bool toEnd) = 0;

    // Standing on the first element, or empty
    virtual bool IsAtBegin() const = 0;

    // Standing on the last element, or empty
    virtual bool IsAtEnd() const = 0;

    // Exact: the element with that text becomes current, or false with the position unchanged. Nearest: the smallest
    // element not below the text, else the first; true unless the list is empty. Ignores case. The base walks the list.
    virtual bool Search(const StringC& text, bool nearest);

    // The same in the texts of GetUniqueStr; base: Search
    virtual bool SearchUnique(const StringC& text, bool nearest) { return Search(text, nearest); }

    // The current element's text; empty when there is none
    virtual const StringC& GetElementStr() const;
    virtual const StringC& GetUniqueStr() const { return GetElementStr(); }

    virtual unsigned long GetItemCount() const = 0;

    // The current element's place from 0 and the way to a place, for iterators that know it without walking; the base
    // does not: -1 and false. Long lists need it to scroll by touch.
    virtual long GetPosition() const { return -1; }
    virtual bool SetPosition(unsigned long) { return false; }

    // Null: cannot be copied
    virtual ListIteratorC* Clone() const { return nullptr; }

    virtual bool IsDeletable() const { return true; }

    // Removes the current element; the next one becomes current, or the last
    virtual bool Delete() { return false; }

    virtual bool IsEmpty() const = 0;

    // Reads the source again and stays on the same element
    virtual void Refresh() {}

    // The entry "<None>" was chosen or left
    virtual void SelectNone(bool) {}
};

// Rows known by their number: derive and answer count and text. A position beyond the end counts as the last row.
class IndexListIteratorC : public ListIteratorC {
public:
    virtual const StringC& GetText(unsigned long index) const = 0;

    // Kept here; override both when a model keeps the position. Painting a table moves it.
    virtual unsigned long GetIndex() const { return m_ulIndex; }
    virtual void SetIndex(unsigned long index) { m_ulIndex = index; }

    long GetPosition() const override { return static_cast<long>(Position()); }
    bool SetPosition(unsigned long index) override;
    bool Advance() override;
    bool StepBack() override;
    void Reset(bool toEnd) override;
    bool IsAtBegin() const override;
    bool IsAtEnd() const override;
    bool IsEmpty() const override { return GetItemCount() == 0; }
    bool Search(const StringC& text, bool nearest) override;
    const StringC& GetElementStr() const override;
    bool Delete() override;

protected:
    virtual bool DeleteAt(unsigned long) { return false; }

    // The current row; 0 when empty
    unsigned long Position() const;

private:
    unsigned long m_ulIndex = 0;
};

// Rows read from a source and kept here, known by their key.
template <class RowT>
class RowListIteratorC : public IndexListIteratorC {
public:
    unsigned long GetItemCount() const override { return static_cast<unsigned long>(m_oRows.size()); }
    const StringC& GetText(unsigned long index) const override { return GetKey(*m_oRows.at(index)); }

    bool SetSelectedId(long index);

    // -1 when empty
    long GetSelectedId() const { return IsEmpty() ? -1 : static_cast<long>(Position()); }

    // Null beyond the end
    RowT* GetRowData(unsigned long index) { return index < m_oRows.size() ? m_oRows[index].get() : nullptr; }

    // Current row, null when empty
    RowT* GetRowData() { return GetRowData(Position()); }

    // Sorted by the key. False: null, or unique and the key exists.
    bool AddRowData(std::unique_ptr<RowT>, bool unique = true);

    void AppendRowData(std::unique_ptr<RowT> row)
    {
        if (row)
            m_oRows.push_back(std::move(row));
    }
    virtual void ClearVector() { m_oRows.clear(); }

    void Refresh() override { Refresh(true); }

    // Reload: fills the rows anew and stays on the same key, else at the same place
    virtual void Refresh(bool reload);

protected:
    // Reads the source
    virtual void Fill() = 0;
    virtual const StringC& GetKey(const RowT&) const = 0;

private:
    std::vector<std::unique_ptr<RowT>> m_oRows;
};

template <class RowT>
bool RowListIteratorC<RowT>::SetSelectedId(long index)
{
    if (index < 0 || static_cast<size_t>(index) >= m_oRows.size())
        return false;
    SetIndex(static_cast<unsigned long>(index));
    return true;
}

template <class RowT>
bool RowListIteratorC<RowT>::AddRowData(std::unique_ptr<RowT> row, bool unique)
{
    if (!row)
        return false;
    const auto isBelow = [this](const StringC& key, const std::unique_ptr<RowT>& other) {
        return UTL::CompareIds(key, GetKey(*other)) < 0;
    };
    const auto place = std::upper_bound(m_oRows.begin(), m_oRows.end(), GetKey(*row), isBelow);
    // "1" and "01" stand together, but are two keys.
    for (auto other = place; unique && other != m_oRows.begin();) {
        const StringC& key = GetKey(**--other);
        if (UTL::Compare(key, GetKey(*row), true) == 0)
            return false;
        if (UTL::CompareIds(key, GetKey(*row)) != 0)
            break;
    }
    m_oRows.insert(place, std::move(row));
    return true;
}

template <class RowT>
void RowListIteratorC<RowT>::Refresh(bool reload)
{
    if (!reload)
        return;
    const StringC former = GetElementStr();
    ClearVector();
    Fill();
    Search(former, false);
}
} // namespace GUI
