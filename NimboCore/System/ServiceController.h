#pragma once

#include "Baselink/Task.h"
#include "NimboCore/Settings/NimboConfigurator.h"

#include <mutex>

namespace CSV {
// Central services: version queries.
class ServiceControllerC : public BSS::TSK::SysComponentC {
public:
    // Copies the record; the configurator calls it at the end of its configure.
    void update(const NCF::NimboVersionC&);

    // A copy; any thread.
    NCF::NimboVersionC getVersion() const;

private:
    mutable std::mutex m_oMutex;
    NCF::NimboVersionC m_oVersion;
};
} // namespace CSV
