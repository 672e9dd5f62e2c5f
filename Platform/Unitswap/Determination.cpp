#include "Unitswap/Determination.h"

#include "Unitswap/ConversionPlan.h"
#include "Unitswap/LeastSquares.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace CVT {
namespace {
using SDI::CrsC;
using SDI::PositionC;
using CoordsT = SDI::CoordinatePointC;

constexpr double SAME_PLACE = 1e-6; // metres
constexpr auto USED = ControlPointPairC::PS_Position;
constexpr auto USED_HEIGHT = ControlPointPairC::PS_Height;

// Whether points with this scatter about their centroid lie off one line. The earth's curvature and the rounding of
// coordinates bend every line a little: that does not count.
bool IsOffOneLine(const Eigen::Matrix3d& scatter)
{
    constexpr double LEAST_WIDTH = 0.001; // metres, and as part of the length
    const Eigen::Vector3d squares = Eigen::SelfAdjointEigenSolver<Eigen::Matrix3d>(scatter).eigenvalues();
    return squares(1) > LEAST_WIDTH * LEAST_WIDTH * std::max(1.0, squares(2));
}

Eigen::Matrix3d GetScatter(const std::vector<Eigen::Vector3d>& points)
{
    Eigen::Vector3d centroid = Eigen::Vector3d::Zero();
    for (const Eigen::Vector3d& point : points)
        centroid += point / static_cast<double>(points.size());
    Eigen::Matrix3d scatter = Eigen::Matrix3d::Zero();
    for (const Eigen::Vector3d& point : points)
        scatter += (point - centroid) * (point - centroid).transpose();
    return scatter;
}

PositionC ToPosition(const TransformationControlPointC& point)
{
    return PositionC(point.GetCoordinateReferenceSystem(), point.GetCoordinatePoint());
}

// Makes a conversion error one of the point: the callers' messages name it.
[[noreturn]] void ThrowForPoint(const ErrorC& error, const TransformationControlPointC& point, int kind)
{
    switch (error.GetKind()) {
    case ErrorC::EK_NOT_CONVERTIBLE:
    case ErrorC::EK_OUTSIDE_PROJECTION:
        throw ErrorC(kind, point.GetPointId());
    case ErrorC::EK_NO_GEOID:
        throw ErrorC(ErrorC::EK_PAIR_GEOID, point.GetPointId());
    case ErrorC::EK_NO_CSCS:
        throw ErrorC(ErrorC::EK_PAIR_CSCS, point.GetPointId());
    default:
        throw error;
    }
}

// A pair in the plane: source and destination as northing, easting, height.
struct PlanePairT {
    CoordsT from, to;
    bool hasPlan = false, hasHeight = false;
    bool usePlan = false, useHeight = false;
};

CoordsT GetCentroid(const std::vector<PlanePairT>& pairs)
{
    const bool anyPlan = std::ranges::any_of(pairs, &PlanePairT::usePlan);
    double north = 0, east = 0, count = 0;
    for (const PlanePairT& pair : pairs) {
        if (!(anyPlan ? pair.usePlan : pair.useHeight))
            continue;
        north += pair.from.GetOrd1();
        east += pair.from.GetOrd2();
        ++count;
    }
    return count > 0 ? CoordsT(north / count, east / count, 0) : CoordsT();
}

// Shifts, rotation and scale of the plane.
LeastSquaresC FitPlane(Helmert2dTrfParamC& helmert, const std::vector<PlanePairT>& pairs, const CoordsT& centroid)
{
    enum ParameterT { DX, DY, ROTATION, SCALE, PARAMETERS };
    std::vector<PlanePairT> used;
    std::ranges::copy_if(pairs, std::back_inserter(used), &PlanePairT::usePlan);
    const CoordsT origin = helmert.GetModelKind() == TrfParamC::ABOUT_CENTROID ? centroid : CoordsT();

    // Start: the solution about the centroid.
    double toNorth = 0, toEast = 0, spread = 0, dot = 0, cross = 0;
    for (const PlanePairT& pair : used) {
        toNorth += pair.to.GetOrd1() / static_cast<double>(used.size());
        toEast += pair.to.GetOrd2() / static_cast<double>(used.size());
    }
    for (const PlanePairT& pair : used) {
        const double x = pair.from.GetOrd1() - centroid.GetOrd1(), y = pair.from.GetOrd2() - centroid.GetOrd2();
        const double u = pair.to.GetOrd1() - toNorth, v = pair.to.GetOrd2() - toEast;
        spread = std::max(spread, std::hypot(x, y));
        dot += x * u + y * v;
        cross += x * v - y * u;
    }
    const auto flags = static_cast<unsigned long>(helmert.GetFlags());
    const bool turns = !(flags >> ROTATION & 1), scales = !(flags >> SCALE & 1);
    if ((turns || scales) && spread < SAME_PLACE)
        throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
    Eigen::VectorXd start(static_cast<int>(PARAMETERS));
    start << helmert.GetShiftDX(), helmert.GetShiftDY(), turns ? std::atan2(cross, dot) : helmert.GetRotation(),
        scales || helmert.GetScale() == 0 ? 1 : helmert.GetScale();

    const auto model = [&](const Eigen::VectorXd& p, Eigen::VectorXd& residuals, Eigen::MatrixXd& derivatives) {
        const double cos = std::cos(p(ROTATION)), sin = std::sin(p(ROTATION));
        Eigen::Index row = 0;
        for (const PlanePairT& pair : used) {
            const double x = pair.from.GetOrd1() - origin.GetOrd1(), y = pair.from.GetOrd2() - origin.GetOrd2();
            const double turnedX = x * cos - y * sin, turnedY = x * sin + y * cos;
            residuals(row) = origin.GetOrd1() + p(DX) + p(SCALE) * turnedX - pair.to.GetOrd1();
            derivatives.row(row++) << 1, 0, -p(SCALE) * turnedY, turnedX;
            residuals(row) = origin.GetOrd2() + p(DY) + p(SCALE) * turnedY - pair.to.GetOrd2();
            derivatives.row(row++) << 0, 1, p(SCALE) * turnedX, turnedY;
        }
    };
    LeastSquaresC fit(model, start, flags, static_cast<Eigen::Index>(2 * used.size()));
    const Eigen::VectorXd& p = fit.GetParameters();
    helmert.SetRotOrgX(origin.GetOrd1());
    helmert.SetRotOrgY(origin.GetOrd2());
    helmert.SetShiftDX(p(DX));
    helmert.SetShiftDY(p(DY));
    if (turns)
        helmert.SetRotation(std::remainder(p(ROTATION), 2 * std::numbers::pi));
    if (scales)
        helmert.SetScale(p(SCALE));
    return fit;
}

// The inclined plane of the height differences.
LeastSquaresC FitHeights(Approx1dTrfParamC& height, const std::vector<PlanePairT>& pairs, const CoordsT& centroid)
{
    enum ParameterT { A, B, C, PARAMETERS };
    std::vector<PlanePairT> used;
    std::ranges::copy_if(pairs, std::back_inserter(used), &PlanePairT::useHeight);
    auto flags = static_cast<unsigned long>(height.GetFlags());
    if (used.empty())
        flags = Approx1dTrfParamC::FIX_TILTS | Approx1dTrfParamC::FIX_SHIFT;
    else if (used.size() == 1)
        flags |= Approx1dTrfParamC::FIX_TILTS; // one point cannot tell an inclination: shift only
    std::vector<Eigen::Vector3d> places;
    for (const PlanePairT& pair : used)
        places.emplace_back(pair.from.GetOrd1(), pair.from.GetOrd2(), 0);
    if (!(flags & Approx1dTrfParamC::FIX_TILTS) && !IsOffOneLine(GetScatter(places)))
        throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
    if (!used.empty()) {
        height.SetX0(centroid.GetOrd1());
        height.SetY0(centroid.GetOrd2());
    }

    const auto model = [&](const Eigen::VectorXd& p, Eigen::VectorXd& residuals, Eigen::MatrixXd& derivatives) {
        Eigen::Index row = 0;
        for (const PlanePairT& pair : used) {
            const double x = pair.from.GetOrd1() - centroid.GetOrd1(), y = pair.from.GetOrd2() - centroid.GetOrd2();
            residuals(row) = pair.from.GetOrd3() + p(A) * x + p(B) * y + p(C) - pair.to.GetOrd3();
            derivatives.row(row++) << x, y, 1;
        }
    };
    Eigen::VectorXd start(static_cast<int>(PARAMETERS));
    start << height.GetParA(), height.GetParB(), height.GetParC();
    LeastSquaresC fit(model, start, flags, static_cast<Eigen::Index>(used.size()));
    height.SetParA(fit.GetParameters()(A));
    height.SetParB(fit.GetParameters()(B));
    height.SetParC(fit.GetParameters()(C));
    return fit;
}

// What a determination in the plane hands back.
struct PlaneResultT {
    Helmert2dTrfParamC& helmert;
    Approx1dTrfParamC& height;
    double* posAccuracies;
    double& posSigma;
    double* heightAccuracies;
    double& heightSigma;
};

TransformationC MakeHybrid(const Helmert2dTrfParamC& helmert, const Approx1dTrfParamC& height)
{
    const TransformationC location(L"", helmert, {}), level(L"", height, {});
    Hybrid3dTrfParamC hybrid;
    hybrid.SetLocationTransformation(&location);
    hybrid.SetHeightTransformation(&level);
    return TransformationC(L"", hybrid, {});
}

// Determines in the grid that the set leads the sources to, before its projected transformation.
class PlaneDeterminationC {
public:
    PlaneDeterminationC(const TransformationSetC& set, const ControlPointPairSetC& pairs) : m_oSet(set), m_oPairs(pairs)
    {}

