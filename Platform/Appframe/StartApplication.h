#pragma once

#include "Screenkit/Application.h"

#include <memory>

namespace ABL {
class AppLoadSyncHandlerC;
class CommandListingC;
class LibraryLoaderC;
} // namespace ABL
namespace UTL {
class ExecuteTesterI;
}

namespace ABL {
unsigned long StartApplication(std::unique_ptr<GUI::ApplicationC> application,
                               std::unique_ptr<UTL::ExecuteTesterI> tester, unsigned long applicationNumber,
                               unsigned long a, unsigned long b);
// 0 started; 1 refused by the tester; 2 no application given

// Told by code that starts an application by itself
class AppLoadSyncHandlerC {
public:
    static void StartingApp(unsigned long applicationNumber);
};

// Are a plug-in's factories there to be used?
class LibraryLoaderC {
public:
    explicit LibraryLoaderC(unsigned long applicationNumber);

    // False: not installed
    bool LoadLibrary();
};

// Given to GUI::AppMgntC::GetNumberOfRunningCmdTypes(types, listing)
class CommandListingC : public GUI::CommandListingI {
public:
    static CommandListingC* Instance();
    unsigned long GetCommandTypes(unsigned long commandId) const override;
};
} // namespace ABL
