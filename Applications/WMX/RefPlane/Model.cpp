#include "Applications/WMX/RefPlane/Model.h"

#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/FeatureQueries.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Toolbox/Log.h"

namespace REP {
namespace {
constexpr unsigned long ARCHIVE_VERSION = 1;
constexpr unsigned long APPL_Measure = 10036;
constexpr unsigned long APPL_Scan = 10037;

void Write(const VecT& coords, ODM::DbRecordC::LengthT& x, ODM::DbRecordC::LengthT& y, ODM::DbRecordC::LengthT& z)
{
    x = coords.x;
    y = coords.y;
    z = coords.z;
}

StringC YesOrNo(bool yes)
{
    return RSC::LoadTxt(0, yes ? TXT::Yes : TXT::No);
}
} // namespace

ABL::IDIncC ScanParamsT::GetIds() const
{
    ABL::IDIncC ids;
    ids.SetID(startId);
    ids.SetInc(static_cast<long>(idIncrement));
    return ids;
}

bool RefPlaneModelC::Open()
{
    auto* const job = m_oJob.Open(ABL::JobHelperC::JUT_MeasJob);
    if (!job)
        return ABL::CheckJobIsThere(job);
    m_poSettings->LoadConfigData();
    LoadChoice();
    LoadScanParams();
    return true;
}

void RefPlaneModelC::Close()
{
    m_oPlane.reset();
    m_oDefinition = {};
    m_oJob.Close();
}

StringC RefPlaneModelC::GetJobName() const
{
    return m_oJob.GetDatabaseInfo()->GetJobName();
}

void RefPlaneModelC::LoadChoice()
{
    m_oChoice = {};
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Choice);
    if (!archive.Load() || archive.GetVersionNumber() != ARCHIVE_VERSION)
        return;
    unsigned long task = 0, planeDef = 0;
    archive >> task >> planeDef >> m_oChoice.planeName;
    m_oChoice.task = TaskT(task) == TaskT::Scan ? TaskT::Scan : TaskT::Measure;
    m_oChoice.planeDef = PlaneDefKindT(planeDef) == PlaneDefKindT::New ? PlaneDefKindT::New : PlaneDefKindT::FromJob;
}

void RefPlaneModelC::SetChoice(const ChoiceT& choice)
{
    m_oChoice = choice;
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Choice, ARCHIVE_VERSION);
    archive << static_cast<unsigned long>(choice.task) << static_cast<unsigned long>(choice.planeDef)
            << choice.planeName;
    ABL::TellIfNotStored(archive.Store());
}

void RefPlaneModelC::LoadScanParams()
{
    m_oScan = {};
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Scan);
    if (!archive.Load() || archive.GetVersionNumber() != ARCHIVE_VERSION)
        return;
    ScanParamsT stored;
    StringC job;
    archive >> stored.spacingX >> stored.spacingZ >> stored.startId >> stored.idIncrement >> job;
    if (job != GetJobName())
        stored.startId = m_oScan.startId;
    if (stored.spacingX > 0 && stored.spacingZ > 0 && stored.idIncrement > 0)
        m_oScan = stored;
}

void RefPlaneModelC::SetScanParams(const ScanParamsT& scan)
{
    m_oScan = scan;
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_Scan, ARCHIVE_VERSION);
    archive << scan.spacingX << scan.spacingZ << scan.startId << scan.idIncrement << GetJobName();
    ABL::TellIfNotStored(archive.Store());
}

bool RefPlaneModelC::LoadPlane(const ODM::DbFeatureRefC& feature)
{
    m_oDefinition = PlaneDefinitionT::LoadFromFeature(feature, GetJob()).value_or(PlaneDefinitionT{});
    if (m_oDefinition.name != m_oChoice.planeName)
        SetChoice({m_oChoice.task, m_oChoice.planeDef, m_oDefinition.name});
    m_oFit = m_oDefinition.CalcPlane();
    m_oPlane = m_oFit.plane;
    if (!m_oPlane)
        return false;
    m_oDefinition.offsetValue = m_oDefinition.CalcOffset(*m_oPlane).value_or(m_oDefinition.offsetValue);
    m_oPlane->SetOffset(m_oDefinition.offsetValue);
    return true;
}

std::optional<ODM::DbFeatureRefC> RefPlaneModelC::FindPlaneAgain() const
{
    std::optional<ODM::DbFeatureRefC> plane;
    const auto find = [&] {
        plane = ODM::FindAgain(&GetJob(), m_oDefinition.feature, m_oDefinition.name,
                               ODM::DbFeatureTypeFilterC(ODM::DbFeatureC::FT_Plane));
        return true;
    };
    ABL::TransactionManagerC::RunRead(find, false);
    return plane;
}

std::optional<OffsetsT> RefPlaneModelC::CalcOffsets(const std::optional<VecT>& place) const
{
    if (!place)
        return {};
    const REP_PlaneC& plane = GetPlane();
    return OffsetsT{*place, plane.Convert2PlaneCoords(*place), plane.GetDistance(*place), plane.GetHeightDiff(*place)};
}

