#include "Applications/Common/SurfacesVolumes/Surface.h"

#include "Applications/Common/SurfacesVolumes/Records.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointQueries.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Progress.h"
#include "Unitswap/Converter.h"

#include <map>
#include <unordered_set>

namespace SUV {
namespace {
using ResultsT = SurfaceAppResultsAccessorC;
using StatisticsT = TRI::StatisticsT;

constexpr std::pair<NumberKeyT ResultsT::*, double StatisticsT::*> STATISTICS[] = {
    {&ResultsT::Area2D, &StatisticsT::m_dArea2D},
    {&ResultsT::Area3D, &StatisticsT::m_dArea3D},
    {&ResultsT::Perimeter2D, &StatisticsT::m_dPerimeter2D},
    {&ResultsT::Perimeter3D, &StatisticsT::m_dPerimeter3D},
    {&ResultsT::LongestTriangleSide2D, &StatisticsT::m_dMaxSide2D},
    {&ResultsT::LongestTriangleSide3D, &StatisticsT::m_dMaxSide3D},
    {&ResultsT::EastMin, &StatisticsT::m_dMinX},
    {&ResultsT::EastMax, &StatisticsT::m_dMaxX},
    {&ResultsT::NorthMin, &StatisticsT::m_dMinY},
    {&ResultsT::NorthMax, &StatisticsT::m_dMaxY},
    {&ResultsT::ElevationMin, &StatisticsT::m_dMinZ},
    {&ResultsT::ElevationMax, &StatisticsT::m_dMaxZ},
    {&ResultsT::VolumeToZeroHeight, &StatisticsT::m_dVolume}};

SurfaceInfoT ReadInfo(ODM::DbApplicationC& surface)
{
    const ResultsT record(surface);
    SurfaceInfoT info{record.SurfaceName,
                      record.NoSurfacePoints,
                      record.NoBoundaryPoints,
                      record.LastAddedPointID,
                      record.LastAddedPointDateTime,
                      record.TriangulationIsValid,
                      {.m_ulTriangles = record.NoTriangles},
                      record.SurfacePointCode,
                      record.BoundaryPointCode};
    for (const auto& [key, value] : STATISTICS)
        info.statistics.*value = record.*key;
    return info;
}

void Touch(ODM::DbApplicationC& surface)
{
    surface.SetModificationTime(GUI::EditTimeCtrlC::GetActualTime());
}

PointRefT FindPoint(ODM::DbDatabaseC& job, PointKeyT key)
{
    return ODM::DbTechnicalPointExtentC(&job).CreateRefForUniqueId(key);
}

ODM::DbPointResultRefC FindResult(ODM::DbDatabaseC& job, unsigned long id)
{
    return ODM::DbPointResultExtentC(&job).CreateRefForUniqueId(id);
}

struct SourceT {
    SuvPointC point;
    PlaceStatusT status = PlaceStatusT::Usable;
};

// Most lie in the local grid, and need no record.
SourceT ReadSource(ODM::DbDatabaseC& job, const ODM::PointRowT& row)
{
    const auto& position = row.position;
    SourceT source{{.key = row.id,
                    .id = UTL::FromUtf8(row.pointId),
                    .isPeg = row.rank == ODM::PointRankT::Peg,
                    .isByGnss = position.GetCRS().GetDatumKind() == SDI::CrsC::DK_WGS84}};
    if (IsInLocalGrid(position) && position.GetNumOfDimensions() == 3)
        source.point.place = {position.GetEast(), position.GetNorth(), position.GetHeight()};
    else
        source.status = ReadPlace(FindPoint(job, row.id), source.point.place);
    return source;
}

// By the records that name the points; without those that are gone, or of which only sightings without a place are left
std::unordered_map<PointKeyT, SourceT> ReadSources(ODM::DbDatabaseC& job, const std::vector<PointKeyT>& records)
{
    std::unordered_map<PointKeyT, SourceT> sources;
    ODM::ReadMains(job, records, [&](PointKeyT record, const ODM::PointRowT& main) {
        if (main.position.GetNumOfDimensions() >= 2)
            sources.emplace(record, ReadSource(job, main));
    });
    return sources;
}

// Answers the results of those that are taken out.
std::vector<unsigned long> TakeOut(std::vector<SuvPointC>& points,
                                   const std::function<bool(const SuvPointC&)>& isWanted)
{
    std::vector<unsigned long> results;
    std::erase_if(points, [&](const SuvPointC& point) {
        if (isWanted(point))
            return false;
        results.push_back(point.resultId);
        return true;
    });
    return results;
}

// Of several records of a point one stays, that of the boundary before others.
std::vector<unsigned long> TakeOutTwins(std::vector<SuvPointC>& points, std::vector<PointKeyT>& boundary)
{
    std::unordered_map<PointKeyT, unsigned long> staying;
    for (const auto kind : {KindT::Boundary, KindT::Surface})
        for (const auto& point : points)
            if (point.kind == kind)
                staying.emplace(point.key, point.resultId);
    std::unordered_set<PointKeyT> met;
    std::erase_if(boundary, [&](PointKeyT key) { return !met.insert(key).second; });
    return TakeOut(points, [&](const SuvPointC& point) { return staying.at(point.key) == point.resultId; });
}

// From the point without a predecessor along the links. None: they do not lead through all boundary points to an end.
std::optional<std::vector<PointKeyT>> RebuildFromLinks(std::span<const SuvPointC> points)
{
    std::unordered_map<unsigned long, const SuvPointC*> left;
    unsigned long next = 0;
    for (const auto& point : points) {
        if (point.kind != KindT::Boundary)
            continue;
        left[point.resultId] = &point;
        if (next == 0 && point.previousId == 0)
            next = point.resultId;
    }
    std::vector<PointKeyT> boundary;
    while (const auto link = left.extract(next)) {
        boundary.push_back(link.mapped()->key);
        next = link.mapped()->nextId;
    }
    return next == 0 && left.empty() ? std::optional(boundary) : std::nullopt;
}

void CreateResults(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& surface, std::span<SuvPointC> points)
{
    const auto count = std::ranges::count(points, 0UL, &SuvPointC::resultId);
    if (count == 0)
        return;
    GUI::ProgressC progress(Text(T::Adding), count, false);
    surface->ModifyLinkedObjectStatus(ODM::DbApplicationC::LO_PointResults, 0);
    for (auto& point : points) {
        if (point.resultId != 0)
            continue;
        auto& result = *ODM::DbPointResultC::CreatePointResult(&job);
        result.SetApplication(surface);
        result.SetTechnicalPoint(FindPoint(job, point.key));
        result.SetRoleName(ROLE_SURFACE);
        result.SetTimeStamp(point.timeStamp);
        point.resultId = result.GetUniqueId();
        progress.Step();
    }
}

// Gives each point the role and the links of its place in the boundary; only what differs is written.
void WriteLinks(ODM::DbDatabaseC& job, std::span<SuvPointC> points, std::span<const PointKeyT> boundary)
{
    std::unordered_map<PointKeyT, std::size_t> places;
    for (const auto key : boundary)
        places.emplace(key, places.size() + 1);
    std::vector<unsigned long> chain(boundary.size() + 2); // with 0 before and after
    for (const auto& point : points) {
        if (const auto place = places.find(point.key); place != places.end())
            chain[place->second] = point.resultId;
    }
    for (auto& point : points) {
        const auto place = places.find(point.key);
        const auto kind = place == places.end() ? KindT::Surface : KindT::Boundary;
        const bool isOtherKind = std::exchange(point.kind, kind) != kind;
        if (isOtherKind)
            FindResult(job, point.resultId)->SetRoleName(kind == KindT::Surface ? ROLE_SURFACE : ROLE_BOUNDARY);
        if (kind == KindT::Surface)
            continue;
        const auto previous = chain[place->second - 1], next = chain[place->second + 1];
        if (!isOtherKind && point.previousId == previous && point.nextId == next)
            continue;
        BoundaryPointResultsAccessorC links(*FindResult(job, point.resultId));
        links.PreviousPointResultUniqueId = point.previousId = previous;
        links.NextPointResultUniqueId = point.nextId = next;
    }
}

StringC GetErrorText(int code)
{
    constexpr int LOGICAL = 20000, RUNTIME = 30000;
    return Text(code < RUNTIME ? T::FirstLogicalError + (code - LOGICAL) : T::FirstRuntimeError + (code - RUNTIME));
}
} // namespace

// --- The record

SurfaceC::SurfaceC(ODM::DbApplicationC& record) : m_ulRecord(record.GetUniqueId()), m_oInfo(ReadInfo(record)) {}

SurfaceC SurfaceC::Create(ODM::DbDatabaseC& job, const StringC& name)
{
    auto& surface = CreateRecord(job, SURFACE_TYPE);
    ResultsT record(surface);
    record.DTMEngineVersion = ENGINE_VERSION;
    record.SurfaceName = name;
    record.NoBoundaryPoints = 0;
    record.NoSurfacePoints = 0;
    record.NoTotalPoints = 0;
    record.TriangulationIsValid = false;
    return SurfaceC(surface);
}

ODM::DbApplicationRefC SurfaceC::GetApplication(ODM::DbDatabaseC& job) const
{
    return ODM::DbApplicationExtentC(&job).CreateRefForUniqueId(m_ulRecord);
}

bool SurfaceC::DeleteRecords()
{
    const GUI::HourGlasC busy;
    return WriteJob([this](auto& job) {
        auto surface = GetApplication(job);
        for (const auto id : ODM::DbPointResultExtentC(&job).GetUniqueIds(ODM::DbPointResParentFilterC(surface)))
            FindResult(job, id).DeleteObject();
        surface.DeleteObject();
    });
}

const StringC& SurfaceC::GetPointCode(KindT kind) const
{
    return kind == KindT::Surface ? m_oInfo.surfaceCode : m_oInfo.boundaryCode;
}

bool SurfaceC::SetPointCode(KindT kind, const StringC& code)
{
    const auto write = [&](auto& job) {
        ResultsT record(*GetApplication(job));
        (kind == KindT::Surface ? record.SurfacePointCode : record.BoundaryPointCode) = code;
    };
    if (code != GetPointCode(kind) && !WriteJob(write))
        return false;
    (kind == KindT::Surface ? m_oInfo.surfaceCode : m_oInfo.boundaryCode) = code;
    return true;
}

bool SurfaceC::StoreTriangulation(const StatisticsT& statistics, const std::function<void(ODM::DbDatabaseC&)>& further)
{
    const auto write = [&](auto& job) {
        auto& surface = *GetApplication(job);
        ResultsT record(surface);
        record.NoTriangles = statistics.m_ulTriangles;
        for (const auto& [key, value] : STATISTICS)
            record.*key = statistics.*value;
        record.TriangulationIsValid = true;
        Touch(surface);
        if (further)
            further(job);
    };
    if (!WriteJob(write))
        return false;
    m_oInfo.statistics = statistics;
    m_oInfo.isTriangulationValid = true;
    return true;
}

// --- Loading and storing the points

struct SurfaceC::ReadingT {
    SurfaceInfoT info;

