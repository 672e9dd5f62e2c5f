#include "Appframe/Settings/ConnectGsm.h"

#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/InterfaceModels.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/ModalDelay.h"

#include <mutex>

namespace ABL {
namespace {
using CCF::ITF::DevicePtrT;

struct UsedDeviceVisitorC : CCF::ITF::DeviceProxyVisitorC {
    void visitPhone(CCF::ITF::PhoneProxyC*) override { used = ConnectGsmImplC::UD_Phone; }
    void visitZephRelay(CCF::ITF::DeviceProxyC*) override { used = ConnectGsmImplC::UD_Gateway; }
    void visitNetPortDevice(CCF::ITF::DeviceProxyC*) override { used = ConnectGsmImplC::UD_NetPort; }

    ConnectGsmImplC::UsedDeviceT used = ConnectGsmImplC::UD_None;
};

// Null: the port is joined to nothing
CDV::COM::ExtSioPortC* FindLine(unsigned char number)
{
    const auto* const ports = DevicesModelC::GetPorts();
    const auto* const port =
        ports && ports->getPortController() ? ports->getPortController()->getPort(number) : nullptr;
    return port && port->getConnection() && port->getConnection()->isJoined() ? port->getConnection() : nullptr;
}

// Has the port to itself as long as it lives.
class ModemC : CDV::ReaderI {
public:
    ModemC(unsigned char port, StringC name) : m_ucPort(port), m_strName(std::move(name))
    {
        DevicesModelC::GetPorts()->setDeviceReader(port, this);
    }
    ~ModemC() override { DevicesModelC::GetPorts()->setDeviceReader(m_ucPort, nullptr); }

    // The modem's result word. Empty: it stays silent and the user gives up
    std::string_view Ask(const std::string& command, long seconds)
    {
        for (;;) {
            GUI::ModalDelayC wait;
            const auto result = Send(command, seconds, wait);
            if (!result.empty() || wait.IsESCPressed() ||
                ShowMessage(MSG::DeviceSilent, m_strName, m_strName) != AnswerT::MBR_Retry)
                return result;
        }
    }

    // To command mode. A modem whose partner has hung up is there already, and does not answer
    void Escape()
    {
        constexpr long PATIENCE_S = 3;
        GUI::ModalDelayC wait;
        Send("+++", PATIENCE_S, wait);
    }

    void Write(std::string_view text)
    {
        DevicesModelC::GetPorts()->writeToPort(m_ucPort, reinterpret_cast<const unsigned char*>(text.data()),
                                               static_cast<unsigned short>(text.size()));
    }

private:
    std::string_view Send(const std::string& command, long seconds, GUI::ModalDelayC& wait)
    {
        OBS::ObserverC observer([&](unsigned short, unsigned long) {
            if (!GetResult().empty())
                wait.AbortExecute();
        });
        observer.Attach(m_oReceived);
        Forget();
        Write(command);
        wait.SetDelay(seconds);
        wait.Execute();
        return GetResult();
    }

    void Forget()
    {
        const std::lock_guard lock(m_oMutex);
        m_strHeard.clear();
        m_strResult = {};
    }

    std::string_view GetResult()
    {
        const std::lock_guard lock(m_oMutex);
        return m_strResult;
    }

    // A result begins a line; the echo of the command and other talk are passed over.
    void onReceived(const unsigned char* bytes, unsigned short length) override
    {
        constexpr std::size_t LONGEST_LINE = 80;
        constexpr std::string_view RESULTS[] = {"OK",         "CONNECT",     "BUSY",     "ERROR",
                                                "NO CARRIER", "NO DIALTONE", "NO ANSWER"};
        {
            const std::lock_guard lock(m_oMutex);
            for (const unsigned char byte : std::span(bytes, length)) {
                if (byte != '\r' && byte != '\n') {
                    if (m_strHeard.size() < LONGEST_LINE)
                        m_strHeard += static_cast<char>(byte);
                    continue;
                }
                for (const auto result : RESULTS) {
                    if (m_strResult.empty() && m_strHeard.starts_with(result))
                        m_strResult = result;
                }
                m_strHeard.clear();
            }
        }
        m_oReceived.Notify();
    }

