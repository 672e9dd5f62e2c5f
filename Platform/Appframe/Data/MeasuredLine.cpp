#include "Appframe/Data/MeasuredLine.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointQueries.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/MultipointCurve.h"

#include <complex>
#include <numbers>
#include <ranges>
#include <set>

namespace ABL {
namespace {
using FeatureT = ODM::DbFeatureC;
using GMP::Point3DC;
using SDI::CrsC;
constexpr unsigned long DELETED = ODM::DbTechnicalPointC::TPS_Deleted;

struct CornerT {
    Point3DC place;

    // The curve that leads here from the corner before it. Null: a straight piece, or there is none
    GMP::RefCountPtrC<GMP::SegmentC> curve{};
};
using CornersT = std::vector<CornerT>;

bool IsArea(const GMP::PolycurveC& geometry)
{
    return geometry.GetGeometryType() == GMP::GeometryBaseC::GT_AREA2D;
}

// Of each path; nothing for a geometry with a profile. A path with one corner holds it as a piece without length.
std::optional<std::vector<CornersT>> ReadCorners(const GMP::PolycurveC& geometry)
{
    const auto* const inSpace = dynamic_cast<const GMP::Polyline3DC*>(&geometry);
    if (inSpace && !inSpace->GetVerticalAlignment()->IsEmpty())
        return std::nullopt;
    const auto copyCurve = [](const GMP::SegmentC& piece) {
        return dynamic_cast<const GMP::LineC*>(&piece) ? nullptr : piece.Clone().Cast<GMP::SegmentC>();
    };
    std::vector<CornersT> paths;
    for (unsigned i = 0; i < geometry.GetPathCount(); ++i) {
        const auto& path = *geometry.GetPath(i);
        const unsigned count = path.GetSegmentCount();
        if (count == 0)
            continue;
        auto& corners = paths.emplace_back();
        for (unsigned k = 0; k < count; ++k)
            corners.push_back({path[k].GetFromPoint(), k > 0 ? copyCurve(path[k - 1]) : nullptr});
        const bool isPoint =
            count == 1 && path.GetFromPoint().GetID() == path.GetToPoint().GetID() && path.GetLength() == 0;
        if (IsArea(geometry))
            corners.front().curve = copyCurve(path[count - 1]);
        else if (!isPoint)
            corners.push_back({path.GetToPoint(), copyCurve(path[count - 1])});
    }
    return paths;
}

void WriteCorners(GMP::PolycurveC& geometry, const std::vector<CornersT>& paths)
{
    geometry.SetEmpty();
    const auto lead = [&](const CornerT& from, const CornerT& to) {
        if (to.curve)
            geometry.AddSegment(*to.curve);
        else
            geometry.AddSegment(GMP::LineC(from.place, to.place));
    };
    for (const auto& corners : paths) {
        for (std::size_t i = 1; i < corners.size(); ++i)
            lead(corners[i - 1], corners[i]);
        if (corners.size() == 1 || (IsArea(geometry) && !corners.empty()))
            lead(corners.back(), corners.front());
    }
}

// The pieces that met there give way to a straight one. A line that ends at its first point stays closed when that
// corner goes.
bool RemoveCorner(CornersT& corners, const std::set<unsigned long>& records)
{
    const auto isClosed = [&] {
        return corners.size() > 1 && corners.front().place.GetID() != 0 &&
               corners.front().place.GetID() == corners.back().place.GetID();
    };
    const auto isGone = [&](const CornerT& corner) { return records.contains(corner.place.GetID()); };
    const auto isStraight = [](const CornerT& corner) { return !corner.curve; };
    const bool wasClosed = isClosed();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        if (isGone(corners[i]))
            corners[(i + 1) % corners.size()].curve.Reset();
    }
    if (std::erase_if(corners, isGone) == 0)
        return false;
    constexpr std::size_t TRIANGLE = 3;
    if (wasClosed && !isClosed() && corners.size() >= TRIANGLE)
        corners.push_back({corners.front().place});
    else if (isClosed() && corners.size() <= TRIANGLE && std::ranges::all_of(corners, isStraight))
        corners.pop_back();
    return true;
}

// Null: it loses none, or has a profile.
GMP::RefCountPtrC<GMP::PolycurveC> WithoutCorners(const GMP::PolycurveC& geometry,
                                                  const std::set<unsigned long>& records)
{
    auto paths = ReadCorners(geometry);
    if (!paths || std::ranges::count_if(*paths, [&](auto& path) { return RemoveCorner(path, records); }) == 0)
        return nullptr;
    const auto changed = geometry.Clone().Cast<GMP::PolycurveC>();
    WriteCorners(*changed, *paths);
    return changed;
}

ODM::DbIteratorT<FeatureT> GetFeaturesThroughPoints(ODM::DbDatabaseC* job)
{
    return ODM::DbFeatureExtentC(job).Select(ODM::DbFeatureStatusFilterC(FeatureT::FS_VertexPoints, DELETED));
}

bool IsInGrid(const GMP::GeometryC& geometry)
{
    const auto& reference = geometry.GetSpatialReference();
    return !reference || (reference->GetSystemKind() == CrsC::SK_Grid && reference->GetDatumKind() == CrsC::DK_Local);
}

// False: it has no place there.
bool BringIntoGrid(GMP::GeometryC& geometry)
{
    if (IsInGrid(geometry))
        return true;
    const auto grid = GMP::GetActiveCoordSysDef();
    return geometry.Project(grid->GetSpatialReference(), &grid->GetGeoTransformationSet()) >= 0;
}

SDI::PositionC GetPosition(const Point3DC& place)
{
    const auto& system = place.GetSpatialReference();
    CrsC crs = system && system->GetSystemKind() != CrsC::SK_None
                   ? CrsC(system->GetSystemKind(), system->GetDatumKind(), system->GetHeightKind())
                   : SDI::LOCAL_GRID;
    const bool hasHeight = !std::isnan(place.GetZ());
    if (!hasHeight || crs.GetHeightKind() == CrsC::HK_None)
        crs.SetHeightKind(hasHeight ? CrsC::HK_Orthometric : CrsC::HK_None);
    return {crs, {place.GetY(), place.GetX(), hasHeight ? place.GetZ() : 0}};
}

// The former point goes along when the chord from one place to another becomes that between two others.
Point3DC GoAlong(const Point3DC& former, const Point3DC& from, const Point3DC& to, const Point3DC& newFrom,
                 const Point3DC& newTo)
{
    const auto plan = [](const Point3DC& point) { return std::complex(point.GetX(), point.GetY()); };
    const auto place =
        plan(newFrom) + (plan(former) - plan(from)) * (plan(newTo) - plan(newFrom)) / (plan(to) - plan(from));
    return {place.real(), place.imag(), former.GetZ()};
}

std::vector<const GMP::SegmentC*> GetElements(const GMP::PolycurveC& line)
{
    std::vector<const GMP::SegmentC*> elements;
    for (unsigned i = 0; i < line.GetPathCount(); ++i) {
        for (unsigned k = 0; k < line.GetPath(i)->GetSegmentCount(); ++k)
            elements.push_back(&(*line.GetPath(i))[k]);
    }
    return elements;
}

// From the start to the end; of an arc what defines it lies between
GMP::Point3DCollectionC GetPoints(const GMP::SegmentC& element)
{
    GMP::Point3DCollectionC points{element.GetFromPoint()};
    if (const auto* const arc = dynamic_cast<const GMP::CircularArcC*>(&element))
        points.insert(points.end(), {arc->GetCenterPoint(), arc->GetMidPoint(), arc->GetPIPoint()});
    const auto* const curve = dynamic_cast<const GMP::MultipointCurveC*>(&element);
    for (unsigned i = 0; curve && i < curve->GetPointCount(); ++i)
        curve->GetPoint(i, points.emplace_back());
    points.push_back(element.GetToPoint());
    return points;
}

// The points alone do not tell how a spiral runs, or what heights a profile has.
bool CanFollowPoints(const GMP::PolycurveC& line)
{
    using SegmentT = GMP::SegmentC;
    const auto* const inSpace = dynamic_cast<const GMP::Polyline3DC*>(&line);
    return !(inSpace && !inSpace->GetVerticalAlignment()->IsEmpty()) &&
           std::ranges::all_of(GetElements(line), [](const SegmentT* element) {
               const auto type = element->GetGeometryType();
               return type == SegmentT::GT_LINE || type == SegmentT::GT_ARC || type == SegmentT::GT_MULTIPOINT_CURVE;
           });
}

// Where the points of a line or area are now. Those that answer nothing have no place in the grid.
class PlacesC {
public:
    PlacesC(const GMP::PolycurveC& line, const ODM::DbDatabaseC& job, const ToGridT& toGrid)
        : m_rToGrid(toGrid), m_oKept(GetDefiningPoints(line))
    {
        if (m_oKept.empty())
            return;
        ODM::ReadMains(job, {m_oKept.begin(), m_oKept.end()}, [&](unsigned long kept, const ODM::PointRowT& main) {
            if (main.position.GetNumOfDimensions() >= 2)
                m_oMains[kept] = {main.id, main.position};
        });
        std::erase_if(m_oKept, [&](unsigned long kept) { return m_oMains.contains(kept); });
    }