    void Determine(ControlPointPairSetC& pairs, const PlaneResultT& result)
    {
        ReadPlan();
        CheckHeightKinds(result.height.GetHeightKind());
        const CoordsT centroid = GetCentroid(m_aoPlane);
        Helmert2dTrfParamC helmert = result.helmert;
        Approx1dTrfParamC height = result.height;
        const LeastSquaresC plan = FitPlane(helmert, m_aoPlane, centroid);
        ReadHeights(helmert);
        const LeastSquaresC level = FitHeights(height, m_aoPlane, centroid);
        WriteResiduals(helmert, height);

        pairs = m_oPairs;
        result.helmert = helmert;
        result.height = height;
        plan.WriteAccuracies(result.posAccuracies);
        result.posSigma = plan.GetSigma();
        level.WriteAccuracies(result.heightAccuracies);
        result.heightSigma = level.GetSigma();
    }

private:
    bool IsLocal() const { return m_oSet.GetKind() == TransformationSetC::TSK_LOCAL; }

    void CheckHeightKinds(long systemKind) const
    {
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i) {
            const CrsC& from = m_oPairs.At(i).GetSourcePoint().GetCoordinateReferenceSystem();
            DeterminationC::CheckHeightKind(m_oPairs.At(i), IsLocal() ? long{from.GetHeightKind()} : systemKind,
                                            m_oSet.GetGeoidModel());
        }
    }

