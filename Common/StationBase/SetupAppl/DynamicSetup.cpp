#include "Common/StationBase/SetupAppl/DynamicSetup.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/SetupAppl/SetupApp.h"
#include "Common/StationBase/SetupAppl/SetupModel.h"
#include "Common/StationBase/SetupAppl/SetupPosition.h"
#include "Common/StationBase/SetupAppl/SetupStorage.h"
#include "Jobstore/ApplicationTypes.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbGenericResult.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Sensor/Config.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Toolbox/Log.h"

#include <cmath>

namespace WBL {
namespace {
using SetupT = SDI::WMXSetupDataC;

// Records of setups that may stay open
bool IsDynamic(const ODM::DbApplicationC& application)
{
    const auto type = application.GetApplType();
    return type >= ODM::AT_Resection && type <= ODM::AT_OriHeightTransfer;
}

bool MayBeOpen(const SetupT& setup)
{
    const auto method = setup.GetSetupMethod();
    const bool isDynamic = CCF::HasProperty(CCF::PROP_REMOTE) || (setup.GetSetupStatus() & SetupT::SS_Dynamic);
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
    return (!CCF::HasProperty(CCF::PROP_REMOTE) || (data.GetSetupStatus() & SetupT::SS_Dynamic)) &&
           areEqual(0, MAT::CalcDirectionDifference(data.GetHorizOrientationCorrection(),
                                                    setup.GetHorizOrientationCorrection())) &&
           areEqual(data.GetInstrumentHeight(), setup.GetInstrumentHeight()) &&
           data.GetSetupMethod() == setup.GetSetupMethod() && IsSameStation(stored.GetStationTechPoint(), setup);
}

bool IsGivenUp(const ODM::DbApplicationC& application)
{
    const auto& setup = application.GetInstrumentSetup();
    return !setup.IsNull() && !setup->GetStationTechPoint().IsNull() &&
           (setup->GetStationTechPoint()->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted);
}

ODM::DbApplicationRefC FindLastSetup(ODM::DbDatabaseC* job)
{
    for (const auto& application : ODM::DbApplicationExtentC(job).SetupIterator({ODM::SO_Descending, 0})) {
        if (ODM::IsSetup(application->GetApplType()) && !IsGivenUp(*application))
            return application;
    }
    return {};
}

bool IsOpen(ODM::DbApplicationC& application, const WPI::InstrumentSetupC& setup)
{
    if (!IsDynamic(application) || application.GetInstrumentSetup().IsNull() ||
        !IsSameSetup(*application.GetInstrumentSetup(), setup))
        return false;
    ODM::DbSetupApplResultsAccessorC results;
    results.AttachApplResult(&application);
    return results.GetTargetMeasMode() != SetupModelC::FP_AllNow;
}

// The job's last setup decides. Null: it is not open
ODM::DbApplicationRefC FindSessionApplication(ODM::DbDatabaseC* job)
{
    WPI::InstrumentSetupC setup;
    if (!UTL_VERIFY(setup.Get()) || !MayBeOpen(setup))
        return {};
    ABL::JobHelperC helper;
    if (!job)
        job = helper.Open(ABL::JobHelperC::JUT_MeasJob);
    ODM::DbApplicationRefC last;
    const bool isOpen = job && ABL::TransactionManagerC::RunRead([&] {
                            last = FindLastSetup(job);
                            return !last.IsNull() && IsOpen(*last, setup);
                        });
    return isOpen ? last : ODM::DbApplicationRefC();
}

// Number from 1. Empty: the setup has no such target, or the user has deleted one of its points
std::optional<SetupTargetT> LoadTarget(ODM::DbDatabaseC* job, const ODM::DbSetupApplResultsAccessorC& results,
                                       int number)
{
    const auto known = results.GetCtrlPntN(number);
    const auto measured = results.GetTargetPntN(number);
    if (!known.IsInDB() || !measured.IsInDB() ||
        ((known->GetStatus() | measured->GetStatus()) & ODM::DbTechnicalPointC::TPS_Deleted))
        return {};
    SetupTargetT target;
    target.oMeasurement =
        ODM::DbWMXMeasurementExtentC(job).Select(ODM::DbWMXMeasTechPointFilterC(measured)).GetElement();
    if (target.oMeasurement.IsNull())
        return {};
    target.oTechPoint = known;
    target.strPointId = ReadPointId(known);
    target.oMeasData = target.oMeasurement->GetWMXMeasData();
    target.oMeasuredPosition = measured->GetPosition();
    target.oTargetPosition = known->GetPosition();
    if (target.oTargetPosition.GetNumOfDimensions() > 1)
        ConvertToLocalGrid(target.oTargetPosition, false);
    const long use = results.GetTargetNUsage(number);
    if (use >= SetupTargetT::TU_3D && use <= SetupTargetT::TU_1D)
        target.eUse = static_cast<SetupTargetT::UseT>(use);
    return target;
}
} // namespace

bool HasOpenDynamicSetupSession(ODM::DbDatabaseC* job)
{
    return !FindSessionApplication(job).IsNull();
}

void DeleteUnfinishedStation(const StringC& stationId)
{
    ABL::JobHelperC helper;
    auto* const job = helper.Open(ABL::JobHelperC::JUT_MeasJob);
    if (!job)
        return;
    ABL::TransactionManagerC::RunWrite(
        [&] {
            const auto last = FindLastSetup(job);
            const auto station = FindStationPoint(job, stationId);
            if (last.IsNull() || station.IsNull() || !(station->GetCreatorApplication() == last))
                return false;
            ODM::DbSetupApplResultsAccessorC results;
            results.AttachApplResult(last.Ptr());
            if ((!IsDynamic(*last) && last->GetApplType() != ODM::AT_LocalResection) || results.GetResultInfo() != 0)
                return false;
            station->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
            return true;
        },
        false);
}

bool LoadDynamicSetup(SetupModelC& model)
{
    auto* const job = model.m_oMeasJobHelper.Open(ABL::JobHelperC::JUT_MeasJob);
    const auto application = FindSessionApplication(job);
    if (!job || application.IsNull())
        return false;
    return ABL::TransactionManagerC::RunRead([&] {
        ODM::DbSetupApplResultsAccessorC results;
        results.AttachApplResult(application.Ptr());
        std::vector<SetupTargetT> targets;
        for (int number = 1; number <= static_cast<int>(SetupModelC::MAX_TARGETS); ++number) {
            if (auto target = LoadTarget(job, results, number))
                targets.push_back(std::move(*target));
        }
        model.records.setup = application->GetInstrumentSetup();
        model.records.station = model.records.setup->GetStationTechPoint();
        model.records.wasStationThere = !(model.records.station->GetCreatorApplication() == application);
        model.records.application = application;
        model.m_oTargets = std::move(targets);
        return true;
    });
}
} // namespace WBL