    // Those that are deleted from the job have the key 0.
    std::vector<SuvPointC> points{};

    // The id of a point without position or height
    std::optional<StringC> unusable{};
};

SurfaceC::ReadingT SurfaceC::ReadPoints(ODM::DbDatabaseC& job) const
{
    auto& surface = *GetApplication(job);
    ReadingT reading{ReadInfo(surface)};
    GUI::ProgressC progress(Text(T::Loading), reading.info.surfacePoints + reading.info.boundaryPoints, false);
    std::vector<PointKeyT> keys;
    for (const auto& result : ODM::Each(surface.GetPointResultSet())) {
        SuvPointC point{.timeStamp = result->GetTimeStamp(), .resultId = result.GetUniqueId()};
        if (result->GetRoleName() != ROLE_SURFACE) {
            const BoundaryPointResultsAccessorC links(*result);
            point.kind = KindT::Boundary;
            point.previousId = links.PreviousPointResultUniqueId;
            point.nextId = links.NextPointResultUniqueId;
        }
        keys.push_back(result->GetTechnicalPoint().GetUniqueId());
        reading.points.push_back(std::move(point));
        progress.Step();
    }

    const auto sources = ReadSources(job, keys);
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const auto source = sources.find(keys[i]);
        if (source == sources.end())
            continue;
        const auto& [now, status] = source->second;
        auto& point = reading.points[i];
        std::tie(point.key, point.id, point.isPeg, point.isByGnss, point.place) =
            std::tie(now.key, now.id, now.isPeg, now.isByGnss, now.place);
        if (status != PlaceStatusT::Usable)
            reading.unusable = now.id;
    }
    return reading;
}

