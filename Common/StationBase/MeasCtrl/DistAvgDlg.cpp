#include "Common/StationBase/MeasCtrl/DistAvgDlg.h"

#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Screenkit/AppBase.h"
#include "Toolbox/Log.h"

namespace WBL {
DistAvgDlgC::DistAvgDlgC(SurveyModelC* model)
{
    constexpr short SPACE = 12;
    SetTitleTok(TXT::AveragingMode);
    SetHelpTok(TXT::NoHelpAvailable);
    long id = 1;
    const auto add = [&](unsigned short number) {
        auto line = ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(number, model);
        if (!line)
            return;
        line->SetId(id++);
        if (number == LIN::MaxDistances)
            line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        AddCtrlFix(std::move(line));
    };
    InsertEmptyLineFix(SPACE);
    add(LIN::AveragedDistances);
    add(LIN::MaxDistances);
    InsertEmptyLineFix(SPACE);
    add(LIN::SlopeDistance);
    add(LIN::DistanceDeviation);
}

void DistAvgDlgC::ShowWhile(bool isAveraging, GUI::AppBaseC& owner, long id)
{
    if (isAveraging)
        owner.SetActiveDialog(id);
    else if (owner.GetActiveDialogID() == id)
        UTL_VERIFY(owner.GetDialog(id)->Close(EC_KEY_CONT));
}
} // namespace WBL
