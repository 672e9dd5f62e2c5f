#pragma once

#include "Toolbox/Command.h"

namespace ABL {
class CnfSetMgmtExecTesterC;
class DefaultExecuteTesterC;
class MemoryCardExecTesterC;
} // namespace ABL

namespace ABL {
class DefaultExecuteTesterC : public UTL::ExecuteTesterI {
public:
    bool CanExecute() const override;
};
class CnfSetMgmtExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};
class MemoryCardExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};
} // namespace ABL
