#pragma once

#include "Applications/WMX/Traverse/Stations.h"

// Edits of a stored station, each carried to the last station and into the misclosures. Afterwards the job is as if it
// had been measured with the new value. All of it runs inside one Write.
namespace TRA {
void ApplyInstrumentHeight(const TraverseT&, std::size_t station, float height);
void ApplyReflectorHeight(const TraverseT&, std::size_t station, const ResultRefT& target, float height);

// The sets say which of them are used.
void ApplySetSelection(const TraverseT&, std::size_t station, const ResultRefT& target, const std::vector<StoredSetT>&);
} // namespace TRA
