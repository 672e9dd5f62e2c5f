#pragma once

#include "Screenkit/Model.h"

#include <functional>

namespace WBL {
class MeasurementC;
class SurveyModelC;
} // namespace WBL

namespace VK {
// Hands each measured position to the active set-out method
class RoadModelC : public GUI::ModelC {
public:
    // While one lives, a method computes or waits for an answer, and no other measurement is evaluated.
    class CalculationC {
    public:
        CalculationC();
        ~CalculationC();
        CalculationC(const CalculationC&) = delete;
        CalculationC& operator=(const CalculationC&) = delete;
    };

    // While one lives, the measured point is one from before, and nothing is said of it.
    class SilenceC {
    public:
        SilenceC();
        ~SilenceC();
        SilenceC(const SilenceC&) = delete;
        SilenceC& operator=(const SilenceC&) = delete;
    };

    // The measuring screen outlives its place here; null: none
    void SetScreen(WBL::MeasurementC*);
    WBL::SurveyModelC* GetSurveyModel() const;

    // Now, or when the measuring screen is done with the point that it measures: for what the user changes in the
    // design
    void ForNextPoint(std::function<void()> change) const;

    // The same for what brings other lines: what the user presses after it is for those, and waits, too.
    void ForNextPage(std::function<void()> change) const;

    // See MeasurementC::BringTypedBack()
    void BringTypedBack() const;

    // Evaluates the survey model's position, unless it has no distance or the results are its own already. Those of
    // another distance to the same place are not: they may have been made without the user's answers. Of a place that
    // the telescope was only turned to nothing is said, unless it is to be stored.
    void OnMeasurementReceived(bool isToBeStored = false);

    // See MeasurementC::GetShotId()
    bool IsEvaluated(unsigned long shot) const { return m_ulShot == shot; }

    bool IsRoadCalculationInProgress() const { return m_iCalculations > 0; }
    bool IsContinuousMeasureMode() const { return m_bContinuous; }
    bool IsSilent() const { return m_bSilent || m_bUnmeasured; }

    // The method has moved the point, and it is stored where it has been moved to.
    bool IsModifyStoredCoordinates() const { return m_bMoved; }

    // The share of a whole calculation for which there is time between two measurements, up to 1
    double GetPerformanceFactor() const { return m_dPerformanceFactor; }
    bool IsPerformanceFactorActive() const { return m_bPerformanceFactorActive; }

    void SetContinuousMeasureMode(bool continuous) { m_bContinuous = continuous; }

private:
    void Calculate();

    WBL::MeasurementC* m_poScreen = nullptr;
    unsigned long m_ulShot = 0; // that the results are of
    int m_iCalculations = 0;
    bool m_bContinuous = false;
    bool m_bSilent = false;
    bool m_bUnmeasured = false; // nobody stands at the measured point
    bool m_bMoved = false;
    double m_dPerformanceFactor = 1;
    bool m_bPerformanceFactorActive = false;
};

RoadModelC& GetRoadModel();
bool IsContinuousMeasureModeActive();
} // namespace VK
