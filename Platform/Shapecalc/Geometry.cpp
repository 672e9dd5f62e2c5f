#include "Shapecalc/Geometry.h"

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Multipoint.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Plane.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/Spiral.h"
#include "Shapecalc/Stream.h"
#include "Shapecalc/TerrainModel.h"
#include "Shapecalc/Transformation.h"

namespace GMP {
GeometryC::GeometryC(const SpatialReferencePtrT& reference) : m_poReference(reference) {}

void GeometryC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    m_poReference = reference;
}

double GeometryC::GetMetre() const
{
    return m_poReference && m_poReference->GetSystemKind() == 2 ? 1 / 6370000.0 : 1;
}

ResultT GeometryC::GetClosestDistance(const Point3DC&, double&, Dimension) const
{
    return E_NO_RESULT;
}

ResultT GeometryC::GetEnvelope(EnvelopeC&) const
{
    return E_EMPTY;
}

ResultT GeometryC::Move(const TranslationC& t)
{
    return Transform(TransformationC(t));
}

ResultT GeometryC::Rotate(const RotationC& r, const Point3DC* centre)
{
    PointMapC map;
    map.apply = [&](VertexC& v) {
        Point3DC point(v);
        const ResultT result = r.Rotate(1, &point, &point, centre);
        v = point;
        return result;
    };
    if (r.IsPlane())
        map.scale = 1;
    else
        map.heightScale = GetQuietNAN4Double();
    return Remap(map);
}

ResultT GeometryC::Transform(const TransformationC& t)
{
    PointMapC map;
    map.apply = [&](VertexC& v) {
        Point3DC point(v);
        const ResultT result = t.Transform(1, &point, &point);
        v = point;
        return result;
    };
    const ScaleC& scale = t.GetScale();
    const bool bPlane = t.GetRotation().IsPlane();
    if (scale.GetX() == 0 || scale.GetY() == 0 || scale.GetZ() == 0)
        return E_DEGENERATE;
    if (bPlane && std::abs(scale.GetX()) == std::abs(scale.GetY()))
        map.scale = std::abs(scale.GetX());
    map.mirrored = scale.GetX() * scale.GetY() < 0;
    map.heightScale = bPlane ? scale.GetZ() : GetQuietNAN4Double();
    map.heightShift = t.GetTranslation().GetZ() * scale.GetZ();
    return Remap(map);
}

namespace Stream {
namespace {
constexpr std::uint8_t VERSION = 1;
constexpr std::uint8_t NO_REFERENCE = 0xFF;
} // namespace

void PutHeader(std::vector<std::byte>& out, const GeometryC& geometry)
{
    Put(out, VERSION);
    Put(out, static_cast<std::uint8_t>(geometry.GetGeometryType()));
    const auto& reference = geometry.GetSpatialReference();
    Put(out, reference ? static_cast<std::uint8_t>(reference->GetSystemKind()) : NO_REFERENCE);
    Put(out, static_cast<std::uint8_t>(reference ? reference->GetDatumKind() : 0));
    Put(out, static_cast<std::uint8_t>(reference ? reference->GetHeightKind() : 0));
}

bool TakeHeader(std::span<const std::byte>& in, GeometryBaseC::TypeT type, SpatialReferencePtrT& reference)
{
    std::uint8_t version = 0, stored = 0, system = 0, datum = 0, height = 0;
    if (!TakeAll(in, version, stored, system, datum, height) || version != VERSION || stored != type)
        return false;
    if (system == NO_REFERENCE)
        reference.Reset();
    else if (system == 2)
        reference = new GeographicCoordinateSystemC(datum, height);
    else
        reference = new UnknownCoordinateSystemC(system, datum, height);
    return true;
}
} // namespace Stream

std::vector<std::byte> SaveGeometry(const GeometryBaseC& geometry)
{
    std::vector<std::byte> data;
    geometry.Save(data);
    return data;
}

namespace {
RefCountPtrC<SegmentC> MakeSegment(int type)
{
    switch (type) {
    case GeometryBaseC::GT_LINE:
        return new LineC;
    case GeometryBaseC::GT_ARC:
        return new CircularArcC;
    case GeometryBaseC::GT_CLOTHOID:
        return new ClothoidC;
    case GeometryBaseC::GT_BLOSS:
        return new BlossC;
    case GeometryBaseC::GT_PARABOLA2:
        return new Parabola2C;
    case GeometryBaseC::GT_PARABOLA3:
        return new Parabola3C;
    case GeometryBaseC::GT_MULTIPOINT_CURVE:
        return new MultipointCurveC;
    default:
        return nullptr;
    }
}

RefCountPtrC<GeometryBaseC> MakeGeometry(int type)
{
    switch (type) {
    case GeometryBaseC::GT_POINT:
        return new Point3DC;
    case GeometryBaseC::GT_ENVELOPE:
        return new EnvelopeC;
    case GeometryBaseC::GT_MULTIPOINT:
        return new MultipointC;
    case GeometryBaseC::GT_PLANE:
        return new PlaneC;
    case GeometryBaseC::GT_TERRAIN_MODEL:
        return new TerrainModelC;
    case GeometryBaseC::GT_POLYLINE2D:
        return new Polyline2DC;
    case GeometryBaseC::GT_POLYLINE3D:
        return new Polyline3DC;
    case GeometryBaseC::GT_AREA2D:
        return new Area2DC;
    default:
        return MakeSegment(type);
    }
}

int GetType(std::span<const std::byte> data)
{
    return data.size() < 2 ? 0 : static_cast<int>(data[1]);
}
} // namespace

RefCountPtrC<SegmentC> Stream::TakeSegment(std::span<const std::byte>& in)
{
    const auto segment = MakeSegment(GetType(in));
    return segment && segment->Load(in) == 0 ? segment : nullptr;
}

RefCountPtrC<GeometryBaseC> LoadGeometry(std::span<const std::byte> data)
{
    const auto geometry = MakeGeometry(GetType(data));
    return geometry && geometry->Load(data) == 0 && data.empty() ? geometry : nullptr;
}
} // namespace GMP
