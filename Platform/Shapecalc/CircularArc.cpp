#include "Shapecalc/CircularArc.h"

#include "Shapecalc/Plan.h"
#include "Shapecalc/Stream.h"

namespace GMP {
using namespace Plan;

namespace {
constexpr double SAME_RADIUS = 1e-6; // metres

bool IsPlace(const VertexC& point)
{
    return std::isfinite(point.GetX()) && std::isfinite(point.GetY());
}
} // namespace

void CircularArcC::Build(const Point3DC& from, const Point3DC& to, double radius, bool clockwise, double fromDir,
                         double angle)
{
    SetEnds(from, to);
    m_dRadius = radius;
    m_bClockwise = clockwise;
    m_dAngle = angle;
    m_oImage.SetEmpty();
    const VecC tangent = Unit(fromDir), inwards = clockwise ? tangent.Right() : tangent.Left();
    const double x = GetFromPoint().GetX(), y = GetFromPoint().GetY();
    m_oCentre = Point3DC(GetSpatialReference());
    m_oCentre.SetCoords(x + inwards.x * radius, y + inwards.y * radius, GetQuietNAN4Double());
    m_oPi = Point3DC(GetSpatialReference());
    if (angle < std::numbers::pi - 1e-9) {
        const double ahead = radius * std::tan(angle / 2);
        m_oPi.SetCoords(x + tangent.x * ahead, y + tangent.y * ahead, GetQuietNAN4Double());
    }
    SetShape(radius * angle, Normalise(fromDir), Normalise(fromDir + (clockwise ? -angle : angle)));
}

ResultT CircularArcC::BuildFromRadius(const Point3DC& from, const Point3DC& to, double radius, bool clockwise,
                                      bool large)
{
    if (!IsPlace(from) || !IsPlace(to) || std::isnan(radius))
        return E_EMPTY;
    radius = std::abs(radius);
    const VecC chord = Between(from, to);
    const double half = chord.Length() / 2;
    if (half == 0 || !std::isfinite(radius) || radius < half - SAME_RADIUS * from.GetMetre())
        return E_DEGENERATE;
    radius = std::max(radius, half);
    const double angle = 2 * std::asin(half / radius);
    const double turn = large ? TWO_PI - angle : angle;
    Build(from, to, radius, clockwise, chord.Direction() + (clockwise ? turn : -turn) / 2, turn);
    return 0;
}

ResultT CircularArcC::BuildThrough(const Point3DC& from, const Point3DC& mid, const Point3DC& to)
{
    if (!IsPlace(from) || !IsPlace(mid) || !IsPlace(to))
        return E_EMPTY;
    const VecC chord = Between(from, to), back = Between(mid, from), on = Between(mid, to);
    const double length = chord.Length(), cross = back.Cross(on);
    if (length == 0 || std::abs(cross) / length < SAME_RADIUS * from.GetMetre())
        return E_DEGENERATE;
    // The angle at a point of the arc is half of what the rest of the circle spans.
    const double turn = TWO_PI - 2 * std::atan2(std::abs(cross), back.Dot(on));
    const bool bClockwise = cross > 0;
    Build(from, to, length / 2 / std::sin(turn / 2), bClockwise, chord.Direction() + (bClockwise ? turn : -turn) / 2,
          turn);
    return 0;
}

ResultT CircularArcC::Create(const Point3DC& from, const Point3DC& to, const Point3DC& centre, bool clockwise,
                             double tolerance)
{
    if (!IsPlace(from) || !IsPlace(to) || !IsPlace(centre) || std::isnan(tolerance))
        return E_EMPTY;
    const VecC start = Between(centre, from), end = Between(centre, to);
    const double radius = start.Length();
    if (radius == 0 || std::abs(radius - end.Length()) > tolerance)
        return E_DEGENERATE;
    const double turn = std::atan2(start.Cross(end), start.Dot(end));
    double angle = Normalise(clockwise ? -turn : turn);
    if (angle == 0)
        angle = TWO_PI;
    const Point3DC middle = centre;
    Build(from, to, radius, clockwise, (clockwise ? start.Right() : start.Left()).Direction(), angle);
    m_oCentre = middle;
    m_oMid.SetEmpty();
    m_dTolerance = tolerance;
    m_iFormat = 1;
    return 0;
}

ResultT CircularArcC::Create(const Point3DC& from, const Point3DC& to, double radius, bool clockwise)
{
    if (const ResultT result = BuildFromRadius(from, to, radius, clockwise, false); result != 0)
        return result;
    m_oMid.SetEmpty();
    m_iFormat = 2;
    return 0;
}

ResultT CircularArcC::Create(const Point3DC& from, const Point3DC& mid, const Point3DC& to)
{
    const Point3DC given = mid;
    if (const ResultT result = BuildThrough(from, mid, to); result != 0)
        return result;
    m_oMid = given;
    m_iFormat = 4;
    return 0;
}

ResultT CircularArcC::Create(const Point3DC& a, const Point3DC& pi, const Point3DC& b, double radius)
{
    if (!IsPlace(a) || !IsPlace(pi) || !IsPlace(b) || std::isnan(radius))
        return E_EMPTY;
    radius = std::abs(radius);
    const VecC in = Between(a, pi), out = Between(pi, b);
    const double turn = std::atan2(in.Cross(out), in.Dot(out)), angle = std::abs(turn);
    if (radius == 0 || !std::isfinite(radius) || in.Length() == 0 || out.Length() == 0 || angle < 1e-9 ||
        angle > std::numbers::pi - 1e-9)
        return E_DEGENERATE;
    const double tangent = radius * std::tan(angle / 2);
    const auto onTangent = [&](const Point3DC& far, const VecC& way) {
        const double part = tangent / way.Length();
        Point3DC point(pi.GetSpatialReference());
        point.SetCoords(pi.GetX() + way.x * part, pi.GetY() + way.y * part,
                        pi.GetZ() + (far.GetZ() - pi.GetZ()) * part);
        return point;
    };
    const Point3DC corner = pi;
    Build(onTangent(a, in * -1), onTangent(b, out), radius, turn < 0, in.Direction(), angle);
    m_oPi = corner;
    m_oMid.SetEmpty();
    m_iFormat = 5;
    return 0;
}

ResultT CircularArcC::Create()
{
    if (m_iFormat == 0)
        return E_EMPTY;
    const Point3DC from = GetFromPoint(), to = GetToPoint();
    if (m_iFormat == 1)
        return Create(from, to, Point3DC(m_oCentre), m_bClockwise, m_dTolerance);
    if (m_iFormat == 4)
        return Create(from, Point3DC(m_oMid), to);
    return BuildFromRadius(from, to, m_dRadius, m_bClockwise, m_dAngle > std::numbers::pi);
}

bool CircularArcC::Refit()
{
    const Point3DC from = GetFromPoint(), to = GetToPoint();
    if (m_iFormat == 0 || BuildFromRadius(from, to, m_dRadius, m_bClockwise, m_dAngle > std::numbers::pi) != 0)
        return false;
    m_oMid.SetEmpty();
    m_iFormat = 2;
    return true;
}

void CircularArcC::SetEmpty()
{
    *this = CircularArcC(GetSpatialReference());
    ClearShape();
}

void CircularArcC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    SegmentC::SetSpatialReference(reference);
    for (Point3DC* point : {&m_oCentre, &m_oMid, &m_oPi})
        point->SetSpatialReference(GetSpatialReference());
}

