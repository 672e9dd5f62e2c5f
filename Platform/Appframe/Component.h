#pragma once

#include "Baselink/Task.h"
#include "Screenkit/DesktopTask.h"

namespace ABL {
class ApplicationTaskC;
class ComponentC;
class PresentationMgrTaskC;
} // namespace ABL

namespace ABL {
class ComponentC : public BSS::TSK::SysComponentContainerC {
public:
    ComponentC();
};
class ApplicationTaskC : public GUI::DesktopTaskC {
public:
    ApplicationTaskC();

protected:
    // Loads the applications; common icons, configuration subject, PIN entry, main menu, start screen
    void OnTaskStart() override;

    // Closes all applications without asking, releases the singletons of this library
    void OnTaskEnd() override;
};
class PresentationMgrTaskC : public GUI::SubSystemC {
public:
    PresentationMgrTaskC();

protected:
    // The screen toolkit's
    void OnTaskStart() override;
    void OnTaskEnd() override;
};
} // namespace ABL
