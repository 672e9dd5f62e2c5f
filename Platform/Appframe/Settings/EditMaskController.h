#pragma once

#include "Screenkit/Controller.h"

namespace ABL {
// Edits one of the display masks; CONT stores it.
class EditMaskControllerC : public GUI::ControllerC {
public:
    explicit EditMaskControllerC(short maskNumber);
    void OnF1Pressed() override;
};
} // namespace ABL
