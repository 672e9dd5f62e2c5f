#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Shell/PlugIn.h"
#include "Appframe/Shell/SystemState.h"
#include "Common/StationBase/MeasCtrl/BeginPanel.h"
#include "Registry/Texts10085.h"

namespace SVY {
namespace {
using GPM::GNSS_SURVEY;

// The antenna stands on the instrument.
class SurveyControllerC : public ABL::SurveyBaseControllerGpsC {
    long GetLoggingKind() const override { return 2; }
};

// Measures the point below the instrument with the GNSS antenna on it
class SurveyApplC : public GUI::ApplicationC {
    enum ScreenT : long { CTL_Begin = 0, CTL_Survey = 1 };

    void OnInitApplication() override
    {
        SetTxtApplicationId(GNSS_SURVEY);
        SetCaptionTok(TXT10085::Caption);
        if (!ABL::SystemStateC::ShowBeginPanel(this))
            return Survey();
        auto begin = std::make_unique<WBL::WMXBeginPanelControllerC>(this);
        begin->EnableZephStationMode(true, true);
        begin->SetTitleTok(GNSS_SURVEY, TXT10085::BeginTitle);
        AddController(CTL_Begin, std::move(begin), true);
    }

    // The screen belongs to the job, which is chosen by now.
    void Survey()
    {
        DestroyController(CTL_Survey);
        AddController(CTL_Survey, std::make_unique<SurveyControllerC>());
        SetActiveController(CTL_Survey);
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        if (id == CTL_Begin && code == EC_KEY_CONT)
            Survey();
        else if (id == CTL_Survey && code == EC_KEY_ESC && GetController(CTL_Begin))
            SetActiveController(CTL_Begin);
        else
            Close(code);
    }
};

ABL::PlugInC<SurveyApplC, GNSS_SURVEY> s_oPlugIn(SDI::VersionInfoC::Build(1, 0));
} // namespace
} // namespace SVY

extern "C" unsigned long Start10085(int a, int b)
{
    return SVY::s_oPlugIn.Start(a, b);
}
