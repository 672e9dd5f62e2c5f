#include "Shapecalc/Polycurve.h"

#include "Shapecalc/Envelope.h"
#include "Shapecalc/Stream.h"

namespace GMP {
using namespace Plan;

namespace {
const Point3DC& GetEmptyPoint()
{
    static const Point3DC oEmpty;
    return oEmpty;
}
} // namespace

PathC::PathC(const PathC& other) : RefCountC(other), SegmentCollectionC(other), SegmentOwnerI(other)
{
    for (const auto& segment : other.m_aSegments)
        Append(segment->Clone().Cast<SegmentC>());
}

PathC& PathC::operator=(const PathC& other)
{
    if (this == &other)
        return *this;
    const PathC copy(other);
    Clear();
    for (const auto& segment : copy.m_aSegments)
        Append(segment);
    return *this;
}

PathC::~PathC()
{
    Clear();
}

void PathC::Clear()
{
    for (const auto& segment : m_aSegments) {
        if (segment->m_oOwner.owner == this)
            segment->m_oOwner.owner = nullptr;
    }
    m_aSegments.clear();
    m_aStarts = {0};
    m_oIndex = CurveIndexC();
}

void PathC::Append(RefCountPtrC<SegmentC> segment)
{
    segment->m_oOwner.owner = this;
    segment->m_oOwner.index = m_aSegments.size();
    m_oIndex.Append(*segment);
    m_aStarts.push_back(m_aStarts.back() + (segment->IsEmpty() ? 0 : segment->GetLength()));
    m_aSegments.push_back(std::move(segment));
}

void PathC::SegmentChanged(std::size_t index)
{
    m_oIndex.Update(index, *m_aSegments[index]);
    for (std::size_t i = index; i < m_aSegments.size(); ++i)
        m_aStarts[i + 1] = m_aStarts[i] + (m_aSegments[i]->IsEmpty() ? 0 : m_aSegments[i]->GetLength());
}

ResultT PathC::GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const
{
    if (index >= m_aSegments.size())
        return E_NO_RESULT;
    segment = m_aSegments[index];
    return 0;
}

bool PathC::Continues(const SegmentC& segment) const
{
    const double gap = Between(GetToPoint(), segment.GetFromPoint()).Length();
    return m_aSegments.empty() || gap <= 0.001 * segment.GetMetre() * (1 + 1e-6);
}

ResultT PathC::AddSegment(const SegmentC& segment)
{
    if (segment.IsEmpty())
        return E_EMPTY;
    if (!Continues(segment))
        return E_DEGENERATE;
    Append(segment.Clone().Cast<SegmentC>());
    return 0;
}

const Point3DC& PathC::GetFromPoint() const
{
    return m_aSegments.empty() ? GetEmptyPoint() : m_aSegments.front()->GetFromPoint();
}
const Point3DC& PathC::GetToPoint() const
{
    return m_aSegments.empty() ? GetEmptyPoint() : m_aSegments.back()->GetToPoint();
}

std::size_t PathC::FindSegment(double distance) const
{
    const auto next = std::upper_bound(m_aStarts.begin(), m_aStarts.end(), distance + SNAP);
    std::size_t index =
        std::clamp<std::size_t>(static_cast<std::size_t>(next - m_aStarts.begin()), 1, m_aSegments.size()) - 1;
    while (index > 0 && m_aStarts[index + 1] == m_aStarts[index]) // a repeated last point has no direction
        --index;
    return index;
}

double PathC::GetSignedArea() const
{
    double area = 0;
    VecC last;
    for (const auto& segment : m_aSegments) {
        const VecC next = Between(GetFromPoint(), segment->GetToPoint());
        area += last.Cross(next) / 2 + segment->GetSweptArea();
        last = next;
    }
    return area;
}

PolycurveC::PolycurveC(const SpatialReferencePtrT& reference)
    : GeometryC(reference), m_paPaths(std::make_shared<PathsT>())
{}

PolycurveC::PolycurveC(const PolycurveC& other)
    : GeometryC(other), SegmentCollectionC(other), m_paPaths(std::make_shared<PathsT>())
{
    for (const auto& path : *other.m_paPaths)
        m_paPaths->push_back(new PathC(*path));
}

PolycurveC& PolycurveC::operator=(const PolycurveC& other)
{
    if (this == &other)
        return *this;
    GeometryC::operator=(other);
    PathsT paths;
    for (const auto& path : *other.m_paPaths)
        paths.push_back(new PathC(*path));
    *m_paPaths = std::move(paths);
    return *this;
}

// The lists stay where they are: a polyline in space shares them with its plan.
PolycurveC& PolycurveC::operator=(PolycurveC&& other) noexcept
{
    GeometryC::operator=(other);
    m_paPaths->swap(*other.m_paPaths);
    return *this;
}

unsigned PolycurveC::GetSegmentCount() const
{
    unsigned count = 0;
    for (const auto& path : *m_paPaths)
        count += path->GetSegmentCount();
    return count;
}

ResultT PolycurveC::GetSegment(unsigned index, RefCountPtrC<SegmentC>& segment) const
{
    for (const auto& path : *m_paPaths) {
        if (index < path->GetSegmentCount())
            return path->GetSegment(index, segment);
        index -= path->GetSegmentCount();
    }
    return E_NO_RESULT;
}

ResultT PolycurveC::AddSegment(const SegmentC& segment)
{
    if (segment.IsEmpty())
        return E_EMPTY;
    if (m_paPaths->empty() || !m_paPaths->back()->Continues(segment))
        m_paPaths->push_back(new PathC);
    return m_paPaths->back()->AddSegment(segment);
}

const PathC* PolycurveC::GetPath(unsigned index) const
{
    return index < m_paPaths->size() ? (*m_paPaths)[index].Get() : nullptr;
}

void PolycurveC::AddPath(const PathC& path)
{
    m_paPaths->push_back(new PathC(path));
}

double PolycurveC::GetLength() const
{
    double length = 0;
    for (const auto& path : *m_paPaths)
        length += path->GetLength();
    return length;
}

const Point3DC& PolycurveC::GetFromPoint() const
{
    return m_paPaths->empty() ? GetEmptyPoint() : m_paPaths->front()->GetFromPoint();
}
const Point3DC& PolycurveC::GetToPoint() const
{
    return m_paPaths->empty() ? GetEmptyPoint() : m_paPaths->back()->GetToPoint();
}

// Elements without length have no direction.
const SegmentC* PolycurveC::GetEndSegment(bool last) const
{
    const unsigned count = GetPathCount();
    for (unsigned i = 0; i < count; ++i) {
        const auto& segments = (*m_paPaths)[last ? count - 1 - i : i]->m_aSegments;
        const auto hasLength = [](const auto& segment) { return segment->GetLength() > 0; };
        if (last) {
            if (const auto it = std::find_if(segments.rbegin(), segments.rend(), hasLength); it != segments.rend())
                return it->Get();
        } else if (const auto it = std::find_if(segments.begin(), segments.end(), hasLength); it != segments.end()) {
            return it->Get();
        }
    }
    return nullptr;
}

double PolycurveC::GetFromDir() const
{
    const SegmentC* segment = GetEndSegment(false);
    return segment ? segment->GetFromDir() : GetQuietNAN4Double();
}
double PolycurveC::GetToDir() const
{
    const SegmentC* segment = GetEndSegment(true);
    return segment ? segment->GetToDir() : GetQuietNAN4Double();
}

PolycurveC::PlaceC PolycurveC::FindPath(double distance) const
{
    PlaceC place{nullptr, 0};
    double start = 0;
    for (const auto& path : *m_paPaths) {
        if (path->GetSegmentCount() > 0 && (!place.path || distance >= start - SNAP))
            place = {path.Get(), start};
        start += path->GetLength();
    }
    return place;
}

ResultT PolycurveC::GetSegmentAtDistance(double distance, RefCountPtrC<SegmentC>& segment, unsigned& index,
                                         double& startDistance) const
{
    const auto [path, start] = FindPath(distance);
    if (!path || std::isnan(distance))
        return E_EMPTY;
    if (distance < -SNAP || distance > GetLength() + SNAP)
        return E_NO_RESULT;
    const std::size_t at = path->FindSegment(distance - start);
    index = static_cast<unsigned>(at);
    for (unsigned i = 0; GetPath(i) != path; ++i)
        index += GetPath(i)->GetSegmentCount();
    startDistance = start + path->m_aStarts[at];
    segment = path->m_aSegments[at];
    return 0;
}

ResultT PolycurveC::ComputePointAlongCurve(double distance, double offset, Point3DC& point, int projectionType,
                                           int extension, double* direction, double* radius) const
{
    const auto [path, start] = FindPath(distance);
    if (!path || !std::isfinite(distance) || !std::isfinite(offset))
        return E_EMPTY;
    if (projectionType == PT_X_AXIS)
        return ComputeAtX(GetFromPoint().GetX() + distance, offset, point, extension, direction, radius);
    const double length = GetLength();
    if (distance < -SNAP || distance > length + SNAP) {
        const SegmentC* end = GetEndSegment(distance > 0);
        const double along = distance > 0 && end ? distance - length + end->GetLength() : distance;
        return end ? end->ComputePointAlongCurve(along, offset, point, PT_CURVE, extension, direction, radius)
                   : E_NO_RESULT;
    }
    const std::size_t at = path->FindSegment(distance - start);
    const SegmentC& segment = *path->m_aSegments[at];
    const double along = std::clamp(distance - start - path->m_aStarts[at], 0.0, segment.GetLength());
    return segment.ComputePointAlongCurve(along, offset, point, PT_CURVE, SE_NONE, direction, radius);
}

const SegmentC* PolycurveC::FindAtX(double x, double& start) const
{
    const SegmentC* found = nullptr;
    double before = 0;
    for (const auto& path : *m_paPaths) {
        const bool bFound = path->m_oIndex.VisitAtX(x, [&](std::size_t i) {
            const SegmentC& segment = *path->m_aSegments[i];
            // At a joint the following element counts, so an end is not the last word.
            const bool bAtStart = std::abs(segment.GetFromPoint().GetX() - x) <= SNAP;
            Point3DC point;
            if ((found && !bAtStart) ||
                segment.ComputePointAlongCurve(x - segment.GetFromPoint().GetX(), 0, point, PT_X_AXIS) != 0)
                return found != nullptr;
            found = &segment;
            start = before + path->m_aStarts[i];
            return !bAtStart && std::abs(segment.GetToPoint().GetX() - x) > SNAP;
        });
        if (bFound)
            break;
        before += path->GetLength();
    }
    return found;
}

ResultT PolycurveC::ComputeAtX(double x, double offset, Point3DC& point, int extension, double* direction,
                               double* radius) const
{
    const auto compute = [&](const SegmentC* segment, int beyond) {
        return segment ? segment->ComputePointAlongCurve(x - segment->GetFromPoint().GetX(), offset, point, PT_X_AXIS,
                                                         beyond, direction, radius)
                       : E_NO_RESULT;
    };
    double start = 0;
    if (const SegmentC* segment = FindAtX(x, start))
        return compute(segment, SE_NONE);
    const bool bForward = GetToPoint().GetX() >= GetFromPoint().GetX();
    const bool bLast = (x > GetFromPoint().GetX()) == bForward;
    // In a gap there is nothing to extend.
    if (x > std::min(GetFromPoint().GetX(), GetToPoint().GetX()) &&
        x < std::max(GetFromPoint().GetX(), GetToPoint().GetX()))
        return E_NO_RESULT;
    return compute(GetEndSegment(bLast), extension);
}

ResultT PolycurveC::ProjectAlongY(const Point3DC& point, Point3DC& foot, int extension, double* along, double* offset,
                                  double* direction) const
{
    Point3DC found;
    const double x = point.GetX(), y = point.GetY();
    if (const ResultT result = ComputeAtX(x, 0, found, extension, nullptr, nullptr); result != 0)
        return result;
    double start = 0, at = 0;
    const SegmentC* segment = FindAtX(x, start);
    const int beyond = segment ? SE_NONE : extension;
    if (!segment) {
        const bool bForward = GetToPoint().GetX() >= GetFromPoint().GetX();
        const bool bLast = (x > GetFromPoint().GetX()) == bForward;
        segment = GetEndSegment(bLast);
        start = bLast ? GetLength() - segment->GetLength() : 0;
    }
    if (const ResultT result = segment->ProjectPointToCurve(found, PT_X_AXIS, foot, beyond, &at, nullptr, direction);
        result != 0)
        return result;
    if (along)
        *along = start + at;
    if (offset)
        *offset = y - foot.GetY();
    return 0;
}

ResultT PolycurveC::ProjectPointToCurve(const Point3DC& point, int projectionType, Point3DC& foot, int extension,
                                        double* along, double* offset, double* direction) const
{
    const SegmentC *first = GetEndSegment(false), *last = GetEndSegment(true);
    if (IsEmpty() || !std::isfinite(point.GetX()) || !std::isfinite(point.GetY()))
        return E_EMPTY;
    if (!first)
        return E_DEGENERATE;
    if (projectionType == PT_X_AXIS)
        return ProjectAlongY(point, foot, extension, along, offset, direction);
    if (first == last && !IsClosed())
        return first->ProjectPointToCurve(point, PT_CURVE, foot, extension, along, offset, direction);

    CurveIndexC::FootC best;
    const PathC* on = nullptr;
    double start = 0, bestStart = 0;
    for (const auto& path : *m_paPaths) {
        if (path->m_oIndex.FindNearest(path->m_aSegments, point, IsClosed(), best))
            on = path.Get(), bestStart = start;
        start += path->GetLength();
    }

    // A foot on an extension counts when it is nearer.
    const SegmentC* beyond = nullptr;
    int beyondExtension = SE_NONE;
    double beyondStart = 0, side = GetQuietNAN4Double();
    double sideDistance = std::numeric_limits<double>::infinity();
    for (const bool bLast : {false, true}) {
        const SegmentC& end = bLast ? *last : *first;
        const VecC p = Between(end.GetFromPoint(), point);
        const VecC way = Between(bLast ? end.GetToPoint() : end.GetFromPoint(), point);
        if (way.Length() < sideDistance)
            sideDistance = way.Length(), side = Unit(bLast ? end.GetToDir() : end.GetFromDir()).Right().Dot(way);
        const int oneWay = extension == SE_TANGENT_BOTH ? (bLast ? SE_TANGENT_AFTER : SE_TANGENT_BEFORE)
                           : extension == SE_CURVE_BOTH ? (bLast ? SE_CURVE_AFTER : SE_CURVE_BEFORE)
                                                        : extension;
        double at = 0, aside = 0;
        if (extension == SE_NONE || end.FindExtendedFoot(p.x, p.y, oneWay, at, aside) != 0)
            continue;
        if ((bLast ? at > end.GetLength() + SNAP : at < -SNAP) && std::abs(aside) < best.distance) {
            best.distance = std::abs(aside);
            beyond = &end;
            beyondExtension = oneWay;
            beyondStart = bLast ? GetLength() - end.GetLength() : 0;
        }
    }
    if (beyond) {
        double at = 0;
        const ResultT result =
            beyond->ProjectPointToCurve(point, PT_CURVE, foot, beyondExtension, &at, offset, direction);
        if (along && result == 0)
            *along = beyondStart + at;
        return result;
    }
    if (!on) {
        if (offset)
            *offset = side;
        return E_NO_RESULT;
    }
    const SegmentC& segment = *on->m_aSegments[best.index];
    const double distance = bestStart + on->m_aStarts[best.index] + best.along;
    if (best.corner) {
        const VecC way = Between(segment.GetToPoint(), point);
        segment.ComputePointAlongCurve(segment.GetLength(), 0, foot);
        if (direction)
            *direction = Normalise(way.Direction() + (best.offset > 0 ? 1 : -1) * std::numbers::pi / 2);
    } else {
        segment.ComputePointAlongCurve(std::clamp(best.along, 0.0, segment.GetLength()), 0, foot, PT_CURVE, SE_NONE,
                                       direction);
    }
    if (along)
        *along = distance;
    if (offset)
        *offset = best.offset;
    return 0;
}

void PolycurveC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    GeometryC::SetSpatialReference(reference);
    if (!m_paPaths)
        return;
    for (const auto& path : *m_paPaths) {
        for (const auto& segment : path->m_aSegments)
            segment->SetSpatialReference(reference);
    }
}

