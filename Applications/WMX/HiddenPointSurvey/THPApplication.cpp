#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Shell/PlugIn.h"
#include "Applications/WMX/HiddenPointSurvey/HptResultController.h"
#include "Applications/WMX/HiddenPointSurvey/HptSurveyController.h"
#include "Common/StationBase/MeasCtrl/DistanceMeter.h"
#include "Registry/Texts.h"
#include "Registry/Texts10160.h"

namespace THP {
namespace {
// Surveys a point that cannot be seen, by way of the reflectors on a rod that stands on it. Leads from screen to
// screen: begin panel, reflectors, result.
class THPApplicationC : public GUI::ApplicationC {
    enum ScreenT : long { CTL_Begin = 1, CTL_Config = 2, CTL_Survey = 3, CTL_Result = 6 };

    void OnInitApplication() override
    {
        SetTxtApplicationId(APPLICATION);
        SetCaptionTok(TXT10160::Caption);
        m_poSettings = AddController(CTL_Config, std::make_unique<ConfigControllerC>(m_poModel->GetConfigModel()));
        m_poSettings->LoadConfigData();
        AddController(CTL_Survey, std::make_unique<HptSurveyControllerC>(*m_poModel));
        if (!AddBeginPanel())
            Start();
    }

    // There is none when another application has called this one.
    bool AddBeginPanel()
    {
        auto settings = std::make_unique<ConfigControllerC>(m_poModel->GetConfigModel());
        auto* const poSettings = settings.get();
        auto* const begin =
            AddController(CTL_Begin,
                          ABL::BeginPanelControllerC::Create(this, APPLICATION, TXT10160::BeginTitle,
                                                             ABL::BeginPanelControllerC::CI_Setup, std::move(settings)),
                          true);
        if (!begin)
            return false;
        m_poSettings = poSettings;
        begin->HideFunctionKey(SHF2);
        begin->SetFunctionKey(F2, TXT::CONF, [this] { m_poSettings->Run(); });
        return true;
    }

    void Start()
    {
        if (m_poModel->GetConfigModel().IsComplete())
            return Show(CTL_Survey);
        SetActiveController(CTL_Begin);
        ShowRodFault(RodT::FaultT::Incomplete);
        m_poSettings->AskForRod();
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (code == EC_KEY_QUIT)
            Close(EC_KEY_CONT);
        else if (id == CTL_Begin)
            code == EC_KEY_CONT ? Start() : void(Close(EC_KEY_CONT));
        else if (id == CTL_Config)
            m_poModel->GetConfigModel().IsComplete() ? Show(CTL_Survey) : Leave();
        else if (id == CTL_Survey)
            OnSurveyClosed(code);
        else
            OnResultClosed(code);
    }

    void OnSurveyClosed(long code)
    {
        if (code == HptSurveyControllerC::EC_Config)
            return Show(CTL_Config);
        if (code == EC_KEY_ESC && m_poModel->GetReflectors().empty())
            return Leave();
        if (code == EC_KEY_ESC)
            m_poModel->DeleteLastReflector();
        GoOn();
    }

    void OnResultClosed(long code)
    {
        if (code == EC_KEY_CONT)
            return void(Close(EC_KEY_CONT));
        if (code == EC_KEY_ESC)
            m_poModel->DeleteLastReflector();
        GoOn();
    }

    // The result's code page belongs to the job, which is chosen by now.
    void GoOn()
    {
        if (!m_poModel->IsRodMeasured())
            return Show(CTL_Survey);
        if (!GetController(CTL_Result))
            AddController(CTL_Result, std::make_unique<HptResultControllerC>(*m_poModel));
        Show(CTL_Result);
    }

    // Back to the begin panel, where job and settings may change, or out
    void Leave()
    {
        DestroyController(CTL_Result);
        TidyUp();
        if (!SetActiveController(CTL_Begin))
            Close(EC_KEY_CONT);
    }

    void Resume() override
    {
        m_poModel->ReadReflectors();
        ApplicationC::Resume();
    }

    void OnApplicationClosed(long) override { TidyUp(); }

    void TidyUp()
    {
        m_poModel->EndRun();
        m_poModel->RestoreReflectorHeight();
    }

    void Show(ScreenT screen) { SetActiveController(screen); }

    const UTL::RefPtrC<THPModelC> m_poModel = UTL::MakeRef<THPModelC>();

    // Those of the begin panel, else the application's own
    ConfigControllerC* m_poSettings = nullptr;
};

ABL::PlugInC<THPApplicationC, APPLICATION, WBL::DistanceMeterTesterC> s_oPlugIn(GetVersion());
} // namespace
} // namespace THP

extern "C" unsigned long Start10160(int a, int b)
{
    return THP::s_oPlugIn.Start(a, b);
}