bool SurfaceC::LoadPoints()
{
    ReadingT reading;
    if (!ReadJob([&](auto& job) { reading = ReadPoints(job); }))
        return false;
    if (reading.unusable) {
        ABL::ShowMessage(M::NotLoaded, *reading.unusable);
        return false;
    }
    const auto boundary = RebuildFromLinks(reading.points);
    ContentT content{std::move(reading.points), boundary.value_or(std::vector<PointKeyT>())};
    auto obsolete = TakeOut(content.points, [](const auto& point) { return point.key != 0; });
    std::erase(content.boundary, 0UL);
    const long lost = std::max<long>(std::ssize(obsolete),
                                     reading.info.surfacePoints + reading.info.boundaryPoints - content.points.size());
    const auto twins = TakeOutTwins(content.points, content.boundary);
    obsolete.insert(obsolete.end(), twins.begin(), twins.end());
    if (boundary && lost == 0 && twins.empty()) {
        m_oInfo = reading.info;
        Take(std::move(content));
        return true;
    }
    if (!Store(std::move(content), obsolete, boundary && lost == 0 && reading.info.isTriangulationValid))
        return false;
    if (!boundary)
        ABL::ShowMessage(M::BrokenLinks);
    if (lost > 0)
        ABL::ShowMessage(M::PointsDeleted, std::to_wstring(lost));
    return true;
}

