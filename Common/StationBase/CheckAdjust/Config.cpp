#include "Common/StationBase/CheckAdjust/Config.h"

#include "Registry/Texts.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TabbedDialog.h"

namespace WBL {
namespace {
constexpr ReminderIntervalT INTERVALS[] = {{REMIND_TwoWeeks, TXT::Weeks2, 0, 14},
                                           {REMIND_OneMonth, TXT::Months1, 1, 0},
                                           {REMIND_ThreeMonths, TXT::Months3, 3, 0},
                                           {REMIND_SixMonths, TXT::Months6, 6, 0},
                                           {REMIND_TwelveMonths, TXT::Months12, 12, 0}};

std::unique_ptr<GUI::StandardDialogC> MakeParameterPage(CheckAndAdjustConfigModelC& config)
{
    std::vector<GUI::ChoiceT> choices{{TXT::LogNever, REMIND_Never}};
    for (const auto& interval : INTERVALS)
        choices.push_back({interval.text, interval.id});

    auto page = std::make_unique<GUI::StandardDialogC>();
    page->SetHelpTok(TXT::ReminderHelp);
    page->SetColonPosLong(144);
    page->InsertEmptyLineHalf();
    AddLine(*page, {.id = 1,
                    .kind = GUI::ComboLineCtrlC::IC_ComboBox,
                    .label = TXT::Reminder,
                    .value = &config.m_nRemindAfter,
                    .choices = choices});
    return page;
}
} // namespace

const ReminderIntervalT* FindInterval(RemindAfterT id)
{
    const auto* const found = std::ranges::find(INTERVALS, id, &ReminderIntervalT::id);
    return found == std::end(INTERVALS) ? nullptr : found;
}

CheckAndAdjustConfigModelC::CheckAndAdjustConfigModelC()
{
    SetApplicationNumber(APPL_CheckAndAdjust);
    SetConfigKey(1);
}

CheckAndAdjustConfigControllerC::CheckAndAdjustConfigControllerC(GUI::ControllerC* parent,
                                                                 CheckAndAdjustConfigModelC& config)
    : AppConfigControllerC(parent)
{
    SetModel(&config);
    SetTitleTok(TXT::CheckAdjustSettings);
    GetTabbedDialog()->SetCaptionTok(TXT::TOOLS);
    HideFunctionKey(F5);
    HideFunctionKey(SHF5);
    AddPage(MakeParameterPage(config), 0, TXT::Parameter);
    auto log = std::make_unique<ABL::AppConfigLogPageC>(&config);
    log->SetDefaultLogFile(L"Adjust.txt");
    log->SetDefaultFormatFile(L"Adjust.frt");
    AddPage(std::move(log), 0, TXT::Logfile);
}
} // namespace WBL
