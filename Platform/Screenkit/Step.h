#pragma once

#include <functional>

namespace GUI {
// What a key does that only goes on to the next page, point or chainage. Each click on it counts, however quick, also
// when the screen tells what the one before has done: SetFunctionKey(F4, T::NextKey, GUI::StepT{[this] { Step(1); }});
struct StepT {
    std::function<void()> fnStep;
    void operator()() const { fnStep(); }
};
} // namespace GUI