bool SurfaceC::HasMixedHeights() const
{
    const auto byGnss = std::ranges::count(GetPoints(), true, &SuvPointC::isByGnss);
    return byGnss > 0 && byGnss < std::ssize(GetPoints()) && !CVT::ActiveCoordSysC().GetGeoidModel();
}

void SurfaceC::WriteCounts(ODM::DbDatabaseC& job, const ContentT& content) const
{
    const auto& [points, boundary] = content;
    ResultsT record(*GetApplication(job));
    record.NoTotalPoints = points.size();
    record.NoSurfacePoints = points.size() - boundary.size();
    record.NoBoundaryPoints = boundary.size();
    record.FirstBoundaryPoint = boundary.empty() ? PointRefT() : FindPoint(job, boundary.front());
    record.LastBoundaryPoint = boundary.empty() ? PointRefT() : FindPoint(job, boundary.back());
    record.LastAddedPointID = points.empty() ? StringC() : points.back().id;
    record.LastAddedPointDateTime = points.empty() ? 0 : points.back().timeStamp;
}

// The one way in which points and boundary change in the job
bool SurfaceC::Store(ContentT content, std::span<const unsigned long> obsoleteResults, bool keepsTriangulation)
{
    const GUI::HourGlasC busy;
    SurfaceInfoT info;
    const auto write = [&](auto& job) {
        const auto surface = GetApplication(job);
        for (const auto id : obsoleteResults)
            FindResult(job, id).DeleteObject();
        CreateResults(job, surface, content.points);
        WriteLinks(job, content.points, content.boundary);
        WriteCounts(job, content);
        ResultsT(*surface).TriangulationIsValid = keepsTriangulation;
        Touch(*surface);
        info = ReadInfo(*surface);
    };
    if (!WriteJob(write))
        return false;
    m_oInfo = info;
    Take(std::move(content));
    return true;
}

void SurfaceC::Take(ContentT content)
{
    m_oContent = std::move(content);
    m_oIndexes.clear();
    for (int index = 0; const auto& point : GetPoints())
        m_oIndexes[point.key] = index++;
    m_bLoaded = true;
}

// --- Changes

std::optional<AddedT> SurfaceC::AddPoints(std::span<const PointKeyT> keys, KindT kind, PointKeyT after)
{
    const GUI::HourGlasC busy;
    auto content = m_oContent;
    auto& boundary = content.boundary;
    std::unordered_set<PointKeyT> inBoundary(boundary.begin(), boundary.end()), met;
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    AddedT result;

    // What was measured again since the surface was loaded has another key by now, but no other id.
    std::map<std::pair<StringC, bool>, PointKeyT> keysHere;
    for (const auto& point : content.points)
        keysHere.emplace(std::pair(point.id, point.isPeg), point.key);

    const auto addToSurface = [&](SuvPointC point) {
        const auto [here, isNew] = keysHere.emplace(std::pair(point.id, point.isPeg), point.key);
        result.last = here->second;
        result.wasInSurface = !isNew;
        point.timeStamp = now;
        if (isNew)
            content.points.push_back(std::move(point));
        return isNew;
    };
    const auto addToBoundary = [&](PointKeyT key) {
        const auto before = std::ranges::find(boundary | std::views::reverse, std::exchange(after, key));
        if (!inBoundary.insert(key).second)
            return false;
        boundary.insert(before.base() == boundary.begin() ? boundary.end() : before.base(), key);
        return true;
    };
    const auto addAll = [&](auto& job) {
        const auto sources = ReadSources(job, {keys.begin(), keys.end()});
        for (const auto key : keys) {
            const auto source = sources.find(key);
            const auto [point, status] =
                source == sources.end() ? SourceT{{}, PlaceStatusT::NoPosition} : source->second;
            result.status = status;
            if (status != PlaceStatusT::Usable) {
                result.last = 0;
                ++result.skipped;
            } else if (met.insert(point.key).second) {
                const bool isNew = addToSurface(point);
                ++((kind == KindT::Surface ? isNew : addToBoundary(result.last)) ? result.added : result.skipped);
            }
        }
    };
    if (!ReadJob(addAll) || (result.added > 0 && !Store(std::move(content))))
        return std::nullopt;
    return result;
}

