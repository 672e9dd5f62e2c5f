#pragma once

#include "Screenkit/Controller.h"

namespace VK {
class SetupDialogC;

// Where variant, method, mode and project are chosen; each choice is in force and remembered at once. Closes with CONT
// when the project's jobs are in force.
class SetupControllerC : public GUI::ControllerC {
public:
    SetupControllerC();

    void Resume() override;

private:
    void OnInitController() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnControllerClosed(long code) override;

    void ShowKeys();
    void Continue();
    void EditProject(bool choosesJob);
    void ShowDesign();

    SetupDialogC* m_poDialog = nullptr;
};
} // namespace VK