    bool HasPoints() const { return !m_oMains.empty() || !m_oKept.empty(); }

    // Records of points of which nothing with a place is left
    const std::set<unsigned long>& GetGone() const { return m_oKept; }

    std::optional<Point3DC> Find(const Point3DC& point) const
    {
        const auto main = m_oMains.find(point.GetID());
        if (main == m_oMains.end() && (point.IsEmpty() || IsInGrid(point)))
            return point;
        auto place = m_rToGrid(main == m_oMains.end() ? GetPosition(point) : main->second.second);
        if (place)
            place->SetID(main == m_oMains.end() ? point.GetID() : static_cast<std::uint32_t>(main->second.first));
        return place;
    }

    // Null: without a place
    GMP::RefCountPtrC<GMP::SegmentC> Find(const GMP::SegmentC& element) const
    {
        if (const auto* const arc = dynamic_cast<const GMP::CircularArcC*>(&element))
            return FindArc(*arc);
        GMP::Point3DCollectionC points = GetPoints(element);
        for (auto& point : points) {
            const auto place = Find(point);
            if (!place)
                return nullptr;
            point = *place;
        }
        if (element.GetGeometryType() == GMP::SegmentC::GT_LINE)
            return UTL::MakeRef<GMP::LineC>(points.front(), points.back());
        const auto bends = UTL::MakeRef<GMP::MultipointCurveC>();
        return bends->Create(points) == 0 ? bends : nullptr;
    }

private:
    // By what has defined it; where that gives no arc any more, in its former shape
    GMP::RefCountPtrC<GMP::SegmentC> FindArc(const GMP::CircularArcC& stored) const
    {
        enum FormatT { ByCentre = 1, ByRadius = 2, ByMidPoint = 4, ByTangents = 5 };
        constexpr double TOLERANCE = 0.001;
        const auto from = Find(stored.GetFromPoint()), to = Find(stored.GetToPoint());
        if (!from || !to)
            return nullptr;
        const auto find = [this](const Point3DC& point) { return Find(point).value_or(Point3DC()); };
        const double radius = stored.GetRadius() / stored.GetMetre();
        const auto arc = UTL::MakeRef<GMP::CircularArcC>();
        if (stored.GetOriginalFormat() == ByMidPoint)
            arc->Create(*from, find(stored.GetMidPoint()), *to);
        else if (stored.GetOriginalFormat() == ByTangents && stored.GetPIPoint().GetID() != 0)
            arc->Create(*from, find(stored.GetPIPoint()), *to, radius);
        else if (stored.GetOriginalFormat() == ByRadius && stored.GetCentralAngle() < std::numbers::pi - 0.01)
            arc->Create(*from, *to, radius, stored.IsClockwise());
        else
            arc->Create(*from, *to, find(stored.GetCenterPoint()), stored.IsClockwise(), TOLERANCE);
        if (arc->IsEmpty()) {
            const auto findFormer = [&](double along) {
                Point3DC point;
                stored.ComputePointAlongCurve(along, 0, point);
                return find(point);
            };
            const double length = stored.GetLength();
            arc->Create(*from, GoAlong(findFormer(length / 2), findFormer(0), findFormer(length), *from, *to), *to);
        }
        return arc->IsEmpty() ? nullptr : arc;
    }

