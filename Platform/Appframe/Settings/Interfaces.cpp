#include "Appframe/Settings/Interfaces.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Configurator.h"
#include "Baselink/Properties.h"
#include "Baselink/Resources.h"
#include "Baselink/SensorTypeProperties.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/TableDialog.h"

namespace ABL {
namespace {
using CCF::ITF::DevicePtrT;
using L = GUI::ComboLineCtrlC;
enum ColumnT : short { CO_Interface = 0, CO_Port, CO_Device };

class DeviceListControllerC : public GUI::ControllerC {
public:
    DeviceListControllerC(std::vector<DevicePtrT> devices, const DevicePtrT& present,
                          std::function<void(const DevicePtrT&)> choose)
    {
        auto* const dialog = AddDialog(0, std::make_unique<GUI::TableDialogC>(), true);
        dialog->SetCaptionTok(TXT::CONFIGURE);
        dialog->SetTitleTok(TXT::Devices);
        dialog->SetAcceptKey(F1);
        auto* const list = dialog->AddTable(std::make_unique<GUI::ListMultiColCtrlC>());
        list->SetCols({TXT::Device}, {{{0, 300}}});
        for (long row = 0; row < std::ssize(devices); ++row) {
            list->AddRow(row);
            list->SetCellStr(0, row, devices[row]->getName());
        }
        list->SetSelectedId(std::ranges::find(devices, present) - devices.begin());
        SetFunctionKey(F1, TXT::CONT, [=, this] {
            if (list->GetSelectedId() >= 0)
                choose(devices.at(list->GetSelectedId()));
            Close(EC_KEY_CONT);
        });
    }
};

template <class ModelT, class RecordT, unsigned short Title>
struct PlainInterfaceC : InterfaceControllerC {
    PlainInterfaceC() : InterfaceControllerC(new ModelT, {RecordT::ID, Title}) {}
};
ControllerFactoryC<PlainInterfaceC<ConfigZephAntennaModelC, CCF::ZephAntennaConfigC, TXT::InterfaceAntenna>,
                   CTR::AntennaInterface>
    s_oAntenna;
ControllerFactoryC<PlainInterfaceC<ConfigExportToJobModelC, CCF::ExportJobConfigC, TXT::ExportJob>,
                   CTR::ExportJobInterface>
    s_oExport;
} // namespace

// --- The list

InterfacesControllerC::InterfacesControllerC()
    : m_oRowObserver([this](unsigned short event, unsigned long) {
          if (event == GUI::NC_ON_ROW_CHANGED)
              UpdateFunctionKeys();
      })
{
    SetModel(new ConfigModelC);
    auto* const dialog = AddDialog(0, std::make_unique<GUI::TableDialogC>(), true);
    dialog->SetTitleTok(TXT::Interfaces);
    dialog->SetAcceptKey(F3);
    m_poList = dialog->AddTable(std::make_unique<GUI::ListMultiColCtrlC>());
    m_poList->SetCols({TXT::Interface, TXT::Port, TXT::Device},
                      {{{CO_Interface, 120}, {CO_Port, 70}, {CO_Device, 120}}});
    m_oRowObserver.Attach(m_poList->GetSubject());
}

void InterfacesControllerC::AddInterface(short id)
{
    if (m_poList->AddRow(id))
        m_vecRows.push_back(id);
}

short InterfacesControllerC::GetSelectedId() const
{
    return static_cast<short>(m_poList->GetSelectedId());
}

void InterfacesControllerC::RefreshAll()
{
    for (const short id : m_vecRows) {
        const auto texts = GetInterfaceInfo(id);
        m_poList->SetCellStr(CO_Interface, id, texts.name);
        m_poList->SetCellStr(CO_Port, id, texts.port);
        m_poList->SetCellStr(CO_Device, id, texts.device);
    }
    m_poList->Draw();
    UpdateFunctionKeys();
}

// --- Port and device

EditPortDeviceCtrlC::EditPortDeviceCtrlC(SettingsPageC& page, InterfaceModelC& model, unsigned short interfaceId)
    : m_oPage(page), m_oModel(model), m_unInterfaceId(interfaceId)
{
    const SettingsPageC::RuleT whileOn{.enabled = [&model] { return model.GetInterface(); }};
    m_poPort = page.AddChoice(
        TXT::Port, {[&model] { return model.GetPort(); }, [&model](unsigned char port) { model.SetPort(port); }},
        GetPorts(), whileOn);
    GUI::ValueT device;
    device.load = [this](L& line) {
        line.SetString(IsNetPort() ? RSC::LoadTxt(0, TXT::Internet)
                                   : DevicesModelC::GetDeviceTypeAsString(GetDevice().Get()));
        m_oPage.EnableFunctionKey(FncKeys::F5, m_oModel.GetInterface() && !IsNetPort());
    };
    page.Add({.label = TXT::Device, .value = device, .state = L::CS_FocusUnable}, whileOn);
    page.SetFunctionKey(FncKeys::F5, TXT::DEVCE, [this] { ChooseDevice(); });
}

// Only a controller has a port 0 for the user. The network ports come through the internet, so cannot carry it.
SettingsPageC::EntriesT EditPortDeviceCtrlC::GetPorts() const
{
    SettingsPageC::EntriesT entries;
    for (const auto& info : DevicesModelC::GetPortList()) {
        const auto port = info.ucPort;
        const bool isOwnNetwork = m_unInterfaceId == CCF::SerialNetConfigC::ID &&
                                  CommonPortCheckC::GetPortType(port) == CommonPortCheckC::PT_Network;
        if ((port != 0 || CCF::HasProperty(CCF::PROP_REMOTE)) && !isOwnNetwork &&
            DevicesModelC::GetPorts()->conflictCheck(port, m_unInterfaceId) != CPI::RC_NOT_AVAILABLE)
            entries.push_back({DevicesModelC::GetPortName(port), port});
    }
    return entries;
}

bool EditPortDeviceCtrlC::IsNetPort() const
{
    return CommonPortCheckC::GetPortType(m_oModel.GetPort()) == CommonPortCheckC::PT_Network;
}

bool EditPortDeviceCtrlC::CanServe(const DevicePtrT& device) const
{
    const auto check = CommonPortCheckC::Create({m_unInterfaceId, m_oModel.GetPort(), device});
    return device && (!check || check->CheckDevice() != CommonPortCheckC::DA_CannotServe);
}

// By an interface other than this one; a device is on one port at most.
bool EditPortDeviceCtrlC::IsNeededElsewhere(const DevicePtrT& device) const
{
    const auto set = m_oModel.GetConfigSetProxy();
    return std::ranges::any_of(DevicesModelC::GetPortList(), [&](const auto& other) {
        return other.ucPort != m_oModel.GetPort() && DevicesModelC::GetDeviceOnPort(other.ucPort, set) == device &&
               (CCF::CommonConfiguratorC::c_poInstance->IsPortUsed(other.ucPort, set) &
                ~CCF::ITF::GetPortUseBit(m_unInterfaceId)) != 0;
    });
}

DevicePtrT EditPortDeviceCtrlC::GetDevice() const
{
    if (IsNetPort())
        return {};
    if (m_oChoice && m_oChoice->port == m_oModel.GetPort())
        return m_oChoice->device;
    const auto present = DevicesModelC::GetDeviceOnPort(m_oModel.GetPort(), m_oModel.GetConfigSetProxy());
    if (!m_oModel.GetInterface() || CanServe(present))
        return present;
    const auto cable = DevicesModelC::FindDevice(L"RS232");
    return CanServe(cable) && !IsNeededElsewhere(cable) ? cable : DevicePtrT();
}

void EditPortDeviceCtrlC::ChooseDevice()
{
    if (!DevicesModelC::GetPorts())
        return;
    auto devices = DevicesModelC::GetPorts()->getDeviceCollection().getDevices();
    std::erase_if(devices, [this](const DevicePtrT& device) { return !CanServe(device) || IsNeededElsewhere(device); });
    GUI::AppMgntC::ShowController(
        std::make_unique<DeviceListControllerC>(std::move(devices), GetDevice(), [this](const DevicePtrT& device) {
            m_oChoice = {m_oModel.GetPort(), device};
            m_oPage.RefreshControls();
        }));
}

bool EditPortDeviceCtrlC::CheckInput()
{
    if (m_poPort->GetSelectedId() < 0) {
        ShowMessage(MSG::InputMissing, RSC::LoadTxt(0, TXT::Port));
        return false;
    }
    const auto check =
        CommonPortCheckC::Create({m_unInterfaceId, m_oModel.GetPort(), GetDevice(), m_oModel.GetConfigSetProxy()});
    const auto result = check ? check->Execute() : CommonPortCheckC::PC_Usable;
    if (result == CommonPortCheckC::PC_WrongDevice)
        m_oChoice = {m_oModel.GetPort(), {}};
    return result != CommonPortCheckC::PC_Refused;
}

bool EditPortDeviceCtrlC::Store() const
{
    return !m_oModel.GetInterface() ||
           DevicesModelC::PutDeviceOnPort(GetDevice(), m_oModel.GetPort(), m_oModel.GetConfigSetProxy());
}

// --- One interface

InterfaceControllerC::InterfaceControllerC(InterfaceModelC* model, const DeclarationT& declared)
{
    SetModel(model);
    m_poPage = AddDialog(0, std::make_unique<SettingsPageC>(*model), true);
    m_poPage->SetTitleTok(declared.title);
    m_poPage->SetHelpTok(declared.help);
    if (declared.hasSwitch)
        m_poPage->AddChoice(TXT::UseInterface,
                            {[model] { return model->GetInterface(); }, [model](bool on) { model->SetInterface(on); }},
                            {{TXT::No, false}, {TXT::Yes, true}});
    m_poPage->InsertEmptyLineHalf();
    m_oPortLines.emplace(*m_poPage, *model, declared.interfaceId);
    m_poPage->InsertEmptyLineHalf();
}

SettingsPageC::RuleT InterfaceControllerC::WhileOn() const
{
    return {.enabled = [this] { return GetInterfaceModel().GetInterface(); }};
}

bool InterfaceControllerC::LoadConfigData()
{
    const bool isRead = ConfigControllerC::LoadConfigData();
    m_oPortLines->Reset();
    m_bWasOn = GetInterfaceModel().GetInterface();
    return isRead;
}

bool InterfaceControllerC::StoreConfigData()
{
    return m_oPortLines->Store() && ConfigControllerC::StoreConfigData();
}

void InterfaceControllerC::OnF1Pressed()
{
    if (!m_poPage->TakeInput())
        return;
    if (GetInterfaceModel().GetInterface() ? !m_oPortLines->CheckInput() : m_bWasOn && !MaySwitchOff())
        return;
    TellIfNotStored(SaveChanges(true));
    Close(EC_Stored);
}
} // namespace ABL
