#include "Numerix/StationAdjustment.h"

#include "Numerix/Angle.h"
#include "Numerix/FreeStation.h"
#include "Numerix/GridPoint.h"

#include <Eigen/Dense>
#include <algorithm>
#include <cmath>
#include <complex>

namespace MAT {
namespace {
constexpr int MAX_STEPS = 20;
constexpr int MAX_ROBUST_STEPS = 200;
constexpr double CONVERGED = 1e-9;        // metres
constexpr double ROBUST_CONVERGED = 1e-6; // metres
constexpr double SAME_STATION = 1e-4;     // metres
constexpr double SINGULAR = 1e-8;         // smallest usable part of a solution, relative
constexpr double DIRECTION_SIGMA = 4.712e-6;

// So near the station's axis a small step turns the direction far: these sights count by their coordinates.
constexpr double NEAR = 1; // metres

enum UnknownT { NORTH, EAST, ORIENTATION, SCALE, UNKNOWNS };
using CofactorsT = Eigen::Matrix4d; // 0 for what is fixed

bool IsUnknown(int what, int unknown)
{
    const int bit = unknown == SCALE ? FS_SCALE : unknown == ORIENTATION ? FS_ORIENTATION : FS_POSITION;
    return (what & bit) != 0;
}

unsigned CountDistances(const std::vector<SightT>& sights)
{
    return static_cast<unsigned>(
        std::ranges::count_if(sights, [](const SightT& sight) { return sight.distance.has_value(); }));
}

void SetDeviations(AdjustedStationT& result, const CofactorsT& cofactors, double variance)
{
    result.varianceNorth = variance * cofactors(NORTH, NORTH);
    result.varianceNorthEast = variance * cofactors(NORTH, EAST);
    result.varianceEast = variance * cofactors(EAST, EAST);
    result.orientationDeviation = std::sqrt(variance * cofactors(ORIENTATION, ORIENTATION));
}

// Solves for the free unknowns. False when the geometry doesn't determine them.
bool Solve(Eigen::Vector4d& solution, CofactorsT& cofactors, const Eigen::MatrixXd& design,
           const Eigen::VectorXd& misclosure, int what)
{
    std::vector<Eigen::Index> columns;
    for (int unknown = 0; unknown < UNKNOWNS; ++unknown)
        if (IsUnknown(what, unknown))
            columns.push_back(unknown);
    const auto count = static_cast<Eigen::Index>(columns.size());
    Eigen::MatrixXd free(design.rows(), count);
    for (Eigen::Index i = 0; i < count; ++i)
        free.col(i) = design.col(columns[static_cast<std::size_t>(i)]);
    // Columns of equal length make metres and radians comparable.
    const Eigen::VectorXd lengths = free.colwise().norm().transpose();
    if (!(lengths.minCoeff() > 0) || !free.allFinite())
        return false;
    Eigen::ColPivHouseholderQR<Eigen::MatrixXd> qr;
    qr.setThreshold(SINGULAR);
    qr.compute(free * lengths.cwiseInverse().asDiagonal());
    if (qr.rank() < free.cols())
        return false;

    const Eigen::VectorXd result = qr.solve(misclosure).cwiseQuotient(lengths);
    const Eigen::MatrixXd normal = free.transpose() * free;
    const Eigen::MatrixXd scaled = lengths.cwiseInverse().asDiagonal() * normal * lengths.cwiseInverse().asDiagonal();
    const Eigen::MatrixXd inverse =
        lengths.cwiseInverse().asDiagonal() * scaled.inverse() * lengths.cwiseInverse().asDiagonal();
    solution.setZero();
    cofactors.setZero();
    for (Eigen::Index i = 0; i < count; ++i) {
        const Eigen::Index row = columns[static_cast<std::size_t>(i)];
        solution(row) = result(i);
        for (Eigen::Index j = 0; j < count; ++j)
            cofactors(row, columns[static_cast<std::size_t>(j)]) = inverse(i, j);
    }
    return true;
}

class AdjustmentC {
public:
    AdjustmentC(const std::vector<SightT>& sights, int what, double targetAccuracy)
        : m_aoSights(sights), m_iWhat(what), m_dAccuracy(targetAccuracy), m_adFactors(2 * sights.size(), 1.0)
    {}

