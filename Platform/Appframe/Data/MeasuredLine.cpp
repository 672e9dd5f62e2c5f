#include "Appframe/Data/MeasuredLine.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointQueries.h"
#include "Shapecalc/Line.h"

#include <ranges>
#include <set>

namespace ABL {
namespace {
using FeatureT = ODM::DbFeatureC;
using CornersT = std::vector<GMP::Point3DC>;
constexpr unsigned long DELETED = ODM::DbTechnicalPointC::TPS_Deleted;

// Of each path; nothing for a geometry with curves or a profile. A path with one corner holds it as a piece without
// length.
std::optional<std::vector<CornersT>> ReadCorners(const GMP::PolycurveC& geometry)
{
    const auto* const inSpace = dynamic_cast<const GMP::Polyline3DC*>(&geometry);
    if (inSpace && !inSpace->GetVerticalAlignment()->IsEmpty())
        return std::nullopt;
    const bool isClosed = geometry.GetGeometryType() == GMP::GeometryBaseC::GT_AREA2D;
    std::vector<CornersT> paths;
    for (unsigned i = 0; i < geometry.GetPathCount(); ++i) {
        const auto& path = *geometry.GetPath(i);
        auto& corners = paths.emplace_back();
        for (unsigned k = 0; k < path.GetSegmentCount(); ++k) {
            if (!dynamic_cast<const GMP::LineC*>(&path[k]))
                return std::nullopt;
            corners.push_back(path[k].GetFromPoint());
        }
        const bool isPoint = path.GetSegmentCount() == 1 && path.GetFromPoint().GetID() == path.GetToPoint().GetID() &&
                             path.GetLength() == 0;
        if (!isClosed && !isPoint)
            corners.push_back(path.GetToPoint());
    }
    return paths;
}

void WriteCorners(GMP::PolycurveC& geometry, const std::vector<CornersT>& paths)
{
    const bool isClosed = geometry.GetGeometryType() == GMP::GeometryBaseC::GT_AREA2D;
    geometry.SetEmpty();
    for (const auto& corners : paths) {
        if (corners.size() == 1)
            geometry.AddSegment(GMP::LineC(corners[0], corners[0]));
        for (std::size_t i = 1; i < corners.size(); ++i)
            geometry.AddSegment(GMP::LineC(corners[i - 1], corners[i]));
        if (isClosed && corners.size() > 1)
            geometry.AddSegment(GMP::LineC(corners.back(), corners.front()));
    }
}

// A line that ends at its first point stays closed when that corner goes.
bool RemoveCorner(CornersT& corners, const std::set<unsigned long>& records)
{
    const auto isClosed = [&] { return corners.size() > 1 && corners.front().GetID() == corners.back().GetID(); };
    const bool wasClosed = isClosed();
    if (std::erase_if(corners, [&](const GMP::Point3DC& corner) { return records.contains(corner.GetID()); }) == 0)
        return false;
    constexpr std::size_t TRIANGLE = 3;
    if (wasClosed && !isClosed() && corners.size() >= TRIANGLE)
        corners.push_back(corners.front());
    else if (isClosed() && corners.size() <= TRIANGLE)
        corners.pop_back();
    return true;
}

// The change answers whether there was one.
template <class ChangeT>
void ChangeCorners(FeatureT& feature, const ChangeT& change)
{
    const auto geometry = feature.GetGeometry();
    const auto* const curve = dynamic_cast<const GMP::PolycurveC*>(geometry.Get());
    auto paths = curve ? ReadCorners(*curve) : std::nullopt;
    if (!paths || !change(*paths))
        return;
    const auto changed = geometry->Clone();
    WriteCorners(dynamic_cast<GMP::PolycurveC&>(*changed), *paths);
    feature.SetGeometry(changed);
    if (changed->IsEmpty())
        feature.ModifyStatus(DELETED, 0); // it is there again with its next point
}

ODM::DbIteratorT<FeatureT> GetFeaturesThroughPoints(ODM::DbDatabaseC* job)
{
    return ODM::DbFeatureExtentC(job).Select(ODM::DbFeatureStatusFilterC(FeatureT::FS_VertexPoints, DELETED));
}

// False: it has no place there.
bool BringIntoGrid(GMP::GeometryC& geometry)
{
    const auto reference = geometry.GetSpatialReference();
    const bool isInGrid = !reference || (reference->GetSystemKind() == SDI::CrsC::SK_Grid &&
                                         reference->GetDatumKind() == SDI::CrsC::DK_Local);
    const auto grid = GMP::GetActiveCoordSysDef();
    return isInGrid || geometry.Project(grid->GetSpatialReference(), &grid->GetGeoTransformationSet()) >= 0;
}

// By the numbers of the records that corners have
std::map<unsigned long, GMP::Point3DC> ReadPlaces(const std::vector<CornersT>& paths, const ODM::DbDatabaseC& job)
{
    std::vector<unsigned long> kept;
    for (const auto& corner : paths | std::views::join) {
        if (corner.GetID() != 0)
            kept.push_back(corner.GetID());
    }
    std::map<unsigned long, GMP::Point3DC> places;
    if (!kept.empty())
        ODM::ReadMains(job, kept, [&](unsigned long id, const ODM::PointRowT& main) {
            GMP::Point3DC place;
            if (DBCommonFunctionsC::MapPosition2GeoPoint(main.position, place)) {
                place.SetID(static_cast<std::uint32_t>(main.id));
                places[id] = place;
            }
        });
    return places;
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

void RemoveCorners(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    const auto records = GetRecords(point, job);
    for (const auto& feature : GetFeaturesThroughPoints(job)) {
        ChangeCorners(*feature, [&](std::vector<CornersT>& paths) {
            return std::ranges::count_if(paths, [&](auto& path) { return RemoveCorner(path, records); }) > 0;
        });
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

GMP::RefCountPtrC<GMP::GeometryBaseC> ReadOutline(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job)
{
    const auto stored = feature->GetGeometry().Cast<GMP::GeometryC>();
    if (!stored)
        return nullptr;
    const auto outline = stored->Clone().Cast<GMP::GeometryC>();
    const auto* const curve = dynamic_cast<const GMP::PolycurveC*>(stored.Get());
    auto paths = curve ? ReadCorners(*curve) : std::nullopt;
    const auto places = paths ? ReadPlaces(*paths, *job) : std::map<unsigned long, GMP::Point3DC>();
    if (places.empty())
        return BringIntoGrid(*outline) ? outline : nullptr;
    for (auto& corner : *paths | std::views::join) {
        if (const auto place = places.find(corner.GetID()); place != places.end())
            corner = place->second;
        if (!BringIntoGrid(corner))
            return nullptr;
    }
    outline->SetSpatialReference(paths->front().front().GetSpatialReference());
    WriteCorners(dynamic_cast<GMP::PolycurveC&>(*outline), *paths);
    return outline;
}

std::vector<StringC> GetFeaturesThrough(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    const auto records = GetRecords(point, job);
    std::vector<StringC> ids;
    for (const auto& feature : GetFeaturesThroughPoints(job)) {
        const auto geometry = feature->GetGeometry();
        if (geometry && std::ranges::any_of(GetCorners(*geometry), [&](auto id) { return records.contains(id); }))
            ids.push_back(feature->GetFeatureId());
    }
    return ids;
}

void DeletePoint(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job)
{
    if (!job)
        job = AppSystemInfoC::GetMeasJobDatabase(false);
    point->ModifyStatus(DELETED, 0);
    if (const auto owner = point->GetAbstractPoint(); !owner.IsNull())
        AverageHelperC::WriteAverages(owner->GetPointId(), job);
    const auto left = ODM::FindMain(point);
    if (left.IsNull() || left->GetPosition().GetNumOfDimensions() < 2)
        RemoveCorners(point, job);
}
} // namespace ABL
