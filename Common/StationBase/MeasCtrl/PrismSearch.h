#pragma once

#include "Appframe/Measuring/SensorOperation.h"
#include "Screenkit/Controller.h"
#include "Toolbox/Observer.h"

#include <memory>

namespace GUI {
class MessageDialogC;
}

namespace WBL {
// One search as a step of a procedure
class PrismSearchC : public ABL::SensorOperationI {
public:
    // SK_ZsWindow: in the working area
    enum SearchKindT {
        SK_Qtk = 0,
        SK_ZsClockwise = 1,
        SK_ZsWindow = 2,
        SK_QtkLostLock = 3,
        SK_ZsLostLock = 4,
        SK_ZsAnticlockwise = 5
    };

    PrismSearchC(SearchKindT, unsigned long id);

protected:
    void OnStart() override;
    void OnRetry() override;
    void OnStop() override;
    void OnFinish() override;

    // Takes the answer of a start: one that failed has ended at once
    void OnStarted(RetCodeT);

private:
    const SearchKindT m_eKind;
};

// Centres the crosshair on a prism in view
class FineAdjustC : public PrismSearchC {
public:
    explicit FineAdjustC(unsigned long id);

protected:
    void OnStart() override;
    void OnRetry() override;
    void OnStop() override;
    void OnFinish() override;
};

// Centres the prism in view; searches only when there is none. Ids: the procedure and the search id and id + 2, the
// fine adjustment id + 3
class ConditionalPrismSearchC : public ABL::SensorProcedureC {
public:
    explicit ConditionalPrismSearchC(unsigned long id);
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

    // The instrument searches by itself: what the user has measured still counts.
    void KeepShot();

    // Under another application the telescope is not to turn.
    void Suspend() override { Close(EC_KEY_ESC); }

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

protected:
    // In place of the search by kind
    void SetSearchOperation(std::unique_ptr<ABL::SensorOperationI>, PrismSearchC::SearchKindT);

private:
    void UsePrism() const;
    bool RunSearch(bool again);
    bool ShallRepeat() const;
    void OnFound() const;
    void OnSearchEvent(unsigned short event, unsigned long);
    void OnConnectionEvent(unsigned short event, unsigned long state);

    PrismSearchC::SearchKindT m_eKind;
    const bool m_bReportRegainedLock;
    bool m_bLockIn = false;
    bool m_bStopKey = true;
    bool m_bEndsShot = true;
    bool m_bConnectionMessage = true;
    bool m_bConnectionLost = false;
    GUI::MessageDialogC* m_poMessage = nullptr;
    std::unique_ptr<ABL::SensorOperationI> m_poOperation;
    OBS::ObserverC m_oConnectionObserver{&PrismSearchControllerC::OnConnectionEvent, this};
    OBS::ObserverC m_oSearchObserver{&PrismSearchControllerC::OnSearchEvent, this};
};

// Centres the prism in view, searches when there is none; no lock-in
class FineAdjustControllerC : public PrismSearchControllerC {
public:
    FineAdjustControllerC();
};
} // namespace WBL
