#pragma once

#include "Appframe/Shell/ExecuteTester.h"

namespace WBL {
// False: the instrument measures angles only, which the user has been told
bool CheckDistanceMeter();

// For programs that are of no use without distances. They stay in the menu, and say why they don't open.
class DistanceMeterTesterC : public ABL::DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        return DefaultExecuteTesterC::CanExecute() && (MessagesDisabled() || CheckDistanceMeter());
    }
};
} // namespace WBL
