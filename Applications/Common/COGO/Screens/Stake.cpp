#include "Applications/Common/COGO/Screens/Stake.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/DataExchange.h"
#include "Appframe/Shell/Message.h"
#include "Jobstore/DbDatabase.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"

namespace COG {
namespace {
void HandOverJob(ABL::DataExchangeC& keys)
{
    ABL::JobHelperC job;
    if (!job.Open(ABL::JobHelperC::JUT_MeasJob))
        return;
    keys.SetString("DataJob", job.GetDatabaseInfo()->GetJobName());
    keys.SetString("DataFile", UTL::FromUtf8(job.GetJobId().file));
    keys.SetValue("DataDevice", static_cast<long>(job.GetDatabaseDevice()));
}

void HandOverPoint(ABL::DataExchangeC& keys, const StakeT& point)
{
    const auto& system = point.position.GetCRS();
    keys.SetString("ManPtID", point.pointId);
    keys.SetValue("StkPos", true);
    keys.SetValue("StkPosE", point.position.GetEast());
    keys.SetValue("StkPosN", point.position.GetNorth());
    if (point.position.GetNumOfDimensions() == 3)
        keys.SetValue("StkPosH", point.position.GetHeight());
    keys.SetValue("StkPosSysK", static_cast<long>(system.GetSystemKind()));
    keys.SetValue("StkPosDatK", static_cast<long>(system.GetDatumKind()));
    keys.SetValue("StkPosHtK", static_cast<long>(system.GetHeightKind()));
    if (point.isStored)
        keys.SetValue("IndivPrefix", true);
}
} // namespace

std::unique_ptr<GUI::ControllerC> MakeStakeout(const StakeT& point)
{
    auto stakeout = ABL::ControllerFactoryContainerC::CreateController(CTR::Stakeout);
    auto* const keys = stakeout ? stakeout->GetModelAs<ABL::DataExchangeC>() : nullptr;
    if (!keys) {
        ABL::ShowMessage(MSG::NotInstalled);
        return nullptr;
    }
    HandOverJob(*keys);
    HandOverPoint(*keys, point);
    keys->SetValue("ManStake", true);
    keys->SetValue("ManStore", false);
    keys->SetValue("StoreClose", true);
    keys->SetValue("MapPtSel", false);
    keys->SetValue("HideFK5", true);
    keys->SetValue("DtmUse", 0);
    if (IsRover())
        keys->SetValue("HideFK2", true);
    return stakeout;
}

bool WasStaked(const GUI::ControllerC& stakeout)
{
    bool isStored = false;
    stakeout.GetModelAs<ABL::DataExchangeC>()->GetValue("StkPntStored", isStored);
    return isStored;
}

void MarkStaked(const PointRefT& point)
{
    point->ModifyStatus(ODM::DbTechnicalPointC::TPS_Staked, ODM::DbTechnicalPointC::TPS_ToStake);
}
} // namespace COG
