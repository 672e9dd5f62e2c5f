#include "Screenkit/Controls/Slider.h"

#include "Screenkit/Controls/Field.h"
#include "Screenkit/Drawing/Canvas.h"
#include "Screenkit/Keys.h"

namespace GUI {
namespace {
constexpr short VALUE_WIDTH = 40;
constexpr short KNOB = 7;
} // namespace

bool SliderCtrlC::SetValues(long value, long min, long max, bool)
{
    if (min >= max)
        return false;
    m_lMin = min;
    m_lMax = max;
    return SetValue(value);
}

bool SliderCtrlC::SetValue(long value)
{
    m_lValue = std::clamp(value, m_lMin, m_lMax);
    SetChangedByUser(false);
    Invalidate();
    return true;
}

void SliderCtrlC::ShowValue(short x, short y, bool show)
{
    m_bShowValue = show;
    m_oValueOffset = {x, y};
    Invalidate();
}

void SliderCtrlC::MoveByUser(long value)
{
    value = std::clamp(value, m_lMin, m_lMax);
    if (value == m_lValue || GetCtrlState() != CS_ReadWrite)
        return;
    m_lValue = value;
    SetChangedByUser(true);
    Invalidate();
    NotifyUser(NC_ON_SLIDER_MOVED);
}

bool SliderCtrlC::OnKeyPress(wchar_t key, bool pressed)
{
    if (!m_bKeys || (key != KEY_LEFT && key != KEY_RIGHT))
        return true;
    if (pressed)
        MoveByUser(m_lValue + (key == KEY_LEFT ? -m_lStep : m_lStep));
    return false;
}

RectT SliderCtrlC::GetTrack() const
{
    RectT track = GetSize();
    track.left += 6;
    track.right -= 8;
    if (m_bShowValue)
        track.right -= VALUE_WIDTH;
    return track;
}

bool SliderCtrlC::OnMouseClick(bool inside, bool penDown, const PointT& point)
{
    if (!inside || !penDown)
        return true;
    OnPenMove(point);
    return false;
}

// The knob goes to the pen, in whole steps from the lower end
void SliderCtrlC::OnPenMove(const PointT& point)
{
    const RectT track = GetTrack();
    const double part = double(point.x - track.left) / std::max(track.Width() - 1, 1);
    const double steps = std::round(std::clamp(part, 0.0, 1.0) * double(m_lMax - m_lMin) / double(m_lStep));
    MoveByUser(part >= 1 ? m_lMax : m_lMin + std::lround(steps) * m_lStep);
}

void SliderCtrlC::Paint(CanvasC& canvas)
{
    const Theme::RgbT ink = PaintFieldGround(canvas, *this);
    const RectT track = GetTrack();
    const short middle = static_cast<short>((track.top + track.bottom) / 2);
    const double part = double(m_lValue - m_lMin) / double(m_lMax - m_lMin);
    const short knob = static_cast<short>(track.left + std::lround(part * (track.Width() - 1)));
    const Theme::RgbT rest = HasFocus() ? ink : Theme::FAINT;
    canvas.Fill({track.left, middle, track.right, middle}, rest);
    canvas.Fill({track.left, static_cast<short>(middle - 1), knob, static_cast<short>(middle + 1)}, ink);
    canvas.Fill({static_cast<short>(knob - KNOB / 2), static_cast<short>(middle - 5),
                 static_cast<short>(knob + KNOB / 2), static_cast<short>(middle + 5)},
                ink);
    if (!m_bShowValue)
        return;
    RectT value = FieldTextRect(GetSize());
    value.left = static_cast<short>(GetSize().right - VALUE_WIDTH + m_oValueOffset.x);
    value.right += m_oValueOffset.x;
    value.top += m_oValueOffset.y;
    value.bottom += m_oValueOffset.y;
    canvas.Text(value, std::to_wstring(m_lValue), FONT_STANDARD, TA_RIGHT, ink);
}
} // namespace GUI
