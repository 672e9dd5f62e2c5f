#pragma once

// What the status icons tell of a running measurement.
namespace WBL {
// The beam is on while a distance without reflector is measured
void ShowMeasuringBeam(bool on);

// The icon of target recognition blinks while it looks for the prism in bad visibility
void BlinkTargetRecognition(bool on);
} // namespace WBL
