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
        const RankT rank = GetRank(element);
        const bool isBefore = rank == m_eBest && rank < RankT::Same && UTL::CompareIds(element, m_strBest) < 0;
        if (rank > m_eBest || isBefore) {
            m_eBest = rank;
            m_strBest = element;
            m_ulBest = index;
        }
        return rank == RankT::Exact;
    }
    bool IsFound() const { return m_eBest != RankT::None || m_bNearest; }
    unsigned long GetIndex() const { return m_ulBest; }

private:
    // Same: but for case. Typing a number leads to what begins with it, not to the next value.
    enum class RankT { None, Above, Begins, Same, Exact };

    RankT GetRank(const StringC& element) const
    {
        if (element == m_strText)
            return RankT::Exact;
        if (UTL::Compare(element, m_strText, true) == 0)
            return RankT::Same;
        if (!m_bNearest)
            return RankT::None;
        if (UTL::Compare(std::wstring_view(element).substr(0, m_strText.size()), m_strText, true) == 0)
            return RankT::Begins;
        return UTL::CompareIds(element, m_strText) > 0 ? RankT::Above : RankT::None;
    }

    const StringC m_strText; // elements may share one buffer with it
    const bool m_bNearest;
    RankT m_eBest = RankT::None;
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
