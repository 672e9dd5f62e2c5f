#pragma once

namespace WBL {
class IconStatusC;
}

namespace WBL {
// The instrument's status icons
class IconStatusC {
public:
    static IconStatusC* Instance();
    static void Cleanup();
    void setBlinkingIcon(bool on, int icon);
};
} // namespace WBL
