#pragma once

#include "Baselink/Interface.h"

namespace NCF::ITF {
// The instrument's ports: 0 to 5 serial, 6 to 8 network.
class NimboPortControllerC : public CCF::ITF::CommonPortControllerC {
public:
    void setupPorts() override;
    void enablePorts() override;
};

class NimboInterfControllerC : public CCF::ITF::CommonInterfControllerC {
public:
    using CommonInterfControllerC::CommonInterfControllerC;
    void createPortController() override;
};
} // namespace NCF::ITF
