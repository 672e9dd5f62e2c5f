#include "Appframe/Settings/DeviceScreens.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Archive.h"
#include "Baselink/Configurator.h"
#include "Baselink/Interface.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace ABL {
namespace {
using L = GUI::ComboLineCtrlC;
constexpr unsigned long KEY_NetPort = 4280;
constexpr unsigned long KEY_Gateway = 4290;
constexpr unsigned long KEY_Phone = 4300;
constexpr unsigned long KEY_Radio = 4310;
constexpr auto Display = GUI::BaseCtrlC::CS_FocusUnable;

// The serial parameters as lines
void AddSerialLines(GUI::StandardDialogC& dialog, CDV::PortSettingsT& settings, GUI::BaseCtrlC::CtrlStateT state)
{
    GUI::AddLine(dialog, {.id = 1,
                          .kind = L::IC_ComboBox,
                          .label = TXT::BaudRate,
                          .value = &settings.ulBaudRate,
                          .state = state,
                          .choices = {{TXT::T2400, 2400},
                                      {TXT::T4800, 4800},
                                      {TXT::T9600, 9600},
                                      {TXT::T19200, 19200},
                                      {TXT::T38400, 38400},
                                      {TXT::T57600, 57600},
                                      {TXT::T115200, 115200}}});
    GUI::AddLine(dialog, {.id = 2,
                          .kind = L::IC_ComboBox,
                          .label = TXT::Parity,
                          .value = &settings.ucParity,
                          .state = state,
                          .choices = {{TXT::None_4326, 0}, {TXT::Even, 1}, {TXT::Odd, 2}}});
    GUI::AddLine(dialog, {.id = 3,
                          .kind = L::IC_ComboBox,
                          .label = TXT::DataBits,
                          .value = &settings.ucDataBits,
                          .state = state,
                          .choices = {{TXT::T7, 7}, {TXT::T8, 8}}});
    GUI::AddLine(dialog, {.id = 4,
                          .kind = L::IC_ComboBox,
                          .label = TXT::StopBits,
                          .value = &settings.ucStopBits,
                          .state = state,
                          .choices = {{TXT::T1, 1}, {TXT::T2, 2}}});
    GUI::AddLine(dialog, {.id = 5,
                          .kind = L::IC_ComboBox,
                          .label = TXT::FlowControl,
                          .value = &settings.bFlowControl,
                          .state = state,
                          .choices = {{TXT::Off_7100, 0}, {TXT::On, 1}}});
}

// Keeps what was changed in the list of devices.
bool KeepDevice(const CCF::ITF::DevicePtrT& device)
{
    auto* const configurator = CCF::CommonConfiguratorC::c_poInstance;
    auto* const ports = configurator ? configurator->getCommonInterfaceController() : nullptr;
    return device && ports && ports->getDeviceCollection().insert(device) == CPI::RC_OK;
}

// Phone number and PIN of a device
class PhoneModelC : public ConfigModelC {
public:
    StringC m_strNumber;

    bool LoadConfigData() override
    {
        CPI::ConfigSetArchiveC archive(0, KEY_Phone);
        if (archive.Load())
            archive >> m_strNumber;
        return true;
    }
    bool StoreConfigData() override
    {
        CPI::ConfigSetArchiveC archive(0, KEY_Phone, 1);
        archive << m_strNumber;
        return archive.Store();
    }
};

// The network port as a screen
class ConfigIPPortControllerC : public ConfigControllerC {
public:
    ConfigIPPortControllerC() { SetModel(new ConfigIPPortModelC); }

    void OnInitController() override
    {
        auto* const model = GetModelAs<ConfigIPPortModelC>();
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->SetTitleTok(TXT::Ethernet);
        GUI::AddLine(*dialog, {.id = 1, .label = TXT::IPAddress, .value = &model->m_strAddress, .maxChars = 15});
        GUI::AddLine(*dialog, {.id = 2, .label = TXT::SubnetMask, .value = &model->m_strMask, .maxChars = 15});
        GUI::AddLine(*dialog, {.id = 3,
                               .kind = L::IC_Integer,
                               .label = TXT::TCPIPPort,
                               .value = &model->m_lPort,
                               .min = 0,
                               .max = 65535});
        AddDialog(0, std::move(dialog), true);
        ConfigControllerC::OnInitController();
    }
};
ControllerFactoryC<ConfigIPPortControllerC, 428> s_oNetPort;
} // namespace

RS232ConnConfigDlgC::RS232ConnConfigDlgC(CCF::ITF::DeviceProxyC* device) : m_oDevice(device)
{
    SetTitleTok(TXT::SerialPort);
    if (device)
        m_oSettings = device->getPortSettings();
    AddSerialLines(*this, m_oSettings, GUI::BaseCtrlC::CS_ReadWrite);
}

void RS232ConnConfigDlgC::UpdateData()
{
    StandardDialogC::UpdateData();
    if (!m_oDevice)
        return;
    m_oDevice->getPortSettings() = m_oSettings;
    KeepDevice(m_oDevice);
}

