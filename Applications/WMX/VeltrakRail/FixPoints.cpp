#include "Applications/WMX/VeltrakRail/FixPoints.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Applications/WMX/VeltrakRail/Ids.h"
#include "Applications/WMX/VeltrakRail/Records.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/DbPointRecords.h"
#include "Registry/Messages.h"
#include "Screenkit/Controls/EditUnits.h"

namespace VKR {
namespace {
using Common = ABL::DBCommonFunctionsC;
constexpr const char* ROLE = "RefRailFixPt";

ODM::DbTechnicalPointRefC FindPoint(ODM::DbDatabaseC& job, unsigned long uniqueId)
{
    return ODM::DbTechnicalPointExtentC(&job).CreateRefForUniqueId(uniqueId);
}

// The last one; null: none
ODM::DbPointResultRefC FindFixPointResult(const ODM::DbTechnicalPointRefC& point)
{
    ODM::DbPointResultRefC found;
    for (const ODM::DbPointResultRefC& result : ODM::GetResultsOf(*point.Ptr())) {
        if (result->GetRoleName() == ROLE)
            found = result;
    }
    return found;
}

// The job's first, whatever it is
ODM::DbApplicationRefC OpenApplication(ODM::DbDatabaseC& job)
{
    if (const auto first = ODM::DbApplicationExtentC(&job).SetupIterator().GetElement(); !first.IsNull())
        return first;
    const ODM::DbApplicationC prototype(L"Ferolin", ODM::DbApplicationC::AD_Calculation, APPL_Rail);
    auto* const record = ODM::DbApplicationC::CreateApplication(&job, &prototype);
    record->SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    return record;
}

ODM::DbTechnicalPointRefC CreatePoint(ODM::DbDatabaseC& job, const ODM::DbAbstractPointRefC& owner)
{
    using P = SDI::PositionC;
    P position(SDI::LOCAL_GRID, {});
    position.SetCoordinateClass(P::CC_Control);
    position.SetCoordinateSubClass(P::CSC_PositionOnly);
    position.SetCoordinateSourcePos(P::CS_RailFixPoint);
    position.SetInstrumentGroup(P::IG_TotalStation);
    position.SetQuality({SDI::CoordinateQualityC::QS_PositionAndHeight, SDI::QMatrixC(0, 0, 0, 0, 0, 0), 0});
    const auto application = OpenApplication(job);
    auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
    point->SetCreatorApplication(application);
    point->SetPosition(position);
    point->SetAbstractPoint(owner);
    point->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    return point;
}

ODM::DbPointResultRefC CreateResult(ODM::DbDatabaseC& job, const ODM::DbTechnicalPointRefC& point)
{
    const auto application =
        point->GetCreatorApplication().IsNull() ? OpenApplication(job) : point->GetCreatorApplication();
    auto* const result = ODM::DbPointResultC::CreatePointResult(&job);
    result->SetTechnicalPoint(point);
    result->SetRoleName(ROLE);
    result->SetApplication(application);
    return result;
}

void WriteValues(const ODM::DbTechnicalPointRefC& point, const ODM::DbPointResultRefC& result, const FixPointT& values)
{
    SDI::PositionC position = point->GetPosition();
    position.SetCoords({values.horizontal, values.vertical, position.GetHeight()});
    point->SetPosition(position);
    SelectFixPointAccessorC record;
    record.AttachPointResult(result.Ptr());
    record.RefRailFixPoint = values.rail;
}
} // namespace

std::optional<FixPointT> LoadFixPoint(ODM::DbDatabaseC& job, unsigned long uniqueId, bool tell)
{
    FixPointT values;
    const auto read = [&] {
        const auto point = FindPoint(job, uniqueId);
        if (point.IsNull() || point->GetAbstractPoint().IsNull())
            return false;
        const SDI::CoordinatePointC& offsets = point->GetPosition().GetCoords();
        values = {point->GetAbstractPoint()->GetPointId(), offsets.GetOrd1(), offsets.GetOrd2()};
        if (const auto result = FindFixPointResult(point); !result.IsNull()) {
            SelectFixPointAccessorC record;
            record.AttachPointResult(result.Ptr());
            values.rail = record.RefRailFixPoint;
        }
        return true;
    };
    return uniqueId != 0 && ABL::TransactionManagerC::RunRead(read, tell) ? std::optional(values) : std::nullopt;
}

// Other points of the former id keep it.
unsigned long StoreFixPoint(ODM::DbDatabaseC& job, const FixPointT& values, unsigned long uniqueId)
{
    const auto before = LoadFixPoint(job, uniqueId);
    const bool isNewId = !before || before->id != values.id;
    if (isNewId && Common::CheckIfTechPointExists(values.id, Common::MapCC2CCF(SDI::PositionC::CC_Control), &job, true))
        return 0;
    ODM::DbTechnicalPointRefC point;
    const auto write = [&] {
        const auto owner = isNewId ? Common::OpenAbstractPoint(values.id, &job) : ODM::DbAbstractPointRefC();
        point = before ? FindPoint(job, uniqueId) : CreatePoint(job, owner);
        if (isNewId)
            point->SetAbstractPoint(owner);
        const auto result = before ? FindFixPointResult(point) : ODM::DbPointResultRefC();
        WriteValues(point, result.IsNull() ? CreateResult(job, point) : result, values);
        return true;
    };
    return ABL::WriteToJob(write, MSG::JobError.number) ? point.GetUniqueId() : 0;
}
} // namespace VKR
