#pragma once

#include "Appframe/Shell/CommandFactory.h"
#include "Screenkit/Controller.h"

namespace VK {
// The controller id of the screen that an extra opens; the commands' own numbers are taken by another application's
constexpr unsigned short GetToolId(unsigned long command)
{
    return static_cast<unsigned short>(2100 + command % 100);
}

// The commands 5001 to 5099; one that opens a screen runs as an application of its number.
constexpr bool IsExtra(long command)
{
    return command > 5000 && command < 5100;
}

// A static object offers a command to the methods that list it. Its functions run only while a method is active.
class ExtraCommandC : public ABL::CommandFactoryI {
public:
    struct DefinitionT {
        unsigned long command;
        unsigned short menuTok;
        unsigned long applId;
        void (*run)();

        // Whether the menu has it, and whether it can be chosen now; null: always
        bool (*isAvailable)() = nullptr;
        bool (*canExecute)() = nullptr;
    };

    ExtraCommandC(const DefinitionT&);
    ~ExtraCommandC() override;

    std::unique_ptr<UTL::CommandI> CreateCommandObject() override;
    bool IsAvailable() const override;
    bool CanExecute() const override;
    bool SilentQueryCanExecute() const override { return CanExecute(); }

private:
    const DefinitionT m_oDefinition;
};

// The extras of the active method. Closes with the number of the command that was chosen.
class ExtrasMenuControllerC : public GUI::ControllerC {
public:
    ExtrasMenuControllerC();
};
} // namespace VK
