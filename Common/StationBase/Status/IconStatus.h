#pragma once

#include <memory>

namespace WBL {
// Keeps the instrument's status icons up to date: target recognition, reflector, distance meter, compensator and face,
// remote link, battery
class IconStatusC {
public:
    static IconStatusC* Instance();
    static void Cleanup();
    ~IconStatusC();

    // One icon blinks at a time; off: its picture is back
    void setBlinkingIcon(bool on, int icon);

private:
    IconStatusC();
    struct StateT;
    std::unique_ptr<StateT> m_poState;
};
} // namespace WBL
