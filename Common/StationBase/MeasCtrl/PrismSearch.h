#pragma once

#include "Appframe/SensorOperation.h"
#include "Screenkit/Controller.h"

namespace WBL {
class FineAdjustControllerC;
class PrismSearchC;
class PrismSearchControllerC;
} // namespace WBL

namespace WBL {
// One search as a step of a procedure
class PrismSearchC : public ABL::SensorOperationI {
public:
    // 2: in the working area
    enum SearchKindT {
        SK_Qtk = 0,
        SK_ZsClockwise = 1,
        SK_ZsWindow = 2,
        SK_QtkLostLock = 3,
        SK_ZsLostLock = 4,
        SK_ZsAnticlockwise = 5
    };

    PrismSearchC(SearchKindT, unsigned long id);
};

// Searches as soon as it is active, with a message to stop it, then closes
class PrismSearchControllerC : public GUI::ControllerC {
public:
    // True: a tracking that lost its prism goes on
    PrismSearchControllerC(PrismSearchC::SearchKindT, bool reportRegainedLock);

    // At first: when target recognition is set to lock
    void EnableLockIn(bool);

    void EnableConnectionMsgBox(bool);
    void SetStopFKVisible(bool);
};

// Centres the prism in view, searches when there is none; no lock-in
class FineAdjustControllerC : public PrismSearchControllerC {
public:
    FineAdjustControllerC();
};
} // namespace WBL
