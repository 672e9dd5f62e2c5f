#include "Shapecalc/Segment.h"

#include "Shapecalc/Envelope.h"
#include "Shapecalc/Plan.h"

namespace GMP {
using namespace Plan;

namespace {
bool ExtendsBefore(int extension)
{
    return extension == SE_TANGENT_BOTH || extension == SE_TANGENT_BEFORE || extension == SE_CURVE_BOTH ||
           extension == SE_CURVE_BEFORE;
}
bool ExtendsAfter(int extension)
{
    return extension == SE_TANGENT_BOTH || extension == SE_TANGENT_AFTER || extension == SE_CURVE_BOTH ||
           extension == SE_CURVE_AFTER;
}
} // namespace

void SegmentC::SetEnds(const Point3DC& from, const Point3DC& to)
{
    const Point3DC start = from, end = to; // they may be this element's own points
    m_oFrom = start;
    m_oTo = end;
    SetSpatialReference(GetSpatialReference() ? GetSpatialReference() : start.GetSpatialReference());
}

void SegmentC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    const SpatialReferencePtrT kept = reference;
    GeometryC::SetSpatialReference(kept);
    m_oFrom.SetSpatialReference(kept);
    m_oTo.SetSpatialReference(kept);
}

void SegmentC::SetShape(double length, double fromDir, double toDir)
{
    m_dLength = length;
    m_dFromDir = fromDir;
    m_dToDir = toDir;
    if (m_oOwner.owner)
        m_oOwner.owner->SegmentChanged(m_oOwner.index);
}

void SegmentC::SetEmpty()
{
    m_oFrom.SetEmpty();
    m_oTo.SetEmpty();
    ClearShape();
}

void SegmentC::SetEnd(Point3DC& end, const Point3DC& p)
{
    const bool bMoved = p.GetX() != end.GetX() || p.GetY() != end.GetY();
    const Point3DC point = p;
    end = point;
    SetSpatialReference(GetSpatialReference() ? GetSpatialReference() : point.GetSpatialReference());
    if (bMoved && !Refit())
        ClearShape();
}

void SegmentC::SetFromPoint(const Point3DC& p)
{
    SetEnd(m_oFrom, p);
}

void SegmentC::SetToPoint(const Point3DC& p)
{
    SetEnd(m_oTo, p);
}

bool SegmentC::Reaches(double along, int extension) const
{
    return (along >= -SNAP || ExtendsBefore(extension)) && (along <= m_dLength + SNAP || ExtendsAfter(extension));
}

SegmentC::PlaceC SegmentC::GetExtendedPlace(double along, int extension) const
{
    const bool bBefore = along < 0;
    if ((!bBefore && along <= m_dLength) || (ContinuesOn() && extension >= SE_CURVE_BOTH))
        return GetPlace(along);
    PlaceC place = GetPlace(bBefore ? 0 : m_dLength);
    const double beyond = bBefore ? along : along - m_dLength;
    const VecC way = Unit(place.direction) * beyond;
    return {place.x + way.x, place.y + way.y, place.direction, 0};
}

double SegmentC::GetHeight(double along) const
{
    if (along == 0)
        return m_oFrom.GetZ();
    return along == m_dLength ? m_oTo.GetZ() : m_oFrom.GetZ() + along / m_dLength * (m_oTo.GetZ() - m_oFrom.GetZ());
}

Point3DC SegmentC::MakePoint(const PlaceC& place, double along, double offset) const
{
    Point3DC point(GetSpatialReference());
    if (offset == 0 && along == m_dLength)
        return point.SetCoords(m_oTo.GetX(), m_oTo.GetY(), m_oTo.GetZ()), point;
    const VecC aside = offset == 0 ? VecC{} : Unit(place.direction).Right() * offset;
    point.SetCoords(m_oFrom.GetX() + (place.x + aside.x), m_oFrom.GetY() + (place.y + aside.y), GetHeight(along));
    return point;
}

ResultT SegmentC::ComputePointAlongCurve(double distance, double offset, Point3DC& point, int projectionType,
                                         int extension, double* direction, double* radius) const
{
    if (IsEmpty() || !std::isfinite(distance) || !std::isfinite(offset))
        return E_EMPTY;
    double along = distance;
    if (projectionType == PT_X_AXIS ? !FindExtendedX(distance, extension, along) : !Reaches(along, extension))
        return E_NO_RESULT;
    if (std::abs(along) <= SNAP)
        along = 0;
    else if (std::abs(along - m_dLength) <= SNAP)
        along = m_dLength;
    const PlaceC place = GetExtendedPlace(along, extension);
    if (projectionType == PT_X_AXIS) {
        point = MakePoint(place, along, 0);
        point.SetY(point.GetY() + offset);
    } else {
        point = MakePoint(place, along, offset);
    }
    if (direction)
        *direction = place.direction;
    if (radius)
        *radius = std::abs(place.curvature) * m_dLength < 1e-12 ? GetQuietNAN4Double() : -1 / place.curvature;
    return 0;
}