    void ReadPlan()
    {
        TransformationSetC set = m_oSet;
        set.SetGeoidModel(nullptr);
        const ConversionPlanC plan(set);
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i)
            m_aoPlane.push_back(ReadPair(plan, m_oPairs.At(i)));
    }

    static PlanePairT ReadPair(const ConversionPlanC& plan, const ControlPointPairC& pair)
    {
        PlanePairT result;
        const TransformationControlPointC& source = pair.GetSourcePoint();
        const TransformationControlPointC& destination = pair.GetDestinationPoint();
        PositionC from;
        const PositionC to = ToPosition(destination);
        try {
            plan.Convert(ToPosition(source), from, CrsC::SK_Grid, CrsC::DK_Local);
            if (!std::isfinite(from.GetNorth()) || !std::isfinite(from.GetEast()))
                throw ErrorC(ErrorC::EK_NOT_CONVERTIBLE);
        } catch (const ErrorC& error) {
            if (pair.GetStatus() != 0)
                ThrowForPoint(error, source, ErrorC::EK_SOURCE_POINT);
            return result;
        }
        result.from = from.GetCoords();
        result.to = to.GetCoords();
        result.hasPlan =
            to.GetCRS().GetSystemKind() == CrsC::SK_Grid && std::isfinite(to.GetNorth()) && std::isfinite(to.GetEast());
        const bool fromHeight = from.GetNumOfDimensions() == 3 && std::isfinite(from.GetHeight());
        const bool toHeight = to.GetNumOfDimensions() % 2 == 1 && std::isfinite(to.GetHeight()) &&
                              (result.hasPlan || to.GetCRS().GetSystemKind() == CrsC::SK_Vertical);
        result.hasHeight = fromHeight && toHeight;
        result.usePlan = pair.GetStatus() & USED;
        result.useHeight = pair.GetStatus() & USED_HEIGHT;
        if ((result.usePlan && !result.hasPlan) || (result.useHeight && !toHeight))
            throw ErrorC(ErrorC::EK_DESTINATION_POINT, destination.GetPointId());
        if (result.useHeight && !fromHeight)
            throw ErrorC(ErrorC::EK_SOURCE_POINT, source.GetPointId());
        return result;
    }

    // With a geoid model the heights of the sources become orthometric where those of the destinations are.
    void ReadHeights(const Helmert2dTrfParamC& helmert)
    {
        if (!m_oSet.GetGeoidModel())
            return;
        TransformationSetC set = m_oSet;
        const TransformationC location(L"", helmert, {});
        if (!IsLocal())
            set.SetProjectedTransformation(&location);
        const ConversionPlanC plan(set);
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i) {
            PlanePairT& pair = m_aoPlane[i];
            const TransformationControlPointC& source = m_oPairs.At(i).GetSourcePoint();
            if (!pair.hasHeight ||
                m_oPairs.At(i).GetDestinationPoint().GetCoordinateReferenceSystem().GetHeightKind() !=
                    CrsC::HK_Orthometric)
                continue;
            try {
                PositionC position;
                plan.Convert(ToPosition(source), position, CrsC::SK_Grid, CrsC::DK_Local);
                if (!plan.TransformHeight(position, CrsC::HK_Orthometric))
                    throw ErrorC(ErrorC::EK_NO_GEOID);
                pair.from.SetOrd3(position.GetHeight());
            } catch (const ErrorC& error) {
                if (pair.useHeight)
                    ThrowForPoint(error, source, ErrorC::EK_SOURCE_POINT);
                pair.hasHeight = false;
            }
        }
    }

    void WriteResiduals(const Helmert2dTrfParamC& helmert, const Approx1dTrfParamC& height)
    {
        const TransformerC transformer(MakeHybrid(helmert, height));
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i) {
            const PlanePairT& pair = m_aoPlane[i];
            double x = 0, y = 0, z = 0;
            transformer.ApplyForward(pair.from.GetOrd1(), pair.from.GetOrd2(), pair.from.GetOrd3(), x, y, z);
            m_oPairs.At(i).SetDestinationResidual({pair.hasPlan ? x - pair.to.GetOrd1() : 0,
                                                   pair.hasPlan ? y - pair.to.GetOrd2() : 0,
                                                   pair.hasHeight ? z - pair.to.GetOrd3() : 0});
        }
    }

    const TransformationSetC& m_oSet;
    ControlPointPairSetC m_oPairs;
    std::vector<PlanePairT> m_aoPlane;
};

