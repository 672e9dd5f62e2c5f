#include "Common/StationBase/MeasCtrl/BullsEyeDrawCtrl.h"

namespace WBL {
namespace {
constexpr unsigned short BITMAP_Station = 194;
constexpr unsigned short BITMAP_Reflector = 196;
constexpr short FARTHER = 8;
} // namespace

BullsEyeDrawCtrlC::BullsEyeDrawCtrlC() = default;

void BullsEyeDrawCtrlC::SetOrientation(OrientationT orientation)
{
    m_eOrientation = orientation;
}

void BullsEyeDrawCtrlC::Draw()
{
    // Only the way to go: the target is beyond the rings.
    const bool isArrow = m_eOrientation == OR_Arrow && GetScaleFactorType() != 0;
    BeginDraw();
    ABL::BullsEyeDrawCtrlC::Draw();
    DrawBullsEye();
    if (!isArrow) {
        DrawScale();
        DrawDesignPoint();
    }
    if (m_eOrientation != OR_Arrow && m_eOrientation != OR_Line && ShowOriLine())
        DrawOriLine();
    if (m_eOrientation != OR_Arrow && m_eOrientation != OR_Arc && ShowOriArc())
        DrawOriArc();
    const bool isNorth = m_eOrientation == OR_South || m_eOrientation == OR_North;
    if (IsValid() && !isNorth)
        DrawCompass();
    DrawOrientation();
    if (isArrow && IsValid()) {
        DrawBullsEyeDashes();
        DrawArrow();
    } else if (IsValid()) {
        DrawReflector();
    }
    EndDraw();
}

void BullsEyeDrawCtrlC::DrawOrientation()
{
    switch (m_eOrientation) {
    case OR_FromStation:
    case OR_ToStation:
        return DrawStationSymbol(m_eOrientation == OR_ToStation);
    case OR_South:
    case OR_North:
        return DrawNorthSymbol(m_eOrientation == OR_North);
    case OR_Sun:
        return DrawSunSymbol();
    case OR_Point:
        return DrawOriPointSymbol();
    case OR_Line:
        return IsValid() ? DrawOriLine() : void();
    case OR_Arc:
        return IsValid() ? DrawOriArc() : void();
    case OR_Arrow:
        return;
    }
}

// Farther than the scale goes it stands at the edge, in its direction.
void BullsEyeDrawCtrlC::DrawReflector()
{
    constexpr double EDGE = 500;
    double x = GetPointDistX();
    double y = GetPointDistY();
    const double distance = std::hypot(x, y);
    if (GetScaleFactorType() == FARTHER && distance > 0) {
        x *= EDGE / distance;
        y *= EDGE / distance;
    }
    const bool isMirrored = m_eOrientation == OR_ToStation || m_eOrientation == OR_South;
    const double pixels = (isMirrored ? -1 : 1) * GetScaleLen() / GetScaleFactor();
    const auto left = static_cast<short>(GetCenterX() + static_cast<short>(x * pixels) - 5);
    const auto top = static_cast<short>(GetCenterY() - static_cast<short>(y * pixels) - 23);
    Bitmap(left, top, BITMAP_Reflector, false);
}

void BullsEyeDrawCtrlC::DrawStationSymbol(bool above)
{
    const int half = GetScaleLen() / 2;
    Bitmap(GetCenterX(), static_cast<short>(GetCenterY() + (above ? -half : half)), BITMAP_Station, true);
}
} // namespace WBL
