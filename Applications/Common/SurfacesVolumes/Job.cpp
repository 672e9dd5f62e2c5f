#include "Applications/Common/SurfacesVolumes/Job.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/Common/SurfacesVolumes/Records.h"
#include "Baselink/Resources.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"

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
    const auto command = ABL::CommandFactoryContainerC::CreateCommandObject(CMD::ChildrenCommand);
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

bool IsInLocalGrid(const SDI::PositionC& position)
{
    const auto& crs = position.GetCRS();
    return crs.GetSystemKind() == SDI::CrsC::SK_Grid && crs.GetDatumKind() == SDI::CrsC::DK_Local;
}

PlaceStatusT ReadPlace(const PointRefT& point, TRI::NodeC& node)
{
    auto position = point->GetPosition();
    if (position.GetNumOfDimensions() < 3)
        return PlaceStatusT::NoHeight;
    if (!IsInLocalGrid(position) && !WBL::ConvertToLocalGrid(position, false))
        return PlaceStatusT::NoPosition;
    node = {position.GetEast(), position.GetNorth(), position.GetHeight()};
    return position.GetNumOfDimensions() < 3 || std::isnan(node.z) ? PlaceStatusT::NoHeight : PlaceStatusT::Usable;
}

void Report(PlaceStatusT status)
{
    if (status != PlaceStatusT::Usable)
        ABL::ShowMessage(status == PlaceStatusT::NoHeight ? M::NoHeight : M::NoPosition);
}
} // namespace SUV