// Mean latitude and longitude of the sources that are used.
CoordsT GetGeographicCentroid(const ControlPointPairSetC& pairs)
{
    const ConverterC wgs84;
    for (const std::uint32_t bits : {std::uint32_t{USED}, std::uint32_t{USED | USED_HEIGHT}}) {
        double lat = 0, lon = 0, first = 0, count = 0;
        for (unsigned i = 0; i < pairs.GetCount(); ++i) {
            const TransformationControlPointC& source = pairs.At(i).GetSourcePoint();
            if (!(pairs.At(i).GetStatus() & bits))
                continue;
            PositionC geodetic;
            try {
                wgs84.Convert2WGS84EllipsoidalPosition(ToPosition(source), geodetic);
            } catch (const ErrorC&) {
                throw ErrorC(ErrorC::EK_SOURCE_POINT, source.GetPointId());
            }
            if (count == 0)
                first = geodetic.GetEast();
            lat += geodetic.GetNorth();
            lon += std::remainder(geodetic.GetEast() - first, 2 * std::numbers::pi); // across the date line
            ++count;
        }
        if (count > 0)
            return CoordsT(lat / count, std::remainder(first + lon / count, 2 * std::numbers::pi), 0);
    }
    throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
}

// A pair in cartesian coordinates.
struct SpacePairT {
    Eigen::Vector3d from, to;
    bool valid = false;
    bool used = false;
};

