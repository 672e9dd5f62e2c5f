#include "Applications/WMX/RefPlane/Definition.h"

#include "Appframe/Jobs/ConversionError.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Shell/Message.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointQueries.h"
#include "Registry/Messages10035.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Shapecalc/Multipoint.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

namespace REP {
namespace {
// In place. Answers what the user may be told when it fails.
std::optional<ABL::MessageIdT> ConvertToLocalGrid(SDI::PositionC& position)
{
    if (position.GetNumOfDimensions() != 3)
        return MSG10035::NotSpatial;
    if (position.GetCRS() == SDI::LOCAL_GRID)
        return {};
    auto fault = MSG10035::NotInGrid;
    try {
        const CVT::ActiveCoordSysC system;
        system.Convert2LocalGridPosition(position, position);
        fault = MSG10035::HeightUnusable;
        if (system.Transform2OrthoHgt(position) || system.Transform2EllipsHgt(position))
            return {};
    } catch (const CVT::ErrorC&) {
    }
    return fault;
}

void ReadSettings(PlaneDefinitionT& plane, ODM::DbGenericResultC record)
{
    const PlaneSettingsAccessorC settings(&record);
    plane.sidePoint = settings.SidePoint.Get();
    plane.coordType = settings.CoordType;
    plane.originPoint = settings.OriginPoint.Get();
    plane.originX = settings.OriginLocalX;
    plane.originZ = settings.OriginLocalZ;
    plane.offsetKind = settings.OffsetDefKind;
    plane.offsetPoint = settings.OffsetPoint.Get();
    plane.offsetValue = settings.OffsetVal;
}

void WriteSettings(const PlaneDefinitionT& plane, ODM::DbFeatureC& feature)
{
    PlaneSettingsAccessorC settings;
    settings.Attach(feature.GetGenericResult(settings.GetAccessorName()));
    settings.SidePoint = plane.sidePoint;
    settings.CoordType = plane.coordType;
    settings.OriginPoint = plane.GetOrigin() ? plane.GetOrigin()->kept : ODM::DbTechnicalPointRefC();
    settings.OriginLocalX = plane.originX;
    settings.OriginLocalZ = plane.originZ;
    settings.OffsetDefKind = plane.offsetKind;
    settings.OffsetPoint = plane.offsetPoint;
    settings.OffsetVal = plane.offsetValue;
}

std::vector<DefPointT> ReadPoints(const ODM::DbFeatureC& feature, ODM::DbDatabaseC& job)
{
    std::vector<DefPointT> points;
    const auto geometry = feature.GetGeometry().Cast<GMP::MultipointC>();
    for (unsigned i = 0; geometry && i < geometry->GetPointCount(); ++i) {
        GMP::Point3DC vertex;
        geometry->GetPoint(i, vertex);
        const auto kept = ABL::DBCommonFunctionsC::GetTechPointRefFromPoint3DC(vertex, &job);
        points.push_back({{kept, {}, {}}, geometry->IsEnabled(i), kept});
    }
    return points;
}

GMP::RefCountPtrC<GMP::MultipointC> MakeGeometry(const std::vector<DefPointT>& points)
{
    const auto& grid = SDI::LOCAL_GRID;
    const auto geometry = GMP::MakeRef<GMP::MultipointC>(
        GMP::MakeRef<GMP::UnknownCoordinateSystemC>(grid.GetSystemKind(), grid.GetDatumKind(), grid.GetHeightKind()));
    for (const DefPointT& point : points) {
        GMP::Point3DC vertex;
        if (point.place)
            vertex.SetCoords(point.place->x, point.place->y, point.place->z);
        vertex.SetID(static_cast<std::uint32_t>(point.kept.GetUniqueId()));
        geometry->AddPoint(vertex, point.isUsed);
    }
    return geometry;
}
} // namespace

std::optional<VecT> Conv2LocalGridOrthoHt(const SDI::PositionC& position)
{
    SDI::PositionC grid = position;
    if (ConvertToLocalGrid(grid))
        return {};
    return VecT{grid.GetEast(), grid.GetNorth(), grid.GetHeight()};
}

SDI::PositionC ToPosition(const VecT& place)
{
    return {SDI::LOCAL_GRID, {place.y, place.x, place.z}};
}

std::optional<JobPointT> JobPointT::Read(const ODM::DbTechnicalPointRefC& kept)
{
    std::optional<JobPointT> point;
    ABL::TransactionManagerC::RunRead([&] {
        if (const auto reference = ODM::FindMain(kept); !reference.IsNull())
            point = {reference, reference->GetAbstractPoint()->GetPointId(),
                     Conv2LocalGridOrthoHt(reference->GetPosition())};
        return true;
    });
    return point;
}

void JobPointT::ShowFault() const
{
    SDI::PositionC position;
    ABL::DBCommonFunctionsC::GetPosition(reference, position);
    const auto fault = ConvertToLocalGrid(position);
    if (!fault)
        return;
    const StringC missingFile = position.GetNumOfDimensions() == 3 ? ABL::FindMissingModelFile() : StringC();
    ABL::ShowMessage(missingFile.empty() ? ABL::MsgDefC(*fault, id) : ABL::GetConversionFailedMessage(missingFile));
}

std::optional<VecT> ReadPlace(const ODM::DbTechnicalPointRefC& reference)
{
    const auto point = JobPointT::Read(reference);
    return point ? point->place : std::nullopt;
}

void Choose(const ODM::DbTechnicalPointRefC& chosen, ODM::DbTechnicalPointRefC& kept)
{
    const auto now = JobPointT::Read(kept);
    if (!now || !(now->reference == chosen))
        kept = chosen;
}

std::optional<PlaneDefinitionT> PlaneDefinitionT::LoadFromFeature(const ODM::DbFeatureRefC& feature,
                                                                  ODM::DbDatabaseC& job)
{
    PlaneDefinitionT plane;
    const auto read = [&] {
        plane.feature = feature;
        plane.name = feature->GetFeatureId();
        if (const auto* const record = feature->PeekGenericResult())
            ReadSettings(plane, *record);
        plane.points = ReadPoints(*feature, job);
        plane.RefreshPoints();
        return true;
    };
    if (feature.IsNull() || !ABL::TransactionManagerC::RunRead(read, true))
        return {};
    if (plane.offsetKind == OffsetDefKindT::ByPoint && !ReadPlace(plane.offsetPoint)) {
        plane.offsetKind = OffsetDefKindT::ByValue;
        plane.offsetPoint.Clear();
    }
    return plane;
}

bool PlaneDefinitionT::StoreAsFeature(ODM::DbDatabaseC& job)
{
    ODM::DbFeatureRefC stored = feature;
    const bool isStored = ABL::CheckJobIsThere(&job) && ABL::WriteToJob([&] {
                              const double now = GUI::EditTimeCtrlC::GetActualTime();
                              if (stored.IsNull()) {
                                  stored = ODM::DbFeatureC::CreateFeature(&job);
                                  stored->SetCreationTime(now);
                              }
                              stored->SetFeatureId(name);
                              stored->SetModificationTime(now);
                              stored->SetFeatureType(ODM::DbFeatureC::FT_Plane);
                              stored->ModifyStatus(ODM::DbFeatureC::FS_Auxiliary, 0);
                              stored->SetGeometry(MakeGeometry(points));
                              WriteSettings(*this, *stored);
                              return true;
                          });
    if (isStored)
        feature = stored;
    return isStored;
}

void PlaneDefinitionT::RefreshPoints()
{
    std::vector<DefPointT> present;
    for (const DefPointT& point : points) {
        if (const auto now = JobPointT::Read(point.kept))
            present.push_back({*now, point.isUsed && now->place, point.kept});
    }
    points = std::move(present);
}

void PlaneDefinitionT::AddPoint(const ODM::DbTechnicalPointRefC& reference)
{
    RefreshPoints();
    const auto point = JobPointT::Read(reference);
    if (!point)
        return;
    if (std::ranges::find(points, point->id, &DefPointT::id) != points.end())
        return void(ABL::ShowMessage(MSG10035::PointTwice, point->id));
    points.push_back({*point, point->place.has_value(), reference});
    point->ShowFault();
}

void PlaneDefinitionT::ToggleUsePoint(std::size_t index)
{
    DefPointT& point = points.at(index);
    if (point.place)
        point.isUsed = !point.isUsed;
    else
        point.ShowFault();
}

void PlaneDefinitionT::DeletePoint(std::size_t index)
{
    if (points.at(index).kept == originPoint)
        originPoint.Clear();
    points.erase(points.begin() + static_cast<std::ptrdiff_t>(index));
}

std::vector<VecT> PlaneDefinitionT::GetUsedPlaces() const
{
    std::vector<VecT> places;
    for (const DefPointT& point : points) {
        if (point.isUsed)
            places.push_back(*point.place);
    }
    return places;
}

const DefPointT* PlaneDefinitionT::GetOrigin() const
{
    const DefPointT* origin = nullptr;
    for (const DefPointT& point : points) {
        if (point.place && (!origin || point.kept == originPoint))
            origin = &point;
    }
    return origin;
}

FitT PlaneDefinitionT::CalcPlane() const
{
    const auto places = GetUsedPlaces();
    auto plane = REP_PlaneC::Create(places);
    if (!plane)
        return {places.size() < 2 ? FitT::FaultT::TooFewPoints : FitT::FaultT::OnALine};
    const auto side = ReadPlace(sidePoint);
    if (!side || !plane->SetBackside(*side))
        return {FitT::FaultT::NoSide};
    plane->SetPlaneCoordSysOrigin(*GetOrigin()->place, originX, originZ);
    return {.plane = plane, .deviations = CalcDeviations(*plane, places)};
}

std::optional<double> PlaneDefinitionT::CalcOffset(const REP_PlaneC& plane) const
{
    if (offsetKind != OffsetDefKindT::ByPoint)
        return offsetKind == OffsetDefKindT::ByValue ? offsetValue : 0;
    const auto place = ReadPlace(offsetPoint);
    return place ? std::optional(plane.GetDistance(*place)) : std::nullopt;
}
} // namespace REP
