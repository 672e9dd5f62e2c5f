#include "Applications/WMX/Stakeout/ReferenceDefinition.h"

#include "Appframe/Jobs/ConversionError.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Measuring/PlanOffset.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/Stakeout/WgsGeometry.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointQueries.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Registry/Messages.h"
#include "Registry/Messages10005.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Shapecalc/Polycurve.h"

namespace STO {
namespace {
using ABL::DBCommonFunctionsC;
using DefinitionT = ReferenceDefinitionT;
using FaultT = ReferenceResultT::FaultT;
using GMP::Point3DC;
using SDI::CrsC;

constexpr double LEAST_DISTANCE = 0.001;

// The records that count for them now; a point that is gone is null.
std::vector<ODM::DbTechnicalPointRefC> FindPoints(const DefinitionT& definition)
{
    std::vector<ODM::DbTechnicalPointRefC> points;
    ABL::TransactionManagerC::RunRead([&] {
        for (const auto field : definition.GetPointFields())
            points.push_back(ODM::FindMain(definition.GetPoint(field)));
        return true;
    });
    return points;
}

// All in WGS 84 when the job has nothing else, else in the local grid, without a height that cannot be compared there.
// Answers why a point has no place there.
FaultT ReadPlaces(const std::vector<ODM::DbTechnicalPointRefC>& points, std::vector<Point3DC>& places)
{
    std::vector<SDI::PositionC> positions(points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
        if (!DBCommonFunctionsC::GetPosition(points[i], positions[i]) || positions[i].GetNumOfDimensions() < 2)
            return FaultT::NoPlan;
    const auto isLocal = [](const SDI::PositionC& position) {
        return position.GetCRS().GetDatumKind() == CrsC::DK_Local;
    };
    const bool isMixed = std::ranges::any_of(positions, isLocal) && !std::ranges::all_of(positions, isLocal);
    if (isMixed)
        ABL::BringIntoOneSystem(positions);
    places.resize(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) {
        if ((isMixed && !isLocal(positions[i])) || !DBCommonFunctionsC::MapPosition2GeoPoint(positions[i], places[i]))
            return FaultT::NotInGrid;
        places[i].SetID(static_cast<std::uint32_t>(points[i].GetUniqueId()));
    }
    return FaultT::None;
}

// In metres, also between points in WGS 84
double GetDistance(const Point3DC& a, const Point3DC& b, bool isLocal)
{
    if (isLocal)
        return std::hypot(a.GetX() - b.GetX(), a.GetY() - b.GetY());
    const CrsC geographic(CrsC::SK_Ellipsoidal, CrsC::DK_WGS84, CrsC::HK_None);
    return MAT::Inverse({geographic, {a.GetY(), a.GetX(), 0}}, {geographic, {b.GetY(), b.GetX(), 0}},
                        {.kind = MAT::DK_ELLIPSOID_WGS84, .on = MAT::CO_WGS84})
        .horizDist;
}

// Points of several height kinds all count as orthometric.
void UnifyHeightKinds(std::vector<Point3DC>& points)
{
    const auto kind = [](const Point3DC& point) { return point.GetSpatialReference()->GetHeightKind(); };
    if (std::ranges::all_of(points, [&](const Point3DC& point) { return kind(point) == kind(points.front()); }))
        return;
    for (Point3DC& point : points)
        point.SetSpatialReference(point.GetSpatialReference()->WithHeightKind(CrsC::HK_Orthometric));
}

double GetElevation(const DefinitionT& definition)
{
    return definition.lineMethod == LM_PointAzDistGrade ? std::numbers::pi / 2 - definition.grade
                                                        : std::atan2(definition.dHeight, definition.hDistGrid);
}

ReferenceResultT CreateLine(const DefinitionT& definition, const std::vector<Point3DC>& points, bool isLocal)
{
    if (definition.lineMethod == LM_TwoPoints)
        return {UTL::MakeRef<GMP::LineC>(points[0], points[1])};
    if (!(definition.hDistGrid >= LEAST_DISTANCE))
        return {.fault = FaultT::TooClose, .least = LEAST_DISTANCE};
    const auto line = UTL::MakeRef<GMP::LineC>();
    const double direction = MAT::SwitchMathSurveyAngle(definition.azimuth), elevation = GetElevation(definition);
    const auto result = isLocal ? line->Create(points[0], direction, definition.hDistGrid, elevation)
                                : CreateWgsLine(points[0], direction, definition.hDistGrid, elevation, *line);
    const bool isMade = result == 0 && std::abs(std::cos(elevation)) > 1e-9;
    return isMade ? ReferenceResultT{line} : ReferenceResultT{.fault = FaultT::NoResult};
}

ReferenceResultT CreateArc(const DefinitionT& definition, const std::vector<Point3DC>& points, bool isLocal)
{
    const auto arc = UTL::MakeRef<GMP::CircularArcC>();
    if (definition.arcMethod == AM_ThreePoints) {
        const auto result = isLocal ? arc->Create(points[0], points[1], points[2])
                                    : CreateWgsArc(points[0], points[1], points[2], *arc);
        if (result == 0)
            return {arc};
        return {.fault = result == GMP::E_DEGENERATE ? FaultT::SameArcPoints : FaultT::NoResult};
    }
    const double radius = definition.radius, least = GetDistance(points[0], points[1], isLocal) / 2;
    if (std::abs(radius) < least - 5e-9)
        return {.fault = FaultT::RadiusTooSmall, .least = least};
    const auto result = isLocal ? arc->Create(points[0], points[1], radius, radius > 0)
                                : CreateWgsArc(points[0], points[1], radius, radius > 0, *arc);
    return result == 0 ? ReferenceResultT{arc} : ReferenceResultT{.fault = FaultT::NoResult};
}

void WriteLineRecord(ODM::DbFeatureC& feature, const DefinitionT& definition, const ReferencePtrT& local)
{
    ManageReferenceLinesAccessorC record(feature.GetGenericResult(ManageReferenceLinesAccessorC::NAME));
    record.Method = definition.lineMethod;
    record.StartPt = definition.startPt;
    const bool isByPoints = definition.lineMethod == LM_TwoPoints;
    if (isByPoints)
        record.EndPt = definition.endPt;
    if (isByPoints && !local)
        return;
    const double length = isByPoints ? local->GetLength() : definition.hDistGrid;
    const double rise = isByPoints ? local->GetToPoint().GetZ() - local->GetFromPoint().GetZ()
                                   : length * std::tan(GetElevation(definition));
    record.Azimuth = isByPoints ? MAT::SwitchMathSurveyAngle(local->GetFromDir()) : definition.azimuth;
    record.HDistGrid = length;
    if (std::isnan(rise))
        return;
    record.DHeight = rise;
    record.ElevAngle = std::atan2(rise, length);
    record.Grade = std::atan2(length, rise);
}

void WriteArcRecord(ODM::DbFeatureC& feature, const DefinitionT& definition)
{
    ManageReferenceArcsAccessorC record(feature.GetGenericResult(ManageReferenceArcsAccessorC::NAME));
    record.Method = definition.arcMethod;
    if (definition.arcMethod != AM_ThreePoints)
        return;
    const SDI::PositionC position = definition.secondPt->GetPosition();
    record.SecondPt = definition.secondPt;
    record.SecondPtCS = position.GetCRS().GetSystemKind();
    record.SecondPtGS = position.GetCRS().GetDatumKind();
    record.SecondPtHK = position.GetCRS().GetHeightKind();
    record.SecondPtX = position.GetEast();
    record.SecondPtY = position.GetNorth();
    record.SecondPtZ = position.GetHeight();
}

DefinitionT ReadLine(ODM::DbGenericResultC& stored)
{
    const ManageReferenceLinesAccessorC record(&stored);
    return {.lineMethod = record.Method,
            .startPt = record.StartPt,
            .endPt = record.EndPt,
            .azimuth = record.Azimuth,
            .hDistGrid = record.HDistGrid,
            .grade = record.Grade.Find().value_or(NAN),
            .dHeight = record.DHeight.Find().value_or(NAN)};
}

DefinitionT ReadArc(ODM::DbGenericResultC& stored, const GMP::SegmentC& arc, ODM::DbDatabaseC* job)
{
    const ManageReferenceArcsAccessorC record(&stored);
    const auto local = ToLocalGrid(arc.Clone().Cast<GMP::SegmentC>());
    return {.kind = ManageKindT::Arc,
            .arcMethod = record.Method,
            .startPt = DBCommonFunctionsC::GetTechPointRefFromPoint3DC(arc.GetFromPoint(), job),
            .secondPt = record.SecondPt,
            .endPt = DBCommonFunctionsC::GetTechPointRefFromPoint3DC(arc.GetToPoint(), job),
            .radius = local ? local->GetFromRadius() : NAN};
}

// What other programs have stored may lack a value that its method needs.
bool IsWithoutValues(const DefinitionT& definition)
{
    const bool isByGrade = definition.lineMethod == LM_PointAzDistGrade;
    if (definition.kind == ManageKindT::Arc)
        return definition.arcMethod == AM_TwoPointsRadius && std::isnan(definition.radius);
    return definition.lineMethod != LM_TwoPoints && std::isnan(isByGrade ? definition.grade : definition.dHeight);
}

// An arc counts as unchanged while its ends stay where they are: its record lacks the radius, and the radius of an arc
// in WGS 84 is not quite the one in the grid.
bool IsSameArc(const KeptReferenceT& kept, const GMP::SegmentC& now)
{
    if (kept.definition.kind != ManageKindT::Arc || kept.definition.arcMethod != AM_TwoPointsRadius)
        return false;
    const auto isSame = [](const Point3DC& a, const Point3DC& b) {
        return a.GetX() == b.GetX() && a.GetY() == b.GetY() && (a.GetZ() == b.GetZ() || std::isnan(a.GetZ()));
    };
    return isSame(kept.element->GetFromPoint(), now.GetFromPoint()) &&
           isSame(kept.element->GetToPoint(), now.GetToPoint());
}
} // namespace

ODM::DbTechnicalPointRefC& DefinitionT::GetPoint(PointFieldT field)
{
    return field == FP_End ? endPt : field == FP_Second ? secondPt : startPt;
}

const ODM::DbTechnicalPointRefC& DefinitionT::GetPoint(PointFieldT field) const
{
    return field == FP_End ? endPt : field == FP_Second ? secondPt : startPt;
}

std::vector<DefinitionT::PointFieldT> DefinitionT::GetPointFields() const
{
    if (kind == ManageKindT::Line && lineMethod != LM_TwoPoints)
        return {FP_Start};
    if (kind == ManageKindT::Arc && arcMethod == AM_ThreePoints)
        return {FP_Start, FP_Second, FP_End};
    return {FP_Start, FP_End};
}

ReferenceResultT CreateReference(const DefinitionT& definition)
{
    const auto chosen = FindPoints(definition);
    for (auto point = chosen.begin(); point != chosen.end(); ++point) {
        if (point->IsNull())
            return {.fault = FaultT::PointMissing};
        if (std::find(chosen.begin(), point, *point) != point)
            return {.fault = chosen.size() == 3 ? FaultT::SameArcPoints : FaultT::SamePoints};
    }
    std::vector<Point3DC> points;
    if (const auto fault = ReadPlaces(chosen, points); fault != FaultT::None)
        return {.fault = fault};
    const bool isLocal = points.front().GetSpatialReference()->GetDatumKind() == CrsC::DK_Local;
    for (std::size_t i = 0; i < points.size(); ++i)
        for (std::size_t k = 0; k < i; ++k)
            if (GetDistance(points[i], points[k], isLocal) < LEAST_DISTANCE)
                return {.fault = FaultT::TooClose, .least = LEAST_DISTANCE};
    UnifyHeightKinds(points);
    return definition.kind == ManageKindT::Line ? CreateLine(definition, points, isLocal)
                                                : CreateArc(definition, points, isLocal);
}

void ShowReferenceFault(const ReferenceResultT& result)
{
    const StringC least = GUI::LeastLengthText(result.least);
    switch (result.fault) {
    case FaultT::None:
        return;
    case FaultT::PointMissing:
        return void(ABL::ShowMessage(MSG::ChoosePoint));
    case FaultT::NoPlan:
        return void(ABL::ShowMessage(MSG::NoPlanCoordinates));
    case FaultT::NotInGrid:
        return void(ABL::ShowMessage(ABL::GetConversionFailedMessage()));
    case FaultT::SamePoints:
        return void(ABL::ShowMessage(MSG10005::SamePoints));
    case FaultT::SameArcPoints:
        return void(ABL::ShowMessage(MSG10005::SameArcPoints));
    case FaultT::TooClose:
        return void(ABL::ShowMessage(MSG10005::PointsTooClose, least));
    case FaultT::RadiusTooSmall:
        return void(ABL::ShowMessage(MSG10005::RadiusTooSmall, least));
    case FaultT::NoResult:
        return void(ABL::ShowMessage(MSG::NoResult));
    }
}

ODM::DbFeatureRefC StoreReference(ODM::DbDatabaseC& job, const StringC& id, const DefinitionT& definition,
                                  const GMP::SegmentC& element)
{
    const auto polyline = UTL::MakeRef<GMP::Polyline2DC>(element.GetSpatialReference());
    polyline->AddSegment(element);
    ODM::DbFeatureRefC feature;
    const bool isStored =
        ABL::CheckJobIsThere(&job) && ABL::WriteToJob([&] {
            feature = ODM::DbFeatureC::CreateFeature(&job);
            feature->SetFeatureId(id);
            feature->SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
            feature->SetModificationTime(feature->GetCreationTime());
            feature->ModifyStatus(ODM::DbFeatureC::FS_Auxiliary, 0);
            feature->SetGeometry(polyline);
            if (definition.kind == ManageKindT::Line)
                WriteLineRecord(*feature, definition, ToLocalGrid(element.Clone().Cast<GMP::SegmentC>()));
            else
                WriteArcRecord(*feature, definition);
            return true;
        });
    return isStored ? feature : ODM::DbFeatureRefC();
}

std::optional<KeptReferenceT> ReadReference(const ODM::DbFeatureRefC& feature, ODM::DbDatabaseC* job)
{
    KeptReferenceT kept;
    const auto read = [&] {
        const auto polyline = feature->GetGeometry().Cast<GMP::Polyline2DC>();
        if (!polyline || !feature->PeekGenericResult() || polyline->GetSegment(0, kept.element) != 0)
            return false;
        kept.element = kept.element->Clone().Cast<GMP::SegmentC>();
        ODM::DbGenericResultC record = *feature->PeekGenericResult();
        kept.definition = kept.element->GetGeometryType() == GMP::GeometryBaseC::GT_LINE
                              ? ReadLine(record)
                              : ReadArc(record, *kept.element, job);
        for (const auto field : kept.definition.GetPointFields()) {
            auto& point = kept.definition.GetPoint(field);
            const auto id = point.IsInDB() && !point->GetAbstractPoint().IsNull()
                                ? point->GetAbstractPoint()->GetPointId()
                                : StringC(L"-----");
            const auto now = ODM::FindAgain(job, point, id);
            if (!now.IsNull() && now->GetPosition().GetNumOfDimensions() >= 2)
                point = now;
            else if (kept.missingPoint.empty())
                kept.missingPoint = id;
        }
        return true;
    };
    if (!feature.IsInDB() || !ABL::TransactionManagerC::RunRead(read))
        return std::nullopt;
    if (!kept.missingPoint.empty() || IsWithoutValues(kept.definition))
        return kept;
    auto made = CreateReference(kept.definition);
    if (!made.element || !IsSameArc(kept, *made.element))
        kept.element = made.element;
    kept.fault = std::move(made);
    return kept;
}

ReferencePtrT ToLocalGrid(const ReferencePtrT& element)
{
    if (!element || !element->GetSpatialReference() || element->GetSpatialReference()->GetSystemKind() == CrsC::SK_Grid)
        return element;
    const auto local = element->Clone().Cast<GMP::SegmentC>();
    return local->Project(GMP::GetActiveCoordSysDef()->GetSpatialReference(), nullptr) == 0 ? local : nullptr;
}
} // namespace STO
