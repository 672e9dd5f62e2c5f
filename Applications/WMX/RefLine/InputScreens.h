#pragma once

#include "Applications/WMX/RefLine/RefLineModel.h"
#include "Screenkit/Controls/ComboLine.h"

#include <memory>

// The small screens. Each changes the model only when it closes with CONT.
namespace REF {
// Beside CONT, ESC and QUIT
enum ExitCodeT : long { EC_ToReference = 1000, EC_ToStakeout = 1001, EC_ToSurvey = 1002 };

std::unique_ptr<GUI::ControllerC> MakeTaskMenu(RefLineModelC&);
std::unique_ptr<GUI::ControllerC> MakeOffsetsScreen(RefLineModelC&);
std::unique_ptr<GUI::ControllerC> MakeSlopeScreen(RefLineModelC&);
std::unique_ptr<GUI::ControllerC> MakeGridScreen(RefLineModelC&);

// A line for a distance along the reference, and one for its chainage while chainages are used; they follow each other.
class AlongLinesC {
public:
    AlongLinesC(GUI::StandardDialogC&, const RefLineModelC&);

    // Each: once
    void AddAlong(long id, int label, double& along);
    void AddChainage(long id);

    // After the page's own refresh
    void Refresh();

    double GetAlong() const { return m_poAlong->GetValueStd(); }

    // The user has entered one of them.
    std::function<void()> onEntered = [] {};

private:
    void OnChanged(unsigned short event, unsigned long id);

    GUI::StandardDialogC& m_oPage;
    const RefLineModelC& m_oModel;
    GUI::ComboLineCtrlC* m_poAlong = nullptr;
    GUI::ComboLineCtrlC* m_poChainage = nullptr;
    OBS::MultipleObserverC m_oObserver{&AlongLinesC::OnChanged, this, OBS::UM_IMMEDIATE};
};
} // namespace REF
