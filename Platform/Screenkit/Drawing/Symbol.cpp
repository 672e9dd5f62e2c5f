#include "Screenkit/Drawing/Symbol.h"

namespace GUI {
SymbolC::~SymbolC() = default;

void LineSymbolC::SetLinePattern(unsigned long pattern)
{
    m_ulPattern = pattern;
    m_nStyle = 1;
}

unsigned long LineSymbolC::GetLinePattern() const
{
    return m_nStyle == 1 ? m_ulPattern : m_nStyle == 4 ? DASH_DOT : PLAIN;
}

void LineSymbolC::SetArrow(const GMP::RefCountPtrC<ArrowDefC>& arrow, short position)
{
    m_poArrow = arrow;
    m_nArrowPosition = position;
}

void PointSymbolIconC::SetBitmap(unsigned short bitmap, short hotSpot, short rotation)
{
    m_unBitmap = bitmap;
    m_nHotSpot = hotSpot;
    m_nRotation = rotation;
}
} // namespace GUI