ResultT PolycurveC::GetClosestDistance(const Point3DC& point, double& distance, Dimension dim) const
{
    if (IsEmpty() || !std::isfinite(point.GetX()) || !std::isfinite(point.GetY()))
        return E_EMPTY;
    double best = std::numeric_limits<double>::infinity();
    if (dim == DIM_SPACE) {
        for (const auto& path : *m_paPaths) {
            for (const auto& segment : path->m_aSegments) {
                double one = 0;
                if (segment->GetClosestDistance(point, one, dim) == 0)
                    best = std::min(best, one);
            }
        }
    } else {
        const SegmentC* nearest = nullptr;
        for (const auto& path : *m_paPaths) {
            std::size_t index = 0;
            const double one = path->m_oIndex.FindDistance(path->m_aSegments, point, best, index);
            if (one < best)
                best = one, nearest = path->m_aSegments[index].Get();
        }
        if (dim == DIM_HEIGHT)
            return nearest ? nearest->GetClosestDistance(point, distance, dim) : E_EMPTY;
    }
    if (!std::isfinite(best))
        return E_EMPTY;
    distance = best;
    return 0;
}

ResultT PolycurveC::GetEnvelope(EnvelopeC& envelope) const
{
    EnvelopeC all(GetSpatialReference());
    for (const auto& path : *m_paPaths) {
        for (const auto& segment : path->m_aSegments) {
            EnvelopeC one;
            if (segment->GetEnvelope(one) == 0)
                all.Union(one);
        }
    }
    if (all.IsEmpty())
        return E_EMPTY;
    envelope = all;
    return 0;
}

