#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/DbHelpers.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Jobstore/DbError.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Polycurve.h"
#include "Toolbox/Log.h"

namespace ABL {
namespace {
enum ResultT : long { Failed = 0, Done = 1 };

// A line or area with one point holds it as a piece without length.
void Append(GMP::GeometryBaseC& geometry, const GMP::Point3DC& point, bool isClosed)
{
    auto& segments = dynamic_cast<GMP::SegmentCollectionC&>(geometry);
    std::vector<GMP::RefCountPtrC<GMP::SegmentC>> kept(segments.GetSegmentCount());
    for (unsigned i = 0; i < kept.size(); ++i)
        segments.GetSegment(i, kept[i]);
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

template <class GeometryT>
void AddPoint(ODM::DbFeatureC& feature, const GMP::Point3DC& point, double now)
{
    GMP::RefCountPtrC<GMP::GeometryBaseC> geometry = AsMeasuredLine(feature.GetGeometry());
    if (!geometry || geometry->IsEmpty())
        geometry = new GeometryT(point.GetSpatialReference());
    Append(*geometry, point, std::is_same_v<GeometryT, GMP::Area2DC>);
    feature.SetGeometry(geometry);
    feature.ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
    feature.SetModificationTime(now);
}

template <class GeometryT, class IsOpenT>
long AddToOpen(const ODM::DbTechnicalPointRefC& stored, ODM::DbDatabaseC* job, const IsOpenT& isOpen)
{
    if (!job)
        job = AppSystemInfoC::GetMeasJobDatabase(false);
    if (!job || stored.IsNull() || PointAddingLockC::IsLocked())
        return Done;
    try {
        GMP::Point3DC point;
        if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(stored, point))
            return Done;
        for (const auto& feature :
             ODM::DbFeatureExtentC(job).Select(ODM::DbFeatureTypeFilterC(ODM::DbFeatureC::FT_Geometry))) {
            if (isOpen(feature))
                AddPoint<GeometryT>(*feature, point, stored->GetTimeStamp());
        }
        return Done;
    } catch (const ODM::DbErrorC& error) {
        UTL_LOG_EXCEPTION(error.GetKind(), error.GetErrorString());
        return Failed;
    }
}
} // namespace

long MeasResultsC::AddPointToOpenLines(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job, bool)
{
    return AddToOpen<GMP::Polyline2DC>(
        point, job, [](const ODM::DbFeatureRefC& line) { return LinesAreasManagerC::Instance()->IsLineOpen(line); });
}

long MeasResultsC::AddPointToOpenAreas(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job, bool)
{
    return AddToOpen<GMP::Area2DC>(
        point, job, [](const ODM::DbFeatureRefC& area) { return LinesAreasManagerC::Instance()->IsAreaOpen(area); });
}
} // namespace ABL