SegmentC::PlaceC CircularArcC::GetPlace(double along) const
{
    const double angle = along / m_dRadius, sense = m_bClockwise ? -1 : 1, half = std::sin(angle / 2);
    const VecC tangent = Unit(GetFromDir()), inwards = tangent.Left() * sense;
    const VecC p = (tangent * std::sin(angle) + inwards * (2 * half * half)) * m_dRadius;
    return {p.x, p.y, Normalise(GetFromDir() + sense * angle), sense / m_dRadius};
}

unsigned CircularArcC::GetPieceCount() const
{
    return static_cast<unsigned>(std::ceil(m_dAngle / 0.25));
}

bool CircularArcC::FindOnCircle(double x, double y, double& angle, double& offset) const
{
    const VecC p{x, y}, tangent = Unit(GetFromDir());
    const double ahead = tangent.Dot(p), inwards = m_bClockwise ? -tangent.Cross(p) : tangent.Cross(p);
    const double distance = std::hypot(ahead, m_dRadius - inwards);
    if (distance <= 1e-12 * m_dRadius)
        return false;
    angle = std::atan2(ahead, m_dRadius - inwards);
    // The radius less the distance, exact for flat arcs as well
    const double inside = (2 * m_dRadius * inwards - p.Dot(p)) / (m_dRadius + distance);
    offset = m_bClockwise ? inside : -inside;
    return true;
}

bool CircularArcC::FindFoot(double x, double y, double& along, double& offset) const
{
    double angle = 0, aside = 0;
    if (!FindOnCircle(x, y, angle, aside))
        return false;
    if (angle * m_dRadius < -SNAP)
        angle += TWO_PI;
    double at = angle * m_dRadius;
    if (at > GetLength() + SNAP) {
        if (at < TWO_PI * m_dRadius - SNAP)
            return false;
        at = 0;
    }
    along = at;
    offset = aside;
    return true;
}