ResultT PolycurveC::Remap(const PointMapC& map)
{
    PathsT paths;
    for (const auto& path : *m_paPaths) {
        RefCountPtrC<PathC> image = new PathC;
        for (const auto& segment : path->m_aSegments) {
            const auto copy = segment->Clone().Cast<SegmentC>();
            if (const ResultT result = RemapPart(*copy, map); result != 0)
                return result;
            image->Append(copy);
        }
        paths.push_back(image);
    }
    *m_paPaths = std::move(paths);
    return 0;
}

void PolycurveC::SavePaths(std::vector<std::byte>& out) const
{
    Stream::Put(out, static_cast<std::uint32_t>(GetPathCount()));
    for (const auto& path : *m_paPaths) {
        Stream::Put(out, path->GetSegmentCount());
        for (const auto& segment : path->m_aSegments)
            segment->Save(out);
    }
}

bool PolycurveC::LoadPaths(std::span<const std::byte>& in)
{
    std::uint32_t pathCount = 0;
    if (!Stream::TakeCount(in, pathCount, sizeof(std::uint32_t)))
        return false;
    for (; pathCount > 0; --pathCount) {
        std::uint32_t count = 0;
        if (!Stream::TakeCount(in, count, Stream::HEADER_SIZE))
            return false;
        RefCountPtrC<PathC> path = new PathC;
        for (; count > 0; --count) {
            auto segment = Stream::TakeSegment(in);
            if (!segment)
                return false;
            path->Append(std::move(segment));
        }
        m_paPaths->push_back(std::move(path));
    }
    return true;
}

