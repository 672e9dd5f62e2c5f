#pragma once

#include "Baselink/ReturnCode.h"

namespace SEN {
// Keeps configuration records in step with another user interface on board.
class SyncI {
public:
    virtual ~SyncI() = default;
};
} // namespace SEN

namespace NCF {
// Does nothing without such an interface: every operation answers 0.
class SyncManagerI : public SEN::SyncI {
public:
    virtual RetCodeT syncAll() { return RC_OK; }
    virtual RetCodeT syncBeforeDistMeas() { return RC_OK; }
};
} // namespace NCF
