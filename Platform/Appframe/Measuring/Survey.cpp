#include "Appframe/Measuring/Survey.h"

#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Settings/AppConfig.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Message.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts10000.h"

namespace ABL {
namespace {
constexpr unsigned long APPLICATION = CMD::Survey;
constexpr unsigned short TOK_Survey = TXT::Survey;
constexpr short MASK_Auto = 3;

enum ScreenT : long { CTL_Begin = 0, CTL_Survey = 4 };

ApplicationCommandFactoryC<SurveyC, APPLICATION, CT_Application, NO_TOKEN, TXT::Survey, 0, DefaultExecuteTesterC>
    s_oSurveyCommand;
} // namespace

AppConfigModelC* SurveyC::GetConfigModel() const
{
    return GetModelAs<AppConfigModelC>();
}

void SurveyC::OnInitApplication()
{
    SetCaptionTok(TOK_Survey);
    ApplicationC::OnInitApplication();
    auto survey = ControllerFactoryContainerC::CreateController(CTR::Survey);
    if (!survey) {
        ShowMessage(MSG::NotInstalled);
        Close(EC_KEY_QUIT);
        return;
    }
    auto settings = ControllerFactoryContainerC::CreateController(CTR::SurveySettings);
    if (settings)
        SetModel(settings->GetModel());
    auto begin = BeginPanelControllerC::Create(this, APPLICATION, TXT10000::BeginTitle, BeginPanelControllerC::CI_Setup,
                                               std::move(settings));
    const bool hasBegin = begin != nullptr;
    if (hasBegin)
        AddController(CTL_Begin, std::move(begin), true);
    AddController(CTL_Survey, std::move(survey), !hasBegin);
}

void SurveyC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_Begin && code == EC_KEY_CONT)
        SetActiveController(CTL_Survey);
    else if (id == CTL_Survey && code == EC_KEY_ESC && GetController(CTL_Begin))
        SetActiveController(CTL_Begin);
    else
        Close(code);
}

EditAutoMaskControllerC::EditAutoMaskControllerC() : EditMaskControllerC(MASK_Auto) {}
} // namespace ABL
