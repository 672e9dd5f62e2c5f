#pragma once

namespace NCF {
class NimboConfiguratorC;
}
namespace NSC {
class NimboStatusControllerC;
class NimboSystemControllerC;
} // namespace NSC

namespace NMN {
// The objects of CMN::CommonSystemAccessorC as this library's own classes. All null before the system object exists and
// after it has gone; callers then skip their action.
class NimboSystemAccessorC {
public:
    static NCF::NimboConfiguratorC* getNimboConfigurator();
    static NSC::NimboSystemControllerC* getNimboSystemController();
    static NSC::NimboStatusControllerC* getNimboStatusController();
};
} // namespace NMN
