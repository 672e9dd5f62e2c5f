#pragma once

#include "Baselink/ReturnCode.h"
#include "Obsrecords/WMXMeasData.h"

#include <mutex>
#include <string>

namespace TMC {
struct BeepSettingsT {
    bool bSectorBeep = false;
    double dSectorAngle = 1.5707963267948966;
};

// What the measurement collection adds to each record, and how it beeps. Any thread.
class ConfStorageC {
public:
    void setReflectorKind(SDI::WMXMeasDataC::ReflectorKindT);
    SDI::WMXMeasDataC::ReflectorKindT getReflectorKind() const;

    // 16 characters
    void setReflectorName(const std::wstring&);
    std::wstring getReflectorName() const;

    // True: the vertical angle goes on after a distance
    RetCodeT setDefaultMeasKind(bool bRunning);
    bool isDefaultMeasRunning() const;

    RetCodeT getBeepSettings(BeepSettingsT&);
    RetCodeT setBeepSettings(const BeepSettingsT&);

private:
    mutable std::mutex m_oMutex;
    SDI::WMXMeasDataC::ReflectorKindT m_eReflectorKind = SDI::WMXMeasDataC::RK_Circular;
    std::wstring m_strReflectorName;
    bool m_bRunning = true;
    BeepSettingsT m_oBeepSettings;
};
ConfStorageC* getConfStorage();
} // namespace TMC
