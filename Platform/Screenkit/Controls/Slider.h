#pragma once

#include "Screenkit/Controls/BaseCtrl.h"

namespace GUI {
// A value between two ends that is moved rather than typed. Values outside the range are brought to its ends.
class SliderCtrlC : public BaseCtrlC, public InputValidationC {
public:
    // False: min is not below max
    bool SetValues(long value, long min, long max, bool redraw = true);
    bool SetValue(long);
    long GetValue() const { return m_lValue; }

    // How far one key press goes; 1 at construction
    void SetScale(long step) { m_lStep = std::max(step, 1L); }

    // LEFT and RIGHT move it; true at construction
    void EnableKeyNavigation(bool enable) { m_bKeys = enable; }

    // The number beside the slider, moved by x, y
    void ShowValue(short x, short y, bool show);

    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;
    void OnPenMove(const PointT&) override;

protected:
    void Paint(CanvasC&) override;

private:
    void MoveByUser(long value);
    RectT GetTrack() const;

    long m_lValue = 0;
    long m_lMin = 0;
    long m_lMax = 100;
    long m_lStep = 1;
    bool m_bKeys = true;
    bool m_bShowValue = false;
    PointT m_oValueOffset{};
};
} // namespace GUI
