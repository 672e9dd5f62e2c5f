#include "Common/StationBase/SurveyAppl/QuickCodesDlg.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Common/StationBase/SurveyAppl/SurveyController.h"
#include "Registry/Texts.h"
#include "Screenkit/Application.h"

namespace WBL {
namespace {
constexpr unsigned long CMD_RecordWhileTracking = 14;

// Null: it is not on the screen
SurveyControllerC* GetSurveyScreen()
{
    constexpr unsigned long APPL_Survey = 10000;
    const auto* const survey = GUI::AppMgntC::GetApplication(APPL_Survey);
    return survey ? dynamic_cast<SurveyControllerC*>(survey->GetActiveController()) : nullptr;
}
} // namespace

WblZephCodesDlgC::WblZephCodesDlgC(ABL::ZephCodesConfigModelC* codes, ABL::SurveyModelC* model)
    : ZephCodesDlgC(codes, model)
{
    SetFunctionKey(F2, {TXT::REC});
    HideFunctionKey(F3);
}

void WblZephCodesDlgC::OnF2Pressed()
{
    if (auto* const screen = GetSurveyScreen())
        screen->OnF3Pressed();
}

// A distance that runs on gives the point at once.
void WblZephCodesDlgC::StartMeasurePoint(bool tracking, bool store, unsigned long codeUniqueId)
{
    const auto* const screen = GetSurveyScreen();
    if (!tracking || !store || !screen || screen->GetSurveyState() != SS_Continuous)
        return ZephCodesDlgC::StartMeasurePoint(tracking, store, codeUniqueId);
    SetCode(codeUniqueId);
    ABL::CommandFactoryContainerC::ExecuteCommand(CMD_RecordWhileTracking);
}
} // namespace WBL