Eigen::Vector3d ToVector(const CoordsT& coords)
{
    return {coords.GetOrd1(), coords.GetOrd2(), coords.GetOrd3()};
}

class ClassicalDeterminationC {
public:
    ClassicalDeterminationC(const TransformationSetC& set, const ControlPointPairSetC& pairs)
        : m_oPlan(set), m_oPlainPlan(WithoutGeoid(set)), m_oPairs(pairs)
    {}

    void Determine(ControlPointPairSetC& pairs, Helmert3dTrfParamC& result, double* accuracies, double& sigma)
    {
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i)
            DeterminationC::CheckHeightKind(m_oPairs.At(i), result.GetHeightKind(), m_oPlan.GetSet().GetGeoidModel());
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i)
            m_aoSpace.push_back(ReadPair(m_oPairs.At(i)));
        Helmert3dTrfParamC helmert = result;
        const LeastSquaresC fit = Fit(helmert);
        WriteResiduals(helmert);

        pairs = m_oPairs;
        result = helmert;
        fit.WriteAccuracies(accuracies);
        sigma = fit.GetSigma();
    }

private:
    static TransformationSetC WithoutGeoid(TransformationSetC set)
    {
        set.SetGeoidModel(nullptr);
        return set;
    }

    SpacePairT ReadPair(const ControlPointPairC& pair) const
    {
        SpacePairT result;
        result.used = (pair.GetStatus() & (USED | USED_HEIGHT)) == (USED | USED_HEIGHT);
        const TransformationControlPointC& source = pair.GetSourcePoint();
        const TransformationControlPointC& destination = pair.GetDestinationPoint();
        PositionC from, to = ToPosition(destination);
        int kind = ErrorC::EK_SOURCE_POINT;
        try {
            if (ToPosition(source).GetNumOfDimensions() < 3)
                throw ErrorC(ErrorC::EK_NOT_CONVERTIBLE);
            m_oPlainPlan.Convert(ToPosition(source), from, CrsC::SK_Cartesian, CrsC::DK_WGS84);
            kind = ErrorC::EK_DESTINATION_POINT;
            if (to.GetNumOfDimensions() < 3)
                throw ErrorC(ErrorC::EK_NOT_CONVERTIBLE);
            to = ReadDestination(to, from);
        } catch (const ErrorC& error) {
            if (result.used)
                ThrowForPoint(error, kind == ErrorC::EK_SOURCE_POINT ? source : destination, kind);
            return result;
        }
        result.from = ToVector(from.GetCoords());
        result.to = ToVector(to.GetCoords());
        result.valid = true;
        return result;
    }

    // Cartesian, with an ellipsoidal height when a geoid model can tell it.
    PositionC ReadDestination(const PositionC& destination, const PositionC& source) const
    {
        PositionC result = destination;
        const GeoidModelC* const geoid = m_oPlan.GetSet().GetGeoidModel();
        if (geoid && destination.GetCRS().GetHeightKind() == CrsC::HK_Orthometric) {
            m_oPlainPlan.Convert(destination, result, CrsC::SK_Ellipsoidal, CrsC::DK_Local);
            if (geoid->GetDatumKind() == CrsC::DK_WGS84) {
                PositionC wgs84;
                m_oPlan.Convert(source, wgs84, CrsC::SK_Ellipsoidal, CrsC::DK_WGS84);
                const double ellipsoidal = wgs84.GetHeight();
                TurnHeight(wgs84, CrsC::HK_Orthometric);
                result.GetCoords().SetOrd3(result.GetHeight() + ellipsoidal - wgs84.GetHeight());
                result.GetCRS().SetHeightKind(CrsC::HK_Ellipsoidal);
            } else {
                TurnHeight(result, CrsC::HK_Ellipsoidal);
            }
        }
        // Without datum transformation WGS 84 cartesian coordinates are those before a country model's shifts.
        // Positions that came as cartesian had them taken off already.
        const bool wasCartesian = destination.GetCRS().GetSystemKind() == CrsC::SK_Cartesian;
        m_oPlainPlan.Convert(result, result, CrsC::SK_Cartesian, wasCartesian ? CrsC::DK_Local : CrsC::DK_WGS84);
        return result;
    }

    void TurnHeight(PositionC& position, CrsC::HeightKindT kind) const
    {
        if (!m_oPlan.TransformHeight(position, kind))
            throw ErrorC(ErrorC::EK_NO_GEOID);
    }

    LeastSquaresC Fit(Helmert3dTrfParamC& helmert) const
    {
        enum ParameterT { SHIFT = 0, ROTATION = 3, SCALE = 6, PARAMETERS = 7 };
        std::vector<SpacePairT> used;
        std::ranges::copy_if(m_aoSpace, std::back_inserter(used), &SpacePairT::used);
        Eigen::Vector3d centroid = Eigen::Vector3d::Zero();
        for (const SpacePairT& pair : used)
            centroid += pair.from / static_cast<double>(used.size());
        const auto flags = static_cast<unsigned long>(helmert.GetFlags());
        CheckSpread(used, (flags >> ROTATION & 7) != 7, !(flags >> SCALE & 1));

        const bool aboutCentroid = helmert.GetModelKind() == TrfParamC::ABOUT_CENTROID;
        const Eigen::Vector3d origin = aboutCentroid ? centroid : Eigen::Vector3d(0, 0, 0);
        Eigen::VectorXd start(static_cast<int>(PARAMETERS));
        start << helmert.GetShiftDX(), helmert.GetShiftDY(), helmert.GetShiftDZ(), helmert.GetRotX(), helmert.GetRotY(),
            helmert.GetRotZ(), helmert.GetScale() == 0 ? 1 : helmert.GetScale();

        const auto model = [&](const Eigen::VectorXd& p, Eigen::VectorXd& residuals, Eigen::MatrixXd& derivatives) {
            using AxisT = Eigen::AngleAxisd;
            using V = Eigen::Vector3d;
            // The axes turn, so the points turn the other way.
            const Eigen::Matrix3d x = AxisT(-p(3), V::UnitX()).toRotationMatrix();
            const Eigen::Matrix3d y = AxisT(-p(4), V::UnitY()).toRotationMatrix();
            const Eigen::Matrix3d z = AxisT(-p(5), V::UnitZ()).toRotationMatrix();
            Eigen::Index row = 0;
            for (const SpacePairT& pair : used) {
                const V arm = pair.from - origin;
                const V turned = z * y * x * arm;
                residuals.segment<3>(row) = origin + p.head<3>() + p(SCALE) * turned - pair.to;
                derivatives.block<3, 3>(row, SHIFT).setIdentity();
                derivatives.block<3, 1>(row, ROTATION) = -p(SCALE) * (z * y * V::UnitX().cross(V(x * arm)));
                derivatives.block<3, 1>(row, ROTATION + 1) = -p(SCALE) * (z * V::UnitY().cross(V(y * x * arm)));
                derivatives.block<3, 1>(row, ROTATION + 2) = -p(SCALE) * V::UnitZ().cross(turned);
                derivatives.block<3, 1>(row, SCALE) = turned;
                row += 3;
            }
        };
        LeastSquaresC fit(model, start, flags, static_cast<Eigen::Index>(3 * used.size()));
        const Eigen::VectorXd& p = fit.GetParameters();
        helmert.SetRotOrgX(origin.x());
        helmert.SetRotOrgY(origin.y());
        helmert.SetRotOrgZ(origin.z());
        helmert.SetShiftDX(p(0));
        helmert.SetShiftDY(p(1));
        helmert.SetShiftDZ(p(2));
        helmert.SetRotX(p(3));
        helmert.SetRotY(p(4));
        helmert.SetRotZ(p(5));
        helmert.SetScale(p(6));
        return fit;
    }

    // Rotations need three points off one line, the scale two points.
    static void CheckSpread(const std::vector<SpacePairT>& used, bool turns, bool scales)
    {
        constexpr double LEAST = 0.001; // metres
        std::vector<Eigen::Vector3d> points;
        std::ranges::transform(used, std::back_inserter(points), &SpacePairT::from);
        const Eigen::Matrix3d scatter = GetScatter(points);
        if ((turns && !IsOffOneLine(scatter)) || (scales && !(scatter.trace() > LEAST * LEAST)))
            throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
    }

    // Northing, easting and height in the grid of the projection; without one in the horizon of the point.
    CoordsT GetDifference(const CoordsT& computed, const CoordsT& wanted) const
    {
        const CrsC cartesian(CrsC::SK_Cartesian, CrsC::DK_Local, CrsC::HK_Ellipsoidal);
        if (m_oPlan.GetSet().GetProjection() && m_oPlan.GetEllipsoid()) {
            TransformationSetC set;
            set.SetKind(TransformationSetC::TSK_CLASSIC_3D);
            set.SetReferenceEllipsoid(m_oPlan.GetEllipsoid());
            set.SetProjection(m_oPlan.GetSet().GetProjection());
            const ConversionPlanC plan(set);
            PositionC a, b;
            plan.Convert(PositionC(cartesian, computed), a, CrsC::SK_Grid, CrsC::DK_Local);
            plan.Convert(PositionC(cartesian, wanted), b, CrsC::SK_Grid, CrsC::DK_Local);
            return {a.GetNorth() - b.GetNorth(), a.GetEast() - b.GetEast(), a.GetHeight() - b.GetHeight()};
        }
        const CoordsT place = ToGeodetic(m_oPlan.GetEllipsoid() ? *m_oPlan.GetEllipsoid() : WGS84, wanted);
        const double sinLat = std::sin(place.GetOrd1()), cosLat = std::cos(place.GetOrd1());
        const double sinLon = std::sin(place.GetOrd2()), cosLon = std::cos(place.GetOrd2());
        const Eigen::Vector3d d = ToVector(computed) - ToVector(wanted);
        return {-sinLat * cosLon * d.x() - sinLat * sinLon * d.y() + cosLat * d.z(), -sinLon * d.x() + cosLon * d.y(),
                cosLat * cosLon * d.x() + cosLat * sinLon * d.y() + sinLat * d.z()};
    }

    void WriteResiduals(const Helmert3dTrfParamC& helmert)
    {
        const TransformerC transformer(TransformationC(L"", helmert, {}));
        for (unsigned i = 0; i < m_oPairs.GetCount(); ++i) {
            const SpacePairT& pair = m_aoSpace[i];
            CoordsT residual;
            if (pair.valid) {
                double x = 0, y = 0, z = 0;
                transformer.ApplyForward(pair.from.x(), pair.from.y(), pair.from.z(), x, y, z);
                residual = GetDifference(CoordsT(x, y, z), CoordsT(pair.to.x(), pair.to.y(), pair.to.z()));
            }
            m_oPairs.At(i).SetDestinationResidual(residual);
        }
    }

    ConversionPlanC m_oPlan;
    ConversionPlanC m_oPlainPlan;
    ControlPointPairSetC m_oPairs;
    std::vector<SpacePairT> m_aoSpace;
};
} // namespace

