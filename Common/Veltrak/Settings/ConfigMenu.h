#pragma once

#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"

namespace VK {
// The project settings and those of every variant. Closes with the screen that was chosen.
class ConfigMenuControllerC : public GUI::ControllerC {
public:
    ConfigMenuControllerC();

private:
    void OnActiveControllerClosed(long id, long code) override;
};

// Switches the road's methods on and off
class MethodsConfigControllerC : public GUI::ControllerC {
public:
    MethodsConfigControllerC();

private:
    void Store(const GUI::StandardDialogC&);
};
} // namespace VK
