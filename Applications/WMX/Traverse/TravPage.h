#pragma once

#include "Applications/WMX/Traverse/NewStation.h"
#include "Applications/WMX/Traverse/Screens.h"

namespace TRA {
// The first page of the measuring screen. Its lines follow the shot that the model's series asks for.
class TravPageDialogC : public GUI::StandardDialogC {
public:
    TravPageDialogC(TraverseModelC&, const std::unique_ptr<NewStationC>&);
    void RefreshControls() override;
    void FocusReflectorHeight() { SetFocusCtrl(m_poReflectorHeight); }

private:
    void AddStationLines();
    void AddDifferenceLines();
    void OnLineChanged(unsigned short event, unsigned long);
    void ShowStation();
    void ShowDifferences();

    TraverseModelC& m_oModel;
    const std::unique_ptr<NewStationC>& m_poNewStation;
    L* m_poReflectorHeight;
    std::vector<GUI::BaseCtrlC*> m_vecBacksightLines, m_vecForesightLines, m_vecMeasuredLines;
    std::vector<L*> m_vecDifferenceLines;
    OBS::MultipleObserverC m_oLineObserver{&TravPageDialogC::OnLineChanged, this, OBS::UM_IMMEDIATE};
    OBS::ObserverC m_oMeasObserver{&TravPageDialogC::ShowDifferences, this};
};
} // namespace TRA