void PolycurveC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    SavePaths(out);
}

ResultT Polyline2DC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](Polyline2DC& line, auto& rest) { return line.LoadPaths(rest); });
}

Polyline3DC::Polyline3DC(const SpatialReferencePtrT& reference)
    : PolycurveC(reference), m_poPlan(new Polyline2DC(reference)), m_poProfile(new Polyline2DC)
{
    m_poPlan->m_paPaths = m_paPaths;
}

Polyline3DC::Polyline3DC(const Polyline3DC& other)
    : PolycurveC(other),
      m_poPlan(new Polyline2DC(other.GetSpatialReference())),
      m_poProfile(new Polyline2DC(*other.m_poProfile))
{
    m_poPlan->m_paPaths = m_paPaths;
}

Polyline3DC& Polyline3DC::operator=(const Polyline3DC& other)
{
    PolycurveC::operator=(other);
    *m_poProfile = *other.m_poProfile;
    m_poPlan->GeometryC::SetSpatialReference(other.GetSpatialReference());
    return *this;
}

Polyline3DC& Polyline3DC::operator=(Polyline3DC&& other) noexcept
{
    PolycurveC::operator=(std::move(other));
    *m_poProfile = std::move(*other.m_poProfile);
    m_poPlan->GeometryC::SetSpatialReference(GetSpatialReference());
    return *this;
}