ConfigRadioChannelDlgC::ConfigRadioChannelDlgC(CCF::ITF::RadioProxyC* device) : m_oDevice(device)
{
    SetTitleTok(TXT::RadioChannel);
    CPI::ConfigSetArchiveC archive(0, KEY_Radio);
    if (archive.Load())
        archive >> m_lChannel;
    GUI::AddLine(*this,
                 {.id = 1, .kind = L::IC_Integer, .label = TXT::Channel, .value = &m_lChannel, .min = 0, .max = 99});
}

void ConfigRadioChannelDlgC::OnDialogClosed(long code)
{
    StandardDialogC::OnDialogClosed(code);
    if (code != EC_KEY_CONT)
        return;
    CPI::ConfigSetArchiveC archive(0, KEY_Radio, 1);
    archive << m_lChannel;
    archive.Store();
}

ZephrelayConnConfigDlgC::ZephrelayConnConfigDlgC(CCF::ITF::DeviceProxyC* device, long)
    : m_strDevice(device ? device->getName() : StringC())
{
    SetTitleTok(TXT::Gateway);
    CPI::ConfigSetArchiveC archive(0, KEY_Gateway);
    if (archive.Load())
        archive >> m_strAddress >> m_lPort;
    GUI::AddLine(*this, {.id = 1, .label = TXT::Address, .value = &m_strAddress, .maxChars = 64, .emptyAllowed = true});
    GUI::AddLine(*this,
                 {.id = 2, .kind = L::IC_Integer, .label = TXT::TCPIPPort, .value = &m_lPort, .min = 0, .max = 65535});
}

void ZephrelayConnConfigDlgC::UpdateData()
{
    StandardDialogC::UpdateData();
    CPI::ConfigSetArchiveC archive(0, KEY_Gateway, 1);
    archive << m_strAddress << m_lPort;
    archive.Store();
}

ConfInterfDeviceGsmControllerC::ConfInterfDeviceGsmControllerC(CCF::ITF::PhoneProxyC*)
{
    auto* const model = new PhoneModelC;
    SetModel(model);
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    dialog->SetTitleTok(TXT::Phone);
    GUI::AddLine(*dialog,
                 {.id = 1, .label = TXT::Number, .value = &model->m_strNumber, .maxChars = 20, .emptyAllowed = true});
    AddDialog(0, std::move(dialog), true);
}

bool ConfigRS232ModelC::LoadConfigData()
{
    if (m_oDevice)
        m_oSettings = m_oDevice->getPortSettings();
    return true;
}

bool ConfigRS232ModelC::StoreConfigData()
{
    if (!m_oDevice)
        return false;
    m_oDevice->getPortSettings() = m_oSettings;
    return KeepDevice(m_oDevice);
}

ConfigRS232ControllerC::ConfigRS232ControllerC(ConfigRS232ModelC* model)
{
    SetModel(model);
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    dialog->SetTitleTok(TXT::SerialPort);
    AddSerialLines(*dialog, model->m_oSettings, GUI::BaseCtrlC::CS_ReadWrite);
    AddDialog(0, std::move(dialog), true);
}

bool ConfigIPPortModelC::LoadConfigData()
{
    CPI::ConfigSetArchiveC archive(0, KEY_NetPort + static_cast<unsigned long>(m_lNetPort));
    if (archive.Load())
        archive >> m_strAddress >> m_strMask >> m_lPort;
    return true;
}

bool ConfigIPPortModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC archive(0, KEY_NetPort + static_cast<unsigned long>(m_lNetPort), 1);
    archive << m_strAddress << m_strMask << m_lPort;
    return archive.Store();
}

StatusDeviceCtrlC::StatusDeviceCtrlC(CCF::ITF::DeviceProxyC* device)
{
    SetFunctionKey(F1, TXT::CONT_6222, [this] { Close(EC_KEY_CONT); });
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    dialog->SetTitleTok(TXT::Device);
    auto* const name = GUI::AddLine(*dialog, {.id = 10, .label = TXT::Device, .state = Display});
    name->SetString(device ? device->getName() : StringC(L"-----"));
    if (device)
        AddSerialLines(*dialog, device->getPortSettings(), Display);
    AddDialog(0, std::move(dialog), true);
}

StatusDeviceEthControllerC::StatusDeviceEthControllerC()
{
    SetModel(new StatusDeviceEthModelC);
    SetFunctionKey(F1, TXT::CONT_6222, [this] { Close(EC_KEY_CONT); });
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    dialog->SetTitleTok(TXT::Ethernet);
    GUI::AddLine(*dialog, {.id = 1, .label = TXT::IPAddress, .state = Display});
    AddDialog(0, std::move(dialog), true);
}

void StatusDeviceEthControllerC::OnControllerActivated()
{
    ConfigIPPortModelC port;
    if (const auto* const model = GetModelAs<StatusDeviceEthModelC>())
        port.SetNETPort(model->GetNETPort());
    port.LoadConfigData();
    GUI::GetLine(dynamic_cast<GUI::StandardDialogC&>(*GetDialog(0)), 1)->SetString(port.m_strAddress);
    ControllerC::OnControllerActivated();
}
} // namespace ABL
