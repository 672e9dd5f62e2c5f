#pragma once

#include <cstddef>
#include <vector>

namespace MAT {
// The order of one set of angles to the targets A and B; ' is face I, " face II.
enum class SetOrderT : short {
    Alternating = 1, // A' A" B" B'
    ByTarget = 2,    // A' A" B' B"
    Forward = 3,     // A' B' A" B"
    Reverse = 4,     // A' B' B" A"
    OneFace = 5      // A' B'
};

// One measurement of a set
struct ShotT {
    std::size_t target = 0;
    bool isFace2 = false;
    bool operator==(const ShotT&) const = default;
};

std::vector<ShotT> PlanSet(SetOrderT, const std::vector<std::size_t>& targets);
} // namespace MAT
