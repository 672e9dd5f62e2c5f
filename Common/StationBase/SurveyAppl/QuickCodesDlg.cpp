#include "Common/StationBase/SurveyAppl/QuickCodesDlg.h"

#include "Common/StationBase/SurveyAppl/SurveyController.h"
#include "Registry/Texts.h"

namespace WBL {
WblZephCodesDlgC::WblZephCodesDlgC(ABL::ZephCodesConfigModelC* codes, SurveyControllerC& screen)
    : ZephCodesDlgC(codes, screen.GetSurveyModel()), m_oScreen(screen)
{
    SetFunctionKey(F2, {TXT::REC});
    HideFunctionKey(F3);
}

void WblZephCodesDlgC::OnF2Pressed()
{
    m_oScreen.OnF3Pressed();
}

// A distance that runs on gives the point at once.
void WblZephCodesDlgC::StartMeasurePoint(bool tracking, bool store, unsigned long codeUniqueId)
{
    if (!TakeCode(codeUniqueId))
        return;
    if (!store)
        m_oScreen.OnF2Pressed();
    else if (tracking && m_oScreen.GetSurveyState() == SS_Continuous)
        m_oScreen.OnF3Pressed();
    else
        m_oScreen.OnF1Pressed();
}
} // namespace WBL
