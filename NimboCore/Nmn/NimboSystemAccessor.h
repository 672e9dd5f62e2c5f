#pragma once

namespace NCF {
class NimboConfiguratorC;
}
namespace NMN {
class NimboSystemAccessorC;
}
namespace NSC {
class NimboStatusControllerC;
class NimboSystemControllerC;
} // namespace NSC

// The configurator of this library
namespace NCF {
class NimboConfiguratorC;
}

namespace NMN {
// All null before the system object exists and after it has gone; callers then skip their action
class NimboSystemAccessorC {
public:
    static NCF::NimboConfiguratorC* getNimboConfigurator();
    static NSC::NimboSystemControllerC* getNimboSystemController();
    static NSC::NimboStatusControllerC* getNimboStatusController();
};
} // namespace NMN
