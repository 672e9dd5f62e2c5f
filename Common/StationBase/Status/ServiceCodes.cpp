#include "Common/StationBase/Status/ServiceCodes.h"

#include "Appframe/Shell/Message.h"
#include "Baselink/Registry.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Screenkit/Application.h"
#include "Screenkit/HourGlas.h"
#include "Screenkit/Lines.h"

namespace {
using GUI::MessageDialogC;

NSC::NimboSystemControllerC& System()
{
    return *NMN::NimboSystemAccessorC::getNimboSystemController();
}

void ShowAnswer(RetCodeT code, const std::string& reply = {})
{
    constexpr unsigned long MESSAGE = 1707;
    const auto text = UTL::Format(L"Returncode: %x", static_cast<std::uint32_t>(code));
    ABL::ShowMessageBox(MessageDialogC::MT_Info, MESSAGE,
                        ABL::MsgInfoC(reply.empty() ? text : text + L'\n' + UTL::FromUtf8(reply)));
}
} // namespace

// For the workshop: runs the motors in, sends commands to the sensor
class DbgDevices : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    DbgDevices()
    {
        SetTitleStr(L"Piezo Calibration");
        AddCtrl(std::make_unique<GUI::TextCtrlC>(L"Start DoRunIn with F1."));
        InsertEmptyLine();
        m_poCommand = AddLine(*this, {.id = 1, .kind = L::IC_String, .label = L"Service param", .emptyAllowed = true});
        AddCtrl(std::make_unique<GUI::TextCtrlC>(L"Start Service with F2."));
        SetFunctionKey(F1, L"Piezo", [this] { RunIn(); });
        SetFunctionKey(F2, L"Servi", [this] { SendCommand(); });
    }

private:
    void RunIn()
    {
        ShowMsgStr(L"Caldora piezo calibration started");
        const GUI::HourGlasC busy;
        ShowAnswer(System().doRunIn());
    }

    void SendCommand()
    {
        ShowMsgStr(L"Service command started");
        const GUI::HourGlasC busy;
        std::string reply;
        const auto code = System().callServiceCommand(UTL::UnicodeToAscii(m_poCommand->GetString()), reply);
        ShowAnswer(code, reply);
    }

    L* m_poCommand;
};

namespace WBL {
namespace {
enum ActionT { SA_Dialog = 0, SA_FirstCommand = 1, SA_RunIn = 2, SA_SecondCommand = 3 };

std::string GetCode(const char* name, const char* delivered)
{
    return BSS::UTI::RegistryC::Instance().GetString("Service", name, delivered);
}

void Send(const char* command)
{
    std::string reply;
    System().callServiceCommand(command, reply);
}

void OpenDialog()
{
    auto application = std::make_unique<GUI::SingleDialogAppC>();
    application->SetDialog(std::make_unique<DbgDevices>());
    GUI::AppMgntC::SetActiveApp(std::move(application));
}
} // namespace

ServiceCodesC::ServiceCodesC()
    : m_aoCodes{{{GetCode("CodeDialog", "2603857"), {}},
                 {GetCode("CodeFirstCommand", "30527719"), {}},
                 {GetCode("CodeRunIn", "62048315"), {}},
                 {GetCode("CodeSecondCommand", "40736152"), {}}}}
{}

// A wrong digit is not taken as a new beginning.
bool ServiceCodesC::CodeT::Take(wchar_t key)
{
    if (typed.size() >= code.size() || static_cast<wchar_t>(code[typed.size()]) != key) {
        typed.clear();
        return false;
    }
    typed += static_cast<char>(key);
    if (typed != code)
        return false;
    typed.clear();
    return true;
}

bool ServiceCodesC::OnKey(wchar_t key)
{
    bool closes = false;
    for (std::size_t action = 0; action < m_aoCodes.size(); ++action) {
        if (!m_aoCodes[action].Take(key))
            continue;
        if (action == SA_Dialog)
            OpenDialog();
        else if (action == SA_RunIn)
            System().doRunIn();
        else
            Send(action == SA_FirstCommand ? "310827" : "904251");
        closes |= action != SA_Dialog;
    }
    return closes;
}
} // namespace WBL
