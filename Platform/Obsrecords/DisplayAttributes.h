#pragma once

#include <cstdint>

namespace SDI {

// How a line of a drawing is shown.
class DisplayAttributesC {
public:
    enum LineStyleT : std::int32_t { LS_Solid = 0, LS_Dashed = 1, LS_Dotted = 2, LS_DashDot = 3, LS_DashDotDot = 4 };

    // Red in the lowest byte, then green, blue.
    unsigned long GetColour() const { return m_ulColour; }
    void SetColour(unsigned long value) { m_ulColour = value; }
    long GetLineStyle() const { return m_lLineStyle; }
    void SetLineStyle(long value) { m_lLineStyle = value; }
    unsigned short GetLineThickness() const { return m_usLineThickness; }
    void SetLineThickness(unsigned short value) { m_usLineThickness = value; }
    bool operator==(const DisplayAttributesC&) const = default;

private:
    unsigned long m_ulColour = 0;
    long m_lLineStyle = 0;
    unsigned short m_usLineThickness = 0;
};
} // namespace SDI
