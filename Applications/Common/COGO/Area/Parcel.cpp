#include "Applications/Common/COGO/Area/Parcel.h"

#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/FeatureQueries.h"
#include "Jobstore/PointQueries.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Polycurve.h"

namespace COG {
namespace {
// A point that was measured twice in a row is one corner.
constexpr double SAME_CORNER = 0.001;

void AddVertex(std::vector<VertexT>& ring, const GMP::Point3DC& point, bool isCorner)
{
    const VertexT vertex{{point.GetX(), point.GetY()}, point.GetZ(), isCorner};
    if (ring.empty() || std::abs(vertex.place - ring.back().place) > SAME_CORNER)
        ring.push_back(vertex);
}

void AddCurvePoints(std::vector<VertexT>& ring, const GMP::MultipointCurveC& curve)
{
    GMP::Point3DC point;
    for (unsigned i = 0; i < curve.GetPointCount() && curve.GetPoint(i, point) >= 0; ++i)
        AddVertex(ring, point, true);
}

void AddArcPoints(std::vector<VertexT>& ring, const GMP::SegmentC& arc)
{
    constexpr double SAGITTA = 0.00001, MOST_CHORDS = 20'000;
    const double radius = std::fmin(std::abs(arc.GetFromRadius()), std::abs(arc.GetToRadius()));
    const double chords = std::min(std::ceil(arc.GetLength() / std::sqrt(8 * radius * SAGITTA)), MOST_CHORDS);
    GMP::Point3DC point;
    for (double i = 1; i < chords && arc.ComputePointAlongCurve(arc.GetLength() * i / chords, 0, point) >= 0; ++i)
        AddVertex(ring, point, false);
}

std::vector<VertexT> Trace(const GMP::PathC& path)
{
    std::vector<VertexT> ring;
    for (unsigned i = 0; i < path.GetSegmentCount(); ++i) {
        AddVertex(ring, path[i].GetFromPoint(), true);
        if (const auto* const curve = dynamic_cast<const GMP::MultipointCurveC*>(&path[i]))
            AddCurvePoints(ring, *curve);
        else
            AddArcPoints(ring, path[i]);
    }
    AddVertex(ring, path.GetToPoint(), true);
    while (ring.size() > 1 && std::abs(ring.back().place - ring.front().place) <= SAME_CORNER)
        ring.pop_back();
    return ring;
}

void ReadCorners(ParcelT& parcel, const GMP::PathC& path)
{
    for (unsigned i = 0; i < path.GetSegmentCount(); ++i) {
        const auto* const curve = dynamic_cast<const GMP::MultipointCurveC*>(&path[i]);
        parcel.points += 1 + (curve ? curve->GetPointCount() : path[i].GetGeometryType() == GMP::SegmentC::GT_ARC);
        parcel.corners.push_back(
            ODM::FindMain(ABL::DBCommonFunctionsC::GetTechPointRefFromPoint3DC(path[i].GetFromPoint(), GetJob())));
    }
}

void ReadShape(ParcelT& parcel, const GMP::Area2DC& area)
{
    parcel.area = parcel.points >= 3 ? area.GetArea() : NAN;
    parcel.perimeter = parcel.points >= 2 ? area.GetPerimeter() : NAN;
    parcel.hasHoles = area.GetCount() > 1;
    parcel.boundary.vertices = Trace(*area.GetRing(0));
    if (const auto& reference = area.GetSpatialReference(); reference && reference->GetHeightKind() != 0)
        parcel.boundary.heightKind = static_cast<SDI::CrsC::HeightKindT>(reference->GetHeightKind());
}
} // namespace

ParcelT ReadParcel(const ODM::DbFeatureRefC& feature)
{
    ParcelT parcel{feature};
    const auto read = [&] {
        parcel.id = feature->GetFeatureId();
        const auto outline = ABL::ReadOutline(feature, GetJob());
        const auto area = (outline ? outline : feature->GetGeometry()).Cast<GMP::Area2DC>();
        if (!area || area->IsEmpty())
            return true;
        ReadCorners(parcel, *area->GetRing(0));
        parcel.isInGrid = static_cast<bool>(outline);
        if (outline)
            ReadShape(parcel, *area);
        return true;
    };
    return !feature.IsNull() && ABL::TransactionManagerC::RunRead(read) ? parcel : ParcelT{feature};
}

ParcelT ReadAgain(const ParcelT& kept)
{
    constexpr unsigned long AREAS = 1 << GMP::GeometryBaseC::GT_AREA2D;
    ODM::DbFeatureRefC feature;
    ABL::TransactionManagerC::RunRead([&] {
        feature = ODM::FindAgain(GetJob(), kept.feature, kept.id, ODM::DbFeatureGeometryTypeFilterC(AREAS));
        return true;
    });
    return ReadParcel(feature);
}

ODM::DbFeatureRefC CreateNewFeatureArea(const StringC& id)
{
    constexpr long MEASURED_POINTS = 1;
    ODM::DbFeatureRefC area;
    const auto create = [&] {
        SDI::DisplayAttributesC look;
        look.SetLineThickness(1);
        area = ODM::DbFeatureC::CreateFeature(GetJob());
        area->SetFeatureId(id);
        area->SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
        area->SetModificationTime(area->GetCreationTime());
        area->SetStoredPointKind(MEASURED_POINTS);
        area->ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
        area->SetGeometry(UTL::MakeRef<GMP::Area2DC>());
        area->SetDisplayAttributes(look);
        return true;
    };
    return ABL::CheckJobIsThere(GetJob()) && ABL::WriteToJob(create) ? area : ODM::DbFeatureRefC();
}
} // namespace COG
