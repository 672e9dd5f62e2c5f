#pragma once

#include "Baselink/Task.h"
#include "Screenkit/DesktopTask.h"

#include <memory>

namespace ABL {
// The part of the system that the layer above derives from; it adds the tasks.
class ComponentC : public BSS::TSK::SysComponentContainerC {
public:
    ComponentC();
};

// The screens' task with all applications
class ApplicationTaskC : public GUI::DesktopTaskC {
public:
    ApplicationTaskC();
    ~ApplicationTaskC() override;

protected:
    // Loads the applications; common icons, configuration subject, PIN entry, main menu, start screen
    void OnTaskStart() override;

    // Closes all applications without asking, releases the singletons of this library
    void OnTaskEnd() override;

private:
    struct ObserversT;
    std::unique_ptr<ObserversT> m_poObservers;
};

// The screen toolkit as part of the system
class PresentationMgrTaskC : public GUI::SubSystemC {
public:
    PresentationMgrTaskC();

protected:
    void OnTaskStart() override;
    void OnTaskEnd() override;
};
} // namespace ABL
