#pragma once

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Applications/WMX/Traverse/Stations.h"
#include "Jobstore/DbDatabase.h"
#include "Numerix/Angle.h"
#include "Numerix/Inverse.h"
#include "Numerix/Measurement.h"
#include "Numerix/Reduction.h"

#include <filesystem>
#include <list>
#include <unistd.h>

// New jobs in a folder that goes with them
class TestJobsC {
public:
    TestJobsC()
    {
        std::filesystem::create_directories(m_oFolder);
        m_oJobs.Connect(m_oFolder.c_str());
    }

    ~TestJobsC()
    {
        m_oOpen.clear();
        std::filesystem::remove_all(m_oFolder);
    }

    ODM::DbDatabaseC& NewJob()
    {
        ODM::DbDatabaseInfoC info;
        info.SetJobName(L"Job" + std::to_wstring(m_oOpen.size()));
        m_oJobs.CreateDatabase(info);
        auto& job = m_oOpen.emplace_back();
        job.UseConnection(&m_oJobs);
        job.Open(info);
        return job;
    }

protected:
    const std::filesystem::path m_oFolder =
        std::filesystem::temp_directory_path() / ("TraverseJobs" + std::to_string(getpid()));

private:
    ODM::DbConnectionC m_oJobs;
    std::list<ODM::DbDatabaseC> m_oOpen;
};

// A target with its readings: set by set, face I and face II. A side shot has one reading.
struct SightT {
    StringC id;
    float reflectorHeight;
    std::vector<TRA::PolarT> readings;
    double offsetRight = 0;
};

// Of one station, on a circle that is not oriented. The backsight comes first, then the next station.
struct SightsT {
    float instrumentHeight;
    std::vector<SightT> targets;
    std::vector<SightT> sideShots{};
};

// Puts into a job what the instrument would when it measures a traverse, on a grid with a scale of 400 ppm. All of it
// runs inside the caller's transaction.
class TestTraverseC {
public:
    explicit TestTraverseC(ODM::DbDatabaseC& job, const TRA::TraverseNamesT& names = {L"T1"})
        : m_oTraverse(TRA::CreateTraverse(&job, names)), m_oCorrection(ODM::DbWMXCorrectionC::CreateWMXCorrection(&job))
    {
        SDI::WMXCorrectionDataC correction;
        correction.SetRefractionCoefficient(0.13);
        correction.SetProjectionPPM(300);
        correction.SetIndividualPPM(100);
        m_oCorrection->SetWMXCorrectionData(correction);
    }

    TRA::PointRefT AddControl(const StringC& id, const TRA::PointCoordC& place) const
    {
        const SDI::CrsC crs = place.height ? SDI::LOCAL_GRID : SDI::CrsC(3, 1, 0);
        return AddPoint(id, {crs, {place.north, place.east, place.height.value_or(0)}}, SDI::PositionC::CC_Control);
    }

    // Start, its backsight, the closing point and the point that closes the angle are control points.
    void Measure(const std::vector<SightsT>& stations, const StringC& start, const StringC& closing)
    {
        for (const auto& sights : stations)
            MeasureStation(sights, start, closing);
    }

    // The last station has to be measured again.
    void DeleteLast()
    {
        TRA::DeleteLastStation(m_oTraverse);
        const auto last = TRA::ReadStations(m_oTraverse).back();
        m_oSetup = last.setup;
        m_oNext = last.targets.front()->GetTechnicalPoint();
    }

    const TRA::TraverseT m_oTraverse;

private:
    TRA::PointRefT Control(const StringC& id) const { return TRA::FindPoint(m_oTraverse.job, id, ODM::CCF_Control); }

    TRA::PointRefT AddPoint(const StringC& id, SDI::PositionC position, long coordinateClass) const
    {
        position.SetCoordinateClass(coordinateClass);
        return TRA::CreatePoint(m_oTraverse.job, {}, ABL::DBCommonFunctionsC::OpenAbstractPoint(id, m_oTraverse.job),
                                position);
    }

