#include "Appframe/Settings/Interfaces.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Settings/DeviceScreens.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Ids.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Archive.h"
#include "Baselink/CommonRecords.h"
#include "Baselink/Configurator.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"
#include "Screenkit/Lines.h"
#include "Screenkit/List.h"

namespace ABL {
namespace {
using L = GUI::ComboLineCtrlC;
using M = GUI::MessageDialogC;
enum ColumnT : short { CO_Interface = 0, CO_Port, CO_Device };

// A total station that is steered from elsewhere has a check of its own.
unsigned long PortCheckCommand()
{
    constexpr unsigned long RemoteInstrument = 202;
    return CPI::HasProperty(RemoteInstrument) && AppSystemInfoC::GetInstrumentType() == 0 ? 984 : 964;
}

CCF::ITF::CommonInterfControllerC* Ports()
{
    auto* const configurator = CCF::CommonConfiguratorC::c_poInstance;
    return configurator ? configurator->getCommonInterfaceController() : nullptr;
}

CCF::ITF::PortListC PortList()
{
    CCF::ITF::PortListC ports;
    if (auto* const controller = Ports())
        controller->getPortList(ports);
    return ports;
}

const CCF::ITF::PortInfoT* Find(const CCF::ITF::PortListC& ports, unsigned char port)
{
    const auto found = std::ranges::find(ports, port, &CCF::ITF::PortInfoT::ucPort);
    return found == ports.end() ? nullptr : &*found;
}

StringC PortText(const CCF::ITF::PortInfoT& port)
{
    return port.unTextToken != NO_TOKEN ? RSC::LoadTxt(0, port.unTextToken)
                                        : UTL::Format(RSC::LoadTxt(0, TXT::PortNumber), port.ucPort);
}
} // namespace

long DevicesModelC::GetPortNameNumber(unsigned char port)
{
    const auto ports = PortList();
    const auto* const found = Find(ports, port);
    return found ? found->ucRelPort : port;
}

long DevicesModelC::GetPortShortNameTextToken(unsigned char port)
{
    const auto ports = PortList();
    const auto* const found = Find(ports, port);
    return found ? found->unTextToken : NO_TOKEN;
}

StringC DevicesModelC::GetDeviceTypeAsString(const CCF::ITF::DeviceProxyC* device, unsigned char)
{
    return device ? device->getName() : StringC(L"-----");
}

CommonPortCheckC::PortTypeT CommonPortCheckC::GetPortType(unsigned char port)
{
    enum KindT : unsigned char { Serial = 0, Network = 1 };
    const auto ports = PortList();
    const auto* const found = Find(ports, port);
    if (!found)
        return PT_Unknown;
    return found->ucKind == Serial ? PT_Serial : found->ucKind == Network ? PT_Network : PT_Wireless;
}

InterfacesDialogC::InterfacesDialogC()
{
    SetTitleTok(TXT::Interfaces);
    auto list = std::make_unique<GUI::ListMultiColCtrlC>();
    list->SetCols({TXT::Interface, TXT::Port, TXT::Device}, {{{CO_Interface, 130}, {CO_Port, 80}, {CO_Device, 100}}});
    AddTable(std::move(list));
}

InterfacesControllerC::InterfacesControllerC(GUI::ApplicationC* application)
    : ConfigControllerC(application), m_oRowObserver([this](unsigned short event, unsigned long) {
          if (event == GUI::NC_ON_ROW_CHANGED)
              UpdateFunctionKeys();
      })
{
    m_poDialog = AddDialog(0, std::make_unique<InterfacesDialogC>(), true);
    m_oRowObserver.Attach(m_poDialog->GetTable()->GetSubject());
}

void InterfacesControllerC::UpdateFunctionKeys()
{
    SetFunctionKey(F1, {TXT::CONT_6222});
    SetFunctionKey(SHF6, {TXT::QUIT});
}

void InterfacesControllerC::AddInterface(short id)
{
    if (m_poDialog->GetListCtrl()->AddRow(id))
        RefreshInterface(id);
}

void InterfacesControllerC::RefreshInterface(short id)
{
    StringC name;
    StringC port;
    StringC device;
    GetInterfaceInfo(id, name, port, device);
    auto& list = *m_poDialog->GetListCtrl();
    list.SetCellStr(CO_Interface, id, name);
    list.SetCellStr(CO_Port, id, port);
    list.SetCellStr(CO_Device, id, device);
}

void InterfacesControllerC::EndInterfaceChanges()
{
    m_poDialog->GetListCtrl()->Draw();
    UpdateFunctionKeys();
}

EditPortDeviceCtrlC::EditPortDeviceCtrlC()
    : m_poModel(new ConfigModelC), m_oPortObserver([this](unsigned short event, unsigned long) {
          if (event == GUI::NC_ON_SELECTION_CHANGED)
              ShowDevice();
      })
{}

EditPortDeviceCtrlC::~EditPortDeviceCtrlC() = default;

void EditPortDeviceCtrlC::AddToDialog(GUI::StandardDialogC* dialog)
{
    constexpr long ID_Port = 901;
    constexpr long ID_Device = 902;
    m_poDialog = dialog;
    m_poPort = GUI::AddLine(*dialog, {.id = ID_Port, .kind = L::IC_ComboBox, .label = TXT::Port, .emptyAllowed = true});
    m_poDevice =
        GUI::AddLine(*dialog, {.id = ID_Device, .label = TXT::Device, .state = GUI::BaseCtrlC::CS_FocusUnable});
    m_oPortObserver.Attach(m_poPort->GetSubject());
    OfferPorts();
}

void EditPortDeviceCtrlC::OfferPorts()
{
    if (!m_poPort)
        return;
    const auto selected = m_poPort->GetSelectedId();
    auto& box = *m_poPort->GetComboBoxInputCtrl();
    box.SetEmpty();
    for (const auto& port : PortList()) {
        if (m_lPortType == CommonPortCheckC::PT_Unknown || GetPortType(port.ucPort) == m_lPortType)
            box.AddItemStr(PortText(port), port.ucPort);
    }
    m_poPort->SetSelectedId(selected);
    ShowDevice();
}

void EditPortDeviceCtrlC::ShowDevice()
{
    if (m_poDevice)
        m_poDevice->SetString(DevicesModelC::GetDeviceTypeAsString(GetDevice().Get(), GetPort()));
}

void EditPortDeviceCtrlC::SetCtrlState(long state)
{
    if (m_poPort)
        m_poPort->SetCtrlState(static_cast<GUI::BaseCtrlC::CtrlStateT>(state));
}

void EditPortDeviceCtrlC::SetInterfaceConfigID(unsigned short id)
{
    m_unInterfaceId = id;
}

void EditPortDeviceCtrlC::SetPortType(long type)
{
    m_lPortType = type;
    OfferPorts();
}

void EditPortDeviceCtrlC::SetPort(unsigned char port)
{
    if (m_poPort)
        m_poPort->SetSelectedId(port);
    ShowDevice();
}

unsigned char EditPortDeviceCtrlC::GetPort() const
{
    return static_cast<unsigned char>(m_poPort ? std::max(m_poPort->GetSelectedId(), 0L) : 0);
}

UTL::RefPtrC<CCF::ITF::DeviceProxyC> EditPortDeviceCtrlC::GetDevice() const
{
    CCF::PortDeviceConfigC devices;
    return devices.get(m_poModel->GetConfigSetProxy()) == CPI::RC_OK ? devices.getDeviceOnPort(GetPort())
                                                                     : CCF::ITF::DevicePtrT();
}

bool EditPortDeviceCtrlC::CheckInput()
{
    constexpr long Refused = 0;
    if (!m_poPort || m_poPort->GetSelectedId() < 0) {
        ShowMessage(MSG::InputMissing, RSC::LoadTxt(0, TXT::Port));
        return false;
    }
    const auto command = CommandFactoryContainerC::CreateCommandObject(PortCheckCommand());
    auto* const check = dynamic_cast<CommonPortCheckC*>(command.get());
    if (!check)
        return true;
    check->SetPort(GetPort());
    check->SetCommonConfigSetProxy(m_poModel->GetConfigSetProxy());
    check->SetDeviceProxy(GetDevice());
    check->SetInterfaceConfigID(m_unInterfaceId);
    return check->Execute() != Refused;
}

ConfigModelC* EditPortDeviceCtrlC::GetConfigModel()
{
    return m_poModel.Get();
}

void EditPortDeviceCtrlC::EnableF4OnParent(long, bool enable)
{
    using K = GUI::FunctionKeyI;
    if (!enable) {
        m_poDialog->HideFunctionKey(K::F4);
        return;
    }
    m_poDialog->SetFunctionKey(K::F4, TXT::CTRL_6518, [this] {
        auto* const model = new ConfigRS232ModelC;
        auto screen = std::make_unique<ConfigRS232ControllerC>(model);
        model->SetPortNum(GetPort());
        model->SetDevice(GetDevice());
        GUI::AppMgntC::ShowController(std::move(screen));
    });
}

// The next device that fits the port; after the last one none.
void EditPortDeviceCtrlC::EnableF5OnParent(long, bool enable)
{
    using K = GUI::FunctionKeyI;
    if (!enable) {
        m_poDialog->HideFunctionKey(K::F5);
        return;
    }
    m_poDialog->SetFunctionKey(K::F5, TXT::DEVCE, [this] {
        CCF::PortDeviceConfigC config;
        auto* const ports = Ports();
        if (!ports || config.get(m_poModel->GetConfigSetProxy()) != CPI::RC_OK)
            return;
        const auto devices = ports->getDeviceCollection().getDevices();
        const auto present = config.getDeviceOnPort(GetPort());
        auto next = devices.begin();
        if (present) {
            next = std::ranges::find(devices, present->getName(), [](const auto& device) { return device->getName(); });
            next = next == devices.end() ? next : next + 1;
            config.setDeviceInactive(present);
        }
        if (next != devices.end())
            config.setDeviceActiveOnPort(*next, GetPort());
        config.activate(m_poModel->GetConfigSetProxy());
        ShowDevice();
    });
}

BluetoothConnectionStateC* BluetoothConnectionStateC::Instance()
{
    static BluetoothConnectionStateC instance;
    return &instance;
}

void ConnectGsmImplC::SetControledFk(GUI::FunctionKeyEventI* owner, long keyIndex)
{
    m_poKeyOwner = owner;
    m_sKey = static_cast<short>(keyIndex);
    UpdateFunktionKeys();
}

bool ConnectGsmImplC::Connect()
{
    ShowMessage(MSG::NoPhone);
    return false;
}

void ConnectGsmImplC::UpdateFunktionKeys()
{
    if (!m_poKeyOwner)
        return;
    if (m_eUsedDevice == UD_None)
        m_poKeyOwner->HideFunctionKey(m_sKey);
    else
        m_poKeyOwner->SetFunctionKey(m_sKey, TXT::CONEC, [this] { Connect(); });
}

void ConnectGsmC::UseRealTimeConfigForPort()
{
    UpdateFunktionKeys();
}
} // namespace ABL