bool SurfaceC::RemovePoints(std::span<const PointKeyT> keys)
{
    const std::unordered_set<PointKeyT> removed(keys.begin(), keys.end());
    std::vector<unsigned long> results;
    for (const auto key : removed)
        results.push_back(GetPoint(key).resultId);
    auto content = m_oContent;
    std::erase_if(content.points, [&](const auto& point) { return removed.contains(point.key); });
    std::erase_if(content.boundary, [&](PointKeyT key) { return removed.contains(key); });
    return keys.empty() || Store(std::move(content), results);
}

bool SurfaceC::RemoveAllPoints()
{
    const auto keys = m_oIndexes | std::views::keys;
    return RemovePoints(std::vector(keys.begin(), keys.end()));
}

bool SurfaceC::ChangePointType(PointKeyT key)
{
    auto boundary = GetBoundary();
    if (std::erase(boundary, key) == 0)
        boundary.push_back(key);
    return SetBoundary(std::move(boundary));
}

bool SurfaceC::SetBoundary(std::vector<PointKeyT> boundary)
{
    return boundary == GetBoundary() || Store({GetPoints(), std::move(boundary)});
}

// --- Geometry

// Points that came together keep the order of the list that they came from.
std::vector<PointKeyT> SurfaceC::SortByTime() const
{
    auto order = GetBoundary().size() < 3 ? std::vector<PointKeyT>() : GetBoundary();
    std::ranges::sort(order, {}, [this](auto key) { return std::pair(GetPoint(key).timeStamp, m_oIndexes.at(key)); });
    return order;
}

std::vector<PointKeyT> SurfaceC::SortByNearestNeighbour() const
{
    if (GetBoundary().size() < 3)
        return {};
    std::vector<const SuvPointC*> rest;
    for (const auto key : GetBoundary())
        rest.push_back(&GetPoint(key));
    std::vector<PointKeyT> order;
    for (auto next = rest.begin(); next != rest.end();) {
        const auto last = (*next)->place;
        order.push_back((*next)->key);
        rest.erase(next);
        next = std::ranges::min_element(rest, {}, [&](const SuvPointC* point) {
            const double east = point->place.x - last.x, north = point->place.y - last.y;
            return east * east + north * north;
        });
    }
    return order;
}

std::vector<TRI::NodeC> SurfaceC::GetNodes() const
{
    std::vector<TRI::NodeC> nodes;
    std::ranges::transform(GetPoints(), std::back_inserter(nodes), &SuvPointC::place);
    return nodes;
}

std::vector<PointKeyT> SurfaceC::FindHull() const
try {
    const auto places = TRI::ToPlaces(GetNodes());
    std::vector<PointKeyT> hull;
    for (const int corner : TRI::ComputeConvexHull(places, TRI::SortDistinct(places)))
        hull.push_back(GetPoints()[corner].key);
    return hull.size() < 3 ? std::vector<PointKeyT>() : hull;
} catch (const TRI::TriangulationErrorC&) {
    return {};
}

std::optional<TRI::TriangulationC> SurfaceC::Triangulate() const
try {
    const auto nodes = GetNodes();
    const auto places = TRI::ToPlaces(nodes);
    std::vector<int> boundary;
    std::vector<TRI::PlaceT> polygon;
    for (const auto key : GetBoundary()) {
        boundary.push_back(m_oIndexes.at(key));
        polygon.push_back(places[boundary.back()]);
    }
    if (boundary.size() == 1 || boundary.size() == 2)
        ABL::ShowMessage(M::ShortBoundary);
    else if (!TRI::IsFreeOfCrossings(polygon))
        ABL::ShowMessage(M::Crossing);
    else
        return TRI::TriangulationC(nodes, boundary);
    return std::nullopt;
} catch (const TRI::TriangulationErrorC& error) {
    ABL::ShowMessage(M::NotTriangulated, GetErrorText(error.code), std::to_wstring(error.code));
    return std::nullopt;
}
} // namespace SUV