void DeterminationC::CheckHeightKind(const ControlPointPairC& pair, long systemKind, bool hasGeoid)
{
    const TransformationControlPointC& target = pair.GetDestinationPoint();
    const CrsC& crs = target.GetCoordinateReferenceSystem();
    const long kind = crs.GetHeightKind();
    if (!(pair.GetStatus() & USED_HEIGHT) || hasGeoid || crs.GetSystemKind() == CrsC::SK_Cartesian ||
        kind == CrsC::HK_None || systemKind == CrsC::HK_None || kind == systemKind)
        return;
    throw ErrorC(kind == CrsC::HK_Orthometric ? ErrorC::EK_PAIR_ORTHOMETRIC : ErrorC::EK_PAIR_ELLIPSOIDAL,
                 target.GetPointId());
}

void DeterminationC::Init(int kind, const EllipsoidC* ellipsoid, const ProjectionC* projection,
                          const TransformationC* datum, const GeoidModelC* geoid, const CSCSModelC* countryModel)
{
    m_oSet = TransformationSetC();
    m_oSet.SetKind(kind);
    m_oSet.SetReferenceEllipsoid(ellipsoid);
    m_oSet.SetProjection(projection);
    m_oSet.SetDatumTransformation(datum);
    m_oSet.SetGeoidModel(geoid);
    m_oSet.SetCSCSModel(countryModel);
}