    ResultT Adjust(AdjustedStationT& result, const StationT& start, bool robust)
    {
        std::ranges::fill(m_adFactors, 1.0);
        ResultT code = Iterate(result, start);
        for (int step = 0; robust && code == RC_OK && step < MAX_ROBUST_STEPS; ++step) {
            Reweight(result.station);
            const StationT before = result.station;
            code = Iterate(result, before);
            if (GetMove(before, result.station) < ROBUST_CONVERGED)
                break;
        }
        return code;
    }

private:
    double GetDirectionSigma(double length) const { return std::hypot(DIRECTION_SIGMA, m_dAccuracy / length); }
    double GetDistanceSigma(double length) const { return std::hypot(0.002 + 2e-6 * length, m_dAccuracy); }

    static bool IsNear(const SightT& sight) { return sight.distance && *sight.distance < NEAR; }

    // At the longest sight
    double GetMove(const StationT& a, const StationT& b) const
    {
        double length = 0;
        for (const SightT& sight : m_aoSights)
            length = std::max(length, std::hypot(sight.north - b.north, sight.east - b.east));
        return std::hypot(b.north - a.north, b.east - a.east) +
               length * (std::abs(b.orientation - a.orientation) + std::abs(b.scale - a.scale));
    }

    // Gross errors count less, the more they exceed two standard deviations.
    void Reweight(const StationT& station)
    {
        const auto factor = [](double residual, double sigma) {
            const double ratio = std::abs(residual) / sigma;
            return ratio > 2 ? 2 / ratio : 1;
        };
        for (std::size_t i = 0; i < m_aoSights.size(); ++i) {
            const SightResidualT residual = GetResidual(m_aoSights[i], station);
            if (IsNear(m_aoSights[i])) {
                const double miss = std::hypot(residual.north, residual.east);
                m_adFactors[2 * i] = m_adFactors[2 * i + 1] = factor(miss, GetDistanceSigma(0));
                continue;
            }
            m_adFactors[2 * i] = factor(residual.direction, GetDirectionSigma(residual.length));
            m_adFactors[2 * i + 1] = factor(residual.distance, GetDistanceSigma(residual.length));
        }
    }

    ResultT Iterate(AdjustedStationT& result, const StationT& start) const
    {
        const auto rows = static_cast<Eigen::Index>(m_aoSights.size() + CountDistances(m_aoSights));
        Eigen::MatrixXd design(rows, static_cast<int>(UNKNOWNS));
        Eigen::VectorXd misclosure(rows);
        StationT station = start;
        for (int step = 0; step < MAX_STEPS; ++step) {
            if (!Linearise(design, misclosure, station))
                return RC_NO_CONVERGENCE;
            Eigen::Vector4d change;
            CofactorsT cofactors;
            if (!Solve(change, cofactors, design, misclosure, m_iWhat))
                return RC_SINGULAR;
            const StationT before = station;
            station.north += change(NORTH);
            station.east += change(EAST);
            station.orientation += change(ORIENTATION);
            station.scale += change(SCALE);
            if (GetMove(before, station) >= CONVERGED)
                continue;

            if (!Linearise(design, misclosure, station))
                return RC_NO_CONVERGENCE;
            result.station = station;
            result.squares = misclosure.squaredNorm();
            int unknowns = 0;
            for (int unknown = 0; unknown < UNKNOWNS; ++unknown)
                unknowns += IsUnknown(m_iWhat, unknown);
            const Eigen::Index redundancy = rows - unknowns;
            SetDeviations(result, cofactors, redundancy > 0 ? result.squares / static_cast<double>(redundancy) : 1);
            return RC_OK;
        }
        return RC_NO_CONVERGENCE;
    }

