#include "Applications/Common/COGO/Geometry/Points.h"

#include "Numerix/GridPoint.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

#include <numbers>

namespace COG {
namespace {
using std::numbers::pi;

bool Convert(const auto& convert)
{
    try {
        return convert(CVT::ActiveCoordSysC());
    } catch (const CVT::ErrorC& error) {
        throw FailedConversion(error.GetKind());
    }
}

bool ToHeightKind(PositionC& position, SDI::CrsC::HeightKindT kind)
{
    return Convert([&](const CVT::ConverterC& system) {
        return kind == SDI::CrsC::HK_Ellipsoidal ? system.Transform2EllipsHgt(position)
                                                 : system.Transform2OrthoHgt(position);
    });
}

InverseT CalcHeightInverse(PositionC from, PositionC to)
{
    if (!HasHeight(from) || !HasHeight(to) || !MatchHeightKinds(from, to))
        throw FaultT{};
    return {.hasHeight = true, .diffHeight = to.GetHeight() - from.GetHeight()};
}
} // namespace

PositionC ToGrid(const PositionC& position)
{
    if (position.GetNumOfDimensions() < 2)
        throw FaultT{};
    PositionC grid;
    Convert([&](const CVT::ConverterC& system) {
        system.Convert2LocalGridPosition(position, grid);
        return true;
    });
    return grid;
}

PositionC ToOrthometricGrid(const PositionC& position)
{
    auto grid = ToGrid(position);
    ToHeightKind(grid, SDI::CrsC::HK_Orthometric);
    return grid;
}

std::optional<double> FindHeight(PositionC position, SDI::CrsC::HeightKindT kind)
{
    if (!HasHeight(position) || !Try([&] { return ToHeightKind(position, kind); }).value_or(false))
        return std::nullopt;
    return position.GetHeight();
}

PositionC WithHeightOf(const PositionC& position, const PositionC& other)
{
    PositionC result;
    if (HasHeight(other))
        MAT::WriteGridPoint(result, position.GetNorth(), position.GetEast(), other.GetHeight(),
                            other.GetCRS().GetHeightKind());
    else
        MAT::WriteGridPoint(result, position.GetNorth(), position.GetEast());
    return result;
}

bool MatchHeightKinds(PositionC& a, PositionC& b)
{
    const auto kindA = a.GetCRS().GetHeightKind(), kindB = b.GetCRS().GetHeightKind();
    return kindA == kindB || ToHeightKind(a, kindB) || ToHeightKind(b, kindA);
}

InverseT CalcInverse(PositionC from, PositionC to, KindT kind, long fromField, long toField)
{
    if (from.GetNumOfDimensions() < 2 || to.GetNumOfDimensions() < 2)
        return Blame(from.GetNumOfDimensions() < 2 ? fromField : toField, [&] { return CalcHeightInverse(from, to); });
    from = Blame(fromField, [&] { return ToOrthometricGrid(from); });
    to = Blame(toField, [&] { return ToOrthometricGrid(to); });
    const auto inverse = MAT::Inverse(from, to, {.kind = kind});
    if (inverse.code != MAT::RC_SAME)
        Check(inverse.code);
    return MakeInverse(inverse, from, to,
                       HasHeight(from) && from.GetCRS().GetHeightKind() == to.GetCRS().GetHeightKind());
}

double CalcAzimuth(const PositionC& from, const PositionC& to)
{
    const auto inverse = MAT::Inverse(from, to, {});
    Check(inverse.code);
    return inverse.azimuth;
}

double CalcDistance(const PositionC& from, const PositionC& to, KindT kind)
{
    const auto inverse = MAT::Inverse(from, to, {.kind = kind});
    if (inverse.code != MAT::RC_SAME)
        Check(inverse.code);
    return inverse.horizDist;
}

PositionC CalcTraverse(const PositionC& from, double azimuth, double distance, double offset, KindT kind)
{
    PositionC foot, point;
    Check(MAT::Traverse(foot, from, distance, azimuth, true, 0, kind));
    Check(MAT::Traverse(point, foot, offset, azimuth + pi / 2, true, 0, kind));
    return point;
}
} // namespace COG
