#include "Appframe/JobHelper.h"
#include "Appframe/TransactionManager.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/SetupAppl/SetupApp.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Wpi/Config.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Toolbox/Log.h"

#include <cmath>

namespace WBL {
namespace {
using SetupT = SDI::WMXSetupDataC;

constexpr unsigned long PROPERTY_REMOTE = 202;

// Application records of setups, and of those that may stay open
constexpr unsigned long FIRST_Setup = 10070;
constexpr unsigned long LAST_Setup = 10078;
constexpr unsigned long FIRST_Dynamic = 10073;
constexpr unsigned long LAST_Dynamic = 10075;

bool MayBeOpen(const SetupT& setup)
{
    const auto method = setup.GetSetupMethod();
    const bool isDynamic = CCF::HasProperty(PROPERTY_REMOTE) || (setup.GetSetupStatus() & SetupT::SS_Dynamic);
    return isDynamic && (method == SetupT::SM_Resection || method == SetupT::SM_HelmertResection ||
                         method == SetupT::SM_OriHeightTransfer);
}

bool IsSameStation(const ODM::DbTechnicalPointRefC& station, const WPI::InstrumentSetupC& setup)
{
    if (station.IsNull() || station->GetAbstractPoint().IsNull())
        return false;
    constexpr double TOLERANCE = 0.0001;
    return MAT::SamePosition(station->GetPosition(), setup.GetStationPosition(), 1, 0, TOLERANCE, TOLERANCE) ==
               MAT::RC_SAME &&
           station->GetAbstractPoint()->GetPointId() == setup.GetStationId();
}

bool IsSameSetup(const ODM::DbWMXInstrumentSetupC& stored, const WPI::InstrumentSetupC& setup)
{
    constexpr double TOLERANCE = 0.00001;
    const auto& data = stored.GetWMXSetupData();
    const auto areEqual = [](double a, double b) { return std::abs(a - b) < TOLERANCE; };
    return (!CCF::HasProperty(PROPERTY_REMOTE) || (data.GetSetupStatus() & SetupT::SS_Dynamic)) &&
           areEqual(0, MAT::CalcDirectionDifference(data.GetHorizOrientationCorrection(),
                                                    setup.GetHorizOrientationCorrection())) &&
           areEqual(data.GetInstrumentHeight(), setup.GetInstrumentHeight()) &&
           data.GetSetupMethod() == setup.GetSetupMethod() && IsSameStation(stored.GetStationTechPoint(), setup);
}

bool IsOpen(ODM::DbApplicationC& application, const WPI::InstrumentSetupC& setup)
{
    constexpr long ALL_MEASURED = 1;
    const auto type = application.GetApplType();
    if (type < FIRST_Dynamic || type > LAST_Dynamic || application.GetInstrumentSetup().IsNull() ||
        !IsSameSetup(*application.GetInstrumentSetup(), setup))
        return false;
    ODM::DbSetupApplResultsAccessorC results;
    results.AttachApplResult(&application);
    return results.GetTargetMeasMode() != ALL_MEASURED;
}
} // namespace

// The job's last setup decides.
bool HasOpenDynamicSetupSession(ODM::DbDatabaseC* job)
{
    WPI::InstrumentSetupC setup;
    if (!UTL_VERIFY(setup.Get()) || !MayBeOpen(setup))
        return false;
    ABL::JobHelperC helper;
    if (!job)
        job = helper.Open(ABL::JobHelperC::JUT_MeasJob);
    return job && ABL::TransactionManagerC::RunRead([&] {
               for (const auto& application : ODM::DbApplicationExtentC(job).SetupIterator({ODM::SO_Descending, 0})) {
                   const auto type = application->GetApplType();
                   if (type >= FIRST_Setup && type <= LAST_Setup)
                       return IsOpen(*application, setup);
               }
               return false;
           });
}
} // namespace WBL
