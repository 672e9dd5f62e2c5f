#pragma once

#include "Baselink/Config.h"
#include "Baselink/Device.h"
#include "Baselink/Interface.h"
#include "Baselink/ReturnCode.h"

#include <array>
#include <numbers>
#include <string>
#include <vector>

// The platform's records. File id = id − 2000 in user sets.
namespace CCF {
// One use of a port; base of the core's interface items.
struct InterfConfigItemC {
    bool m_bInUse = false;
    unsigned char m_ucMode = 0;
    unsigned char m_uiRS232PortNum = 1;

    virtual ~InterfConfigItemC() = default;
    virtual void setDefault();
    void Fields(RecordStreamC& s) { s(m_bInUse, m_ucMode, m_uiRS232PortNum); }
};

// The record's use bit when one of its items in use is on the port, else 0.
template <class Record>
unsigned long GetItemsPortUse(const Record& oRecord, unsigned char ucPort)
{
    const auto IsOnPort = [=](const auto& oItem) { return oItem.m_bInUse && oItem.m_uiRS232PortNum == ucPort; };
    return std::ranges::any_of(oRecord.m_vecItems, IsOnPort) ? ITF::GetPortUseBit(Record::ID) : 0;
}

// Number of items, then room for so many.
template <class Item>
void ItemFields(RecordStreamC& s, std::vector<Item>& vecItems, std::size_t unSlots)
{
    auto ucCount = static_cast<unsigned char>(vecItems.size());
    s(ucCount);
    s.Slots(vecItems, ucCount, unSlots);
}

class KeyboardDisplayConfigC : public SystemConfigC<KeyboardDisplayConfigC> {
public:
    static constexpr unsigned short ID = 20;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    enum ScreenIllumT : std::int32_t { SI_Off = 0, SI_AlwaysOn = 1, SI_1Min = 2, SI_2Min = 3, SI_5Min = 4 };
    enum KeyIllumT : std::int32_t { KI_Off = 0, KI_AlwaysOn = 1, KI_AsScreen = 2 };
    enum HeatingT : short { HT_Off = 0, HT_Automatic = 1, HT_On = 2 };
    enum BeepT : unsigned char { BP_Off = 0, BP_Soft = 1, BP_Loud = 2 };

    ScreenIllumT m_eScreenIllum = SI_Off;
    KeyIllumT m_eKeyIllum = KI_Off;
    short m_nContrast = 50; // percent
    HeatingT m_eHeating = HT_Off;
    short m_nBrightness = 3; // 1 to 5
    short m_nFurther = 0;
    bool m_bTouchScreenOn = true;
    BeepT m_eScreenBeep = BP_Soft;

    RetCodeT getTouchScreenAvailability(bool* pbAvailable);

    // Keyboards with screen, 1 or 2.
    short getNumberOfAvailableKDMs();

    void Fields(RecordStreamC& s)
    {
        s(m_eScreenIllum, m_eKeyIllum, m_nContrast).As<short>(m_eHeating);
        s(m_nBrightness, m_nFurther, m_bTouchScreenOn).As<unsigned char>(m_eScreenBeep);
    }
};

// The name of the user set, which its file name cannot always hold.
struct SetNameConfigC : UserConfigC<SetNameConfigC> {
    static constexpr unsigned short ID = 2010;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    std::wstring m_strName;

    void Fields(RecordStreamC& s) { s(m_strName); }
};

// Which device is on which port.
struct PortDeviceConfigC : UserConfigC<PortDeviceConfigC> {
    static constexpr unsigned short ID = 2011;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;
    static constexpr std::size_t PORTS = 9;

    // Empty = none.
    ITF::DevicePtrT getDeviceOnPort(unsigned char ucPort) const;

    // RC_FAILED when another device is on the port: this replaces none.
    RetCodeT setDeviceActiveOnPort(const ITF::DevicePtrT&, unsigned char ucPort);
    RetCodeT setDeviceInactive(const ITF::DevicePtrT&);

    void Fields(RecordStreamC& s) { s(m_astrDevices); }

protected:
    RetCodeT activateInSystem(USR::CommonUserConfigSetC&) override;

private:
    std::array<std::wstring, PORTS> m_astrDevices;
};

// Export of jobs. It is kept beside the records, in an archive of the set.
struct ExportJobConfigC {
    static constexpr unsigned short ID = 2014;

