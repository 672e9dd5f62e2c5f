#pragma once

#include "Screenkit/Application.h"
#include "Toolbox/Command.h"

#include <memory>

namespace ABL {
// Always the bottom application: the main menu and the menus below it, made anew from the registered commands each time
// they open. While a PIN is pending, its entry covers them.
class GraphicalMainMenuC : public GUI::ApplicationC {
public:
    GraphicalMainMenuC();
    ~GraphicalMainMenuC() override;

    // The "Setup" entry; in the screen thread, before there is a menu
    static void SetupApplCmd(std::unique_ptr<UTL::CommandI> command);

    void OnActiveDialogClosed(long id, long code) override;
    void OnPreviousAppClosed(long code) override;

    // In the screen thread, when something has changed that the functions name: those that show get their texts anew
    static void RefreshFunctions();

    // For the PROG key: opens *Programs*, also over a running application
    static std::unique_ptr<UTL::CommandI> CreateProgramsCommand();

    // Opens what is set to appear after switching on
    static void ShowStartScreen();
};

// Clock, memory-card, job and input-mode icons; SHIFT is shown by the toolkit's title bar
class CommonIconStatusC {
public:
    static CommonIconStatusC* Instance();
    static void Cleanup();

private:
    CommonIconStatusC();
    ~CommonIconStatusC();
    struct StateT;
    std::unique_ptr<StateT> m_poState;
};
} // namespace ABL
