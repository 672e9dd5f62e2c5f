#pragma once

#include "Screenkit/Model.h"

namespace VK {
// How the measurements come in
class RoadModelC : public GUI::ModelC {
public:
    bool IsContinuousMeasureMode() const { return m_bContinuous; }

    // The share of a whole calculation for which there is time between two measurements, up to 1
    double GetPerformanceFactor() const { return m_dPerformanceFactor; }
    bool IsPerformanceFactorActive() const { return m_bPerformanceFactorActive; }

    void SetContinuousMeasureMode(bool continuous) { m_bContinuous = continuous; }
    void SetPerformanceFactor(double factor, bool active)
    {
        m_dPerformanceFactor = factor;
        m_bPerformanceFactorActive = active;
    }

private:
    bool m_bContinuous = false;
    double m_dPerformanceFactor = 1;
    bool m_bPerformanceFactorActive = false;
};

RoadModelC& GetRoadModel();
bool IsContinuousMeasureModeActive();
} // namespace VK
