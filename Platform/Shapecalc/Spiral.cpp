#include "Shapecalc/Spiral.h"

#include "Shapecalc/Plan.h"
#include "Shapecalc/Stream.h"

namespace GMP {
using namespace Plan;

namespace {
constexpr double LARGEST_TURN = 100 * TWO_PI;
constexpr double SCALE_TOLERANCE = 0.001;

bool IsEntry(SpiralSubTypeT subType)
{
    return subType == SST_ENTRY || subType == SST_ENTRY_TWO_RADII;
}

// Where the Bloss curve's curvature has grown to this part of its last value
double FindBlossPart(double curvature)
{
    return FindRoot([&](double t) { return std::pair(t * t * (3 - 2 * t) - curvature, 6 * t * (1 - t)); }, 0, 1);
}
} // namespace

// Works out the form in the curve's own frame; false when the values define none.
bool SpiralC::Prepare(const ShapeC& shape)
{
    const bool bEntry = IsEntry(shape.subType);
    const double flat = bEntry ? shape.startRadius : shape.endRadius;
    const double sharp = bEntry ? shape.endRadius : shape.startRadius, length = shape.length;
    const double part = std::isnan(flat) ? 0 : sharp / flat; // the flatter end's curvature as part of the sharper one's
    if (!(sharp > 0 && length > 0 && std::isfinite(sharp) && std::isfinite(length)) || std::isinf(flat) ||
        !(part >= 0 && part <= 1) || length / sharp > LARGEST_TURN)
        return false;
    m_oShape = shape;
    const double c = 1 / sharp;
    double a[4] = {c, 0, 0, 0}; // from the flatter end on, growing
    m_bCubic = GetGeometryType() == GT_PARABOLA3 && part < 1;
    if (GetGeometryType() == GT_BLOSS && part < 1) {
        const double t = part > 0 ? FindBlossPart(part) : 0, r = 1 - t;
        a[0] = c * part, a[1] = c * 6 * t * r * r, a[2] = c * 3 * r * r * (1 - 2 * t), a[3] = -2 * c * r * r * r;
    } else if (part < 1) {
        a[0] = c * part, a[1] = c * (1 - part);
    }
    if (bEntry) {
        std::copy(std::begin(a), std::end(a), m_aCurvature);
    } else { // the same polynomial of 1 − t
        m_aCurvature[0] = a[0] + a[1] + a[2] + a[3];
        m_aCurvature[1] = -a[1] - 2 * a[2] - 3 * a[3];
        m_aCurvature[2] = a[2] + 3 * a[3];
        m_aCurvature[3] = -a[3];
    }

    m_uPieces = static_cast<unsigned>(std::ceil(length / sharp / 0.25) + 2);
    m_aNodes.assign(1, PlaceC());
    while (!m_bCubic && m_aNodes.size() < m_uPieces)
        m_aNodes.push_back(GetOwnPlace(length * static_cast<double>(m_aNodes.size()) / m_uPieces));
    return true;
}

double SpiralC::GetAngle(double along) const
{
    const double t = along / m_oShape.length;
    const double* a = m_aCurvature;
    return along * (a[0] + t * (a[1] / 2 + t * (a[2] / 3 + t * a[3] / 4)));
}

double SpiralC::GetCurvature(double along) const
{
    const double t = along / m_oShape.length;
    const double* a = m_aCurvature;
    return a[0] + t * (a[1] + t * (a[2] + t * a[3]));
}

SegmentC::PlaceC SpiralC::GetOwnPlace(double along) const
{
    if (m_bCubic)
        return GetCubicPlace(along);
    const auto piece = static_cast<std::size_t>(std::max(along / m_oShape.length * m_uPieces, 0.0));
    const std::size_t node = std::min(piece, m_aNodes.size() - 1);
    const double start = m_oShape.length * static_cast<double>(node) / m_uPieces;
    const VecC way = Integrate([this](double s) { return Unit(GetAngle(s)); }, start, along);
    return {m_aNodes[node].x + way.x, m_aNodes[node].y + way.y, GetAngle(along), GetCurvature(along)};
}

// On y = a·x² + b·x³, at a distance along it from the flatter end, where x is the tangent. Its second derivative is the
// clothoid's curvature there.
SegmentC::PlaceC SpiralC::GetParabolaPlace(double distance) const
{
    const double grows = m_aCurvature[1] / m_oShape.length;
    const double flat = IsEntry(m_oShape.subType) ? m_aCurvature[0] : m_aCurvature[0] + m_aCurvature[1];
    const double a = flat / 2, b = std::abs(grows) / 6;
    const auto slope = [=](double x) { return x * (2 * a + 3 * b * x); };
    const auto stretch = [=](double x) { return std::hypot(1, slope(x)); };
    const unsigned pieces = m_uPieces + 1;
    double x = distance / stretch(distance / 2);
    for (int i = 0; i < 50; ++i) {
        double reached = 0;
        for (unsigned k = 0; k < pieces; ++k)
            reached += Integrate(stretch, x * k / pieces, x * (k + 1) / pieces);
        const double step = (distance - reached) / stretch(x);
        x += step;
        if (std::abs(step) <= 1e-13 * (1 + std::abs(x)))
            break;
    }
    return {x, x * x * (a + b * x), std::atan(slope(x)), (2 * a + 6 * b * x) / std::pow(stretch(x), 3)};
}

SegmentC::PlaceC SpiralC::GetCubicPlace(double along) const
{
    if (IsEntry(m_oShape.subType))
        return GetParabolaPlace(along);
    // Backwards the curve turns right: turn it round and over.
    const PlaceC start = GetParabolaPlace(m_oShape.length), place = GetParabolaPlace(m_oShape.length - along);
    const VecC way{place.x - start.x, place.y - start.y}, tangent = Unit(start.direction);
    return {-tangent.Dot(way), tangent.Cross(way), start.direction - place.direction, place.curvature};
}

SegmentC::PlaceC SpiralC::GetPlace(double along) const
{
    const PlaceC own = GetOwnPlace(along);
    const double sense = m_oShape.clockwise ? -1 : 1;
    const VecC tangent = Unit(GetFromDir());
    const VecC p = (tangent * own.x + tangent.Left() * (sense * own.y)) * m_dScale;
    return {p.x, p.y, Normalise(GetFromDir() + sense * own.direction), sense * own.curvature / m_dScale};
}

double SpiralC::GetTurn() const
{
    if (IsEmpty())
        return GetQuietNAN4Double();
    const double turn = GetOwnPlace(m_oShape.length).direction;
    return m_oShape.clockwise ? -turn : turn;
}

void SpiralC::Complete(double direction, double scale)
{
    m_dScale = scale;
    const double turn = GetOwnPlace(m_oShape.length).direction * (m_oShape.clockwise ? -1 : 1);
    SetShape(m_oShape.length, Normalise(direction), Normalise(direction + turn));
    m_oPi = Point3DC(GetSpatialReference());
    if (std::abs(turn) >= std::numbers::pi - 1e-9 || std::abs(turn) < 1e-12)
        return;
    const VecC chord = Between(GetFromPoint(), GetToPoint());
    const double ahead = chord.Cross(Unit(direction + turn)) / std::sin(turn);
    const VecC way = Unit(direction) * ahead;
    m_oPi.SetCoords(GetFromPoint().GetX() + way.x, GetFromPoint().GetY() + way.y, GetQuietNAN4Double());
}

ResultT SpiralC::BuildFromDirection(const Point3DC& from, double direction, const ShapeC& shape)
{
    if (!std::isfinite(from.GetX() + from.GetY() + direction) || std::isnan(shape.length))
        return E_EMPTY;
    const auto built = Clone().Cast<SpiralC>();
    if (!built->Prepare(shape))
        return E_DEGENERATE;
    built->m_dScale = 1;
    built->SetShape(shape.length, Normalise(direction), 0);
    const PlaceC end = built->GetPlace(shape.length);
    Point3DC to(from.GetSpatialReference());
    to.SetCoords(from.GetX() + end.x, from.GetY() + end.y, GetQuietNAN4Double());
    built->SetEnds(from, to);
    built->Complete(direction, 1);
    return Take(*built);
}

ResultT SpiralC::BuildBetween(const Point3DC& from, const Point3DC& to, const ShapeC& shape)
{
    const VecC chord = Between(from, to);
    if (!std::isfinite(chord.x) || !std::isfinite(chord.y) || std::isnan(shape.length))
        return E_EMPTY;
    const auto built = Clone().Cast<SpiralC>();
    if (!built->Prepare(shape))
        return E_DEGENERATE;
    const PlaceC end = built->GetOwnPlace(shape.length);
    const VecC own{end.x, shape.clockwise ? -end.y : end.y};
    const double scale = chord.Length() / own.Length();
    if (!(std::abs(scale - 1) <= SCALE_TOLERANCE))
        return E_DEGENERATE;
    built->SetEnds(from, to);
    built->Complete(chord.Direction() - own.Direction(), scale);
    return Take(*built);
}

// Takes over another's form, telling the polyline.
ResultT SpiralC::Take(const SpiralC& built)
{
    const double length = built.GetLength(), fromDir = built.GetFromDir(), toDir = built.GetToDir();
    *this = built;
    SetShape(length, fromDir, toDir);
    return 0;
}

ResultT SpiralC::Create()
{
    if (std::isnan(m_oShape.length))
        return E_EMPTY;
    return BuildBetween(GetFromPoint(), GetToPoint(), m_oShape);
}

bool SpiralC::Refit()
{
    return Create() == 0;
}

ResultT SpiralC::CreateEntry(const Point3DC& from, double direction, double radius, double length, bool clockwise)
{
    return BuildFromDirection(from, direction, {SST_ENTRY, GetQuietNAN4Double(), std::abs(radius), length, clockwise});
}
ResultT SpiralC::CreateEntry(const Point3DC& from, double direction, double startRadius, double endRadius,
                             double length, bool clockwise)
{
    if (std::isnan(startRadius))
        return E_EMPTY;
    return BuildFromDirection(from, direction,
                              {SST_ENTRY_TWO_RADII, std::abs(startRadius), std::abs(endRadius), length, clockwise});
}
ResultT SpiralC::CreateEntry(const Point3DC& from, const Point3DC& to, double radius, double length, bool clockwise)
{
    return BuildBetween(from, to, {SST_ENTRY, GetQuietNAN4Double(), std::abs(radius), length, clockwise});
}
ResultT SpiralC::CreateEntry(const Point3DC& from, const Point3DC& to, double startRadius, double endRadius,
                             double length, bool clockwise)
{
    if (std::isnan(startRadius))
        return E_EMPTY;
    return BuildBetween(from, to, {SST_ENTRY_TWO_RADII, std::abs(startRadius), std::abs(endRadius), length, clockwise});
}
ResultT SpiralC::CreateExit(const Point3DC& from, double direction, double radius, double length, bool clockwise)
{
    return BuildFromDirection(from, direction, {SST_EXIT, std::abs(radius), GetQuietNAN4Double(), length, clockwise});
}
ResultT SpiralC::CreateExit(const Point3DC& from, double direction, double startRadius, double endRadius, double length,
                            bool clockwise)
{
    if (std::isnan(endRadius))
        return E_EMPTY;
    return BuildFromDirection(from, direction,
                              {SST_EXIT_TWO_RADII, std::abs(startRadius), std::abs(endRadius), length, clockwise});
}
ResultT SpiralC::CreateExit(const Point3DC& from, const Point3DC& to, double radius, double length, bool clockwise)
{
    return BuildBetween(from, to, {SST_EXIT, std::abs(radius), GetQuietNAN4Double(), length, clockwise});
}
ResultT SpiralC::CreateExit(const Point3DC& from, const Point3DC& to, double startRadius, double endRadius,
                            double length, bool clockwise)
{
    if (std::isnan(endRadius))
        return E_EMPTY;
    return BuildBetween(from, to, {SST_EXIT_TWO_RADII, std::abs(startRadius), std::abs(endRadius), length, clockwise});
}

ResultT SpiralC::CalcRadiusAtDist(double& radius, double distance) const
{
    if (IsEmpty() || std::isnan(distance))
        return E_EMPTY;
    if (!Reaches(distance, SE_NONE))
        return E_NO_RESULT;
    const double curvature = GetOwnPlace(std::clamp(distance, 0.0, GetLength())).curvature;
    radius = curvature * GetLength() < 1e-12 ? GetQuietNAN4Double() : GetSigned(1 / curvature);
    return 0;
}

void SpiralC::SetEmpty()
{
    SegmentC::SetEmpty();
    m_oShape = ShapeC();
    m_oPi.SetEmpty();
}

void SpiralC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    SegmentC::SetSpatialReference(reference);
    m_oPi.SetSpatialReference(GetSpatialReference());
}

