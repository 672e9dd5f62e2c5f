#include "Appframe/Shell/StartApplication.h"

#include "Baselink/Loader.h"
#include "Toolbox/Log.h"

namespace ABL {
unsigned long StartApplication(std::unique_ptr<GUI::ApplicationC> application,
                               std::unique_ptr<UTL::ExecuteTesterI> tester, unsigned long applicationNumber,
                               unsigned long, unsigned long)
{
    if (!application)
        return 2;
    if (tester) {
        tester->SetCommandId(applicationNumber);
        if (!tester->CanExecute())
            return 1;
    }
    AppLoadSyncHandlerC::StartingApp(applicationNumber);
    application->SetType(applicationNumber);
    GUI::AppMgntC::SetActiveApp(std::move(application));
    return 0;
}

void AppLoadSyncHandlerC::StartingApp(unsigned long applicationNumber)
{
    UTL_LOG(UTL::LL_TRACE, "Starting application %lu\n", applicationNumber);
}

LibraryLoaderC::LibraryLoaderC(unsigned long applicationNumber) : m_ulApplicationNumber(applicationNumber) {}

bool LibraryLoaderC::LoadLibrary()
{
    return std::ranges::any_of(LOD::APP::AppLoadManagerC::getInstance()->getLoadedApps(),
                               [this](const auto& app) { return app.getId() == m_ulApplicationNumber; });
}
} // namespace ABL
