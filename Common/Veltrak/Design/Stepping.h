#pragma once

#include "Common/RCL/Stringline.h"
#include "Common/Veltrak/Settings/ConfigModels.h"

#include <functional>
#include <optional>

// From station to station along a line. All values are grid distances along its plan.
namespace VK {
// The next of base + n × increment beyond the value, in the direction of the increment
double GetNextIncrementFromBase(double value, double base, double increment);

// Just inside the start or the end of an element: a tangent point has a stop on either side.
struct TangentStopT {
    double distance;

    // Of which alignment
    TangentPointModeT kind;

    // At the start of the element behind the point, not at the end of the one before it
    bool isBehind = false;
};

// Which tangent points are offered where they lie on the station itself
enum class OnStationT { Corners, Always };

// No step of that sign can be made from there.
bool IsAtEnd(const RCL::StringlineC&, double distance, double increment);

// The first stop on the way that `stopThere` accepts, else the station. Empty when the stop at the end of the line is
// declined.
std::optional<double> FindStop(const RCL::StringlineC&, double from, double station, TangentPointModeT, OnStationT,
                               const std::function<bool(const TangentStopT&)>& stopThere);

// The next regular station, or the first stop before it that `stopThere` accepts. A tangent point on a station needs no
// question, but a corner does. Empty at the end of the line, and when the stop at its end is declined.
std::optional<double> FindNextStation(const RCL::StringlineC&, double from, double base, double increment,
                                      TangentPointModeT, const std::function<bool(const TangentStopT&)>& stopThere);

// Asks the user, with the chainage of the stop on that line.
bool AskToStop(const RCL::StringlineC&, const TangentStopT&);
} // namespace VK
