#include "Appframe/Map/BullsEyeDrawCtrl.h"

#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/Units.h"

#include <numbers>

namespace ABL {
namespace {
constexpr double RINGS[] = {0.5, 1, 2, 5, 10, 50, 100, 500};
constexpr short FARTHER = 8;
constexpr short MARGIN = 12; // for the reflector on the outer ring, and the symbols
constexpr short SYMBOL = 10; // half the height of the symbols in the corner
constexpr unsigned short TARGET = 230;
constexpr unsigned short POINT = 263;
constexpr GUI::ColorT BLACK{0, 15, 0};
constexpr GUI::ColorT SOLID{0, 0, 1};
constexpr GUI::ColorT GREY{9, 15, 0};

short Round(double value)
{
    return static_cast<short>(std::lround(value));
}
} // namespace

void BullsEyeDrawCtrlC::SetPointDistances(double x, double y)
{
    m_dX = x;
    m_dY = y;
}

void BullsEyeDrawCtrlC::SetOriLine(double offset, double angle)
{
    m_dLineOffset = offset;
    m_dLineAngle = angle;
}

void BullsEyeDrawCtrlC::SetOriArc(double offset, double tangentAngle, double radius)
{
    m_dArcOffset = offset;
    m_dArcAngle = tangentAngle;
    m_dArcRadius = radius;
}

short BullsEyeDrawCtrlC::GetScaleLen() const
{
    return static_cast<short>(std::max(std::min(GetWidth(), GetHeight()) / 2 - MARGIN, 1));
}

short BullsEyeDrawCtrlC::GetScaleFactorType() const
{
    const double distance = std::hypot(m_dX, m_dY);
    const auto* const ring = std::find_if(std::begin(RINGS), std::end(RINGS), [=](double r) { return distance <= r; });
    return static_cast<short>(ring - std::begin(RINGS));
}

double BullsEyeDrawCtrlC::GetScaleFactor() const
{
    return RINGS[std::min<short>(GetScaleFactorType(), FARTHER - 1)];
}

GUI::PointT BullsEyeDrawCtrlC::At(double radius, double angle) const
{
    return {Round(GetCenterX() + radius * std::sin(angle)), Round(GetCenterY() - radius * std::cos(angle))};
}

void BullsEyeDrawCtrlC::Draw()
{
    BeginDraw();
    Clear();
    EndDraw();
}

void BullsEyeDrawCtrlC::DrawBullsEye()
{
    const short radius = GetScaleLen();
    const short x = GetCenterX();
    const short y = GetCenterY();
    Circle(x, y, radius, {9, 14, 1});
    Circle(x, y, static_cast<short>(radius / 2), {9, 15, 1});
    Line(static_cast<short>(x - radius), y, static_cast<short>(x + radius), y, {12, 15, 0});
    Line(x, static_cast<short>(y - radius), x, static_cast<short>(y + radius), {12, 15, 0});
}

// What the outer ring stands for, in the user's unit
void BullsEyeDrawCtrlC::DrawScale()
{
    const double shown = GUI::UnitDistanceC::ConvertStdTo(GetScaleFactor());
    const bool isWhole = std::abs(shown - std::round(shown)) < 0.005;
    const StringC text = (GetScaleFactorType() == FARTHER ? L">" : L"") + GUI::FixedText(shown, isWhole ? 0 : 1) +
                         L" " + GUI::UnitDistanceC::GetUnitAbbreviation();
    Text(static_cast<short>(GetWidth() - TextWidth(text, 4) - 3), static_cast<short>(GetHeight() - 13), text, BLACK, 4);
}

void BullsEyeDrawCtrlC::DrawBullsEyeDashes()
{
    for (int i = 0; i < 12; ++i) {
        const double angle = i * std::numbers::pi / 6;
        const GUI::PointT from = At(GetScaleLen() - (i % 3 == 0 ? 8 : 4), angle);
        const GUI::PointT to = At(GetScaleLen(), angle);
        Line(from.x, from.y, to.x, to.y, GREY);
    }
}

void BullsEyeDrawCtrlC::DrawDesignPoint()
{
    Bitmap(GetCenterX(), GetCenterY(), TARGET, true);
}

void BullsEyeDrawCtrlC::DrawCurve(const std::function<std::pair<double, double>(double along)>& curve)
{
    const double metres = GetScaleFactor();
    const double pixels = GetScaleLen() / metres;
    constexpr int STEPS = 60;
    std::optional<GUI::PointT> former;
    for (int i = 0; i <= STEPS; ++i) {
        const auto [x, y] = curve((2.0 * i / STEPS - 1) * 1.5 * metres);
        const GUI::PointT point{Round(GetCenterX() + x * pixels), Round(GetCenterY() - y * pixels)};
        const bool isInside = std::hypot(x, y) <= metres;
        if (isInside && former)
            Line(former->x, former->y, point.x, point.y, BLACK, 2);
        former = isInside ? std::optional(point) : std::nullopt;
    }
}

void BullsEyeDrawCtrlC::DrawOriLine()
{
    const double s = std::sin(m_dLineAngle);
    const double c = std::cos(m_dLineAngle);
    DrawCurve(
        [=, this](double along) { return std::pair(m_dLineOffset * c + along * s, along * c - m_dLineOffset * s); });
}

// Positive radii turn to the right
void BullsEyeDrawCtrlC::DrawOriArc()
{
    const double s = std::sin(m_dArcAngle);
    const double c = std::cos(m_dArcAngle);
    if (m_dArcRadius == 0 || std::isnan(m_dArcRadius))
        return;
    DrawCurve([=, this](double along) {
        const double turn = along / m_dArcRadius;
        const double forward = std::abs(turn) > std::numbers::pi ? std::nan("") : m_dArcRadius * std::sin(turn);
        const double right = m_dArcOffset + m_dArcRadius * (1 - std::cos(turn));
        return std::pair(right * c + forward * s, forward * c - right * s);
    });
}

// A mark on the outer ring, where north is
void BullsEyeDrawCtrlC::DrawCompass()
{
    const double radius = GetScaleLen();
    const GUI::PointT mark[] = {At(radius - 1, m_dOrientation), At(radius + 8, m_dOrientation - 5 / radius),
                                At(radius + 8, m_dOrientation + 5 / radius)};
    Polygon(mark, 3, SOLID);
    const GUI::PointT letter = At(radius - 8, m_dOrientation);
    Text(static_cast<short>(letter.x - TextWidth(L"N", 4) / 2), static_cast<short>(letter.y - 6), L"N", BLACK, 4);
}

void BullsEyeDrawCtrlC::DrawNorthSymbol(bool up)
{
    const short x = SYMBOL;
    const short y = SYMBOL + 3;
    const short tip = up ? -SYMBOL : SYMBOL;
    const GUI::PointT arrow[] = {{x, static_cast<short>(y + tip)},
                                 {static_cast<short>(x + 4), static_cast<short>(y - tip)},
                                 {x, static_cast<short>(y - tip / 2)},
                                 {static_cast<short>(x - 4), static_cast<short>(y - tip)}};
    Polygon(arrow, 4, SOLID);
    Text(static_cast<short>(x + 7), static_cast<short>(y - 6), L"N", BLACK, 4);
}

void BullsEyeDrawCtrlC::DrawSunSymbol()
{
    const short centre = SYMBOL + 3;
    Circle(centre, centre, 4, {0, 12, 1});
    for (int i = 0; i < 8; ++i) {
        const double angle = i * std::numbers::pi / 4;
        Line(Round(centre + 6 * std::sin(angle)), Round(centre - 6 * std::cos(angle)),
             Round(centre + 9 * std::sin(angle)), Round(centre - 9 * std::cos(angle)), BLACK);
    }
}

void BullsEyeDrawCtrlC::DrawOriPointSymbol()
{
    Bitmap(SYMBOL + 3, SYMBOL + 3, POINT, true);
}

void BullsEyeDrawCtrlC::DrawArrow()
{
    const double length = 0.8 * GetScaleLen();
    const double tail = std::numbers::pi + m_dArrow;
    const GUI::PointT arrow[] = {At(length, m_dArrow), At(0.75 * length, tail - 0.5), At(0.35 * length, tail),
                                 At(0.75 * length, tail + 0.5)};
    Polygon(arrow, 4, SOLID);
}
} // namespace ABL
