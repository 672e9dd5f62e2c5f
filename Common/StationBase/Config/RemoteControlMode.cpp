#include "Common/StationBase/Config/RemoteControlMode.h"

#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Interface.h"
#include "Common/StationBase/Config/InterfaceTypes.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/Settings/SensorTypeProperties.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
using ABL::DevicesModelC;
using CCF::ConfigSetPtrT;
using CCF::ITF::DevicePtrT;

enum PortT : unsigned char { PORT_Cable = 1, PORT_Hotshoe = 2, PORT_Bluetooth = 3 };
enum HandleT : unsigned char { HANDLE_WG6271 = 7, HANDLE_WG15 = 31 };

NCF::NimboConfiguratorC& Configurator()
{
    return *NMN::NimboSystemAccessorC::getNimboConfigurator();
}

unsigned char GetHandle()
{
    return Configurator().getCommonInterfaceController()->getDeviceIdConnected(PORT_Hotshoe);
}

bool IsFitted(unsigned short port)
{
    const auto* const instrument = Configurator().getSensorTypeProperties();
    return port == PORT_Cable || (port == PORT_Hotshoe && instrument->isKBXHotshoeAvailable()) ||
           (port == PORT_Bluetooth && instrument->isKBXBluetoothAvailable());
}

// The hot shoe has power only while a radio handle is on it.
bool IsUsable(unsigned short port)
{
    const auto handle = GetHandle();
    return IsFitted(port) && (port != PORT_Hotshoe || handle == HANDLE_WG6271 || handle == HANDLE_WG15);
}

// With an item
NCF::TlkConfigC ReadConfig(const ConfigSetPtrT& set)
{
    NCF::TlkConfigC config;
    UTL_VERIFY(config.get(set) == CPI::RC_OK);
    if (config.m_vecItems.empty())
        config.m_vecItems.emplace_back();
    return config;
}

// The radio takes the place of the port's device. False: refused or not stored, and the user knows
bool SwitchOn(NCF::TlkConfigC& config, unsigned char port, const DevicePtrT& radio, const ConfigSetPtrT& set)
{
    using CheckT = ABL::CommonPortCheckC;
    if (!radio || CheckT::Create({NCF::TlkConfigC::ID, port, radio, set})->Execute() == CheckT::PC_Refused)
        return false;
    config.m_vecItems[0].m_bInUse = true;
    config.m_vecItems[0].m_uiRS232PortNum = port;
    return ABL::TellIfNotStored(DevicesModelC::PutDeviceOnPort(radio, port, set) && config.activate(set) == CPI::RC_OK);
}

bool SwitchOff(const ConfigSetPtrT& set)
{
    auto config = ReadConfig(set);
    config.m_vecItems[0].m_bInUse = false;
    return ABL::TellIfNotStored(config.activate(set) == CPI::RC_OK);
}

// Empty: the port has none
DevicePtrT ChooseRadio(unsigned short port, const NCF::TlkConfigItemC& unit, const ConfigSetPtrT& set)
{
    CCF::PortDeviceConfigC ports;
    if (port < PORT_Cable || port > PORT_Bluetooth || !UTL_VERIFY(ports.get(set) == CPI::RC_OK))
        return {};
    const auto present = ports.getDeviceOnPort(static_cast<unsigned char>(port));
    if (port == PORT_Cable)
        return present ? present : DevicesModelC::FindDevice(L"Dravel");
    if (port == PORT_Bluetooth)
        return IsFitted(port) ? present : DevicePtrT();
    if (GetHandle() == HANDLE_WG6271)
        return DevicesModelC::FindDevice(L"WG6271");
    if (GetHandle() == HANDLE_WG15)
        return DevicesModelC::FindDevice(L"WG15");
    return unit.m_uiRS232PortNum == PORT_Hotshoe && IsFitted(port) ? DevicesModelC::FindDevice(unit.m_strDevice)
                                                                   : present;
}
} // namespace

void EnableTLKMode(const ConfigSetPtrT& set, const TLK_ModeT& before)
{
    auto config = ReadConfig(set);
    auto unit = config.m_vecItems[0];
    if (unit.m_bInUse && IsUsable(unit.m_uiRS232PortNum))
        return;
    if (before.m_bOn) {
        unit.m_uiRS232PortNum = static_cast<unsigned char>(before.m_unPortNum);
        unit.m_strDevice = before.m_strDevice;
    }
    if (GetHandle() == HANDLE_WG6271) {
        SwitchOn(config, PORT_Hotshoe, DevicesModelC::FindDevice(L"WG6271"), set);
        return;
    }
    const auto former = DevicesModelC::FindDevice(unit.m_strDevice);
    const unsigned char cable = PORT_Cable;
    SwitchOn(config, IsUsable(unit.m_uiRS232PortNum) ? unit.m_uiRS232PortNum : cable,
             former ? former : DevicesModelC::FindDevice(L"Dravel"), set);
}

void DisableTLKMode(const ConfigSetPtrT& set)
{
    if (MaySwitchOffRemoteControl())
        SwitchOff(set);
}

bool GetTLKMode(TLK_ModeT& mode, const ConfigSetPtrT& set)
{
    mode = {};
    NCF::TlkConfigC config;
    if (!UTL_VERIFY(config.get(set) == CPI::RC_OK) || config.m_vecItems.size() != 1)
        return false;
    const auto& unit = config.m_vecItems[0];
    CCF::PortDeviceConfigC ports;
    const auto device = UTL_VERIFY(ports.get(set) == CPI::RC_OK)
                            ? ports.getDeviceOnPort(static_cast<unsigned char>(unit.m_uiRS232PortNum))
                            : DevicePtrT();
    mode = {unit.m_bInUse, static_cast<unsigned short>(DevicesModelC::GetPortNameNumber(unit.m_uiRS232PortNum)),
            device ? device->getName() : std::wstring()};
    return true;
}

bool SetTLKMode(const TLK_ModeT& mode, const ConfigSetPtrT& set)
{
    if (!mode.m_bOn)
        return SwitchOff(set);
    auto config = ReadConfig(set);
    return SwitchOn(config, static_cast<unsigned char>(mode.m_unPortNum),
                    ChooseRadio(mode.m_unPortNum, config.m_vecItems[0], set), set);
}
} // namespace WBL