ResultT SegmentC::ProjectPointToCurve(const Point3DC& point, int projectionType, Point3DC& foot, int extension,
                                      double* along, double* offset, double* direction) const
{
    const VecC p = Between(m_oFrom, point);
    if (IsEmpty() || !std::isfinite(p.x) || !std::isfinite(p.y))
        return E_EMPTY;
    double at = 0, aside = GetQuietNAN4Double();
    if (projectionType == PT_X_AXIS) {
        if (!FindExtendedX(p.x, extension, at))
            return E_NO_RESULT;
    } else if (const ResultT result = FindExtendedFoot(p.x, p.y, extension, at, aside); result != 0) {
        if (offset && !std::isnan(aside))
            *offset = aside;
        return result;
    }
    if (std::abs(at) <= SNAP)
        at = 0;
    else if (std::abs(at - m_dLength) <= SNAP)
        at = m_dLength;
    const PlaceC place = GetExtendedPlace(at, extension);
    const double y = point.GetY();
    foot = MakePoint(place, at, 0);
    if (along)
        *along = at;
    if (offset)
        *offset = projectionType == PT_X_AXIS ? y - foot.GetY() : aside;
    if (direction)
        *direction = place.direction;
    return 0;
}

bool SegmentC::FindFoot(double x, double y, double& along, double& offset) const
{
    const VecC p{x, y};
    // How far ahead of a place the point lies, and how that changes along the curve
    const auto ahead = [&](const PlaceC& place) {
        const VecC tangent = Unit(place.direction), way = p - VecC{place.x, place.y};
        return std::pair(tangent.Dot(way), place.curvature * tangent.Cross(way) - 1);
    };
    double best = std::numeric_limits<double>::infinity();
    const auto take = [&](double s) {
        const PlaceC place = GetPlace(s);
        const double aside = Unit(place.direction).Right().Dot(p - VecC{place.x, place.y});
        if (std::abs(aside) < best)
            best = std::abs(aside), along = s, offset = aside;
    };
    const unsigned count = GetPieceCount();
    double low = 0, fLow = ahead(GetPlace(0)).first;
    if (fLow <= 0 && fLow >= -SNAP)
        take(0);
    for (unsigned i = 1; i <= count; ++i) {
        const double high = i == count ? m_dLength : m_dLength * i / count;
        const double fHigh = ahead(GetPlace(high)).first;
        if (fLow > 0 && fHigh <= 0)
            take(FindRoot([&](double s) { return ahead(GetPlace(s)); }, low, high));
        low = high, fLow = fHigh;
    }
    if (fLow > 0 && fLow <= SNAP)
        take(m_dLength);
    return std::isfinite(best);
}

ResultT SegmentC::FindExtendedFoot(double x, double y, int extension, double& along, double& offset) const
{
    double bestAlong = 0, bestOffset = std::numeric_limits<double>::infinity();
    bool bFound = FindFoot(x, y, bestAlong, bestOffset);
    const VecC p{x, y};
    double sideOffset = 0, sideDistance = std::numeric_limits<double>::infinity();
    for (const bool bAfter : {false, true}) {
        const PlaceC end = GetPlace(bAfter ? m_dLength : 0);
        const VecC way = p - VecC{end.x, end.y}, tangent = Unit(end.direction);
        const double ahead = tangent.Dot(way), aside = tangent.Right().Dot(way);
        if (way.Length() < sideDistance)
            sideDistance = way.Length(), sideOffset = aside;
        const bool bAllowed = bAfter ? ahead > 0 && ExtendsAfter(extension) : ahead < 0 && ExtendsBefore(extension);
        if (bAllowed && (!bFound || std::abs(aside) < std::abs(bestOffset)))
            bFound = true, bestOffset = aside, bestAlong = bAfter ? m_dLength + ahead : ahead;
    }
    offset = bFound ? bestOffset : sideOffset;
    if (!bFound)
        return E_NO_RESULT;
    along = bestAlong;
    return 0;
}

bool SegmentC::FindX(double x, double low, double high, double& along) const
{
    const auto beyond = [&](double s) {
        const PlaceC place = GetPlace(s);
        return std::pair(place.x - x, std::cos(place.direction));
    };
    const auto search = [&](double a, double b) {
        const double fA = beyond(a).first, fB = beyond(b).first;
        if (std::abs(fA) <= SNAP)
            return along = a, true;
        if (std::abs(fB) <= SNAP)
            return along = b, true;
        if ((fA > 0) == (fB > 0))
            return false;
        return along = FindRoot(beyond, a, b), true;
    };
    const unsigned count = GetPieceCount() * static_cast<unsigned>(std::ceil((high - low) / m_dLength));
    for (unsigned i = 0; i < count; ++i) {
        const double a = low + (high - low) * i / count, b = low + (high - low) * (i + 1) / count;
        const double slopeA = beyond(a).second, slopeB = beyond(b).second;
        if (slopeA * slopeB >= 0) {
            if (search(a, b))
                return true;
            continue;
        }
        // The curve turns back within this piece.
        const double turn = FindRoot(
            [&](double s) {
                const PlaceC place = GetPlace(s);
                return std::pair(std::cos(place.direction), -std::sin(place.direction) * place.curvature);
            },
            a, b);
        if (search(a, turn) || search(turn, b))
            return true;
    }
    return false;
}

