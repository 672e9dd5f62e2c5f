#include "Common/Converters/RunController.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/SystemState.h"
#include "Baselink/Resources.h"
#include "Baselink/Sensor.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts14051.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/HourGlas.h"
#include "Toolbox/Log.h"
#include "Unitswap/Unit.h"

namespace EXP {
namespace {
using ABL::AppSystemInfoC;
using Box = GUI::MessageDialogC;

constexpr long CTL_Config = 1;

ABL::MsgDefC GetTermination(FailureT::CodeT code, const StringC& reason)
{
    return {Box::MT_Error, static_cast<unsigned long>(code), TEXTS, TXT14051::Terminated, GUI::TextT::NoToken,
            Box::MBR_OK,   static_cast<long>(code),          reason};
}
} // namespace

SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(5, 10);
}

void Identify(ABL::AppConfigModelC& config, unsigned long application, unsigned long key)
{
    config.SetApplicationNumber(application);
    config.SetConfigKey(key);
    config.SetAppVersion(GetVersion());
    config.SetAppVersionDate(Unit::GetMjd(2007, 1, 19, 0, 0, 0));
}

std::filesystem::path GetDataFolder()
{
    std::string folder;
    CPI::Sensor()->GetPath(CPI::devicePcCard, CPI::ftUserAscii, folder);
    return folder;
}

RunControllerC::RunControllerC(const TextsT& texts)
    : m_oTexts(texts), m_poPage(AddDialog(1, std::make_unique<GUI::StandardDialogC>(texts.application), true))
{
    SetTxtApplicationId(texts.application);
    m_poPage->SetTitleTok(texts.title);
    m_poPage->SetColonPosLong(117);
    SetFunctionKey(F1, {TXT::CONT});
    SetFunctionKey(F2, {TXT::CONF});
    SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
}

GUI::ComboLineCtrlC* RunControllerC::AddJobLine()
{
    auto* const line = ABL::AddNumberedLine(*m_poPage, LIN::MeasurementJob, nullptr);
    line->GetTextCtrl()->SetTextTok(m_oTexts.job, m_oTexts.application);
    m_poJobs = &dynamic_cast<ABL::JobComboBoxC&>(*line->GetComboBoxDynInputCtrl());
    return line;
}

void RunControllerC::AddProgressLine()
{
    constexpr long ID_Progress = 4;
    m_poProgress = GUI::AddLine(*m_poPage, {.id = ID_Progress,
                                            .kind = GUI::ComboLineCtrlC::IC_ProgressBar,
                                            .label = m_oTexts.progress,
                                            .state = GUI::BaseCtrlC::CS_FocusUnable})
                       ->GetProgressBarInputCtrl();
}

bool RunControllerC::CheckCard()
{
    if (!GetDataFolder().empty())
        return true;
    ABL::ShowMissingCardMessage();
    return false;
}

bool RunControllerC::CheckJob() const
{
    if (m_poJobs->GetSelectedDatabaseInfo())
        return true;
    ABL::ShowMessage(MSG::ChooseJob);
    return false;
}

void RunControllerC::Perform(TargetT target, const std::function<OutcomeT(ODM::DbDatabaseC&, RunC&)>& work)
{
    const bool usesCard = UsesCard();
    TellCardInUse();
    const auto outcome = TryToPerform(target, work);
    if (usesCard)
        GUI::DesktopC::MessageShow(StringC(), Box::MT_Note, false);
    const bool leaves = outcome && ABL::ShowMessage(outcome->message) != Box::MBR_Yes && outcome->isDone;
    m_poProgress->SetValue(0);
    if (leaves)
        Close(EC_KEY_QUIT);
}

bool RunControllerC::UsesCard() const
{
    return m_poJobs->GetSelectedDevice() == AppSystemInfoC::DEV_Card;
}

void RunControllerC::TellCardInUse() const
{
    if (UsesCard())
        GUI::DesktopC::MessageShow(m_oTexts.cardInUse, m_oTexts.application, Box::MT_Note, true);
}

// The question takes the place of the note.
bool RunControllerC::ConfirmStop() const
{
    const bool stops = ABL::ShowMessage(m_oTexts.askStop) == Box::MBR_Yes;
    if (!stops)
        TellCardInUse();
    return stops;
}

// None: the user has stopped it, or knows why it has not begun
std::optional<RunControllerC::OutcomeT>
RunControllerC::TryToPerform(TargetT target, const std::function<OutcomeT(ODM::DbDatabaseC&, RunC&)>& work)
{
    const GUI::HourGlasC busy;
    const auto isCardPulled = [] { return !(AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::DEV_Card); };
    try {
        ABL::JobHelperC job;
        if (!m_poJobs->Activate()) {
            ABL::TellNotActivated(ABL::JobHelperC::JUT_MeasJob, *m_poJobs->GetSelectedDatabaseInfo(),
                                  m_poJobs->GetSelectedDevice());
            return std::nullopt;
        }
        if (!job.Open(ABL::JobHelperC::JUT_MeasJob))
            return {{false, GetTermination(FailureT::JobNotOpened, RSC::LoadTxt(TEXTS, TXT14051::JobNotOpened))}};
        RunC run(GetHost(target));
        const auto outcome = work(*job.GetDatabase(), run);
        // What was written last may not have reached the card.
        return target == TargetT::Card && isCardPulled() ? OutcomeT{false, ABL::GetMissingCardMessage()} : outcome;
    } catch (const FailureT& failure) {
        if (failure.code == FailureT::Cancelled)
            return std::nullopt;
        if (isCardPulled())
            return {{false, ABL::GetMissingCardMessage()}};
        return {{false, failure.code == FailureT::NoSpace ? ABL::MsgDefC(m_oTexts.noSpace, RunC::MIN_FREE_KB)
                                                          : ABL::MsgDefC(m_oTexts.fileFailed)}};
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        if (isCardPulled())
            return {{false, ABL::GetMissingCardMessage()}};
        return {{false, GetTermination(FailureT::Job, ABL::DBErrorMsgInfoC(error).GetText(Box::MT_Error, 0))}};
    }
}

RunC::HostT RunControllerC::GetHost(TargetT target)
{
    const auto device = target == TargetT::Card ? AppSystemInfoC::DEV_Card : m_poJobs->GetSelectedDevice();
    return {.showProgress = [this](long percent) { m_poProgress->SetValue(percent); },
            .isEscPending = ABL::SystemStateC::IsESCPending,
            .confirmStop = [this] { return ConfirmStop(); },
            .getFreeSpace = [device] { return AppSystemInfoC::GetFreeSpaceOnDevice(device); },
            .isDeviceThere = [device] { return (AppSystemInfoC::GetAvailableDevices() & device) != 0; }};
}

void RunControllerC::OnF2Pressed()
{
    DestroyController(CTL_Config);
    AddController(CTL_Config, CreateConfigController());
    SetActiveController(CTL_Config);
}

void RunControllerC::OnActiveControllerClosed(long, long code)
{
    if (code == EC_KEY_QUIT)
        Close(code);
}
} // namespace EXP
