#pragma once

#include "Toolbox/Command.h"

namespace ABL {
// Refuses an application that is running already.
class DefaultExecuteTesterC : public UTL::ExecuteTesterI {
public:
    bool CanExecute() const override;
};

// Refuses to change configuration sets under an application program.
class CnfSetMgmtExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

} // namespace ABL