    // One row for each direction and distance, divided by its standard deviation.
    bool Linearise(Eigen::MatrixXd& design, Eigen::VectorXd& misclosure, const StationT& station) const
    {
        Eigen::Index row = 0;
        for (std::size_t i = 0; i < m_aoSights.size(); ++i) {
            const SightT& sight = m_aoSights[i];
            if (IsNear(sight)) {
                LineariseNear(design, misclosure, station, i, row);
                row += 2;
                continue;
            }
            const double north = sight.north - station.north;
            const double east = sight.east - station.east;
            const double length = std::hypot(north, east);
            if (!(length > SAME_PLACE) || !std::isfinite(length) || !(station.scale > 0))
                return false;
            const SightResidualT residual = GetResidual(sight, station);
            const double direction = std::sqrt(m_adFactors[2 * i]) / GetDirectionSigma(length);
            design.row(row) << east / length / length, -north / length / length, -1, 0;
            design.row(row) *= direction;
            misclosure(row++) = -residual.direction * direction;
            if (!sight.distance)
                continue;
            const double distance = std::sqrt(m_adFactors[2 * i + 1]) / GetDistanceSigma(length);
            design.row(row) << -north / length, -east / length, 0, -length / station.scale;
            design.row(row) *= distance / station.scale;
            misclosure(row++) = -residual.distance * distance;
        }
        return true;
    }

    // One row for each coordinate. Right at the axis the sight says where the station is, not how its circle stands.
    void LineariseNear(Eigen::MatrixXd& design, Eigen::VectorXd& misclosure, const StationT& station, std::size_t i,
                       Eigen::Index row) const
    {
        const SightT& sight = m_aoSights[i];
        const double azimuth = sight.direction + station.orientation;
        const double north = *sight.distance * std::cos(azimuth), east = *sight.distance * std::sin(azimuth);
        const double turn = *sight.distance < NO_DIRECTION ? 0 : station.scale;
        design.row(row) << 1, 0, -turn * east, north;
        design.row(row + 1) << 0, 1, turn * north, east;
        const SightResidualT residual = GetResidual(sight, station);
        misclosure(row) = -residual.north;
        misclosure(row + 1) = -residual.east;
        const double weight = std::sqrt(m_adFactors[2 * i]) / GetDistanceSigma(0);
        design.middleRows(row, 2) *= weight;
        misclosure.segment(row, 2) *= weight;
    }

