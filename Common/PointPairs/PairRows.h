#pragma once

#include "Common/PointPairs/Pairs.h"
#include "Screenkit/Controls/ListIterator.h"

namespace PPR {
// The pairs as rows of a table, known by their source point
class ControlPointPairListIteratorC : public GUI::IndexListIteratorC {
public:
    explicit ControlPointPairListIteratorC(PairListT& list) : m_oList(list) {}

    unsigned long GetItemCount() const override { return m_oList.pairs.size(); }
    const StringC& GetText(unsigned long index) const override
    {
        return m_oList.pairs[index].GetSourcePoint().GetPointId();
    }
    unsigned long GetIndex() const override { return m_oList.selected; }
    void SetIndex(unsigned long index) override { m_oList.selected = index; }

    // The list must not be empty.
    PairT& GetCurrentPair() const { return m_oList.pairs[Position()]; }

private:
    PairListT& m_oList;
};
} // namespace PPR