void DeterminationC::InitClassical(const EllipsoidC* ellipsoid, const ProjectionC* projection, const GeoidModelC* geoid,
                                   const CSCSModelC* countryModel)
{
    Init(TransformationSetC::TSK_CLASSIC_3D, ellipsoid, projection, nullptr, geoid, countryModel);
}

void DeterminationC::DetermineClassical(ControlPointPairSetC& pairs, Helmert3dTrfParamC& helmert, double* accuracies,
                                        double& sigma)
{
    ClassicalDeterminationC(m_oSet, pairs).Determine(pairs, helmert, accuracies, sigma);
}

void DeterminationC::InitOneStep(const GeoidModelC* geoid)
{
    Init(TransformationSetC::TSK_ONE_STEP, nullptr, nullptr, nullptr, geoid, nullptr);
}

void DeterminationC::DetermineOneStep(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert,
                                      Approx1dTrfParamC& height, double* posAccuracies, double& posSigma,
                                      double* heightAccuracies, double& heightSigma,
                                      TransverseMercatorPrjParamC& projection)
{
    const CoordsT centroid = GetGeographicCentroid(pairs);
    TransverseMercatorPrjParamC centred;
    centred.SetPhi0(centroid.GetOrd1());
    centred.SetLambda0(centroid.GetOrd2());
    TransformationSetC set = m_oSet;
    const ProjectionC map(L"", centred);
    set.SetProjection(&map);
    PlaneDeterminationC(set, pairs)
        .Determine(pairs, {helmert, height, posAccuracies, posSigma, heightAccuracies, heightSigma});
    projection = centred;
}