ResultT CircularArcC::FindExtendedFoot(double x, double y, int extension, double& along, double& offset) const
{
    double angle = 0, aside = 0;
    if (!FindOnCircle(x, y, angle, aside))
        return E_DEGENERATE;
    if (extension != SE_NONE && extension < SE_CURVE_BOTH)
        return SegmentC::FindExtendedFoot(x, y, extension, along, offset);
    offset = aside;
    // Count from the arc's middle, so that each half of the rest of the circle belongs to the end it is next to.
    double at = GetLength() / 2 + m_dRadius * NormaliseTurn(angle - m_dAngle / 2);
    if (extension == SE_CURVE_BEFORE && at > GetLength() + SNAP)
        at -= TWO_PI * m_dRadius;
    else if (extension == SE_CURVE_AFTER && at < -SNAP)
        at += TWO_PI * m_dRadius;
    if (!Reaches(at, extension))
        return E_NO_RESULT;
    along = at;
    return 0;
}

double CircularArcC::GetSweptArea() const
{
    const double area = m_dRadius * m_dRadius / 2 * (m_dAngle - std::sin(m_dAngle));
    return m_bClockwise ? -area : area;
}

ResultT CircularArcC::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    CircularArcC image = *this;
    VertexC middle = MakePoint(GetPlace(GetLength() / 2), GetLength() / 2, 0);
    if (!m_oImage.IsEmpty())
        middle = m_oImage;
    Point3DC from = GetFromPoint(), to = GetToPoint();
    for (VertexC* point :
         {static_cast<VertexC*>(&from), static_cast<VertexC*>(&to), &middle, static_cast<VertexC*>(&image.m_oMid),
          static_cast<VertexC*>(&image.m_oPi), static_cast<VertexC*>(&image.m_oCentre)})
    {
        if (point->IsEmpty())
            continue;
        if (const ResultT result = map.apply(*point); result != 0)
            return result;
    }
    const Point3DC mid = image.m_oMid, pi = image.m_oPi, centre = image.m_oCentre;
    const bool bFull = m_dAngle == TWO_PI, bSimilar = !std::isnan(map.scale);
    if (!bSimilar && !bFull && image.BuildThrough(from, Point3DC(middle), to) == 0) {
        image.m_oImage = middle;
    } else {
        // Similar shapes keep their radius exactly; so do flat arcs, whose middle tells too little about it.
        const VecC start = Between(centre, from), chord = Between(from, to);
        const bool bClockwise = m_bClockwise != map.mirrored;
        const double scale = bSimilar ? map.scale
                             : bFull  ? start.Length() / m_dRadius
                                      : chord.Length() / Between(GetFromPoint(), GetToPoint()).Length();
        const double direction = bFull ? (bClockwise ? start.Right() : start.Left()).Direction()
                                       : chord.Direction() + (bClockwise ? m_dAngle : -m_dAngle) / 2;
        image.Build(from, to, m_dRadius * scale, bClockwise, direction, m_dAngle);
    }
    image.m_oMid = mid;
    if (bSimilar) {
        image.m_oCentre = centre;
        image.m_oPi = pi;
    }
    *this = image;
    SetShape(image.GetLength(), image.GetFromDir(), image.GetToDir());
    return 0;
}

RefCountPtrC<GeometryBaseC> CircularArcC::Clone() const
{
    return new CircularArcC(*this);
}

void CircularArcC::Save(std::vector<std::byte>& out) const
{
    using Stream::Put;
    Stream::PutHeader(out, *this);
    Put(out, static_cast<std::uint8_t>(IsEmpty() ? 0 : m_iFormat));
    for (const VertexC* point :
         std::initializer_list<const VertexC*>{&GetFromPoint(), &GetToPoint(), &m_oCentre, &m_oMid, &m_oPi, &m_oImage})
        Put(out, *point);
    for (const double value : {m_dRadius, m_dAngle, m_dTolerance, GetFromDir()})
        Put(out, value);
    Put(out, m_bClockwise);
}

ResultT CircularArcC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](CircularArcC& arc, auto& rest) {
        std::uint8_t format = 0;
        VertexC from, to, centre, mid, pi, image;
        double radius = 0, angle = 0, tolerance = 0, direction = 0;
        bool bClockwise = false;
        if (!Stream::Take(rest, format))
            return false;
        for (VertexC* point : {&from, &to, &centre, &mid, &pi, &image}) {
            if (!Stream::Take(rest, *point))
                return false;
        }
        if (!Stream::TakeAll(rest, radius, angle, tolerance, direction, bClockwise))
            return false;
        if (format == 0) {
            arc.SetEnds(Point3DC(from), Point3DC(to));
            return true;
        }
        const bool bValid = format <= 5 && IsPlace(from) && IsPlace(to) && radius > 0 && std::isfinite(radius) &&
                            angle > 0 && angle <= TWO_PI && std::isfinite(direction);
        if (!bValid)
            return false;
        arc.Build(Point3DC(from), Point3DC(to), radius, bClockwise, direction, angle);
        arc.m_oCentre = Point3DC(centre);
        arc.m_oMid = Point3DC(mid);
        arc.m_oPi = Point3DC(pi);
        arc.m_oImage = image;
        arc.m_dTolerance = tolerance;
        arc.m_iFormat = format;
        return true;
    });
}
} // namespace GMP
