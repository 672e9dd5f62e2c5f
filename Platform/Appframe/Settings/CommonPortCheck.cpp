#include "Appframe/Settings/CommonPortCheck.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Settings/BluetoothConnectionState.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Configurator.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Registry/Commands.h"
#include "Registry/Texts.h"

namespace ABL {
namespace {
using CCF::ITF::DevicePtrT;
using CCF::ITF::PortInfoT;

std::optional<PortInfoT> FindPort(unsigned char port)
{
    const auto ports = DevicesModelC::GetPortList();
    const auto found = std::ranges::find(ports, port, &PortInfoT::ucPort);
    return found == ports.end() ? std::nullopt : std::optional(*found);
}

StringC NetPortName(unsigned char port)
{
    constexpr unsigned short NAMES[] = {TXT::NET1, TXT::NET2, TXT::NET3};
    const auto index = DevicesModelC::GetPorts()->getRelPort(port);
    return index < std::size(NAMES) ? RSC::LoadTxt(0, NAMES[index]) : L"-";
}
} // namespace

DevicesModelC::DMC_DeviceMgntConfig DevicesModelC::GetDeviceMgntConfig(unsigned short interfaceId)
{
    constexpr std::pair<unsigned char, DMC_DeviceMgntConfig> KINDS[] = {
        {CDV::RTME_IN_INTERF, DMC_RealTime},
        {CDV::EXPORT_JOB_INTERF, DMC_ExportJob},
        {CDV::PPP_INTERF, DMC_Internet},
        {CDV::ANTENNA_INTERF, DMC_Antenna},
        {CDV::REMOTE_INSTRUMENT_INTERF, DMC_Instrument}};
    unsigned char slot = 0;
    if (auto* const ports = GetPorts())
        ports->getInterfaceType(interfaceId, slot);
    const auto found = std::ranges::find_if(KINDS, [slot](const auto& kind) { return kind.first == slot; });
    return found == std::end(KINDS) ? DMC_SerialOutput : found->second;
}

CCF::ITF::CommonInterfControllerC* DevicesModelC::GetPorts()
{
    auto* const configurator = CCF::CommonConfiguratorC::c_poInstance;
    return configurator ? configurator->getCommonInterfaceController() : nullptr;
}

CCF::ITF::PortListC DevicesModelC::GetPortList()
{
    CCF::ITF::PortListC ports;
    if (auto* const controller = GetPorts())
        controller->getPortList(ports);
    return ports;
}

long DevicesModelC::GetPortNameNumber(unsigned char port)
{
    const auto found = FindPort(port);
    return found ? found->ucRelPort : port;
}

StringC DevicesModelC::GetPortName(unsigned char port)
{
    if (const auto found = FindPort(port); found && found->unTextToken != NO_TOKEN)
        return RSC::LoadTxt(0, found->unTextToken);
    return CommonPortCheckC::IsNetPort(port) ? NetPortName(port)
                                             : RSC::LoadTxt(0, TXT::Port) + L" " + GetPortShortName(port);
}

StringC DevicesModelC::GetPortShortName(unsigned char port)
{
    if (CommonPortCheckC::IsNetPort(port))
        return NetPortName(port);
    if (const auto found = FindPort(port); found && found->unShortNameTextToken != NO_TOKEN)
        return RSC::LoadTxt(0, found->unShortNameTextToken);
    const auto number = static_cast<int>(GetPortNameNumber(port));
    return BluetoothCtrlC::IsBluetoothDetected(port) ? UTL::Format(RSC::LoadTxt(0, TXT::BluetoothPort), number)
                                                     : std::to_wstring(number);
}

StringC DevicesModelC::GetDeviceTypeAsString(const CCF::ITF::DeviceProxyC* device)
{
    return device ? device->getName() : StringC(L"-----");
}

DevicePtrT DevicesModelC::FindDevice(const StringC& name)
{
    if (!GetPorts() || name.empty())
        return {};
    auto& devices = GetPorts()->getDeviceCollection();
    if (!devices.findByName(name))
        devices.addFactoryDevices(name.c_str());
    return devices.findByName(name);
}

DevicePtrT DevicesModelC::GetDeviceOnPort(unsigned char port, const CCF::ConfigSetPtrT& set)
{
    CCF::PortDeviceConfigC devices;
    return devices.get(set) == CPI::RC_OK ? devices.getDeviceOnPort(port) : DevicePtrT();
}

DevicePtrT DevicesModelC::GetNetPortDevice(unsigned char port)
{
    if (!CommonPortCheckC::IsNetPort(port))
        return {};
    return GetPorts()->getDeviceCollection().getNetPortDevice(GetPorts()->getRelPort(port) + 1);
}

bool DevicesModelC::PutDeviceOnPort(const DevicePtrT& device, unsigned char port, const CCF::ConfigSetPtrT& set)
{
    CCF::PortDeviceConfigC devices;
    if (devices.get(set) != CPI::RC_OK)
        return false;
    const auto former = devices.getDeviceOnPort(port);
    if (former == device)
        return true;
    if (former)
        devices.setDeviceInactive(former);
    return (!device || devices.setDeviceActiveOnPort(device, port) == CPI::RC_OK) &&
           devices.activate(set) == CPI::RC_OK;
}

// A controller for a remote total station has a check of its own.
std::unique_ptr<CommonPortCheckC> CommonPortCheckC::Create(RequestT request)
{
    const bool isController = CCF::HasProperty(CCF::PROP_REMOTE) && AppSystemInfoC::GetInstrumentType() == 0;
    auto command =
        CommandFactoryContainerC::CreateCommandObject(isController ? CMD::PortCheckOfController : CMD::PortCheck);
    if (!dynamic_cast<CommonPortCheckC*>(command.get()))
        return nullptr;
    std::unique_ptr<CommonPortCheckC> check(static_cast<CommonPortCheckC*>(command.release()));
    check->m_oRequest = std::move(request);
    return check;
}

CommonPortCheckC::PortTypeT CommonPortCheckC::GetPortType(unsigned char port)
{
    enum KindT : unsigned char { Serial = 0, Network = 1 };
    const auto found = FindPort(port);
    if (!found)
        return PT_Unknown;
    return found->ucKind == Serial ? PT_Serial : found->ucKind == Network ? PT_Network : PT_Wireless;
}

bool BluetoothCtrlC::IsBluetoothDetected(unsigned char port)
{
    return DevicesModelC::GetPorts() && BluetoothConnectionStateC::Instance()->IsDetected(port);
}
} // namespace ABL