void DeterminationC::InitTwoStep(const EllipsoidC* ellipsoid, const ProjectionC* projection,
                                 const TransformationC* datum, const GeoidModelC* geoid)
{
    Init(TransformationSetC::TSK_TWO_STEP, ellipsoid, projection, datum, geoid, nullptr);
}

void DeterminationC::DetermineTwoStep(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert,
                                      Approx1dTrfParamC& height, double* posAccuracies, double& posSigma,
                                      double* heightAccuracies, double& heightSigma)
{
    PlaneDeterminationC(m_oSet, pairs)
        .Determine(pairs, {helmert, height, posAccuracies, posSigma, heightAccuracies, heightSigma});
}

void DeterminationC::InitLocal(const GeoidModelC* geoid)
{
    Init(TransformationSetC::TSK_LOCAL, nullptr, nullptr, nullptr, geoid, nullptr);
}

void DeterminationC::DetermineLocal(ControlPointPairSetC& pairs, Helmert2dTrfParamC& helmert, Approx1dTrfParamC& height,
                                    double* posAccuracies, double& posSigma, double* heightAccuracies,
                                    double& heightSigma)
{
    PlaneDeterminationC(m_oSet, pairs)
        .Determine(pairs, {helmert, height, posAccuracies, posSigma, heightAccuracies, heightSigma});
}
} // namespace CVT
