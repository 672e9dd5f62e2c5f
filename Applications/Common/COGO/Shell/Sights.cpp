#include "Applications/Common/COGO/Shell/Sights.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbMeasurement.h"
#include "Numerix/Angle.h"
#include "Numerix/Measurement.h"
#include "Numerix/Reduction.h"
#include "Registry/Commands.h"

namespace COG {
namespace {
void Read(const std::function<void()>& read)
{
    if (GetJob())
        ABL::TransactionManagerC::RunRead([&] { return read(), true; });
}
} // namespace

std::vector<PointRefT> SearchAllSetups()
{
    std::vector<PointRefT> stations;
    Read([&] {
        for (const auto& setup : ODM::DbWMXInstrumentSetupExtentC(GetJob()).SetupIterator()) {
            const auto& station = setup->GetStationTechPoint();
            if (!station.IsNull() && !(station->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted) &&
                std::ranges::count(stations, station) == 0)
                stations.push_back(station);
        }
    });
    return stations;
}

bool IsCurrentStation(const PointRefT& station)
{
    const auto command = ABL::CommandFactoryContainerC::CreateCommandObject(CMD::ChildrenCommand);
    auto* const instrument = dynamic_cast<ABL::ChildrenCommandC*>(command.get());
    return instrument && !IsRover() && !station.IsNull() &&
           instrument->GetWMXStationPosition().IsEqual(GetPosition(station));
}

std::vector<unsigned long> SearchAllMeasOfSetup(const PointRefT& station)
{
    std::vector<unsigned long> points;
    Read([&] {
        const auto measured = ODM::DbTechPointCoordinateClassFilterC(ODM::CCF_Measured | ODM::CCF_None) &&
                              ODM::DbTechPointInstrumentGroupFilterC(PositionC::IG_TotalStation);
        for (const auto& run : ODM::DbApplicationExtentC(GetJob()).SetupIterator()) {
            const auto& setup = run->GetInstrumentSetup();
            if (setup.IsNull() || station.IsNull() || setup->GetStationTechPoint() != station)
                continue;
            std::ranges::copy(ODM::DbTechnicalPointExtentC(GetJob()).GetUniqueIds(
                                  measured && ODM::DbTechPointApplicationFilterC(run)),
                              std::back_inserter(points));
        }
    });
    return points;
}

std::optional<SightT> ReadSight(const PointRefT& measured)
{
    std::optional<SightT> result;
    Read([&] {
        ODM::DbWMXMeasurementRefC record;
        SDI::WMXMeasDataC data;
        if (!ABL::DBCommonFunctionsC::GetWmxMeasurmentForTechPnt(GetJob(), measured, record, data))
            return;
        const auto angles = MAT::GetFaceOne(data);
        SightT sight{{}, angles.horizontal, angles.zenith, 0, data.GetReflectorHeight()};
        if (const auto& setup = record->GetWMXInstrumentSetup(); !setup.IsNull()) {
            sight.azimuth = MAT::AdjustAngle(sight.azimuth + setup->GetWMXSetupData().GetDeltaAzimuthCorrection());
            sight.instrumentHeight = setup->GetWMXSetupData().GetInstrumentHeight();
        }
        if (const auto& correction = record->GetWMXCorrection(); !correction.IsNull()) {
            // A coefficient of 1 leaves nothing of the curvature.
            const auto reduction = MAT::GetReduction(correction->GetWMXCorrectionData());
            sight.refraction = reduction.isFlat ? 1 : reduction.refraction;
            sight.scale = 1 + reduction.ppm * 1e-6;
        }
        result = sight;
    });
    return result;
}
} // namespace COG
