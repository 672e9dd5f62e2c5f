#include "Screenkit/Controls/ListIterator.h"

#include "Toolbox/Ids.h"

namespace GUI {
namespace {
const StringC NO_TEXT;

// Finds the element for a text among those shown to it one after the other.
class FinderC {
public:
    FinderC(const StringC& text, bool nearest) : m_strText(text), m_bNearest(nearest) {}

    // True: this is it, no other can be better
    bool Show(const StringC& element, unsigned long index)
    {
        const bool isExact = element == m_strText;
        const bool isSame = !m_bSame && UTL::Compare(element, m_strText, true) == 0;
        const bool isNearer = m_bNearest && !m_bSame && UTL::CompareIds(element, m_strText) > 0 &&
                              (!m_bFound || UTL::CompareIds(element, m_strBest) < 0);
        if (isExact || isSame || isNearer) {
            m_bFound = true;
            m_bSame = isExact || isSame;
            m_strBest = element;
            m_ulBest = index;
        }
        return isExact;
    }
    bool IsFound() const { return m_bFound || m_bNearest; }
    unsigned long GetIndex() const { return m_ulBest; }

private:
    const StringC m_strText; // elements may share one buffer with it
    const bool m_bNearest;
    bool m_bFound = false;
    bool m_bSame = false; // but for case
    StringC m_strBest;
    unsigned long m_ulBest = 0;
};

void GoTo(ListIteratorC& iterator, unsigned long index)
{
    for (iterator.Reset(false); index > 0 && iterator.Advance(); --index) {
    }
}
} // namespace

const StringC& ListIteratorC::GetElementStr() const
{
    return NO_TEXT;
}

bool ListIteratorC::Search(const StringC& text, bool nearest)
{
    if (IsEmpty())
        return false;
    unsigned long former = 0;
    while (StepBack())
        ++former;
    FinderC finder(text, nearest);
    unsigned long index = 0;
    do {
        if (finder.Show(GetElementStr(), index))
            return true;
        ++index;
    } while (Advance());
    GoTo(*this, finder.IsFound() ? finder.GetIndex() : former);
    return finder.IsFound();
}

unsigned long IndexListIteratorC::Position() const
{
    const unsigned long count = GetItemCount();
    return count == 0 ? 0 : std::min(GetIndex(), count - 1);
}

bool IndexListIteratorC::SetPosition(unsigned long index)
{
    if (index >= GetItemCount())
        return false;
    SetIndex(index);
    return true;
}

bool IndexListIteratorC::Advance()
{
    if (IsAtEnd())
        return false;
    SetIndex(Position() + 1);
    return true;
}

bool IndexListIteratorC::StepBack()
{
    if (IsAtBegin())
        return false;
    SetIndex(Position() - 1);
    return true;
}

void IndexListIteratorC::Reset(bool toEnd)
{
    SetIndex(toEnd && !IsEmpty() ? GetItemCount() - 1 : 0);
}

bool IndexListIteratorC::IsAtBegin() const
{
    return Position() == 0;
}

bool IndexListIteratorC::IsAtEnd() const
{
    return Position() + 1 >= GetItemCount();
}

bool IndexListIteratorC::Search(const StringC& text, bool nearest)
{
    const unsigned long count = GetItemCount();
    if (count == 0)
        return false;
    FinderC finder(text, nearest);
    for (unsigned long index = 0; index < count && !finder.Show(GetText(index), index); ++index) {
    }
    if (finder.IsFound())
        SetIndex(finder.GetIndex());
    return finder.IsFound();
}

const StringC& IndexListIteratorC::GetElementStr() const
{
    return IsEmpty() ? NO_TEXT : GetText(Position());
}

bool IndexListIteratorC::Delete()
{
    const unsigned long index = Position();
    if (IsEmpty() || !DeleteAt(index))
        return false;
    SetIndex(index);
    SetIndex(Position());
    return true;
}
} // namespace GUI