    const std::vector<SightT>& m_aoSights;
    int m_iWhat;
    double m_dAccuracy;
    std::vector<double> m_adFactors; // of the weights: direction and distance of each sight
};

// The station from three or more directions: the bearing equations are linear in the sine and cosine of the orientation
// and the turned coordinates of the station. None when all points and the station lie on one circle.
std::optional<StationT> Resect(const std::vector<SightT>& sights)
{
    double unit = 0;
    for (const SightT& sight : sights)
        unit = std::max({unit, std::abs(sight.north), std::abs(sight.east)});
    Eigen::MatrixXd equations(static_cast<Eigen::Index>(sights.size()), 4);
    for (std::size_t i = 0; i < sights.size(); ++i) {
        const double sin = std::sin(sights[i].direction), cos = std::cos(sights[i].direction);
        const double north = sights[i].north / unit, east = sights[i].east / unit;
        equations.row(static_cast<Eigen::Index>(i)) << -cos, sin, -(east * sin + north * cos), east * cos - north * sin;
    }
    const Eigen::JacobiSVD<Eigen::MatrixXd> svd(equations, Eigen::ComputeFullV);
    if (svd.singularValues()(2) < SINGULAR * svd.singularValues()(0))
        return std::nullopt;
    const Eigen::Vector4d solution = svd.matrixV().col(3);
    const double length = std::hypot(solution(2), solution(3));
    if (length < SINGULAR)
        return std::nullopt;

    const double sin = solution(2) / length, cos = solution(3) / length;
    const double a = solution(0) / length * unit, b = solution(1) / length * unit;
    StationT station{.north = b * cos - a * sin, .east = a * cos + b * sin, .orientation = std::atan2(sin, cos)};
    // The equations hold for the opposite orientation too: the points lie in front of the telescope.
    double forward = 0;
    for (const SightT& sight : sights)
        forward += std::cos(GetResidual(sight, station).direction);
    if (forward < 0)
        station.orientation += std::numbers::pi;
    return station;
}

// The one or two stations from a distance and direction to one point and a direction to another.
void CutDistanceAndDirection(std::vector<StationT>& stations, const SightT& near, const SightT& other)
{
    const double north = other.north - near.north, east = other.east - near.east;
    const double base = std::hypot(north, east);
    const double angle = other.direction - near.direction;
    const double square = base * base - std::pow(*near.distance * std::sin(angle), 2);
    if (square < -1e-6 * base * base)
        return;
    const double half = std::sqrt(std::max(square, 0.0));
    for (const double side : {half, -half}) {
        const double length = *near.distance * std::cos(angle) + side;
        if (length <= SAME_PLACE || (side < 0 && half < SAME_PLACE))
            continue;
        // The base as the instrument sees it, and as it is.
        const double seenNorth = length * std::cos(other.direction) - *near.distance * std::cos(near.direction);
        const double seenEast = length * std::sin(other.direction) - *near.distance * std::sin(near.direction);
        const double orientation = std::atan2(east, north) - std::atan2(seenEast, seenNorth);
        const double azimuth = near.direction + orientation;
        stations.push_back({.north = near.north - *near.distance * std::cos(azimuth),
                            .east = near.east - *near.distance * std::sin(azimuth),
                            .orientation = orientation});
    }
}

std::vector<StationT> GetStartStations(const std::vector<SightT>& sights, const StationT& start, int what)
{
    if (!(what & FS_POSITION)) {
        std::complex<double> sum;
        for (const SightT& sight : sights)
            sum += std::complex(sight.north - start.north, sight.east - start.east) * std::polar(1.0, -sight.direction);
        return {{.north = start.north, .east = start.east, .orientation = std::arg(sum)}};
    }
    if (CountDistances(sights) >= 2) {
        AdjustedStationT similar;
        if (TransformStation(similar, sights, (what & FS_SCALE) != 0) != RC_OK)
            return {};
        return {similar.station};
    }
    std::vector<StationT> stations;
    if (sights.size() >= 3)
        if (const std::optional<StationT> station = Resect(sights))
            stations.push_back(*station);
    const auto near = std::ranges::find_if(sights, [](const SightT& sight) { return sight.distance.has_value(); });
    if (near != sights.end())
        for (const SightT& other : sights)
            if (&other != &*near)
                CutDistanceAndDirection(stations, *near, other);
    return stations;
}

double GetDistance(const StationT& a, const StationT& b)
{
    return std::hypot(a.north - b.north, a.east - b.east);
}
} // namespace

SightResidualT GetResidual(const SightT& sight, const StationT& station)
{
    const double north = sight.north - station.north;
    const double east = sight.east - station.east;
    SightResidualT result;
    result.length = std::hypot(north, east);
    if (result.length > NO_DIRECTION)
        result.direction = CalcDirectionDifference(sight.direction + station.orientation, std::atan2(east, north));
    if (sight.distance) {
        const double azimuth = sight.direction + station.orientation;
        result.distance = result.length / station.scale - *sight.distance;
        result.north = station.scale * *sight.distance * std::cos(azimuth) - north;
        result.east = station.scale * *sight.distance * std::sin(azimuth) - east;
    }
    return result;
}

ResultT AdjustStation(std::vector<AdjustedStationT>& result, const std::vector<SightT>& given, const StationT& start,
                      int what, double targetAccuracy, bool robust)
{
    std::vector<SightT> sights = given;
    if (!(what & FS_POSITION)) // a target plumb above a known station says nothing
        std::erase_if(sights, [&](const SightT& sight) {
            return std::hypot(sight.north - start.north, sight.east - start.east) < NO_DIRECTION;
        });
    const unsigned distances = CountDistances(sights);
    if (distances == 0)
        what &= ~FS_SCALE;
    const unsigned unknowns =
        (what & FS_POSITION ? 2 : 0) + (what & FS_ORIENTATION ? 1 : 0) + (what & FS_SCALE ? 1 : 0);
    if (sights.empty() || sights.size() + distances < unknowns)
        return RC_TOO_FEW;

    const std::vector<StationT> starts = GetStartStations(sights, start, what);
    ResultT failure = RC_SINGULAR;
    std::vector<AdjustedStationT> found;
    AdjustmentC adjustment(sights, what, targetAccuracy);
    for (const StationT& candidate : starts) {
        AdjustedStationT station;
        const ResultT code = adjustment.Adjust(station, candidate, robust);
        if (code != RC_OK)
            failure = code;
        else if (std::ranges::none_of(found, [&](const AdjustedStationT& other) {
                     return GetDistance(other.station, station.station) < SAME_STATION;
                 }))
            found.push_back(station);
    }
    if (found.empty())
        return failure;

    // Only two directions and one distance leave a choice; else the better fit is the station.
    const bool ambiguous = (what & FS_POSITION) && sights.size() == 2 && distances == 1;
    std::ranges::sort(found, {}, [&](const AdjustedStationT& station) {
        return ambiguous ? GetDistance(station.station, start) : station.squares;
    });
    if (!ambiguous)
        found.resize(1);
    result = found;
    return result.size() == 1 ? RC_ONE_SOLUTION : RC_TWO_SOLUTIONS;
}

ResultT TransformStation(AdjustedStationT& result, const std::vector<SightT>& sights, bool withScale)
{
    std::vector<SightT> used;
    std::ranges::copy_if(sights, std::back_inserter(used), [](const SightT& s) { return s.distance.has_value(); });
    if (used.size() < 2)
        return RC_TOO_FEW;

    // Polar coordinates and known positions from their centres.
    const auto count = static_cast<double>(used.size());
    Eigen::Vector2d seenCentre(0, 0), centre(0, 0);
    const auto getSeen = [](const SightT& s) {
        return Eigen::Vector2d(*s.distance * std::cos(s.direction), *s.distance * std::sin(s.direction));
    };
    for (const SightT& sight : used) {
        seenCentre += getSeen(sight) / count;
        centre += Eigen::Vector2d(sight.north, sight.east) / count;
    }
    double dot = 0, cross = 0, seenSquares = 0;
    for (const SightT& sight : used) {
        const Eigen::Vector2d seen = getSeen(sight) - seenCentre;
        const Eigen::Vector2d known = Eigen::Vector2d(sight.north, sight.east) - centre;
        dot += seen.dot(known);
        cross += seen.x() * known.y() - seen.y() * known.x();
        seenSquares += seen.squaredNorm();
    }
    const double both = std::hypot(dot, cross);
    if (!(seenSquares > SAME_PLACE * SAME_PLACE) || !(both > 0))
        return RC_SINGULAR;

    StationT& station = result.station;
    station.orientation = std::atan2(cross, dot);
    station.scale = withScale ? both / seenSquares : 1;
    const Eigen::Vector2d turned = station.scale * (Eigen::Rotation2Dd(station.orientation) * seenCentre);
    station.north = centre.x() - turned.x();
    station.east = centre.y() - turned.y();

    Eigen::MatrixXd design(static_cast<Eigen::Index>(2 * used.size()), static_cast<int>(UNKNOWNS));
    Eigen::Index row = 0;
    result.squares = 0;
    for (const SightT& sight : used) {
        const double north = *sight.distance * std::cos(sight.direction + station.orientation);
        const double east = *sight.distance * std::sin(sight.direction + station.orientation);
        design.row(row++) << 1, 0, -station.scale * east, north;
        design.row(row++) << 0, 1, station.scale * north, east;
        const SightResidualT residual = GetResidual(sight, station);
        result.squares += residual.north * residual.north + residual.east * residual.east;
    }
    const int what = FS_POSITION | FS_ORIENTATION | (withScale ? FS_SCALE : 0);
    Eigen::Vector4d change;
    CofactorsT cofactors;
    if (!Solve(change, cofactors, design, Eigen::VectorXd::Zero(row), what))
        return RC_SINGULAR;
    const double redundancy = 2 * count - (withScale ? 4 : 3);
    SetDeviations(result, cofactors, redundancy > 0 ? result.squares / redundancy : 0);
    return RC_OK;
}
} // namespace MAT