    const unsigned char m_ucPort;
    const StringC m_strName;
    std::mutex m_oMutex;
    std::string m_strHeard;
    std::string_view m_strResult;
    OBS::SubjectC m_oReceived;
};

void TellAnswer(const DevicePtrT& device, std::string_view answer)
{
    if (!answer.empty())
        ShowMessage(MsgDefC(TXT::ModemRefuses, 0, device->getName(), UTL::FromUtf8(std::string(answer))));
}
} // namespace

void ConnectGsmImplC::SetControledFk(GUI::FunctionKeyEventI* owner, long keyIndex)
{
    m_poKeyOwner = owner;
    m_sKey = static_cast<short>(keyIndex);
    UpdateFunktionKeys();
}

void ConnectGsmImplC::UseDevice(const DevicePtrT& device, unsigned char port)
{
    UsedDeviceVisitorC visitor;
    m_oStateObserver.Detach();
    if (device) {
        device->accept(&visitor);
        m_oStateObserver.Attach(device->getStateEventSubject());
    }
    m_oDevice = device;
    m_ucPort = port;
    m_eUsedDevice = visitor.used;
    UpdateFunktionKeys();
}

bool ConnectGsmImplC::IsConnected() const
{
    if (m_eUsedDevice == UD_NetPort)
        return FindLine(m_ucPort) && FindLine(m_ucPort)->isOpen();
    return m_eUsedDevice != UD_None && m_oDevice->isConnected();
}

bool ConnectGsmImplC::Connect()
{
    if (m_eUsedDevice == UD_NetPort)
        return SwitchNetPort(true);
    if (m_eUsedDevice != UD_None && FindLine(m_ucPort))
        return IsConnected() || Dial();
    ShowMessage(MSG::NoPhone);
    return false;
}

bool ConnectGsmImplC::DisConnect()
{
    return !IsConnected() || (m_eUsedDevice == UD_NetPort ? SwitchNetPort(false) : HangUp());
}

bool ConnectGsmImplC::Dial()
{
    constexpr long PATIENCE_S = 60;
    const auto device = m_oDevice;
    const auto& link = device->getLinkSettings();
    const bool isPhone = m_eUsedDevice == UD_Phone;
    if ((isPhone ? link.strNumber : link.strAddress).empty()) {
        ShowMessage(MSG::InputMissing, RSC::LoadTxt(0, isPhone ? TXT::Number : TXT::Address));
        return false;
    }
    const auto partner = isPhone ? link.strNumber : link.strAddress + L":" + std::to_wstring(link.ulTcpPort);
    ModemC modem(m_ucPort, device->getName());
    GUI::DesktopC::MessageShow(UTL::Format(RSC::LoadTxt(0, TXT::Dialling), partner), GUI::MessageDialogC::MT_Note,
                               false);
    const auto answer = modem.Ask("ATD" + UTL::ToUtf8(partner) + "\r", PATIENCE_S);
    GUI::DesktopC::MessageShow(StringC(), GUI::MessageDialogC::MT_Note, false);
    device->setConnected(answer == "CONNECT");
    if (answer.empty())
        modem.Write("\r"); // any character ends the dialling
    else if (!device->isConnected())
        TellAnswer(device, answer);
    return device->isConnected();
}

bool ConnectGsmImplC::HangUp()
{
    constexpr long PATIENCE_S = 10;
    const auto device = m_oDevice;
    ModemC modem(m_ucPort, device->getName());
    modem.Escape();
    const auto answer = modem.Ask("ATH\r", PATIENCE_S);
    const bool isDone = answer == "OK" || answer == "NO CARRIER";
    if (isDone)
        device->setConnected(false);
    else
        TellAnswer(device, answer);
    return isDone;
}

bool ConnectGsmImplC::SwitchNetPort(bool on)
{
    auto* const line = FindLine(m_ucPort);
    const bool isDone = line && (on ? line->open() : line->close()) == CPI::RC_OK;
    if (!isDone)
        ShowMessage(MSG::PortUnreachable, m_oDevice->getName());
    UpdateFunktionKeys();
    return isDone;
}

void ConnectGsmImplC::UpdateFunktionKeys()
{
    if (!m_poKeyOwner)
        return;
    if (m_eUsedDevice == UD_None)
        m_poKeyOwner->HideFunctionKey(m_sKey);
    else if (IsConnected())
        m_poKeyOwner->SetFunctionKey(m_sKey, TXT::DISCO, [this] { DisConnect(); });
    else
        m_poKeyOwner->SetFunctionKey(m_sKey, TXT::CONEC, [this] { Connect(); });
}

void ConnectGsmC::UseRealTimeConfigForPort()
{
    ConfigRealTimeModeModelC link;
    const bool isOn = link.LoadConfigData() && link.GetInterface();
    UseDevice(isOn ? DevicesModelC::GetDeviceOnPort(link.GetPort(), {}) : DevicePtrT(), link.GetPort());
}
} // namespace ABL
