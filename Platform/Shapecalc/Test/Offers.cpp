// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Plane.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/SpatialReference.h"
#include "Shapecalc/TerrainModel.h"
#include "Shapecalc/Transformation.h"

namespace Offers {
void Use(GMP::CircularArcC& arc)
{
    arc.CalculatePI();
}

void Use(GMP::TransformC& shape, const GMP::Point3DC& centre)
{
    shape.Move(GMP::TranslationC());
    shape.Rotate(GMP::RotationC(), &centre);
    shape.Transform(GMP::TransformationC());
}

void Use(const GMP::GeometryC& geometry, const GMP::Point3DC& point, double& distance)
{
    geometry.GetClosestDistance(point, distance, GMP::GeometryC::DIM_PLAN);
}

void Use(GMP::Parabola2C& parabola)
{
    parabola.CalculatePI();
}

void Use(const GMP::PlaneC& plane, GMP::VectorC& normal, GMP::Point3DC& foot)
{
    plane.QueryNormal(normal);
    plane.ProjectPointToPlane(plane.GetFromPoint(), foot);
}

void Use(const GMP::PolycurveC& line, GMP::RefCountPtrC<GMP::SegmentC>& element, unsigned& index, double& start,
         GMP::Point3DC& foot)
{
    line.GetSegmentAtDistance(0, element, index, start);
    line.ProjectPointToCurve(line.GetFromPoint(), GMP::PT_CURVE, foot);
}

void Use(const GMP::RingCollectionC& rings)
{
    rings.GetCount();
    rings.GetRing(0);
    rings.GetArea();
}

void Use(GMP::SegmentC& element)
{
    element.Create();
}

void Use(const GMP::GeoTransformationSetC& set)
{
    set.GetName();
}

void Use(const GMP::TriangleC& triangle, std::array<GMP::TriangleEdgeC, 3>& edges, GMP::TriangleC& neighbour)
{
    triangle.GetEdges(edges);
    edges[0].GetFromPoint();
    edges[0].GetToPoint();
    edges[0].GetLeftTriangle(neighbour);
}

void Use(GMP::TranslationC& translation)
{
    translation.SetX(0);
    translation.SetY(0);
    translation.SetZ(0);
}

void Use(GMP::ScaleC& scale)
{
    scale.SetX(1);
    scale.SetY(1);
    scale.SetZ(1);
}

void Use(GMP::RotationC& rotation)
{
    rotation.SetRotations(0, 0, 0);
    rotation.SetXRotation(0);
    rotation.SetYRotation(0);
    rotation.SetZRotation(0);
}

void Use(GMP::TransformationC& transformation)
{
    transformation.SetRotation(GMP::RotationC());
    transformation.SetScale(GMP::ScaleC());
}
} // namespace Offers
