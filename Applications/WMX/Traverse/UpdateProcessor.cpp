#include "Applications/WMX/Traverse/UpdateProcessor.h"

#include "Appframe/Measuring/SetupUpdateHelper.h"
#include "Numerix/Angle.h"
#include "Registry/Messages.h"

namespace TRA {
namespace {
using SDI::PositionC;

constexpr double NO_CHANGE = 0.0001;

[[noreturn]] void ThrowNotApplied()
{
    throw FaultT{ABL::MsgDefC(MSG::PointsNotUpdated, 0)};
}

// What has been done from one setup
struct WorkT {
    std::vector<ODM::DbApplicationRefC> applications;
    std::vector<MeasRefT> measurements;
};

class PointsUpdateHelperC : public ABL::SetupUpdateHelperC {
public:
    PointsUpdateHelperC(ODM::DbDatabaseC* job, const SetupRefT& setup, const WorkT& work)
        : SetupUpdateHelperC(job, setup), m_oWork(work)
    {}

private:
    bool GetApplicationsUsingSetup(std::vector<ODM::DbApplicationRefC>& applications) override
    {
        applications = m_oWork.applications;
        return true;
    }

    // A setup by azimuth keeps its backsight without coordinates, whatever the distance says.
    bool GetMeasurmentsUsingSetup(std::vector<MeasRefT>& measurements, bool) override
    {
        std::ranges::copy_if(m_oWork.measurements, std::back_inserter(measurements), [](const MeasRefT& meas) {
            const auto& point = meas->GetResultTechPoint();
            return !point.IsNull() && !(point->GetCoordinateClass() == PositionC::CC_None &&
                                        meas->GetWMXMeasData().IsHorizontalDistValid());
        });
        return true;
    }

    const WorkT& m_oWork;
};

void RaiseMeasurement(const MeasRefT& meas, double rise)
{
    auto data = meas->GetWMXMeasData();
    if (data.IsHorizontalDistValid())
        data.SetHeightDiff(data.GetHeightDiff() + rise);
    meas->SetWMXMeasData(data);
}

class UpdateProcessorC {
public:
    // The record of a traverse names its first setup only, so the measurements are sorted by their own.
    explicit UpdateProcessorC(const TraverseT& traverse) : m_oTraverse(traverse), m_vecStations(ReadStations(traverse))
    {
        for (const auto& application : ODM::DbApplicationExtentC(traverse.job).SetupIterator()) {
            if (application->GetApplType() != APPLICATION)
                m_mapWork[application->GetInstrumentSetup().GetUniqueId()].applications.push_back(application);
        }
        for (const auto& meas : ODM::DbWMXMeasurementExtentC(traverse.job).SetupIterator())
            m_mapWork[meas->GetWMXInstrumentSetup().GetUniqueId()].measurements.push_back(meas);
    }

    const StationT& GetStation(std::size_t index) const
    {
        m_vecStations.at(index).RequirePoint();
        return m_vecStations[index];
    }

    const WorkT& GetWork(const StationT& station) { return m_mapWork[station.setup.GetUniqueId()]; }

    // The station's own values have changed.
    void CarryFrom(std::size_t first)
    {
        UpdatePoints(GetStation(first), 0);
        for (auto index = first + 1; index < m_vecStations.size(); ++index)
            PropagateToNextSetup(GetStation(index - 1), GetStation(index));
        StoreTraverseResults(m_oTraverse);
    }

private:
    void UpdatePoints(const StationT& station, double turn)
    {
        PointsUpdateHelperC helper(m_oTraverse.job, station.setup, GetWork(station));
        helper.SetUpdateParameter(station.GetPoint()->GetPosition(), turn);
        if (helper.UpdatePoints() != 0)
            ThrowNotApplied();
        for (const auto& target : station.targets)
            RecomputePoint(m_oTraverse, station, target);
    }

    // A closing point that the job had as a station before, as the start of a loop, stays where it is.
    void PropagateToNextSetup(const StationT& previous, const StationT& station)
    {
        const auto leg = previous.FindLegTo(station);
        if (leg.IsNull())
            ThrowNotApplied();
        const auto measured = Require(leg->GetTechnicalPoint());
        auto data = station.setup->GetWMXSetupData();
        if (data.GetSetupMethod() != SDI::WMXSetupDataC::SM_KnownAzimuth) {
            auto position = station.GetPoint()->GetPosition();
            position.SetCoords(measured->GetPosition().GetCoords());
            station.GetPoint()->SetPosition(position);
        }
        const double azimuth = CalcAzimuth(measured, previous.GetPoint());
        PointRecordC backsight(station.backsight);
        const double turn = MAT::CalcDirectionDifference(backsight.AzimuthAverage.Get(), azimuth);
        backsight.AzimuthAverage = azimuth;
        data.SetHorizOrientationCorrection(data.GetHorizOrientationCorrection() + turn);
        data.SetDeltaAngleRightCorrection(-azimuth);
        station.setup->SetWMXSetupData(data);
        TurnSets(station.backsight, turn);
        for (const auto& target : station.targets)
            TurnSets(target, turn);
        UpdatePoints(station, turn);
    }

    void TurnSets(const ResultRefT& result, double turn) const
    {
        for (const auto& set : ReadSets(m_oTraverse, result)) {
            SetRecordC record(set.face1);
            record.HzAverage = MAT::AdjustAngle(record.HzAverage.Get() + turn);
        }
    }

    const TraverseT& m_oTraverse;
    const StationsT m_vecStations;

    // By the unique id of the setup
    std::unordered_map<unsigned long, WorkT> m_mapWork;
};
} // namespace

void ApplyInstrumentHeight(const TraverseT& traverse, std::size_t index, float height)
{
    UpdateProcessorC processor(traverse);
    const auto& station = processor.GetStation(index);
    auto data = station.setup->GetWMXSetupData();
    const double rise = double{height} - data.GetInstrumentHeight();
    if (std::abs(rise) < NO_CHANGE)
        return;
    data.SetInstrumentHeight(height);
    station.setup->SetWMXSetupData(data);
    for (const auto& meas : processor.GetWork(station).measurements)
        RaiseMeasurement(meas, rise);
    processor.CarryFrom(index);
}

void ApplyReflectorHeight(const TraverseT& traverse, std::size_t index, const ResultRefT& target, float height)
{
    const auto sets = RequireSets(traverse, target);
    if (std::abs(height - sets.front().face1->GetWMXMeasData().GetReflectorHeight()) < NO_CHANGE)
        return;
    for (const auto& set : sets) {
        for (const auto& meas : {set.face1, set.face2}) {
            if (meas.IsNull())
                continue;
            auto data = meas->GetWMXMeasData();
            const double rise = data.GetReflectorHeight() - double{height};
            data.SetReflectorHeight(height);
            meas->SetWMXMeasData(data);
            RaiseMeasurement(meas, rise);
        }
    }
    UpdateProcessorC(traverse).CarryFrom(index);
}

void ApplySetSelection(const TraverseT& traverse, std::size_t index, const ResultRefT& target,
                       const std::vector<StoredSetT>& sets)
{
    for (const auto& set : sets)
        SetRecordC(set.face1).StatisticsUsed = set.isUsed;
    AverageSets(traverse, target);
    UpdateProcessorC(traverse).CarryFrom(index);
}
} // namespace TRA
