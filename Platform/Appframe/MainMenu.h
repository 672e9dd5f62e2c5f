#pragma once

#include "Screenkit/Application.h"

#include <memory>

namespace ABL {
class CommonIconStatusC;
class GraphicalMainMenuC;
} // namespace ABL
namespace UTL {
class CommandI;
}

namespace ABL {
// Always the bottom application
class GraphicalMainMenuC : public GUI::ApplicationC {
    // The "Setup" entry; any thread, also before the menu exists
public:
    static void SetupApplCmd(std::unique_ptr<UTL::CommandI> command);
};

// Clock, memory-card, job and input-mode icons; SHIFT is shown by the toolkit's title bar
class CommonIconStatusC {
public:
    static CommonIconStatusC* Instance();
    static void Cleanup();
};
} // namespace ABL
