#pragma once

#include <numbers>

namespace UTL {
// Angles in radians: 50 * GON
inline constexpr double GON = std::numbers::pi / 200, DEGREE = std::numbers::pi / 180;
} // namespace UTL