ResultT SpiralC::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    Point3DC from = GetFromPoint(), to = GetToPoint();
    for (Point3DC* point : {&from, &to}) {
        if (const ResultT result = map.apply(*point); result != 0)
            return result;
    }
    const double stretch = !std::isnan(map.scale)
                               ? map.scale
                               : Between(from, to).Length() / Between(GetFromPoint(), GetToPoint()).Length();
    ShapeC shape = m_oShape;
    shape.startRadius *= stretch, shape.endRadius *= stretch, shape.length *= stretch;
    shape.clockwise = shape.clockwise != map.mirrored;
    return BuildBetween(from, to, shape);
}

void SpiralC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    Stream::Put(out, GetFromPoint());
    Stream::Put(out, GetToPoint());
    Stream::Put(out, static_cast<std::uint8_t>(m_oShape.subType));
    for (const double value : {m_oShape.startRadius, m_oShape.endRadius, GetLength(), GetFromDir(), m_dScale})
        Stream::Put(out, value);
    Stream::Put(out, m_oShape.clockwise);
}

ResultT SpiralC::Load(std::span<const std::byte>& in)
{
    auto rest = in;
    SpatialReferencePtrT reference;
    Point3DC from, to;
    std::uint8_t subType = 0;
    ShapeC shape;
    double direction = 0, scale = 0;
    if (!Stream::TakeHeader(rest, GetGeometryType(), reference) || !Stream::Take(rest, static_cast<VertexC&>(from)) ||
        !Stream::Take(rest, static_cast<VertexC&>(to)) ||
        !Stream::TakeAll(rest, subType, shape.startRadius, shape.endRadius, shape.length, direction, scale,
                         shape.clockwise) ||
        subType > SST_EXIT_TWO_RADII)
        return E_DEGENERATE;
    shape.subType = static_cast<SpiralSubTypeT>(subType);
    const auto loaded = Clone().Cast<SpiralC>();
    loaded->SetEmpty();
    loaded->SetSpatialReference(reference);
    loaded->SetEnds(from, to);
    if (!std::isnan(shape.length)) {
        const VecC chord = Between(from, to);
        if (!std::isfinite(chord.x + chord.y + direction) || !(std::abs(scale - 1) <= 2 * SCALE_TOLERANCE) ||
            !loaded->Prepare(shape))
            return E_DEGENERATE;
        loaded->Complete(direction, scale);
    }
    in = rest;
    return Take(*loaded);
}
} // namespace GMP
