#pragma once

#include "Toolbox/Text.h"

#include <memory>

namespace GUI {
class IndexListIteratorC;
class ListIteratorC;
} // namespace GUI

namespace GUI {
// What a table or dynamic combo box walks
class ListIteratorC {
public:
    virtual ~ListIteratorC() = default;

    // False at the end
    virtual bool Advance() = 0;

    // False at the beginning
    virtual bool StepBack() = 0;

    // First (false) or last element
    virtual void Reset(bool toEnd) = 0;

    // True for an empty list
    virtual bool IsAtBegin() const = 0;

    // Standing on the last element, or empty
    virtual bool IsAtEnd() const = 0;

    virtual bool Search(const StringC& text, bool nearest);

    // Base: Search
    virtual bool SearchUnique(const StringC& text, bool nearest);

    // The current element's text; empty when there is none
    virtual const StringC& GetElementStr() const;

    // Base: GetElementStr
    virtual const StringC& GetUniqueStr() const;

    virtual unsigned long GetItemCount() const = 0;

    // Base: null (cannot be copied)
    virtual ListIteratorC* Clone() const;

    // Base: true
    virtual bool IsDeletable() const;

    // The current element; base: false
    virtual bool Delete();

    virtual bool IsEmpty() const = 0;

    // Reads the source again, stays on the same element; base: nothing
    virtual void Refresh();

    // The entry "<None>" was chosen or left; base: nothing
    virtual void SelectNone(bool);
};

// Rows known by their number: derive and answer count and text
class IndexListIteratorC : public ListIteratorC {
public:
    virtual const StringC& GetText(unsigned long index) const = 0;

    // Kept here; override both when a model keeps the position
    virtual unsigned long GetIndex() const;

    virtual void SetIndex(unsigned long);
    bool Advance() override;
    bool StepBack() override;
    void Reset(bool toEnd) override;
    bool IsAtBegin() const override;
    bool IsAtEnd() const override;
    bool IsEmpty() const override;
    bool Search(const StringC& text, bool nearest) override;
    const StringC& GetElementStr() const override;

    // DeleteAt, then the position as said below
    bool Delete() override;

protected:
    // Base: false
    virtual bool DeleteAt(unsigned long index);
};

// Rows read from a source and kept here
template <class RowT>
class RowListIteratorC : public IndexListIteratorC {
public:
    unsigned long GetItemCount() const override;
    const StringC& GetText(unsigned long index) const override;
    bool SetSelectedId(long index);
    long GetSelectedId() const;

    // Null beyond the end
    RowT* GetRowData(unsigned long index);

    // Current row, null when empty
    RowT* GetRowData();

    // Sorted by GetKey; false: null, or unique and the key exists
    bool AddRowData(std::unique_ptr<RowT>, bool unique = true);

    void AppendRowData(std::unique_ptr<RowT>);
    virtual void ClearVector();

    // Refresh(true)
    void Refresh() override;

    // Reload: ClearVector, Fill; then the former key is searched
    virtual void Refresh(bool reload);

protected:
    // Reads the source
    virtual void Fill() = 0;

    virtual const StringC& GetKey(const RowT&) const = 0;
};
} // namespace GUI
