#include "Appframe/Data/OpenFeatures.h"

#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointRank.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Polycurve.h"
#include "Toolbox/Log.h"

namespace ABL {
namespace {
using FeatureT = ODM::DbFeatureC;
enum ResultT : long { Failed = 0, Done = 1 };
constexpr unsigned long DELETED = ODM::DbTechnicalPointC::TPS_Deleted;

std::vector<GMP::RefCountPtrC<GMP::SegmentC>> GetSegments(const GMP::SegmentCollectionC& geometry)
{
    std::vector<GMP::RefCountPtrC<GMP::SegmentC>> segments(geometry.GetSegmentCount());
    for (unsigned i = 0; i < segments.size(); ++i)
        geometry.GetSegment(i, segments[i]);
    return segments;
}

// A line or area with one point holds it as a piece without length.
void Append(GMP::GeometryBaseC& geometry, const GMP::Point3DC& point, bool isClosed)
{
    auto& segments = dynamic_cast<GMP::SegmentCollectionC&>(geometry);
    auto kept = GetSegments(segments);
    const bool isFirst = kept.empty();
    const GMP::Point3DC first = isFirst ? point : kept.front()->GetFromPoint();
    if (isClosed && kept.size() > 1)
        kept.pop_back();
    const GMP::Point3DC last = isFirst ? point : kept.back()->GetToPoint();
    if (kept.size() == 1 && kept.front()->GetLength() == 0)
        kept.clear();

    geometry.SetEmpty();
    for (const auto& segment : kept)
        segments.AddSegment(*segment);
    segments.AddSegment(GMP::LineC(last, point));
    if (isClosed && !isFirst)
        segments.AddSegment(GMP::LineC(point, first));
}

void AddPoint(FeatureT& feature, const GMP::Point3DC& point, bool isArea, double now)
{
    GMP::RefCountPtrC<GMP::GeometryBaseC> geometry = AsMeasuredLine(feature.GetGeometry());
    if (!geometry || geometry->IsEmpty()) {
        const auto& reference = point.GetSpatialReference();
        geometry = isArea ? GMP::RefCountPtrC<GMP::GeometryBaseC>(new GMP::Area2DC(reference))
                          : GMP::RefCountPtrC<GMP::GeometryBaseC>(new GMP::Polyline2DC(reference));
    }
    Append(*geometry, point, isArea);
    feature.SetGeometry(geometry);
    feature.ModifyStatus(FeatureT::FS_VertexPoints, DELETED);
    feature.SetModificationTime(now);
}

// As an open line or area has a point
enum class CornerT { None, Present, First };

// First: measured again it can close the line, which ends with it.
CornerT FindCorner(const FeatureT& feature, const ODM::DbAbstractPointRefC& point, bool isArea)
{
    const auto geometry = feature.GetGeometry();
    const auto* const collection = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.Get());
    if (!collection || collection->GetSegmentCount() == 0)
        return CornerT::None;
    std::set<unsigned long> positions;
    for (const auto& position : ODM::Each(point->GetTechnicalPointSet()))
        positions.insert(position.GetUniqueId());
    const auto segments = GetSegments(*collection);
    const auto isAt = [&](const GMP::Point3DC& corner) { return positions.contains(corner.GetID()); };
    const bool isLast = isAt(segments.back()->GetToPoint());
    if (!isArea && !isLast && segments.size() > 1 && isAt(segments.front()->GetFromPoint()))
        return CornerT::First;
    return isLast || std::ranges::any_of(segments, [&](const auto& s) { return isAt(s->GetFromPoint()); })
               ? CornerT::Present
               : CornerT::None;
}

GMP::Point3DC GetFirstCorner(const FeatureT& feature)
{
    const auto geometry = feature.GetGeometry();
    return GetSegments(dynamic_cast<const GMP::SegmentCollectionC&>(*geometry)).front()->GetFromPoint();
}

long AddToOpen(const ODM::DbTechnicalPointRefC& stored, ODM::DbDatabaseC* job, bool isArea, bool mayClose)
{
    if (!job)
        job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job || stored.IsNull() || PointAddingLockC::IsLocked())
        return Done;
    try {
        GMP::Point3DC point;
        if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(stored, point))
            return Done;
        for (const auto& feature : LinesAreasManagerC::Instance()->GetOpen(isArea, job)) {
            const auto corner = FindCorner(*feature, stored->GetAbstractPoint(), isArea);
            if (corner == CornerT::None)
                AddPoint(*feature, point, isArea, stored->GetTimeStamp());
            else if (corner == CornerT::First && mayClose) {
                AddPoint(*feature, GetFirstCorner(*feature), isArea, stored->GetTimeStamp());
                LinesAreasManagerC::Instance()->CloseLine(feature);
            }
        }
        return Done;
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        return Failed;
    }
}
} // namespace

bool IsMeasuredAgain(const ODM::DbAbstractPointRefC& point, const ODM::DbTechnicalPointRefC& stored)
{
    for (const auto& position : ODM::Each(point.IsNull() ? nullptr : point->GetTechnicalPointSet())) {
        if (position != stored && !(position->GetStatus() & DELETED) &&
            position->GetPosition().GetNumOfDimensions() > 1 && ODM::GetRank(*position) == ODM::PointRankT::Place)
            return true;
    }
    return false;
}

JoinableT GetJoinable(const ODM::DbAbstractPointRefC& point, ODM::DbDatabaseC* job)
{
    JoinableT found;
    for (const bool isArea : {false, true}) {
        for (const auto& feature : LinesAreasManagerC::Instance()->GetOpen(isArea, job)) {
            const auto corner = FindCorner(*feature, point, isArea);
            if (corner == CornerT::Present)
                continue;
            found.isClosed = corner == CornerT::First && found.names.empty();
            found.names += (found.names.empty() ? L"" : L", ") + LinesAreasManagerC::GetName(*feature);
        }
    }
    return found;
}

long MeasResultsC::AddPointToOpenLines(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job, bool mayClose)
{
    return AddToOpen(point, job, false, mayClose);
}

long MeasResultsC::AddPointToOpenAreas(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job, bool)
{
    return AddToOpen(point, job, true, false);
}
} // namespace ABL