// The scale of the grid stretches the sight in plan, and so flattens it.
std::optional<VecT> RefPlaneModelC::Intersect(const WPI::MeasDataC& meas) const
{
    const auto setup = WBL::GetSetupInForce();
    const auto station = Conv2LocalGridOrthoHt(setup.GetStationPosition());
    if (!station || !meas.IsHorizontalAngleValid())
        return {};
    const double zenith = WBL::ConvertVAngle2Face1(meas.GetVerticalAngle());
    return GetPlane().Intersection(*station + VecT{0, 0, setup.GetInstrumentHeight()}, meas.GetAzimuth(),
                                   std::atan2(std::sin(zenith) * WBL::GetGridScale(), std::cos(zenith)));
}

void RefPlaneModelC::CreateDbApplSettings(ODM::DbApplicationC& application) const
{
    ApplSettingsAccessorC record;
    record.AttachApplSettings(&application);
    record.TaskName = m_oChoice.task == TaskT::Scan ? "Scan Plane" : "Measure to Plane";
    record.PlaneId = m_oDefinition.name;
    record.DeltaDLimit = GetSettings().m_dPlaneDefPntLimit;
    if (m_oFit.deviations) {
        record.DeltaDMax = std::abs(m_oFit.deviations->largest);
        record.StdDev = m_oFit.deviations->standard;
    }
    record.NoOfPoints = m_oDefinition.GetUsedPlaces().size();
    const DefPointT& origin = *m_oDefinition.GetOrigin();
    record.OriginPntId = origin.id;
    Write(GetPlane().Convert2PlaneCoords(*origin.place), record.OriginX, record.OriginY, record.OriginZ);
    if (m_oDefinition.offsetPoint.IsInDB())
        record.OffsetPoint = m_oDefinition.offsetPoint;
    record.OffsetValue = m_oDefinition.offsetValue;
    if (const auto station = Conv2LocalGridOrthoHt(WBL::GetSetupInForce().GetStationPosition()))
        Write(GetPlane().Convert2PlaneCoords(*station), record.StationX, record.StationY, record.StationZ);
    WriteDefPoints(application);
}

// Their distances are those from the plane as fitted, whatever its offset.
void RefPlaneModelC::WriteDefPoints(ODM::DbApplicationC& application) const
{
    int number = 0;
    for (const DefPointT& point : m_oDefinition.points) {
        const std::string role = "Def Point " + std::to_string(++number);
        if (!point.reference.IsInDB())
            continue;
        PlaneDefPntsAccessorC record;
        record.AttachPointResult(&AddPointResult(GetJob(), application, point.reference, role));
        record.UseFlag = YesOrNo(point.isUsed);
        if (!point.place)
            continue;
        const VecT coords = GetPlane().Convert2PlaneCoords(*point.place);
        Write(coords, record.X, record.Y, record.Z);
        record.OutOfLimit = YesOrNo(GetSettings().IsOutOfPlaneLimit(coords.y));
        record.DeltaD = coords.y;
    }
}

TaskRunC::TaskRunC(const RefPlaneModelC& model)
    : ApplicationRunC(L"ApplRefPlane", model.GetChoice().task == TaskT::Scan ? APPL_Scan : APPL_Measure,
                      GetVersion().getVersionAsInt(), [&model](auto& record) { model.CreateDbApplSettings(record); }),
      m_oModel(model)
{}

bool TaskRunC::Prepare(WBL::MeasurementC& measurement)
{
    if (m_oPlane != m_oModel.GetPlane())
        Finish();
    m_oPlane = m_oModel.GetPlane();
    return ApplicationRunC::Prepare(measurement);
}

void TaskRunC::UpdateLog()
{
    m_oModel.GetSettings().UpdateLogfile(&m_oModel.GetJob(), GetRecord());
}

void TaskRunC::Finish()
{
    if (GetRecord().IsInDB())
        m_oModel.GetSettings().CompleteLogfile(&m_oModel.GetJob(), GetRecord());
    End();
}

ODM::DbPointResultC MakePointResult(const std::string& role)
{
    constexpr unsigned long NOT_FOR_THE_MEAN = 2;
    ODM::DbPointResultC result;
    result.SetRoleName(role);
    result.ModifyPointResultFlag(NOT_FOR_THE_MEAN, 0);
    return result;
}

void WriteOffsets(ODM::DbPointResultC& result, MeasurePntsResultAccessorC& record, const OffsetsT& offsets)
{
    record.AttachPointResult(&result);
    record.DeltaD = offsets.distance;
    if (offsets.heightDiff)
        record.DeltaHt = *offsets.heightDiff;
    Write(offsets.inPlane, record.X, record.Y, record.Z);
}

ODM::DbPointResultC& AddPointResult(ODM::DbDatabaseC& job, ODM::DbApplicationC& application,
                                    const ODM::DbTechnicalPointRefC& point, const std::string& role)
{
    const auto prototype = MakePointResult(role);
    auto& result = *ODM::DbPointResultC::CreatePointResult(&job, &prototype);
    result.SetApplication(&application);
    result.SetTechnicalPoint(point);
    result.SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    application.ModifyLinkedObjectStatus(ODM::DbApplicationC::LO_PointResults, 0);
    application.ModifyApplInfoFlag(0, ODM::DbApplicationC::AI_Incomplete);
    return result;
}
} // namespace REP