    const ToGridT& m_rToGrid;
    std::set<unsigned long> m_oKept;
    std::map<unsigned long, std::pair<unsigned long, SDI::PositionC>> m_oMains; // by kept record
};

// False: an element has no place.
bool MoveTo(const PlacesC& places, GMP::PolycurveC& line)
{
    std::vector<GMP::RefCountPtrC<GMP::SegmentC>> elements;
    for (const auto* const element : GetElements(line)) {
        elements.push_back(places.Find(*element));
        if (!elements.back())
            return false;
    }
    if (!elements.empty())
        line.SetSpatialReference(elements.front()->GetFromPoint().GetSpatialReference());
    line.SetEmpty();
    for (const auto& element : elements)
        line.AddSegment(*element);
    return true;
}

// A measured line has no corner where nothing with a place is left of the point.
GMP::RefCountPtrC<GMP::PolycurveC> GetRest(const FeatureT& feature, const GMP::RefCountPtrC<GMP::PolycurveC>& line,
                                           const PlacesC& places)
{
    const bool loses = !places.GetGone().empty() && (feature.GetStatus() & FeatureT::FS_VertexPoints);
    const auto rest = loses ? WithoutCorners(*line, places.GetGone()) : nullptr;
    return rest ? rest : line;
}

// All records of the point, also those that were deleted. Any of them may stand at a corner.
std::set<unsigned long> GetRecords(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    std::set<unsigned long> records = {point.GetUniqueId()};
    const auto owner = point->GetAbstractPoint();
    if (!owner.IsNull() && !owner->GetPointId().empty())
        for (const auto id :
             ODM::DbTechnicalPointExtentC(job).GetUniqueIds(ODM::DbTechPointIdFilterC(owner->GetPointId())))
            records.insert(id);
    return records;
}

void RemoveCorners(const std::set<unsigned long>& records, ODM::DbDatabaseC* job)
{
    for (const auto& feature : GetFeaturesThroughPoints(job)) {
        const auto line = feature->GetGeometry().Cast<GMP::PolycurveC>();
        const auto changed = line ? WithoutCorners(*line, records) : nullptr;
        if (!changed)
            continue;
        feature->SetGeometry(changed);
        if (changed->IsEmpty())
            feature->ModifyStatus(DELETED, 0); // it is there again with its next point
    }
}
} // namespace

