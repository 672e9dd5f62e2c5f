// The functions of MeasCtrl/Functions.h that switch the remote-control unit on and off.
#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Interface.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/MeasCtrl/Functions.h"
#include "NimboCore/Ncf/InterfaceConfigs.h"
#include "NimboCore/Ncf/NimboConfigurator.h"
#include "NimboCore/Ncf/SensorTypeProperties.h"
#include "NimboCore/Nmn/NimboSystemAccessor.h"
#include "Registry/Messages.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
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

// One that the user has deleted comes back.
DevicePtrT FindDevice(const std::wstring& name)
{
    auto& devices = Configurator().getCommonInterfaceController()->getDeviceCollection();
    if (!name.empty() && !devices.findByName(name))
        devices.addFactoryDevices();
    return devices.findByName(name);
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

// The unit shares a port with data output and remote commands only. False: the user was told who has it
bool IsPortFree(unsigned char port, const ConfigSetPtrT& set)
{
    constexpr std::pair<unsigned long, unsigned short> Others[] = {
        {0x800, 8283}, {0x10, 5506}, {0x80, 5501}, {0x8000, 8832}, {0x10000, 5438}};
    const auto users = Configurator().IsPortUsed(port, set);
    for (const auto& [bit, token] : Others) {
        if (users & bit) {
            const auto name = RSC::LoadTxt(0, token);
            ABL::ShowMessage(MSG::PortTaken, name, name);
            return false;
        }
    }
    return true;
}

// The radio takes the place of the port's device.
bool SwitchOn(NCF::TlkConfigC& config, unsigned char port, const DevicePtrT& radio, const ConfigSetPtrT& set)
{
    CCF::PortDeviceConfigC ports;
    if (!radio || !IsPortFree(port, set) || !UTL_VERIFY(ports.get(set) == CPI::RC_OK))
        return false;
    if (const auto former = ports.getDeviceOnPort(port))
        UTL_VERIFY(ports.setDeviceInactive(former) == CPI::RC_OK);
    config.m_vecItems[0].m_bInUse = true;
    config.m_vecItems[0].m_uiRS232PortNum = port;
    return UTL_VERIFY(ports.setDeviceActiveOnPort(radio, port) == CPI::RC_OK) &&
           UTL_VERIFY(ports.activate(set) == CPI::RC_OK) && UTL_VERIFY(config.activate(set) == CPI::RC_OK);
}

bool SwitchOff(const ConfigSetPtrT& set)
{
    auto config = ReadConfig(set);
    config.m_vecItems[0].m_bInUse = false;
    return UTL_VERIFY(config.activate(set) == CPI::RC_OK);
}

// Empty: the port has none
DevicePtrT ChooseRadio(unsigned short port, const NCF::TlkConfigItemC& unit, const ConfigSetPtrT& set)
{
    CCF::PortDeviceConfigC ports;
    if (port < PORT_Cable || port > PORT_Bluetooth || !UTL_VERIFY(ports.get(set) == CPI::RC_OK))
        return {};
    const auto present = ports.getDeviceOnPort(static_cast<unsigned char>(port));
    if (port == PORT_Cable)
        return present ? present : FindDevice(L"Dravel");
    if (port == PORT_Bluetooth)
        return IsFitted(port) ? present : DevicePtrT();
    if (GetHandle() == HANDLE_WG6271)
        return FindDevice(L"WG6271");
    if (GetHandle() == HANDLE_WG15)
        return FindDevice(L"WG15");
    return unit.m_uiRS232PortNum == PORT_Hotshoe && IsFitted(port) ? FindDevice(unit.m_strDevice) : present;
}
} // namespace

// Through the radio handle when it is on the instrument, else as the unit was used last.
void EnableTLKMode(const ConfigSetPtrT& set)
{
    auto config = ReadConfig(set);
    const auto unit = config.m_vecItems[0];
    if (GetHandle() == HANDLE_WG6271) {
        SwitchOn(config, PORT_Hotshoe, FindDevice(L"WG6271"), set);
        return;
    }
    const auto former = FindDevice(unit.m_strDevice);
    const unsigned char cable = PORT_Cable;
    SwitchOn(config, IsFitted(unit.m_uiRS232PortNum) ? unit.m_uiRS232PortNum : cable,
             former ? former : FindDevice(L"Dravel"), set);
}

// Asks first: whoever stands at the pole loses the instrument.
void DisableTLKMode(const ConfigSetPtrT& set)
{
    if (ABL::ShowMessage(MSG::AskEndRemoteMode) == ABL::AnswerT::MBR_Yes)
        SwitchOff(set);
}

bool GetTLKMode(TLK_ModeT& mode, const ConfigSetPtrT& set)
{
    mode = {};
    NCF::TlkConfigC config;
    if (!UTL_VERIFY(config.get(set) == CPI::RC_OK) || config.m_vecItems.size() != 1)
        return false;
    const auto& unit = config.m_vecItems[0];
    mode = {unit.m_bInUse, static_cast<unsigned short>(ABL::DevicesModelC::GetPortNameNumber(unit.m_uiRS232PortNum))};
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
