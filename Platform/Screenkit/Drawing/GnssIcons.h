#pragma once

#include <optional>

namespace GUI {
struct GnssIconsT {
    bool hasPosition = false;
    bool hasRealTimeLink = false;
    bool isLogging = false;
    bool operator==(const GnssIconsT&) const = default;
};

// In place of the total station's first five icons; none: those are back
void ShowGnssIcons(const std::optional<GnssIconsT>&);
} // namespace GUI
