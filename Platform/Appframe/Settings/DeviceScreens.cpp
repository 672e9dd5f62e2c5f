#include "Appframe/Settings/DeviceScreens.h"

#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/SettingsPage.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Resources.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"

namespace ABL {
namespace {
using CCF::ITF::DevicePtrT;
using L = GUI::ComboLineCtrlC;

class DevicePageC : public SettingsPageC {
public:
    DevicePageC(DeviceModelC& model, DeviceScreenT screen, L::CtrlStateT state)
        : SettingsPageC(model), m_oModel(model), m_eState(state)
    {
        AddShown(TXT::Device, [&model] { return DevicesModelC::GetDeviceTypeAsString(model.GetDevice().Get()); });
        InsertEmptyLineHalf();
        AddLines(screen);
    }

    void AddShown(unsigned short label, std::function<StringC()> get)
    {
        Add({.label = label, .value = {std::move(get), [](const StringC&) {}}, .state = L::CS_FocusUnable});
    }

private:
    void AddLines(DeviceScreenT screen)
    {
        auto& link = m_oModel.m_oLink;
        switch (screen) {
        case DeviceScreenT::Serial:
            SetTitleTok(TXT::SerialPort);
            return AddSerialLines(m_oModel.m_oPort);
        case DeviceScreenT::Radio:
            SetTitleTok(TXT::RadioChannel);
            return AddNumber(TXT::Channel, link.ulChannel, 99);
        case DeviceScreenT::Wireless:
            return SetTitleTok(TXT::Device);
        case DeviceScreenT::Phone:
            SetTitleTok(TXT::Phone);
            return AddString(TXT::Number, link.strNumber, 20);
        case DeviceScreenT::Gateway:
            SetTitleTok(TXT::Gateway);
            AddString(TXT::Address, link.strAddress, 64);
            return AddNumber(TXT::TCPIPPort, link.ulTcpPort, 65535);
        case DeviceScreenT::NetPort:
            SetTitleTok(TXT::Ethernet);
            AddString(TXT::IPAddress, link.strAddress, 15);
            AddString(TXT::SubnetMask, link.strMask, 15);
            return AddNumber(TXT::TCPIPPort, link.ulTcpPort, 65535);
        }
    }

    void AddSerialLines(CDV::PortSettingsT& port)
    {
        AddList(TXT::BaudRate, &port.ulBaudRate, Numbers({2400, 4800, 9600, 19200, 38400, 57600, 115200}));
        AddList(TXT::Parity, &port.ucParity, {{TXT::None, 0}, {TXT::Even, 1}, {TXT::Odd, 2}});
        AddList(TXT::DataBits, &port.ucDataBits, Numbers({7, 8}));
        AddList(TXT::StopBits, &port.ucStopBits, Numbers({1, 2}));
        AddList(TXT::FlowControl, &port.bFlowControl, {{TXT::Off, false}, {TXT::On, true}});
    }

    static EntriesT Numbers(std::initializer_list<long> numbers)
    {
        EntriesT entries;
        for (const long number : numbers)
            entries.push_back({std::to_wstring(number), number});
        return entries;
    }

    void AddList(unsigned short label, GUI::ValueT value, const EntriesT& entries)
    {
        AddChoice(label, std::move(value), entries)->SetCtrlState(m_eState);
    }

    void AddNumber(unsigned short label, unsigned long& number, double max)
    {
        Add({.kind = L::IC_Integer, .label = label, .value = &number, .state = m_eState, .min = 0, .max = max});
    }

    void AddString(unsigned short label, StringC& text, unsigned short length)
    {
        Add({.label = label, .value = &text, .state = m_eState, .maxChars = length, .emptyAllowed = true});
    }

    DeviceModelC& m_oModel;
    const L::CtrlStateT m_eState;
};

struct ConfigIPPortControllerC : ConfigDeviceControllerC {
    ConfigIPPortControllerC() : ConfigDeviceControllerC({}, DeviceScreenT::NetPort) {}
};
ControllerFactoryC<ConfigIPPortControllerC, CTR::NetworkPort> s_oNetPort;
} // namespace

void DeviceModelC::SetNETPort(long relPort)
{
    if (auto* const ports = DevicesModelC::GetPorts())
        m_oDevice = ports->getDeviceCollection().getNetPortDevice(static_cast<unsigned char>(relPort + 1));
}

bool DeviceModelC::LoadConfigData()
{
    if (!m_oDevice)
        return false;
    m_oPort = m_oDevice->getPortSettings();
    m_oLink = m_oDevice->getLinkSettings();
    return true;
}

bool DeviceModelC::StoreConfigData()
{
    if (!m_oDevice)
        return true;
    const auto swap = [this] {
        const BSS::TSK::GuardC guard(m_oDevice->getLock());
        std::swap(m_oDevice->getPortSettings(), m_oPort);
        std::swap(m_oDevice->getLinkSettings(), m_oLink);
    };
    swap();
    auto* const ports = DevicesModelC::GetPorts();
    if (ports && ports->updateDevice(m_oDevice) == CPI::RC_OK)
        return LoadConfigData();
    swap();
    return false;
}

ConfigDeviceControllerC::ConfigDeviceControllerC(const DevicePtrT& device, DeviceScreenT screen)
{
    auto* const model = new DeviceModelC;
    SetModel(model);
    model->SetDevice(device);
    AddDialog(0, std::make_unique<DevicePageC>(*model, screen, L::CS_ReadWrite), true);
}

StatusDeviceCtrlC::StatusDeviceCtrlC(const DevicePtrT& device, DeviceScreenT screen)
{
    auto* const model = new DeviceModelC;
    SetModel(model);
    model->SetDevice(device);
    model->LoadConfigData();
    auto* const page = AddDialog(0, std::make_unique<DevicePageC>(*model, screen, L::CS_FocusUnable), true);
    page->SetCaptionTok(TXT::STATUS);
    if (device && (screen == DeviceScreenT::Phone || screen == DeviceScreenT::Gateway))
        page->AddShown(TXT::State, [device] {
            return RSC::LoadTxt(0, device->isConnected() ? TXT::Connected : TXT::NotConnected);
        });
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
}
} // namespace ABL
