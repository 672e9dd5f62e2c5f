#pragma once

#include "Common/MessageLink/TrackController.h"

namespace BMR {
class WmxBrinmorApplC;

// Follows the rover's prism and sends its positions.
class MainTrackControllerC : public MLK::TrackControllerC {
public:
    explicit MainTrackControllerC(WmxBrinmorApplC&);

    // Of the rover's positions, as it has told; metres
    void SetResectionAccuracy(double plane, double height);

private:
    void OnF1Pressed() override;

    OptionsT GetOptions() const override;
    void OnTrackingChanged(bool isTracking) override;
    bool OnPrismFound() override;
    void OnPosition(bool isPredicted) override;
    void OnRecognitionBegins() override;
    void OnLockRefused() override;
    MLK::WindowT ChooseWindow(long mode, MLK::DirectionT) const override;

    WmxBrinmorApplC& m_oApplication;
};
} // namespace BMR
