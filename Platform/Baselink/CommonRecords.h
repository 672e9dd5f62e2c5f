#pragma once

#include "Baselink/Config.h"
#include "Baselink/Device.h"
#include "Baselink/ReturnCode.h"

#include <string>
#include <vector>

namespace CCF {
class KeyboardDisplayConfigC;
struct AntennaConfigC;
struct InterfConfigItemC;
struct OccupationConfigC;
struct PortDeviceConfigC;
struct RawDataLogConfigC;
struct RtmeInConfigC;
struct RtmeInItemC;
struct SatSettingsConfigC;
struct SerialNetConfigC;
struct ZephAntennaConfigC;
struct ZephStnAntennaConfigC;
struct ZephStnRawDataLogConfigC;
} // namespace CCF

namespace CCF {
// One use of a port; base of the core's interface items
struct InterfConfigItemC {
    bool m_bInUse = false;
    unsigned char m_ucMode = 0;
    unsigned char m_uiRS232PortNum = 1;
    virtual ~InterfConfigItemC() = default;
    virtual void setDefault();
};

// 20
class KeyboardDisplayConfigC : public SystemConfigC<KeyboardDisplayConfigC> {
public:
    long m_lScreenIllum = 0;
    long m_lKeyIllum = 0;
    short m_nContrast = 50;
    short m_nHeating = 0;
    short m_nBrightness = 3;
    short m_nFurther = 0;
    bool m_bTouchScreenOn = true;
    bool m_bScreenBeep = true;
    RetCodeT getTouchScreenAvailability(bool* pbAvailable);

    // Keyboards with screen, 1 or 2
    short getNumberOfAvailableKDMs();
};

// 2015 internet
struct SerialNetConfigC : UserConfigC<SerialNetConfigC> {
    std::vector<InterfConfigItemC> m_vecItems;
};

// 2011
struct PortDeviceConfigC : UserConfigC<PortDeviceConfigC> {
    // Empty = none
    ITF::DevicePtrT getDeviceOnPort(unsigned char ucPort) const;

    // Replaces none
    RetCodeT setDeviceActiveOnPort(const ITF::DevicePtrT&, unsigned char ucPort);

    RetCodeT setDeviceInactive(const ITF::DevicePtrT&);
};

// 2111
struct AntennaConfigC : UserConfigC<AntennaConfigC> {
    std::wstring m_strName;
    float m_fHeight = 0;
    bool m_bHasData = false;
};

// 2112
struct OccupationConfigC : UserConfigC<OccupationConfigC> {
    bool m_bAutoOccupy = false, m_bAutoStop = false, m_bAutoStore = false;
    long m_lStopCriterion = 0;
};

// 2113
struct RawDataLogConfigC : UserConfigC<RawDataLogConfigC> {
    bool m_bOn = false;
    unsigned long m_ulIntervalMs = 1000;
};

// 2114
struct SatSettingsConfigC : UserConfigC<SatSettingsConfigC> {
    short m_nSbasService = 0;
    double m_dCutOffAngle = 0.1745;
};

struct RtmeInItemC : InterfConfigItemC {
    std::wstring m_strDevice;
};

// 2115 real-time input
struct RtmeInConfigC : UserConfigC<RtmeInConfigC> {
    std::vector<RtmeInItemC> m_vecItems;
};

// 2121
struct ZephStnAntennaConfigC : UserConfigC<ZephStnAntennaConfigC> {
    std::wstring m_strName;
    float m_fHeight = 0;
    bool m_bHasData = false;
};

// 2122
struct ZephStnRawDataLogConfigC : UserConfigC<ZephStnRawDataLogConfigC> {
    bool m_bOn = false;
    unsigned long m_ulIntervalMs = 1000;
};

// 2132
struct ZephAntennaConfigC : UserConfigC<ZephAntennaConfigC> {
    std::vector<InterfConfigItemC> m_vecItems;
};

// The antenna on the instrument …
extern const wchar_t* const wszZEPHSTATION;

// … and with its nine variants
extern const wchar_t* const c_aszZephStationAntennas[10];
} // namespace CCF
