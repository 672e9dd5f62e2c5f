#include "Applications/Common/SurfacesVolumes/Job.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/SurfacesVolumes/Records.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointRank.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Shapecalc/Point3D.h"

namespace SUV {
SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(1, 0, 0, 0, 1);
}

StringC Text(unsigned short token)
{
    return RSC::LoadTxt(APPLICATION, token);
}

ODM::DbDatabaseC* GetJob()
{
    return ABL::AppSystemInfoC::GetMeasJobDatabase(false);
}

bool ReadJob(const std::function<void(ODM::DbDatabaseC&)>& work)
{
    auto* const job = GetJob();
    const auto read = [&] {
        work(*job);
        return true;
    };
    return ABL::CheckJobIsThere(job) && ABL::TransactionManagerC::RunRead(read, true);
}

bool WriteJob(const std::function<void(ODM::DbDatabaseC&)>& work)
{
    auto* const job = GetJob();
    return ABL::CheckJobIsThere(job) && ABL::WriteToJob([&] {
               work(*job);
               return true;
           });
}

ODM::DbApplicationC& CreateRecord(ODM::DbDatabaseC& job, unsigned long type)
{
    ODM::DbApplicationC prototype(RECORD_NAME, ODM::DbApplicationC::AD_Calculation, type);
    prototype.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    prototype.SetModificationTime(prototype.GetCreationTime());
    prototype.SetVersion(GetVersion().getVersionAsInt());
    prototype.ModifyApplInfoFlag(0, ODM::DbApplicationC::AI_Incomplete);
    auto& record = *ODM::DbApplicationC::CreateApplication(&job, &prototype);
    const auto command = ABL::CommandFactoryContainerC::CreateCommandObject(CMD::ChildrenCommandC);
    if (auto* const station = dynamic_cast<ABL::ChildrenCommandC*>(command.get()))
        record.SetInstrumentInfo(station->GetJobInstrumentInfoRef(&job));

    ABL::JobHelperC helper;
    helper.Open(ABL::JobHelperC::JUT_MeasJob);
    SurfaceAppSettingsAccessorC settings;
    settings.AttachApplSettings(&record);
    settings.DTMJobName = UTL::FromUtf8(job.GetDBName());
    settings.DTMJobDevice = static_cast<long>(helper.GetDatabaseDevice());
    return record;
}

PlaceStatusT ReadPlace(const PointRefT& point, TRI::NodeC& node)
{
    if (point->GetPosition().GetNumOfDimensions() < 3)
        return PlaceStatusT::NoHeight;
    GMP::Point3DC place;
    if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place)) {
        auto measuredByGnss = point->GetPosition();
        if (!WBL::ConvertToLocalGrid(measuredByGnss, false))
            return PlaceStatusT::NoPosition;
        ABL::DBCommonFunctionsC::MapPosition2GeoPoint(measuredByGnss, place);
    }
    node = {place.GetX(), place.GetY(), place.GetZ()};
    return std::isnan(node.z) ? PlaceStatusT::NoHeight : PlaceStatusT::Usable;
}

AveragesC::AveragesC(ODM::DbDatabaseC& job)
{
    const auto filter = ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_Average) &&
                        ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted) &&
                        ODM::DbTechPointRankFilterC(ODM::PointRankT::Peg, true);
    for (const auto& average : ODM::DbTechnicalPointExtentC(&job).Select(filter))
        m_mapAverages.emplace(average->GetAbstractPoint().GetUniqueId(), average);
}

const PointRefT* AveragesC::Find(long coordinateClass, ODM::PointRankT rank, unsigned long abstractPoint) const
{
    if (coordinateClass != SDI::PositionC::CC_Measured || rank == ODM::PointRankT::Peg)
        return nullptr;
    const auto average = m_mapAverages.find(abstractPoint);
    return average == m_mapAverages.end() ? nullptr : &average->second;
}

const PointRefT& AveragesC::FindFor(const PointRefT& point) const
{
    const auto* const average =
        Find(point->GetPosition().GetCoordinateClass(), ODM::GetRank(*point), point->GetAbstractPoint().GetUniqueId());
    return average ? *average : point;
}

void Report(PlaceStatusT status)
{
    if (status != PlaceStatusT::Usable)
        ABL::ShowMessage(status == PlaceStatusT::NoHeight ? M::NoHeight : M::NoPosition);
}
} // namespace SUV
