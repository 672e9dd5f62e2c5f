#include "Shapecalc/MultipointCurve.h"

#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/Stream.h"

namespace GMP {
using namespace Plan;

ResultT MultipointCurveC::Create(const Point3DCollectionC& all)
{
    const auto isMissing = [](const Point3DC& p) { return !std::isfinite(p.GetX()) || !std::isfinite(p.GetY()); };
    if (all.size() < 2 || std::any_of(all.begin(), all.end(), isMissing))
        return E_EMPTY;
    const Point3DCollectionC points = all;
    SetEnds(points.front(), points.back());
    m_aInner.assign(points.begin() + 1, points.end() - 1);
    return Create();
}

ResultT MultipointCurveC::Create()
{
    if (Refit())
        return 0;
    ClearShape();
    return E_EMPTY;
}

bool MultipointCurveC::Refit()
{
    const Point3DCollectionC points = GetAllPoints();
    const auto pieces = std::make_shared<PathC>();
    for (std::size_t i = 1; i < points.size(); ++i) {
        RefCountPtrC<LineC> line = new LineC;
        if (line->Create(points[i - 1], points[i]) != 0)
            return false;
        if (line->GetLength() > 0)
            pieces->Append(line);
    }
    m_poPieces = pieces;
    const bool bAny = !pieces->m_aSegments.empty();
    const double none = 3 * std::numbers::pi / 2;
    SetShape(pieces->GetLength(), bAny ? pieces->m_aSegments.front()->GetFromDir() : none,
             bAny ? pieces->m_aSegments.back()->GetToDir() : none);
    return true;
}

void MultipointCurveC::SetFromPoint(const Point3DC& p)
{
    SegmentC::SetFromPoint(p);
    if (!IsEmpty())
        Refit();
}
void MultipointCurveC::SetToPoint(const Point3DC& p)
{
    SegmentC::SetToPoint(p);
    if (!IsEmpty())
        Refit();
}

Point3DCollectionC MultipointCurveC::GetAllPoints() const
{
    Point3DCollectionC points;
    points.reserve(m_aInner.size() + 2);
    points.push_back(GetFromPoint());
    points.insert(points.end(), m_aInner.begin(), m_aInner.end());
    points.push_back(GetToPoint());
    return points;
}

ResultT MultipointCurveC::GetPoint(unsigned index, Point3DC& point) const
{
    if (index >= m_aInner.size())
        return E_NO_RESULT;
    point = m_aInner[index];
    return 0;
}

void MultipointCurveC::SetEmpty()
{
    m_aInner.clear();
    m_poPieces.reset();
    SegmentC::SetEmpty();
}

void MultipointCurveC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    SegmentC::SetSpatialReference(reference);
    for (Point3DC& point : m_aInner)
        point.SetSpatialReference(GetSpatialReference());
}

unsigned MultipointCurveC::GetPieceCount() const
{
    return std::max(m_poPieces->GetSegmentCount(), 1u);
}

SegmentC::PlaceC MultipointCurveC::GetPlace(double along) const
{
    if (m_poPieces->m_aSegments.empty())
        return {0, 0, GetFromDir(), 0};
    const std::size_t piece = m_poPieces->FindSegment(along);
    const SegmentC& line = *m_poPieces->m_aSegments[piece];
    const VecC p =
        Between(GetFromPoint(), line.GetFromPoint()) + Unit(line.GetFromDir()) * (along - m_poPieces->m_aStarts[piece]);
    return {p.x, p.y, line.GetFromDir(), 0};
}

double MultipointCurveC::GetHeight(double along) const
{
    if (along <= 0 || along >= GetLength())
        return SegmentC::GetHeight(along <= 0 ? 0 : GetLength());
    const std::size_t piece = m_poPieces->FindSegment(along);
    const SegmentC& line = *m_poPieces->m_aSegments[piece];
    const double part = std::clamp((along - m_poPieces->m_aStarts[piece]) / line.GetLength(), 0.0, 1.0);
    const double from = line.GetFromPoint().GetZ();
    return part == 0 ? from : from + part * (line.GetToPoint().GetZ() - from);
}

std::vector<double> MultipointCurveC::GetCorners() const
{
    return m_poPieces->m_aStarts;
}

bool MultipointCurveC::FindFoot(double x, double y, double& along, double& offset) const
{
    CurveIndexC::FootC foot;
    const VertexC point(GetFromPoint().GetX() + x, GetFromPoint().GetY() + y);
    if (!m_poPieces->m_oIndex.FindNearest(m_poPieces->m_aSegments, point, false, foot))
        return false;
    along = m_poPieces->m_aStarts[foot.index] + foot.along;
    offset = foot.offset;
    return true;
}

bool MultipointCurveC::FindX(double x, double, double, double& along) const
{
    const double at = GetFromPoint().GetX() + x;
    return m_poPieces->m_oIndex.VisitAtX(at, [&](std::size_t i) {
        const SegmentC& line = *m_poPieces->m_aSegments[i];
        const double start = line.GetFromPoint().GetX(), width = line.GetToPoint().GetX() - start;
        if (std::abs(at - start) <= SNAP)
            return along = m_poPieces->m_aStarts[i], true;
        const double part = (at - start) / width;
        if (width == 0 || part < 0 || std::abs(at - start) > std::abs(width) + SNAP)
            return false;
        along = m_poPieces->m_aStarts[i] + std::min(part, 1.0) * line.GetLength();
        return true;
    });
}

double MultipointCurveC::GetSweptArea() const
{
    double area = 0;
    VecC last;
    for (const Point3DC& point : m_aInner) {
        const VecC next = Between(GetFromPoint(), point);
        area += last.Cross(next) / 2;
        last = next;
    }
    return area + last.Cross(Between(GetFromPoint(), GetToPoint())) / 2;
}

ResultT MultipointCurveC::GetEnvelope(EnvelopeC& envelope) const
{
    if (IsEmpty())
        return E_EMPTY;
    EnvelopeC all(GetSpatialReference());
    for (const Point3DC& point : GetAllPoints())
        all.Union(point);
    envelope = all;
    return 0;
}

ResultT MultipointCurveC::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    Point3DCollectionC points = GetAllPoints();
    for (Point3DC& point : points) {
        if (const ResultT result = map.apply(point); result != 0)
            return result;
    }
    return Create(points);
}

void MultipointCurveC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    const Point3DCollectionC points = GetAllPoints();
    Stream::Put(out, static_cast<std::uint32_t>(points.size()));
    for (const Point3DC& point : points)
        Stream::Put(out, point.GetVertex());
}

ResultT MultipointCurveC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](MultipointCurveC& curve, auto& rest) {
        std::uint32_t count = 0;
        if (!Stream::TakeCount(rest, count, Stream::VERTEX_SIZE) || count < 2)
            return false;
        Point3DCollectionC points(count);
        for (Point3DC& point : points) {
            if (!Stream::Take(rest, static_cast<VertexC&>(point)))
                return false;
        }
        if (curve.Create(points) != 0)
            curve.SetEnds(points.front(), points.back());
        return true;
    });
}
} // namespace GMP
