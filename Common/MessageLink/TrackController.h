#pragma once

#include "Common/MessageLink/DistanceSampleRing.h"
#include "Common/MessageLink/LinkApplication.h"
#include "Common/MessageLink/MeasSettings.h"
#include "Common/StationBase/MeasCtrl/Measurement.h"
#include "Common/StationBase/MeasCtrl/PrismSearch.h"
#include "Screenkit/Controller.h"

#include <deque>
#include <mutex>
#include <optional>

namespace MLK {
// The core of a screen that follows a prism for a peer: starts and stops the tracking, hands on each good measurement,
// bridges short gaps, restarts by itself, turns and searches. The derived class adds dialog, keys, error handler and
// messages. Turns and searches wait in a message box: answer the peer before you call them.
class TrackControllerC : public GUI::ControllerC, public WBL::MeasurementC {
public:
    TrackControllerC();

    bool IsTracking() const { return GetSurveyState() == WBL::SS_Continuous; }
    bool IsSearching() const { return GetController(CTL_Search) != nullptr; }

    // The prism that is tracked has been measured.
    bool HasPrism() const { return IsTracking() && !m_bPrismIsNew; }

    // It is open, no turn, search or other child runs, and the user has nothing open above.
    bool IsFree() const { return IsOpen() && !GetActiveController() && !GetApplication()->IsSuspended(); }

    // False: a GNSS antenna is on the instrument, which would lose the prism as soon as that moves
    static bool CanFollow();

    // And tells the user
    static bool CheckCanFollow();

    // Nothing unless it is free and idle, and can follow
    void StartTracking();

    // Also a tracking that is about to begin
    void StopDist() override;

    // Stops the tracking first. The function hears whether the telescope has arrived; not after a StopDist.
    void TurnTo(DirectionT, std::function<void(bool hasArrived)> afterwards = {});

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;
    void ContinueMeasurement() override { StartTracking(); }

protected:
    // Ids below are the derived class's.
    enum ChildT : long { CTL_Turn = 100, CTL_Search };

    struct OptionsT {
        // Tracking starts by itself when a prism is in sight.
        bool restarts = false;

        // Only every second measurement counts.
        bool thins = false;

        // Of the prediction; 0: none
        unsigned samples = 0;
        unsigned degree = 2;
    };
    virtual OptionsT GetOptions() const = 0;

    virtual void OnTrackingChanged(bool isTracking) = 0;

    // The first good measurement of a prism is in the model. False: the prism is not taken, and has been dealt with
    virtual bool OnPrismFound() = 0;

    // Behind a prism that was not taken the search has found no other. The telescope turns back.
    virtual void OnNoOtherPrism() {}

    // The model has the measurement and position to be sent.
    virtual void OnPosition(bool isPredicted) = 0;

    // A distance begins with the target recognition's look for the prism.
    virtual void OnRecognitionBegins() = 0;

    // The automatic restart sees a prism on which it cannot lock.
    virtual void OnLockRefused() = 0;

    // The window of a search begun with that mode, for the telescope's direction
    virtual WindowT ChooseWindow(long mode, DirectionT) const = 0;

    // The lock is lost: the next prism that is measured may be another.
    void DistrustPrism();

    // What is searched next. Mode 0 again with each start of the tracking, except that one after a search keeps that.
    void SetSearchMode(long mode) { m_oSearch = {.mode = mode}; }
    long GetSearchMode() const { return m_oSearch.mode; }

    // Each starts the tracking when it finds a prism; nothing while another runs.
    void OpenPrismSearch(WBL::PrismSearchC::SearchKindT);
    void OpenAreaSearch();
    bool IsAreaSearchOpen() const { return IsSearching() && m_bAreaSearch; }

    // The telescope turns back to where the area search began, once that has closed.
    void RememberSearchStart() { m_bTurnsBack = true; }

    void UpdateDisplay(WBL::SurveyStateT) override;
    void OnOperationDistEvent(unsigned short event, unsigned long operation) override;
    void OnOperationSearchEvent(unsigned short event, unsigned long operation) override;

    // When the sensor made the last good measurement; seconds, of a clock that nobody sets
    double GetMeasTime() const { return m_dMeasTime; }

private:
    struct SearchT {
        long mode = 0;
        SweepC sweep{};

        // The prism that was not taken
        std::optional<DirectionT> refused{};
    };

    // The sensor's task notes each; those that count are told when their news sets out for this screen, which may hear
    // of several at once.
    struct DistanceT {
        unsigned short handle;
        double time;
        bool isTold = false;
    };
    void NoteDistance(unsigned short handle);
    void TellDistance(unsigned short handle);
    std::optional<DistanceT> TakeDistance();

    void TakeMeasurement(const DistanceT&);
    void AddSample();
    void Predict();
    void Relock();
    void WaitForRelock();
    void OnSearchClosed(long code);

    CCF::LoanC m_oTrackingLoan;
    CCF::LoanC m_oAreaLoan;
    bool m_bWasTracking = false;
    bool m_bPrismIsNew = true;
    unsigned long m_ulCount = 0;
    DistanceSampleRingC m_oSamples;
    SearchT m_oSearch;
    bool m_bAreaSearch = false;
    bool m_bTurnsBack = false;
    std::function<void(bool)> m_fnAfterTurn;

    std::mutex m_oDistancesMutex;
    std::deque<DistanceT> m_deqDistances;
    double m_dMeasTime = 0;

    ActionTimerC m_oPredictionTimer{[this] { Predict(); }};
    ActionTimerC m_oRelockTimer{[this] { Relock(); }};
    OBS::ObserverC m_oToldObserver;
    OBS::ObserverC m_oDistanceObserver;
};
} // namespace MLK
