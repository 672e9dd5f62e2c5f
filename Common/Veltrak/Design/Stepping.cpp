#include "Common/Veltrak/Design/Stepping.h"

#include "Common/Veltrak/Design/RoadStringline.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
using namespace RCL;

namespace {
constexpr double INSIDE = 1e-5;     // how far a stop lies inside its element
constexpr double SAME_POINT = 1e-4; // tangent points that are asked for together

struct StopT : TangentStopT {
    // From the stop to its tangent point: +INSIDE at the end of an element, -INSIDE at its start
    double toPoint;
};

// Visits the stops of the elements that reach into a range of distances along the alignment.
template <class Visit>
void VisitStops(const GMP::PolycurveC& alignment, double low, double high, Visit visit)
{
    double pathStart = 0;
    for (unsigned p = 0; p < alignment.GetPathCount(); ++p) {
        const GMP::PathC& path = *alignment.GetPath(p);
        for (unsigned i = 0; i < path.GetSegmentCount(); ++i) {
            const double start = pathStart + path.GetStartDistance(i), end = pathStart + path.GetStartDistance(i + 1);
            if (end < low - SAME_POINT || start > high + SAME_POINT || end - start <= 2 * INSIDE)
                continue;
            visit(start + INSIDE, -INSIDE);
            visit(end - INSIDE, INSIDE);
        }
        pathStart += path.GetLength();
    }
}

void AddProfileStops(const StringlineC& line, double low, double high, std::vector<StopT>& stops)
{
    const auto first = GetPlaceAt(line, low), last = GetPlaceAt(line, high);
    if (!first || !last || !line.Has3DGeometry())
        return;
    const auto add = [&](double distance3D, double toPoint) {
        const auto place = GetPlaceOnProfile(line, distance3D);
        if (place && place->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) == EXT_ON_PATH)
            stops.push_back(
                {{place->GetDistance2D(BASE_PROJ_HZ).GetDbl(), TangentPointModeT::Vertical, toPoint < 0}, toPoint});
    };
    VisitStops(*line.GetPolyline()->GetVerticalAlignment(), first->GetDistance3D(BASE_PROJ_HZ).GetDbl(),
               last->GetDistance3D(BASE_PROJ_HZ).GetDbl(), add);
}

// In the direction of travel. Where plan and profile have a stop on the same side of one point, the first stands for
// both.
std::vector<StopT> FindStops(const StringlineC& line, double from, double to, TangentPointModeT mode)
{
    using P = TangentPointModeT;
    const auto [low, high] = std::minmax(from, to);
    std::vector<StopT> all, stops;
    if (mode == P::Horizontal || mode == P::Both)
        VisitStops(*line.GetPolyline(), low, high, [&](double distance, double toPoint) {
            all.push_back({{distance, P::Horizontal, toPoint < 0}, toPoint});
        });
    if (mode == P::Vertical || mode == P::Both)
        AddProfileStops(line, low, high, all);
    std::ranges::sort(all, {}, [&](const StopT& stop) { return to > from ? stop.distance : -stop.distance; });
    for (const StopT& stop : all) {
        const auto twin = std::ranges::find_if(stops, [&](const StopT& other) {
            return other.kind != stop.kind && other.toPoint == stop.toPoint &&
                   std::abs(other.distance - stop.distance) < SAME_POINT;
        });
        if (twin == stops.end())
            stops.push_back(stop);
        else
            twin->kind = P::Both;
    }
    return stops;
}

// Where a peg beside the line has two places
bool IsCorner(const StringlineC& line, double distance)
{
    constexpr double LEAST_TURN = 1e-4;
    const auto before = GetPlaceAt(line, distance - INSIDE), after = GetPlaceAt(line, distance + INSIDE);
    if (!before || !after)
        return false;
    const DoubleC turn =
        after->GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ) - before->GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ);
    return std::abs(std::remainder(turn.GetDbl(), 2 * std::numbers::pi)) > LEAST_TURN;
}
} // namespace

double GetNextIncrementFromBase(double value, double base, double increment)
{
    return base + increment * (std::floor((value - base + std::copysign(1e-6, increment)) / increment) + 1);
}

bool IsAtEnd(const StringlineC& line, double distance, double increment)
{
    return !((increment > 0 ? line.GetLength2D(ALIGNMENT_HZ).GetDbl() - distance : distance) >= SAME_POINT);
}

std::optional<double> FindNextStation(const StringlineC& line, double from, double base, double increment,
                                      TangentPointModeT mode, const std::function<bool(const TangentStopT&)>& stopThere)
{
    if (increment == 0)
        return from;
    if (IsAtEnd(line, from, increment) || !line.GetPolyline())
        return std::nullopt;
    return FindStop(line, from, GetNextIncrementFromBase(from, base, increment), mode, OnStationT::Corners, stopThere);
}

std::optional<double> FindStop(const StringlineC& line, double from, double station, TangentPointModeT mode,
                               OnStationT offered, const std::function<bool(const TangentStopT&)>& stopThere)
{
    const double sense = station > from ? 1 : -1;
    from = std::clamp(from, 0.0, line.GetLength2D(ALIGNMENT_HZ).GetDbl()); // the last station may be rounded up
    for (const StopT& stop : FindStops(line, from, station, mode)) {
        const double point = stop.distance + stop.toPoint;
        const bool isPassed = (stop.distance - from) * sense < INSIDE / 2 || std::abs(point - from) < INSIDE / 2;
        const bool isOnStation = std::abs(station - point) < SAME_POINT;
        if (isPassed ||
            (isOnStation ? offered == OnStationT::Corners && !IsCorner(line, point) : (station - point) * sense < 0))
            continue;
        if (stopThere(stop))
            return stop.distance;
        if (IsAtEnd(line, stop.distance, sense))
            return std::nullopt;
    }
    return station;
}

bool AskToStop(const StringlineC& line, const TangentStopT& stop)
{
    ChainageC chainage;
    line.GetChainage(chainage, stop.distance);
    const auto& question = stop.kind == TangentPointModeT::Horizontal ? M::StopAtPlanPoint
                           : stop.kind == TangentPointModeT::Vertical ? M::StopAtProfilePoint
                                                                      : M::StopAtBothPoints;
    return ABL::ShowMessage(question, ChainageToString(line, chainage.GetChainage(), true),
                            Text(stop.isBehind ? T::BehindPoint : T::BeforePoint)) != GUI::MessageDialogC::MBR_No;
}
} // namespace VK
