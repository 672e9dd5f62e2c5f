#pragma once

#include "Applications/WMX/RefLine/Polyline/PolylineMap.h"
#include "Screenkit/TabbedController.h"

namespace REF {
// Where on the polyline the stake-out begins, and how far apart its points are: parameters, coordinates and map
class RefPolyLineStakeParamCtrlerC : public GUI::TabbedControllerC {
public:
    explicit RefPolyLineStakeParamCtrlerC(StakePolyLineModelC&);

private:
    static constexpr long CTL_Config = 4, CTL_StakedPoints = 5;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void Resume() override;
    void OnTabChange(unsigned char page, unsigned char oldPage) override;

    // On the pages and on the map
    void AddStepKey(short key, short mapKey, int label, std::function<void()> step);

    void OnDesignPointChanged();

    StakePolyLineModelC& m_oModel;
    GUI::StandardDialogC* m_poParameters;
    GUI::StandardDialogC* m_poCoordinates;
    StakePolyLineMapCtrlC* m_poMap;
};
} // namespace REF