GMP::RefCountPtrC<GMP::GeometryBaseC> AsMeasuredLine(const GMP::RefCountPtrC<GMP::GeometryBaseC>& geometry)
{
    const auto inSpace = GMP::RefCast<GMP::Polyline3DC>(geometry);
    return inSpace && inSpace->GetVerticalAlignment()->IsEmpty() ? inSpace->GetHorizontalAlignment()->Clone()
                                                                 : geometry;
}

std::vector<unsigned long> GetCorners(const GMP::GeometryBaseC& geometry)
{
    std::vector<unsigned long> corners;
    const auto add = [&](const GMP::Point3DC& vertex) {
        if (vertex.GetID() != 0 && (corners.empty() || corners.back() != vertex.GetID()))
            corners.push_back(vertex.GetID());
    };
    const auto* const segments = dynamic_cast<const GMP::SegmentCollectionC*>(&geometry);
    for (unsigned i = 0; segments && i < segments->GetSegmentCount(); ++i) {
        GMP::RefCountPtrC<GMP::SegmentC> segment;
        segments->GetSegment(i, segment);
        add(segment->GetFromPoint());
        add(segment->GetToPoint());
    }
    return corners;
}

std::set<unsigned long> GetDefiningPoints(const GMP::GeometryBaseC& geometry)
{
    std::set<unsigned long> records;
    if (const auto* const line = dynamic_cast<const GMP::PolycurveC*>(&geometry)) {
        for (const auto* const element : GetElements(*line)) {
            for (const auto& point : GetPoints(*element))
                records.insert(point.GetID());
        }
    }
    records.erase(0);
    return records;
}

std::optional<Point3DC> ToActiveGrid(const SDI::PositionC& position)
{
    Point3DC place;
    return DBCommonFunctionsC::MapPosition2GeoPoint(position, place) && BringIntoGrid(place) ? std::optional(place)
                                                                                             : std::nullopt;
}

GMP::RefCountPtrC<GMP::GeometryBaseC> ReadOutline(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job,
                                                  const ToGridT& toGrid)
{
    const auto geometry = feature->GetGeometry();
    if (!geometry)
        return nullptr;
    const auto outline = geometry->Clone().Cast<GMP::GeometryC>();
    auto line = outline.Cast<GMP::PolycurveC>();
    if (!line || !CanFollowPoints(*line))
        return outline && BringIntoGrid(*outline) ? outline : nullptr;
    const PlacesC places(*line, *job, toGrid);
    if (!places.HasPoints() && IsInGrid(*line))
        return line;
    line = GetRest(*feature, line, places);
    return MoveTo(places, *line) ? line : nullptr;
}

GMP::RefCountPtrC<GMP::GeometryBaseC> ReadStoredOutline(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job)
{
    const auto geometry = feature->GetGeometry();
    const auto line = geometry.Cast<GMP::PolycurveC>();
    const ToGridT toGrid = ToActiveGrid;
    return line && CanFollowPoints(*line) ? GetRest(*feature, line, PlacesC(*line, *job, toGrid)) : geometry;
}

std::vector<StringC> GetFeaturesThrough(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    const auto records = GetRecords(point, job);
    std::vector<StringC> ids;
    for (const auto& feature : GetFeaturesThroughPoints(job)) {
        const auto line = feature->GetGeometry().Cast<GMP::PolycurveC>();
        if (line && WithoutCorners(*line, records))
            ids.push_back(feature->GetFeatureId());
    }
    return ids;
}

void DeletePoint(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    DeletePoints({&point, 1}, job);
}

// The lines are read once for all of them.
void DeletePoints(std::span<const ODM::DbTechnicalPointRefC> points, ODM::DbDatabaseC* job)
{
    if (!job)
        job = AppSystemInfoC::GetMeasJobDatabase(false);
    std::set<unsigned long> gone;
    for (const auto& point : points) {
        point->ModifyStatus(DELETED, 0);
        if (const auto owner = point->GetAbstractPoint(); !owner.IsNull())
            AverageHelperC::WriteAverages(owner->GetPointId(), job);
        const auto left = ODM::FindMain(point);
        if (left.IsNull() || left->GetPosition().GetNumOfDimensions() < 2)
            gone.merge(GetRecords(point, job));
    }
    if (!gone.empty())
        RemoveCorners(gone, job);
}
} // namespace ABL
