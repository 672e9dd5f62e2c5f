#pragma once

#include "Applications/WMX/RefLine/Lines.h"
#include "Applications/WMX/RefLine/Polyline/PolylineModel.h"

namespace REF {
// The lines of a page in which the design point is typed. Each shows the model with its Load.
class DesignLinesC {
public:
    // Gets each input; take puts it into the model.
    using OnEnteredT = std::function<void(const std::function<void()>& take, bool isOtherChainage)>;
    DesignLinesC(GUI::StandardDialogC&, StakePolyLineModelC&, OnEnteredT);

    L* AddChainage(long id, int label);

    // Locked while the point has one of its own
    L* AddOffset(long id, int label);

    // Any other line; the function takes its value, which is NaN when it is empty.
    L* Watch(L*, std::function<void(double)> take);

private:
    void OnChanged(unsigned short event, unsigned long id);

    GUI::StandardDialogC& m_oPage;
    const UTL::RefPtrC<StakePolyLineModelC> m_poModel;
    const OnEnteredT m_fnOnEntered;
    std::map<long, std::function<void(double)>> m_mapTakers;
    long m_lChainageId = -1;
    OBS::MultipleObserverC m_oObserver{&DesignLinesC::OnChanged, this, OBS::UM_IMMEDIATE};
};
} // namespace REF
