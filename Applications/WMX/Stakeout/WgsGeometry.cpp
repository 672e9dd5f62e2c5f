#include "Applications/WMX/Stakeout/WgsGeometry.h"

#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Shapecalc/Envelope.h"
#include "Toolbox/Angles.h"

namespace STO {
namespace {
using GMP::Point3DC;
using GMP::ResultT;

bool IsGeographic(const Point3DC* point)
{
    const auto& reference = point->GetSpatialReference();
    return reference && reference->GetSystemKind() == SDI::CrsC::SK_Ellipsoidal &&
           reference->GetDatumKind() == SDI::CrsC::DK_WGS84;
}

// Takes the points into the plane about the first, and there lets `create` make the element.
template <class ElementT, class CreateT>
ResultT CreateInPlane(std::initializer_list<Point3DC*> points, ElementT& element, const CreateT& create)
{
    constexpr double REACH = 3 * UTL::DEGREE;
    if (!std::ranges::all_of(points, IsGeographic))
        return GMP::E_REFERENCE;
    const Point3DC start = **points.begin();
    const GMP::SpatialReferencePtrT plane = GMP::ProjectionHelperC::CreateProjectedCoordinateSystem(
        {start.GetX() - REACH, start.GetY() - REACH, start.GetX() + REACH, start.GetY() + REACH});
    for (Point3DC* const point : points)
        if (const ResultT result = point->Project(plane, nullptr); result != 0)
            return result;
    ElementT made(plane);
    ResultT result = create(made);
    if (result == 0)
        result = made.Project(start.GetSpatialReference(), nullptr);
    if (result == 0)
        element = made;
    return result;
}
} // namespace

ResultT CreateWgsLine(Point3DC start, double direction, double distance, double verticalAngle, GMP::LineC& line)
{
    return CreateInPlane({&start}, line,
                         [&](GMP::LineC& made) { return made.Create(start, direction, distance, verticalAngle); });
}

ResultT CreateWgsArc(Point3DC start, Point3DC second, Point3DC end, GMP::CircularArcC& arc)
{
    return CreateInPlane({&start, &second, &end}, arc,
                         [&](GMP::CircularArcC& made) { return made.Create(start, second, end); });
}

ResultT CreateWgsArc(Point3DC start, Point3DC end, double radius, bool clockwise, GMP::CircularArcC& arc)
{
    return CreateInPlane({&start, &end}, arc,
                         [&](GMP::CircularArcC& made) { return made.Create(start, end, radius, clockwise); });
}
} // namespace STO