    void MeasureStation(const SightsT& sights, const StringC& start, const StringC& closing)
    {
        const auto from = m_oNext.IsNull() ? Control(start) : m_oNext;
        TRA::MeasuredStationT station{m_oNext.IsNull() ? Control(sights.targets[0].id)
                                                       : m_oSetup->GetStationTechPoint()};
        station.backsightReading = TRA::CalcAzimuth(from, station.backsightPoint);
        m_dOrientation = station.backsightReading - sights.targets[0].readings[0].hz;
        if (TRA::GetState(m_oTraverse) == TRA::StateT::Closed) {
            const auto known = Control(sights.targets[1].id);
            station.closeAngle = {sights.targets[1].id, L"Known Point", TRA::CalcAzimuth(Control(closing), known),
                                  known};
        }
        SDI::WMXSetupDataC data;
        data.SetInstrumentHeight(sights.instrumentHeight);
        m_oSetup = ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(m_oTraverse.job);
        m_oSetup->SetWMXSetupData(data);
        m_oSetup->SetStationTechPoint(
            AddPoint(TRA::GetPointId(from), from->GetPosition(), SDI::PositionC::CC_Reference));
        for (const auto& sight : sights.targets) {
            auto& target = station.targets.emplace_back();
            for (std::size_t i = 0; i < sight.readings.size(); i += 2)
                target.sets[static_cast<short>(i / 2)] = {Store(sight, i, m_oTraverse.record),
                                                          Store(sight, i + 1, m_oTraverse.record)};
        }
        if (sights.targets[1].id == closing)
            station.targets[1].closingPoint = Control(closing);
        const ODM::DbApplicationC prototype(L"ApplSurvey", ODM::DbApplicationC::AD_Survey, 10002);
        const ODM::DbApplicationRefC survey(ODM::DbApplicationC::CreateApplication(m_oTraverse.job, &prototype));
        survey->SetInstrumentSetup(m_oSetup);
        for (const auto& shot : sights.sideShots)
            station.sideShots.push_back(Store(shot, 0, survey)->GetResultTechPoint());
        TRA::StoreStation(m_oTraverse, station);
        m_oNext = TRA::ReadStations(m_oTraverse).back().targets.front()->GetTechnicalPoint();
    }

    TRA::MeasRefT Store(const SightT& sight, std::size_t reading, const ODM::DbApplicationRefC& application) const
    {
        using MeasT = SDI::WMXMeasDataC;
        const auto [hz, v, dist] = sight.readings[reading];
        const float instrumentHeight = m_oSetup->GetWMXSetupData().GetInstrumentHeight();
        MeasT data;
        data.ModifyMeasurementStatus(MeasT::MS_HorizontalAngle | MeasT::MS_VerticalAngle, 0);
        data.SetHorizontalAngle(MAT::AdjustAngle(hz + m_dOrientation));
        data.SetVerticalAngle(v);
        data.SetReflectorHeight(sight.reflectorHeight);
        data.SetOffsetRight(sight.offsetRight);
        SDI::PositionC position;
        if (dist > 0) {
            const auto reduced = MAT::ReduceDistance(dist, v, MAT::GetReduction(m_oCorrection->GetWMXCorrectionData()));
            data.ModifyMeasurementStatus(MeasT::MS_SlopeDistance | MeasT::MS_HorizontalDistance | MeasT::MS_HeightDiff,
                                         0);
            data.SetSlopeDistance(dist);
            data.SetHorizontalDistance(reduced.horizDist);
            data.SetHeightDiff(reduced.heightDiff + instrumentHeight - sight.reflectorHeight);
            MAT::Traverse(m_oSetup->GetStationTechPoint()->GetPosition(), MAT::ReduceToPoint(data), position, 0,
                          instrumentHeight);
        }
        const TRA::MeasRefT meas(ODM::DbWMXMeasurementC::CreateWMXMeasurement(m_oTraverse.job));
        meas->SetWMXMeasData(data);
        meas->SetApplication(application);
        meas->SetWMXInstrumentSetup(m_oSetup);
        meas->SetWMXCorrection(m_oCorrection);
        meas->SetResultTechPoint(
            AddPoint(sight.id, position, dist > 0 ? SDI::PositionC::CC_Measured : SDI::PositionC::CC_None));
        return meas;
    }

    const ODM::DbWMXCorrectionRefC m_oCorrection;
    TRA::SetupRefT m_oSetup;
    TRA::PointRefT m_oNext;
    double m_dOrientation = 0;
};