    std::vector<InterfConfigItemC> m_vecItems;

    RetCodeT get(const ConfigSetPtrT& = {});
    RetCodeT activate(const ConfigSetPtrT& = {});
    unsigned long IsPortUsed(unsigned char ucPort) const { return GetItemsPortUse(*this, ucPort); }
};

// Internet.
struct SerialNetConfigC : UserConfigC<SerialNetConfigC> {
    static constexpr unsigned short ID = 2015;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    std::vector<InterfConfigItemC> m_vecItems;

    void Fields(RecordStreamC& s) { ItemFields(s, m_vecItems, 1); }
    unsigned long IsPortUsed(unsigned char ucPort) const override { return GetItemsPortUse(*this, ucPort); }
};

struct AntennaConfigC : UserConfigC<AntennaConfigC> {
    static constexpr unsigned short ID = 2111;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    std::wstring m_strName;
    float m_fHeight = 0;
    bool m_bHasData = false;

    void Fields(RecordStreamC& s) { s(m_strName, m_fHeight, m_bHasData); }
};

struct OccupationConfigC : UserConfigC<OccupationConfigC> {
    static constexpr unsigned short ID = 2112;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    bool m_bAutoOccupy = false, m_bAutoStop = false, m_bAutoStore = false;
    long m_lStopCriterion = 0;

    void Fields(RecordStreamC& s) { s(m_bAutoOccupy, m_bAutoStop, m_bAutoStore, m_lStopCriterion); }
};

struct RawDataLogConfigC : UserConfigC<RawDataLogConfigC> {
    static constexpr unsigned short ID = 2113;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    bool m_bOn = false;
    unsigned long m_ulIntervalMs = 1000;

    void Fields(RecordStreamC& s) { s(m_bOn, m_ulIntervalMs); }
};

struct SatSettingsConfigC : UserConfigC<SatSettingsConfigC> {
    static constexpr unsigned short ID = 2114;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    short m_nSbasService = 0;
    double m_dCutOffAngle = std::numbers::pi / 18;

    void Fields(RecordStreamC& s) { s(m_nSbasService, m_dCutOffAngle); }
};

struct RtmeInItemC : InterfConfigItemC {
    std::wstring m_strDevice;

    void Fields(RecordStreamC& s) { s(m_bInUse, m_ucMode, m_uiRS232PortNum, m_strDevice); }
};

// Real-time input.
struct RtmeInConfigC : UserConfigC<RtmeInConfigC> {
    static constexpr unsigned short ID = 2115;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    std::vector<RtmeInItemC> m_vecItems;

    void Fields(RecordStreamC& s) { ItemFields(s, m_vecItems, 2); }
    unsigned long IsPortUsed(unsigned char ucPort) const override { return GetItemsPortUse(*this, ucPort); }
};

struct ZephStnAntennaConfigC : UserConfigC<ZephStnAntennaConfigC> {
    static constexpr unsigned short ID = 2121;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    std::wstring m_strName;
    float m_fHeight = 0;
    bool m_bHasData = false;

    void Fields(RecordStreamC& s) { s(m_strName, m_fHeight, m_bHasData); }
};

struct ZephStnRawDataLogConfigC : UserConfigC<ZephStnRawDataLogConfigC> {
    static constexpr unsigned short ID = 2122;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    bool m_bOn = false;
    unsigned long m_ulIntervalMs = 1000;

    void Fields(RecordStreamC& s) { s(m_bOn, m_ulIntervalMs); }
};

struct ZephAntennaConfigC : UserConfigC<ZephAntennaConfigC> {
    static constexpr unsigned short ID = 2132;
    static constexpr unsigned char VERSION = 1, OLDEST = 1;

    std::vector<InterfConfigItemC> m_vecItems;

    void Fields(RecordStreamC& s) { ItemFields(s, m_vecItems, 1); }
    unsigned long IsPortUsed(unsigned char ucPort) const override { return GetItemsPortUse(*this, ucPort); }
};

// The antenna on the instrument …
extern const wchar_t* const wszZEPHSTATION;

// … and with its nine variants.
extern const wchar_t* const c_aszZephStationAntennas[10];
} // namespace CCF