bool SegmentC::FindExtendedX(double x, int extension, double& along) const
{
    if (FindX(x, 0, m_dLength, along))
        return true;
    for (const bool bAfter : {false, true}) {
        if (bAfter ? !ExtendsAfter(extension) : !ExtendsBefore(extension))
            continue;
        if (ContinuesOn() && extension >= SE_CURVE_BOTH) {
            const double round = TWO_PI / std::abs(GetPlace(0).curvature);
            if (bAfter ? FindX(x, m_dLength, round, along) : FindX(x, m_dLength - round, 0, along))
                return true;
            continue;
        }
        const PlaceC end = GetPlace(bAfter ? m_dLength : 0);
        const double way = (x - end.x) / std::cos(end.direction);
        if (std::isfinite(way) && std::abs(std::cos(end.direction)) > 1e-12 && (bAfter ? way > 0 : way < 0)) {
            along = bAfter ? m_dLength + way : way;
            return true;
        }
    }
    return false;
}

double SegmentC::GetSweptArea() const
{
    if (IsEmpty())
        return 0;
    const unsigned count = 4 * GetPieceCount();
    const double step = m_dLength / count;
    double area = 0;
    PlaceC last = GetPlace(0);
    for (unsigned i = 1; i <= count; ++i) {
        const PlaceC next = GetPlace(i == count ? m_dLength : i * step);
        area +=
            (last.x * next.y - last.y * next.x) / 2 + GetPlace((i - 0.5) * step).curvature * step * step * step / 12;
        last = next;
    }
    return area;
}

ResultT SegmentC::GetEnvelope(EnvelopeC& envelope) const
{
    if (IsEmpty())
        return E_EMPTY;
    BoxC box;
    PlaceC last = GetPlace(0);
    box.Add(VecC{0, 0});
    box.Add(Between(m_oFrom, m_oTo));
    const unsigned count = GetPieceCount();
    for (unsigned i = 1; i <= count; ++i) {
        const double low = m_dLength * (i - 1) / count, high = i == count ? m_dLength : m_dLength * i / count;
        const PlaceC next = GetPlace(high);
        box.Add(VecC{next.x, next.y});
        // Where the curve runs along an axis it reaches furthest.
        for (const double axis : {0.0, TWO_PI / 4}) {
            const auto across = [&](double s) {
                const PlaceC place = GetPlace(s);
                return std::pair(std::sin(place.direction - axis), std::cos(place.direction - axis) * place.curvature);
            };
            if (std::sin(last.direction - axis) * std::sin(next.direction - axis) < 0) {
                const PlaceC far = GetPlace(FindRoot(across, low, high));
                box.Add(VecC{far.x, far.y});
            }
        }
        last = next;
    }
    const double x = m_oFrom.GetX(), y = m_oFrom.GetY();
    envelope.SetSpatialReference(GetSpatialReference());
    envelope.SetCoords(x + box.xMin, y + box.yMin, x + box.xMax, y + box.yMax);
    return 0;
}

ResultT SegmentC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    const VecC p = Between(m_oFrom, point);
    if (IsEmpty() || !std::isfinite(p.x) || !std::isfinite(p.y))
        return E_EMPTY;
    double along = 0, best = p.Length(), offset = 0;
    const VecC end = Between(m_oTo, point);
    if (end.Length() < best)
        best = end.Length(), along = m_dLength;
    double foot = 0;
    if (FindFoot(p.x, p.y, foot, offset) && std::abs(offset) < best)
        best = std::abs(offset), along = foot;
    if (dim == DIM_PLAN)
        return distance = best, 0;

    const auto inSpace = [&](double s) {
        const PlaceC place = GetPlace(s);
        const double z = MakePoint(place, s, 0).GetZ();
        return std::hypot(place.x - p.x, place.y - p.y, z - point.GetZ());
    };
    const double height = std::abs(point.GetZ() - MakePoint(GetPlace(along), along, 0).GetZ());
    if (std::isnan(height) || std::isnan(inSpace(m_dLength)))
        return E_EMPTY;
    if (dim == DIM_HEIGHT)
        return distance = height, 0;

    // The nearest place in space may lie elsewhere than in plan: search round the best of some places.
    const unsigned count = 8 * GetPieceCount();
    unsigned nearest = 0;
    for (unsigned i = 1; i <= count; ++i) {
        if (inSpace(m_dLength * i / count) < inSpace(m_dLength * nearest / count))
            nearest = i;
    }
    double low = m_dLength * (nearest > 0 ? nearest - 1 : 0) / count;
    double high = m_dLength * std::min(nearest + 1, count) / count;
    for (int i = 0; i < 100 && high - low > 1e-10; ++i) {
        const double a = low + (high - low) / 3, b = high - (high - low) / 3;
        (inSpace(a) < inSpace(b) ? high : low) = inSpace(a) < inSpace(b) ? b : a;
    }
    distance = std::min({inSpace(low), inSpace((low + high) / 2), inSpace(high)});
    return 0;
}
} // namespace GMP
