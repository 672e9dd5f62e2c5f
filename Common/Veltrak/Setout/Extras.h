#pragma once

// Functions of the extras menu. They work on the active method, and do nothing without one.
namespace VK {
// The chainage of the measured point becomes the defined one.
void EqualiseChainage();

// To the next or the previous station, which is told on the message line
void StepChainage(bool forward);
void DecrementChainage();

// The measured point is looked for along the whole road, and questions about extensions are asked again.
void ReinitialiseSearch();

void ResetSlopeToDesign();

// The target becomes the peg beside the catch point, at the height measured now.
void PlaceReferencePeg();

// The angle at which the measured point lies to the alignment becomes the defined one.
void CurrentAngleToAlign();
} // namespace VK
