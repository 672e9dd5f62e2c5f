#include "Applications/WMX/VeltrakTunnel/ScanPlan.h"

#include "Numerix/Angle.h"
#include "Toolbox/Angles.h"

namespace VKT {
namespace {
constexpr double PI = std::numbers::pi;

// By so much the sweep stays clear of the start of a sector, and may pass its end
constexpr double MARGIN = 0.003 * UTL::GON;
} // namespace

double NormaliseAngle(double v)
{
    return v > PI ? v - 2 * PI : v;
}

SweepC::SweepC(std::vector<SectorT> sectors, bool isByDistance)
    : m_aoSectors(std::move(sectors)), m_bByDistance(isByDistance)
{
    for (SectorT& sector : m_aoSectors) {
        sector.angleStart = NormaliseAngle(sector.angleStart);
        sector.angleEnd = NormaliseAngle(sector.angleEnd);
    }
}

// One that is left out, else the finest
const SectorT* SweepC::FindSector(double v) const
{
    const auto rank = [this](const SectorT& sector) {
        return std::pair(sector.isMeasured, m_bByDistance ? sector.distIncrement : sector.angleIncrement);
    };
    const SectorT* found = nullptr;
    for (const SectorT& sector : m_aoSectors) {
        if (v <= sector.angleStart && v >= sector.angleEnd - MARGIN && (!found || rank(sector) < rank(*found)))
            found = &sector;
    }
    return found;
}

std::optional<double> SweepC::FindMeasuredFrom(double v) const
{
    for (;;) {
        if (const SectorT* const sector = FindSector(v)) {
            if (sector->isMeasured)
                return v;
            v = sector->angleEnd - 2 * MARGIN;
            continue;
        }
        std::optional<double> nextStart;
        for (const SectorT& sector : m_aoSectors) {
            if (sector.isMeasured && sector.angleStart < v)
                nextStart = std::max(nextStart.value_or(sector.angleStart), sector.angleStart);
        }
        if (!nextStart)
            return std::nullopt;
        v = *nextStart - MARGIN;
    }
}

std::optional<double> SweepC::GetFirstAngle() const
{
    return FindMeasuredFrom(2 * PI);
}

// The end of a sector is measured too, and only once where another goes on from there.
std::optional<double> SweepC::GetNextAngle(double v, double slopeDistance) const
{
    constexpr double LEAST_DISTANCE = 0.0001, USUAL_DISTANCE = 6;
    const SectorT* const sector = FindSector(v);
    if (!sector || !sector->isMeasured)
        return FindMeasuredFrom(v);
    if (const double beyond = sector->angleEnd - 2 * MARGIN; v - sector->angleEnd < MARGIN)
        return FindSector(beyond) ? GetNextAngle(beyond, slopeDistance) : FindMeasuredFrom(beyond);
    const double distance = slopeDistance >= LEAST_DISTANCE ? slopeDistance : USUAL_DISTANCE;
    const double step = m_bByDistance ? std::atan(sector->distIncrement / distance) : sector->angleIncrement;
    return FindMeasuredFrom(std::max(v - step, sector->angleEnd));
}

void SortPoints(std::vector<ScanPointT>& points, const ScanPointT& instrument)
{
    std::ranges::stable_sort(points, {}, [&](const ScanPointT& point) {
        return MAT::AdjustAngle(std::atan2(point.offset - instrument.offset, instrument.height - point.height));
    });
}

void FillGap(std::vector<ScanPointT>& points, double step)
{
    if (points.size() < 2 || !(step > 0))
        return;
    const ScanPointT from = points.back(), to = points.front();
    const double length = std::hypot(to.offset - from.offset, to.height - from.height);
    for (int i = 1; i * step < length; ++i)
        points.push_back({std::lerp(from.offset, to.offset, i * step / length),
                          std::lerp(from.height, to.height, i * step / length)});
}

std::vector<double> PlanProfiles(double first, bool isFirstMeasured, const ScanRangeT& back, const ScanRangeT& ahead)
{
    constexpr double SAME_PROFILE = 0.001;
    std::vector<double> profiles;
    if (!isFirstMeasured)
        profiles.push_back(first);
    for (const auto& [range, sense] : {std::pair(back, -1.0), {ahead, 1.0}}) {
        const double length = sense * (range.end.GetDbl() - first), interval = range.interval.GetDbl();
        for (int i = 0; interval > 0 && i * interval <= length - SAME_PROFILE; ++i)
            profiles.push_back(first + sense * std::min((i + 1) * interval, length));
    }
    return profiles;
}
} // namespace VKT