void Polyline3DC::SetEmpty()
{
    PolycurveC::SetEmpty();
    m_poProfile->SetEmpty();
}

void Polyline3DC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    PolycurveC::SetSpatialReference(reference);
    if (m_poPlan)
        m_poPlan->GeometryC::SetSpatialReference(reference);
}

ResultT Polyline3DC::Remap(const PointMapC& map)
{
    if (!m_poProfile->IsEmpty() && std::isnan(map.heightScale))
        return E_DEGENERATE;
    const double before = GetLength();
    const Polyline2DC plan = *m_poPlan;
    if (const ResultT result = PolycurveC::Remap(map); result != 0)
        return result;
    if (m_poProfile->IsEmpty())
        return 0;
    PointMapC heights;
    const double stretch = !std::isnan(map.scale) ? map.scale : before > 0 ? GetLength() / before : 1;
    heights.apply = [&](VertexC& v) {
        v.SetX(v.GetX() * stretch);
        v.SetY(v.GetY() * map.heightScale + map.heightShift);
        return 0;
    };
    if (stretch == map.heightScale)
        heights.scale = stretch;
    heights.mirrored = map.heightScale < 0;
    const ResultT result = RemapPart(*m_poProfile, heights);
    if (result != 0)
        *m_paPaths = std::move(*plan.m_paPaths);
    return result;
}

void Polyline3DC::Save(std::vector<std::byte>& out) const
{
    PolycurveC::Save(out);
    m_poProfile->SavePaths(out);
}

ResultT Polyline3DC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](Polyline3DC& line, auto& rest) {
        return line.LoadPaths(rest) && line.m_poProfile->LoadPaths(rest);
    });
}

double Area2DC::GetArea() const
{
    double area = 0;
    for (unsigned i = 0; i < GetPathCount(); ++i)
        area += std::abs(GetPath(i)->GetSignedArea()) * (i == 0 ? 1 : -1);
    return std::max(area, 0.0);
}

ResultT Area2DC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](Area2DC& area, auto& rest) { return area.LoadPaths(rest); });
}
} // namespace GMP
