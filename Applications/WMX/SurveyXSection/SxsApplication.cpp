#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Shell/PlugIn.h"
#include "Applications/WMX/SurveyXSection/SurveyController.h"
#include "Applications/WMX/SurveyXSection/TemplateScreens.h"
#include "Common/StationBase/MeasCtrl/DistanceMeter.h"
#include "Registry/Texts12100.h"

namespace SXS {
namespace {
// Surveys cross sections along templates. Leads from screen to screen: begin panel, templates when the job has none,
// survey.
class WmxSxsSurveyApplC : public GUI::ApplicationC {
    enum ScreenT : long { CTL_Begin = 0, CTL_Survey = 1, CTL_Templates = 3 };

    void OnInitApplication() override
    {
        SetTxtApplicationId(APPLICATION);
        SetCaptionTok(TXT12100::Caption);
        using B = ABL::BeginPanelControllerC;
        auto settings = std::make_unique<SxsConfigControllerC>(m_poModel->GetConfigModel());
        if (!AddController(CTL_Begin,
                           B::Create(this, APPLICATION, TXT12100::BeginTitle, B::CI_Setup, std::move(settings)), true))
            Begin();
    }

    // The begin panel may have chosen another job or configuration set.
    void Begin()
    {
        m_poModel->GetConfigModel().LoadConfigData();
        if (!m_poModel->ReadTemplates())
            return Leave();
        if (!m_poModel->GetTemplates().empty())
            return Show(CTL_Survey, std::make_unique<WmxSurveyControllerC>(*m_poModel));
        ShowNoTemplates();
        auto templates = std::make_unique<TemplatesManagementControllerC>(*m_poModel);
        auto& shown = *templates;
        Show(CTL_Templates, std::move(templates));
        shown.RequestNewTemplate();
    }

    void Show(ScreenT id, std::unique_ptr<GUI::ControllerC> screen)
    {
        AddController(id, std::move(screen));
        SetActiveController(id);
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (id == CTL_Begin)
            return code == EC_KEY_CONT ? Begin() : void(Close(code));
        DestroyController(id);
        if (id == CTL_Templates && code == EC_KEY_CONT && !m_poModel->GetTemplates().empty())
            return Show(CTL_Survey, std::make_unique<WmxSurveyControllerC>(*m_poModel));
        code == EC_KEY_QUIT ? void(Close(code)) : Leave();
    }

    // Back to the begin panel, or out
    void Leave()
    {
        if (!SetActiveController(CTL_Begin))
            Close(EC_KEY_ESC);
    }

    const UTL::RefPtrC<SxsSurveyModelC> m_poModel = UTL::MakeRef<SxsSurveyModelC>();
};

ABL::PlugInC<WmxSxsSurveyApplC, APPLICATION, WBL::DistanceMeterTesterC> s_oPlugIn(GetVersion());
} // namespace
} // namespace SXS

extern "C" unsigned long Start12100(int a, int b)
{
    return SXS::s_oPlugIn.Start(a, b);
}
