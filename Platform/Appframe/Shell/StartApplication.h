#pragma once

#include "Screenkit/Application.h"
#include "Toolbox/Command.h"

#include <memory>

namespace ABL {
// Asks the tester and makes the application the active one, with its number as type.
// 0 started; 1 refused by the tester; 2 no application given. a and b have no effect.
unsigned long StartApplication(std::unique_ptr<GUI::ApplicationC> application,
                               std::unique_ptr<UTL::ExecuteTesterI> tester, unsigned long applicationNumber,
                               unsigned long a, unsigned long b);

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

private:
    unsigned long m_ulApplicationNumber;
};
} // namespace ABL
