#pragma once

#include "Baselink/Task.h"
#include "NimboCore/Ncf/NimboConfigurator.h"

namespace CSV {
class ServiceControllerC;
}

// Version record of the configurator
namespace NCF {
class NimboVersionC;
}

namespace CSV {
// Central services: version queries
class ServiceControllerC : public BSS::TSK::SysComponentC {
public:
    // Copies the record; the configurator calls it at the end of its configure
    void update(const NCF::NimboVersionC&);

    // thread-safe copy
    NCF::NimboVersionC getVersion() const;
};
} // namespace CSV
