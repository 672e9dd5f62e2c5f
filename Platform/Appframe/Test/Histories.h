#pragma once

#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Data/MeasuredLine.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/PointRank.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"
#include "Unitswap/Test/TestUtm.h"

#include <gtest/gtest.h>

// What happens to a point after somebody has kept one of its records: where does he see it then?
namespace Histories {
using PointRefT = ODM::DbTechnicalPointRefC;
using P = SDI::PositionC;

// In plan, from here on
inline constexpr double EAST = 500000, NORTH = 5400000, HEIGHT = 100;
struct PlaceT {
    double east, north;
};

// None: the point is gone
using SeeT = std::function<std::optional<PlaceT>()>;

inline ODM::DbDatabaseC* Job()
{
    return ABL::AppSystemInfoC::GetMeasJobDatabase(false);
}

inline std::optional<PlaceT> ToPlace(double east, double north)
{
    return PlaceT{east - EAST, north - NORTH};
}

inline P ToPosition(const PlaceT& place)
{
    return {SDI::LOCAL_GRID, {NORTH + place.north, EAST + place.east, HEIGHT}};
}

// The area "Plot" in the job; the point is its corner farthest from the origin, the others have none.
inline void StoreArea(const PointRefT& corner)
{
    ABL::TransactionManagerC::RunWrite([&] {
        GMP::Point3DC p;
        EXPECT_TRUE(ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(corner, p));
        const GMP::Point3DC a(EAST, NORTH), b(EAST + 1, NORTH);
        const auto area = GMP::MakeRef<GMP::Area2DC>(p.GetSpatialReference());
        for (const auto& side : {GMP::LineC(p, a), GMP::LineC(a, b), GMP::LineC(b, p)})
            area->AddSegment(side);
        auto* const feature = ODM::DbFeatureC::CreateFeature(Job());
        feature->SetFeatureId(L"Plot");
        feature->SetGeometry(area);
        feature->ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
        return true;
    });
}

inline PointRefT Measure(const StringC& id, const P& position, long source = P::CS_None)
{
    const auto model = UTL::MakeRef<ABL::SurveyModelC>();
    ABL::MeasResultsC results;
    results.SetModel(model.Get());
    results.SetPointAveragingAllowed(true);
    results.SetApplicationSource(source);
    model->SetPointId(id);
    model->SetPosition(position);
    EXPECT_TRUE(results.Store());
    return results.GetTechPointRef();
}

inline PointRefT Measure(const StringC& id, const PlaceT& place)
{
    return Measure(id, ToPosition(place));
}

inline void MeasureByGnss(const StringC& id, const PlaceT& place)
{
    auto position = ToPosition(place);
    position.GetCRS().SetHeightKind(SDI::CrsC::HK_Ellipsoidal);
    CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(position, position);
    position.SetInstrumentGroup(P::IG_Gnss);
    Measure(id, position);
}

inline void Type(const StringC& id, const PlaceT& place)
{
    auto position = ToPosition(place);
    position.SetCoordinateClass(P::CC_Control);
    ABL::TransactionManagerC::RunWrite([&] { return !ABL::WriteNewPoint(Job(), id, position).IsNull(); });
}

// As the key USE does
inline void LeaveOut(const PointRefT& measured)
{
    ABL::TransactionManagerC::RunWrite([&] {
        ODM::SetUsed(*measured, false);
        ABL::AverageHelperC::WriteAverages(measured->GetAbstractPoint()->GetPointId(), Job());
        return true;
    });
}

inline void Delete(const PointRefT& point)
{
    ABL::TransactionManagerC::RunWrite([&] {
        ABL::DeletePoint(point, Job());
        return true;
    });
}

// Empty, with points in UTM
inline void UseNewJob(int usage, long averaging)
{
    static int s_iNumber = 0;
    constexpr auto MEMORY = ABL::AppSystemInfoC::DEV_Internal;
    ODM::DbConnectionC connection;
    ABL::ConnectToJobs(connection, MEMORY);
    ODM::DbDatabaseInfoC job;
    job.SetJobName(L"History " + std::to_wstring(++s_iNumber));
    connection.CreateDatabase(job);
    EXPECT_TRUE(ABL::AppSystemInfoC::SetActiveJob(usage, job, MEMORY));
    ABL::TransactionManagerC::RunWrite([&] {
        Job()->GetJobObject()->SetAveragingMode(averaging);
        return true;
    });
    CVT::UseUtm32();
}

struct HistoryT {
    const char* name;
    long averaging;
    std::function<void(const PointRefT& first)> happen;
    std::optional<PlaceT> seen;
};

inline std::vector<HistoryT> GetAll()
{
    using enum ODM::DbJobC::AveragingModeEnumT;
    const auto again = [] { return Measure(L"P", PlaceT{12, 20}); };
    const auto leaveFirstOut = [=](const PointRefT& first) {
        again();
        LeaveOut(first);
    };
    const auto deleteMean = [] { Delete(ABL::DBCommonFunctionsC::GetMain(L"P", Job())); };
    const auto measureInOtherJob = [](const PointRefT&) {
        ABL::JobHelperC kept; // as the reader's screen would
        kept.Open(ABL::JobHelperC::JUT_MeasJob);
        const auto own = *ABL::AppSystemInfoC::GetMeasJobDbInfo();
        UseNewJob(ABL::JobHelperC::JUT_MeasJob, AV_Average);
        Measure(L"P", PlaceT{50, 20});
        const auto other = *ABL::AppSystemInfoC::GetMeasJobDbInfo();
        ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, own, ABL::AppSystemInfoC::DEV_Internal);
        ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_DataJob, other, ABL::AppSystemInfoC::DEV_Internal);
    };
    return {
        {"measured again", AV_Average, [=](auto&) { again(); }, PlaceT{11, 20}},
        {"measured again, the first left out", AV_Average, leaveFirstOut, PlaceT{12, 20}},
        {"measured again, the first left out, the mean deleted", AV_Average,
         [=](auto& first) {
             leaveFirstOut(first);
             deleteMean();
         },
         PlaceT{12, 20}},
        {"measured again without averaging", AV_Off, [=](auto&) { again(); }, PlaceT{12, 20}},
        {"measured again and compared, that one left out", AV_Absolute, [=](auto&) { LeaveOut(again()); },
         PlaceT{10, 20}},
        {"typed", AV_Average,
         [](auto&) {
             Type(L"P", {30, 20});
         },
         PlaceT{30, 20}},
        {"measured again by GNSS", AV_Off,
         [](auto&) {
             MeasureByGnss(L"P", {12, 20});
         },
         PlaceT{12, 20}},
        {"measured again, the first deleted", AV_Average,
         [=](auto& first) {
             again();
             Delete(first);
         },
         PlaceT{12, 20}},
        {"staked", AV_Average,
         [](auto&) {
             Measure(L"P", ToPosition({10.3, 20}), P::CS_Stakeout);
         },
         PlaceT{10, 20}},
        {"there in another job too", AV_Average, measureInOtherJob, PlaceT{10, 20}},
        {"deleted", AV_Average, [](auto& first) { Delete(first); }, std::nullopt},
    };
}

// P is measured at 10/20 in a new job. The reader keeps that record, and answers the function that tells where he sees
// P when its history has happened. Without run it all takes place here, which must be the screen thread; else run takes
// the history there, each step by itself.
using RunT = std::function<void(const std::function<void()>& step)>;
inline void TestAll(
    const std::function<SeeT(const PointRefT& measured)>& keep, const RunT& run = [](const auto& step) { step(); })
{
    for (const auto& history : GetAll()) {
        SCOPED_TRACE(history.name);
        PointRefT first;
        run([&] { UseNewJob(ABL::JobHelperC::JUT_MeasJob, history.averaging); });
        run([&] { first = Measure(L"P", PlaceT{10, 20}); });
        const auto see = keep(first);
        run([&] { history.happen(first); });
        run(CVT::UseUtm32); // another job has another system
        const auto seen = see();
        EXPECT_EQ(seen.has_value(), history.seen.has_value());
        if (seen && history.seen) {
            EXPECT_NEAR(seen->east, history.seen->east, 0.001);
            EXPECT_NEAR(seen->north, history.seen->north, 0.001);
        }
    }
    run([] { CVT::SetActiveTransformationSet({}); });
}
} // namespace Histories
