#pragma once

#include "Baselink/ReturnCode.h"
#include "Obsrecords/WMXMeasData.h"

#include <string>

namespace TMC {
class ConfStorageC;
struct BeepSettingsT;
} // namespace TMC

namespace TMC {
struct BeepSettingsT {
    bool bSectorBeep = false;
    double dSectorAngle = 1.5707963267948966;
};

// What the measurement collection adds to each record
class ConfStorageC {
public:
    // 16 characters
    void setReflectorKind(SDI::WMXMeasDataC::ReflectorKindT);
    void setReflectorName(const std::wstring&);

    RetCodeT setDefaultMeasKind(bool bRunning);
    RetCodeT getBeepSettings(BeepSettingsT&);
    RetCodeT setBeepSettings(const BeepSettingsT&);
};
ConfStorageC* getConfStorage();
} // namespace TMC
