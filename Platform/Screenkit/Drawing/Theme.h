#pragma once

// The look of the screen: every colour, height and font size of the toolkit stands here.
namespace GUI::Theme {

// Rows of the screen, from the top
inline constexpr short STATUS_TOP = 0, STATUS_HEIGHT = 19;
inline constexpr short TITLE_TOP = 19, TITLE_HEIGHT = 17;
inline constexpr short TABS_TOP = 36, TABS_HEIGHT = 17;
inline constexpr short CONTENT_TOP = 38, CONTENT_BOTTOM = 203;
inline constexpr short MESSAGE_TOP = 204, MESSAGE_HEIGHT = 18;
inline constexpr short KEYS_TOP = 222, KEYS_HEIGHT = 18, KEY_WIDTH = 53;

inline constexpr short LINE_HEIGHT = 16;
inline constexpr short ICON_WIDTH = 24;
inline constexpr short SCROLL_WIDTH = 5;                // at the right edge of lists and long dialogs
inline constexpr short SCROLL_TOUCH = SCROLL_WIDTH + 1; // a touch there scrolls; what stands before it is a line's
inline constexpr short MARGIN = 4;                      // from the screen's edge to the first letter
inline constexpr short COLON = 153;

// Colours, 0xAARRGGBB
using RgbT = unsigned int;
inline constexpr RgbT PAPER = 0xFFFFFFFF;      // content, fields
inline constexpr RgbT INK = 0xFF101820;        // values and texts
inline constexpr RgbT LABEL = 0xFF3A4854;      // labels of lines, headers of tables
inline constexpr RgbT FAINT = 0xFF98A4AE;      // disabled texts
inline constexpr RgbT RULE = 0xFFC8D0D7;       // separators, frames at rest
inline constexpr RgbT SHADE = 0xFFEDF1F4;      // headers of tables, message line, every second thing
inline constexpr RgbT ACCENT = 0xFF12507F;     // title bar, focus
inline constexpr RgbT ON_ACCENT = 0xFFFFFFFF;  // texts on it
inline constexpr RgbT FIELD = 0xFFFFF8D6;      // a field being edited
inline constexpr RgbT ALARM = 0xFFB3261E;      // errors
inline constexpr RgbT WARNING = 0xFF9A6200;    // warnings
inline constexpr RgbT GOOD = 0xFF1E7B3A;       // locked, full, ready
inline constexpr RgbT STATUS = 0xFFDDE4EA;     // status bar
inline constexpr RgbT KEY_BAR = 0xFF1F2D38;    // behind the keys
inline constexpr RgbT KEY = 0xFF3A4C5A;        // a key
inline constexpr RgbT ON_KEY = 0xFFFFFFFF;     // its label
inline constexpr RgbT ON_KEY_OFF = 0xFF8695A1; // the label of a disabled key
inline constexpr RgbT VEIL = 0x90FFFFFF;       // over what lies below a message

// A grey level of drawings, 0 black to 15 white
constexpr RgbT Grey(unsigned char ucLevel)
{
    return 0xFF000000 | 0x111111 * (ucLevel > 15 ? 15u : ucLevel);
}
} // namespace GUI::Theme
