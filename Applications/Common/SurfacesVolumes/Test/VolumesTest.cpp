#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Test/Histories.h"
#include "Applications/Common/SurfacesVolumes/Model.h"
#include "Applications/Common/SurfacesVolumes/Records.h"
#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/Test/FileLimit.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/StationBase/Test/TestSettings.h"
#include "Jobstore/DbFilter.h"
#include "Unitswap/Test/TestUtm.h"

#include <gmock/gmock.h>
#include <numbers>

extern "C" unsigned long Start16002(int, int);

namespace {
using namespace GUI;
using namespace SUV;
using SystemT = ABL::AppSystemInfoC;

// On the card, the triangulated surface "Heap": a pyramid of 100 m³ with the boundary A to D and the top T. The job
// also has X outside it, and K without a height.
class Volumes : public TestSettingsC {
protected:
    void SetUp() override
    {
        TestSettingsC::SetUp();
        Do([] { MakeTestJob(L"Quarry", SystemT::DEV_Card); });
        UseJob(L"Quarry", SystemT::DEV_Card);
        InJob([](auto& job) {
            for (const auto& [id, place] : std::map<StringC, TRI::NodeC>{{L"A", {0, 0, 1}},
                                                                         {L"B", {10, 0, 1}},
                                                                         {L"C", {10, 10, 1}},
                                                                         {L"D", {0, 10, 1}},
                                                                         {L"K", {3, 3, NAN}},
                                                                         {L"T", {5, 5, 4}},
                                                                         {L"X", {20, 5, 9}}})
                SMP::AddControlPoint(job, id, place.x, place.y, place.z);
            return true;
        });
        Do([] {
            SurVolModelC model;
            ASSERT_TRUE(model.m_oSurfaces.CreateSurface(L"Heap"));
            ASSERT_TRUE(model.GetSurface().AddPoints(Keys(L"ABCD"), KindT::Boundary));
            ASSERT_TRUE(model.GetSurface().AddPoints(Keys(L"T"), KindT::Surface));
            ASSERT_TRUE(model.Triangulate());
        });
    }

    static void UseJob(const StringC& name, SystemT::eDevicesT device)
    {
        Do([&] {
            ABL::JobHelperC job;
            ASSERT_TRUE(job.Open(name, device));
            EXPECT_TRUE(SystemT::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, *job.GetDatabaseInfo(), device));
        });
    }

    template <class F>
    static std::invoke_result_t<F, ODM::DbDatabaseC&> InJob(const F& work)
    {
        return Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin();
            auto result = work(*GetJob());
            transaction.Commit();
            return result;
        });
    }

    static PointRefT Point(wchar_t id) { return ABL::DBCommonFunctionsC::GetMain({id}, GetJob()); }

    static std::vector<PointKeyT> Keys(const StringC& ids)
    {
        std::vector<PointKeyT> keys;
        for (const auto id : ids)
            keys.push_back(Point(id).GetUniqueId());
        return keys;
    }

    static void Move(wchar_t id, double east, double north, double height)
    {
        InJob([=](auto& job) {
            auto model = SMP::AddControlPoint(job, L"model", east, north, height);
            Point(id)->SetPosition(model->GetPosition());
            model.DeleteObject();
            return true;
        });
    }

    static void Delete(wchar_t id)
    {
        InJob([=](auto&) { return Point(id)->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0), true; });
    }

    static std::vector<ODM::DbApplicationRefC> Records(ODM::DbDatabaseC& job, unsigned long type)
    {
        std::vector<ODM::DbApplicationRefC> records;
        for (const auto& record : ODM::DbApplicationExtentC(&job).Select(ODM::DbApplTypeFilterC(type)))
            records.push_back(record);
        return records;
    }

    // The first surface as the job has it, "ABCD/T": the boundary along its links, then the other points
    static StringC Stored()
    {
        return InJob([](auto& job) {
            const auto surface = Records(job, SURFACE_TYPE).at(0);
            const SurfaceAppResultsAccessorC record(*surface);
            const auto idOf = [](const PointRefT& p) { return p.IsNull() ? L"" : p->GetAbstractPoint()->GetPointId(); };
            StringC boundary, others;
            ODM::DbPointResultRefC link, last;
            unsigned long counts[2] = {};
            for (const auto& result : ODM::Each(surface->GetPointResultSet())) {
                const bool isBoundary = result->GetRoleName() == "Boundary";
                ++counts[isBoundary];
                if (!isBoundary)
                    others += idOf(result->GetTechnicalPoint());
                else if (result->GetTechnicalPoint() == record.FirstBoundaryPoint.Get())
                    link = result;
            }
            for (unsigned long i = 0; i < counts[1]; ++i) {
                const BoundaryPointResultsAccessorC links(*link);
                EXPECT_EQ(links.PreviousPointResultUniqueId.Get(), last.GetUniqueId());
                boundary += idOf(link->GetTechnicalPoint());
                last = std::exchange(
                    link, ODM::DbPointResultExtentC(&job).CreateRefForUniqueId(links.NextPointResultUniqueId));
            }
            EXPECT_TRUE(link.IsNull());
            EXPECT_EQ(idOf(record.LastBoundaryPoint), last.IsNull() ? L"" : idOf(last->GetTechnicalPoint()));
            EXPECT_EQ(record.NoSurfacePoints.Get(), counts[0]);
            EXPECT_EQ(record.NoBoundaryPoints.Get(), counts[1]);
            EXPECT_EQ(record.NoTotalPoints.Get(), counts[0] + counts[1]);
            return boundary + L'/' + others;
        });
    }

    static std::vector<double> StoredVolumes()
    {
        return InJob([](auto& job) {
            std::vector<double> volumes;
            for (const auto& record : Records(job, VOLUME_TYPE))
                volumes.push_back(std::round(VolumeAppResultsAccessorC(*record).VolumeTotal * 1000) / 1000);
            return volumes;
        });
    }

    void Start(const StringC& task, const StringC& expected)
    {
        On([] { Start16002(0, 0); });
        Expect(L"Volume Calculations Begin");
        Press({KEY_F1}, L"Volume Calculations Menu");
        TestScreen::Tap(task);
        Expect(expected);
    }
    void StartVolume() { Start(L"Compute Volume", L"No. of Triangles"); }
    void StartSurface() { Start(L"Triangulate Surface", L"Last Point ID"); }

    void StartBoundary()
    {
        StartSurface();
        Press({KEY_F1}, L"Boundary Definition");
    }

    static void AddOne(wchar_t id)
    {
        Press({KEY_F2}, L"Select Point");
        Press({static_cast<unsigned short>(id), KEY_F1});
    }

    static void Extra(const StringC& item)
    {
        Press({KEY_SHIFT, KEY_F5}, item);
        TestScreen::Tap(item);
    }

    static std::filesystem::path Card()
    {
        return std::filesystem::path(SystemT::GetDatabasePath(SystemT::DEV_Card, 0)) / "..";
    }
};

TEST_F(Volumes, KeepsLinksAndCountsThroughEveryChangeOfTheBoundary)
{
    StartBoundary();
    Press({KEY_F3});
    EXPECT_EQ(Stored(), L"ABCD/T");
    Press({KEY_F4, KEY_F4, KEY_F4, KEY_F4});
    EXPECT_EQ(Stored(), L"BCDA/T");
    Press({KEY_UP, KEY_UP, KEY_UP});
    AddOne(L'X');
    EXPECT_EQ(Stored(), L"BXCDA/T");
    AddOne(L'T');
    EXPECT_EQ(Stored(), L"BXTCDA/");
    Press({KEY_SHIFT, KEY_F4});
    Answer(L"Keep it", L"ABORT");
    Press({KEY_SHIFT, KEY_F4});
    Answer(L"Keep it", L"REMOV");
    EXPECT_EQ(Stored(), L"BXCDA/");
    AddOne(L'K');
    Answer(L"has no height", L"OK");
    AddOne(L'D');
    Answer(L"already", L"OK");
    Extra(L"Take all Points out");
    Answer(L"Take all points", L"KEEP");
    EXPECT_EQ(Stored(), L"/ABCDX");
    Extra(L"Add Points to Boundary");
    Press({KEY_F1});
    Answer(L"1 point(s) left out", L"OK");
    EXPECT_EQ(Stored(), L"ABCDTX/");
    Extra(L"Take all Points out");
    Answer(L"Take all points", L"REMOV");
    EXPECT_EQ(Stored(), L"/");
    Press({KEY_F3, KEY_F4, KEY_SHIFT, KEY_F4, KEY_F6, KEY_F1});
    Answer(L"(20009)", L"OK");
}

TEST_F(Volumes, StoresEveryPointOfALongListAndDeletesThemWithTheSurface)
{
    InJob([](auto& job) {
        for (int i = 0; i < 120; ++i)
            SMP::AddControlPoint(job, L"Z" + std::to_wstring(100 + i), 1 + i * 0.05, 2, 3);
        return true;
    });
    StartSurface();
    Press({KEY_F6, KEY_F3}, L"Select Point");
    Press({KEY_F1});
    Answer(L"6 point(s) left out", L"OK");
    EXPECT_EQ(Stored().size(), StringC(L"ABCD/TX").size() + 120 * 4);
    Press({KEY_SHIFT, KEY_F4, KEY_F6, KEY_F6});
    EXPECT_EQ(Value(L"Surface Points"), L"121");
    EXPECT_EQ(Value(L"Last Point ID"), L"Z218");
    Press({KEY_F6, KEY_SHIFT, KEY_F5});
    Answer(L"Remove all points", L"YES");
    EXPECT_EQ(Stored(), L"/");
    AddOne(L'A');
    Press({KEY_F6, KEY_F6, KEY_SHIFT, KEY_F4});
    Answer(L"Delete the surface", L"YES");
    Expect(L"Volume Calculations Menu");
    EXPECT_TRUE(InJob([](auto& job) { return ODM::DbPointResultExtentC(&job).IsEmpty() && !Point(L'A').IsNull(); }));
}

TEST_F(Volumes, AllPointsAreThoseOfKnownPlaces)
{
    Start(L"Survey Points", L"Choose Existing");
    Press({KEY_F1}, L"Survey Surface Points"); // puts station 1 at 0/0/0 into the job
    Press({KEY_F5}, L"Volume Calculations Menu");
    TestScreen::Tap(L"Triangulate Surface");
    Expect(L"Last Point ID");
    Press({KEY_F6, KEY_F3}, L"Select Point");
    EXPECT_FALSE(Screen().Contains(L"REF"));
    Press({KEY_F1});
    Answer(L"6 point(s) left out", L"OK");
    EXPECT_EQ(Stored(), L"ABCD/TX");
}

// D was also aimed at without a distance; that record has no place.
TEST_F(Volumes, ComputesNothingFromASurfaceThatHasLostAPoint)
{
    InJob([](auto& job) {
        return ODM::DbTechnicalPointC::CreateTechnicalPoint(&job)->SetAbstractPoint(Point(L'D')->GetAbstractPoint()),
               true;
    });
    StartVolume();
    Press({KEY_F1}, L"100.00");
    Press({KEY_ESC});
    Delete(L'B');
    Delete(L'D');
    Press({KEY_F1});
    Answer(L"2 point(s) deleted", L"OK");
    Expect(L"Volume Calculations Menu");
    EXPECT_EQ(Stored(), L"AC/T");
    EXPECT_EQ(StoredVolumes(), std::vector{100.0});
}

TEST_F(Volumes, TellsOfPointsThatHaveBeenChanged)
{
    StartVolume();
    Move(L'T', 5, 5, NAN);
    Press({KEY_F1});
    Answer(L"The point T of", L"OK");
    Move(L'T', 5, 5, 7);
    Move(L'B', 5, 20, 1);
    Press({KEY_F1});
    Answer(L"crosses itself", L"OK");
    Move(L'B', 0, 0, 1);
    Press({KEY_F1});
    Answer(L"(20002)", L"OK");
    Move(L'B', 10, 0, 1);
    Press({KEY_F1});
    Answer(L"have been changed", L"OK");
    Expect(L"Volume Results");
    EXPECT_EQ(StoredVolumes(), std::vector{200.0});
    EXPECT_EQ(Stored(), L"ABCD/T");
}

TEST_F(Volumes, GivesUpABoundaryWhoseLinksEndEarly)
{
    InJob([](auto& job) {
        const auto first = ODM::DbPointResultExtentC(&job).Select(ODM::DbPointResRolenameFilterC("Boundary"));
        BoundaryPointResultsAccessorC(*first.GetElement()).NextPointResultUniqueId = 0;
        return true;
    });
    StartVolume();
    Press({KEY_F1});
    Answer(L"boundary is lost", L"OK");
    Expect(L"Volume Calculations Menu");
    EXPECT_EQ(Stored(), L"/ABCDT");
    EXPECT_THAT(StoredVolumes(), testing::IsEmpty());
}

TEST_F(Volumes, LogsASurfaceWithoutBoundaryAndCountsItsDuplicates)
{
    Move(L'X', 5, 5, 9);
    StartBoundary();
    Press({KEY_SHIFT, KEY_F2}, L"Write Log File");
    Press({KEY_RIGHT, KEY_F1}, L"Boundary Definition");
    AddOne(L'X');
    Extra(L"Take all Points out");
    Answer(L"Take all points", L"KEEP");
    Press({KEY_F1});
    Answer(L"1 point(s) left out", L"OK");
    Expect(L"Triangulation Results");
    std::string log;
    ASSERT_TRUE(BSS::BIO::LoadFile(Card() / "Data/Volumes.txt", log));
    EXPECT_THAT(log, testing::HasSubstr("Volume To Zero Height = 200.0"));
}

TEST_F(Volumes, NeedsAReferenceHeight)
{
    StartVolume();
    Choose(L"Method", L"Surface to Height");
    Focus(L"To Height");
    Press({KEY_CE, KEY_F1});
    Answer(L"Enter the height first.", L"OK");
    Enter(L"5");
    Choose(L"Method", L"Surface to Point");
    Choose(L"To Point", L"K");
    Press({KEY_F1});
    Answer(L"has no height", L"OK");
    EXPECT_THAT(StoredVolumes(), testing::IsEmpty());
    Choose(L"Method", L"Surface to Height");
    Press({KEY_F1}, L"Volume Results");
    EXPECT_EQ(StoredVolumes(), std::vector{-300.0});
}

// X lies in a pit outside the boundary. What is typed stays when another program was open above.
TEST_F(Volumes, TheReferenceHeightIsTheLowestOfTheTrianglesOrTheOneTyped)
{
    Move(L'X', 20, 5, -40);
    On([] {
        SurVolModelC model;
        model.m_oSurfaces.LoadSurfaces();
        ASSERT_TRUE(model.GetSurface().LoadPoints());
        ASSERT_TRUE(model.GetSurface().AddPoints(Keys(L"X"), KindT::Surface));
        ASSERT_TRUE(model.Triangulate());
    });
    Answer(L"1 point(s) left out: they lie outside", L"OK");
    StartVolume();
    Choose(L"Method", L"Surface to Height");
    Press({KEY_F4});
    EXPECT_EQ(Value(L"To Height"), L"1.000 m");
    Fill(L"To Height", L"0.5");
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
    Press({KEY_ESC}, L"Method");
    EXPECT_EQ(Value(L"To Height"), L"0.500 m");
    Press({KEY_F1}, L"Volume Results");
    EXPECT_EQ(StoredVolumes(), std::vector{150.0});
}

TEST_F(Volumes, ChangesNothingOnAFullOrMissingCard)
{
    StartBoundary();
    {
        const FileLimitC full(0);
        Press({KEY_F4});
        Answer(L"7777", L"OK");
    }
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    Press({KEY_F4});
    Answer(L"No memory card", L"OK");
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    EXPECT_EQ(Stored(), L"ABCD/T");
    Press({KEY_F4});
    EXPECT_EQ(Stored(), L"BACD/T");
}

TEST_F(Volumes, ReplacesADrawingOnlyWithAWholeOneAndWhenAsked)
{
    const auto drawing = [] {
        std::string text;
        BSS::BIO::LoadFile(Card() / "Heap.dxf", text);
        return text;
    };
    ASSERT_TRUE(BSS::BIO::SaveFile(Card() / "Heap.dxf", "former"));
    StartBoundary();
    Press({KEY_F1, KEY_F4}, L"Store as DXF");
    Choose(L"Folder", L"Root");
    Press({KEY_F1});
    Answer(L"exists already", L"NO");
    Press({KEY_F1});
    {
        const FileLimitC full(500);
        Answer(L"exists already", L"YES");
        Answer(L"could not be", L"OK");
    }
    EXPECT_EQ(drawing(), "former");
    Press({KEY_F1});
    Answer(L"exists already", L"YES");
    Answer(L"has been written", L"OK");
    EXPECT_THAT(drawing(), testing::EndsWith("EOF\n"));
}

// The top is corrected from 4 to 7 m, also while the drawing is about to be written.
TEST_F(Volumes, DrawsPlacesAsTheyWereCorrectedAbove)
{
    StartBoundary();
    Press({KEY_F1}, L"Triangulation Results");
    for (const double top : {5., 7.}) {
        Press({KEY_F4}, L"Store as DXF");
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
        Move(L'T', 5, 5, top);
        Do([] { AppMgntC::GetApplication(CMD::ReflectorManagement)->Close(FunctionKeyI::EC_KEY_QUIT); });
        Expect(L"Triangulation Results");
    }
    Press({KEY_F4, KEY_F1});
    Answer(L"has been written", L"OK");
    std::string drawing;
    ASSERT_TRUE(BSS::BIO::LoadFile(Card() / "Data/Heap.dxf", drawing));
    EXPECT_THAT(drawing, testing::AllOf(testing::HasSubstr("\n7.0"), testing::Not(testing::HasSubstr("\n4.0"))));
}

TEST_F(Volumes, RefusesAFileNameThatLeavesItsFolder)
{
    InJob([](auto& job) {
        SurfaceAppResultsAccessorC(*Records(job, SURFACE_TYPE).at(0)).SurfaceName = L"../Out";
        return true;
    });
    StartBoundary();
    Press({KEY_F1, KEY_F4, KEY_F1});
    Answer(L"could not be", L"OK");
    EXPECT_FALSE(std::filesystem::exists(Card() / "Out.dxf"));
    Focus(L"File Name");
    Press({KEY_CE, KEY_F1});
    Answer(L"must be entered", L"OK");
}

TEST_F(Volumes, SurveysEachKindWithItsCodeAndEachPointOnce)
{
    const auto measure = [](const StringC& id, const StringC& code, double east) {
        Enter(id);
        if (!code.empty())
            Do([&] {
                DesktopC::GetCurrentController()->template GetModelAs<ABL::SurveyModelC>()->SetCodeValue(code, 3);
            });
        AimAt(east, 6, 2);
        return Measure().code;
    };
    Start(L"Survey Points", L"Choose Existing");
    Choose(L"Surface", L"Create New");
    Fill(L"Surface Name", L"HEAP");
    Press({KEY_F1});
    Answer(L"exists already", L"OK");
    Choose(L"Surface", L"Choose Existing");
    Press({KEY_F1}, L"Survey Surface Points");
    EXPECT_EQ(measure(L"S1", L"TOP", 4), L"TOP");
    Enter(L"E7");
    Press({KEY_F4}, L"Survey Boundary Points");
    EXPECT_EQ(Value(L"Point ID"), L"E7");
    EXPECT_EQ(measure(L"E1", L"FOOT", -3), L"FOOT");
    Press({KEY_F4}, L"Survey Surface Points");
    EXPECT_EQ(measure(L"S2", L"", 5), L"TOP");
    Press({KEY_F4}, L"Survey Boundary Points");
    Press({KEY_ESC}, L"Choose Surface");
    Press({KEY_F1}, L"Survey Boundary Points");
    EXPECT_EQ(measure(L"E1", L"", -3), L"FOOT");
    EXPECT_EQ(Stored(), L"ABCDE1/TS1S2");
}

// T, a post on the heap, is measured again as its corner.
TEST_F(Volumes, AKnownPointKeepsItsCodeToItselfAndMovesIntoTheBoundary)
{
    InJob([](auto& job) {
        const auto post =
            ABL::DBCommonFunctionsC::GetCode(L"POST", ODM::DbCodeDescriptorC::IU_PointCode, true, &job, false);
        return ABL::CodesStoreC(Point(L'T')).Store(post);
    });
    const auto measure = [](const StringC& id, double east) {
        Enter(id);
        AimAt(east, 5, 4);
        return Measure().code;
    };
    Start(L"Survey Points", L"Choose Existing");
    Press({KEY_F1}, L"Survey Surface Points");
    Do([] { DesktopC::GetCurrentController()->GetModelAs<ABL::SurveyModelC>()->SetCodeValue(L"TOP", 3); });
    Press({KEY_F4}, L"Survey Boundary Points");
    EXPECT_EQ(measure(L"T", 5), L"POST");
    EXPECT_EQ(Stored(), L"ABCDT/");
    EXPECT_EQ(measure(L"E1", -3), L"");
    Press({KEY_F4}, L"Survey Surface Points");
    EXPECT_EQ(measure(L"T", 5), L"POST");
    Enter(L"T");
    Press({KEY_F5}, L"Volume Calculations Menu");
    TestScreen::Tap(L"Survey Points");
    Expect(L"Choose Existing");
    Press({KEY_F1}, L"Survey Surface Points");
    EXPECT_EQ(measure(L"S1", 4), L"TOP");
    EXPECT_EQ(Stored(), L"ABCDTE1/S1");
}

TEST_F(Volumes, TakesThePointThatCountsAfterMeasuringAgain)
{
    Start(L"Survey Points", L"Choose Existing");
    Press({KEY_F1}, L"Survey Surface Points");
    for (const double height : {9, 2}) {
        Enter(L"S1");
        AimAt(5, 7, height);
        Measure();
    }
    Expect(L"Edit Point");
    Press({KEY_F4, KEY_F1}, L"Survey Surface Points");
    Press({KEY_F5}, L"Volume Calculations Menu");
    EXPECT_EQ(Stored(), L"ABCD/TS1");
    TestScreen::Tap(L"Triangulate Surface");
    Expect(L"Last Point ID");
    Press({KEY_F1}, L"Boundary Definition");
    Press({KEY_F1}, L"Triangulation Results");
    Press({KEY_F6});
    EXPECT_EQ(Value(L"Max Height"), L"4.000 m");
}

// The history that ends without the point is the last, and tells of it.
TEST_F(Volumes, ASurfaceFollowsItsPointsThroughTheirHistories)
{
    const auto isDone = std::make_shared<std::atomic<bool>>();
    On([=] {
        Histories::TestAll([](const auto& measured) -> Histories::SeeT {
            SurVolModelC model;
            EXPECT_TRUE(model.m_oSurfaces.CreateSurface(L"Top"));
            EXPECT_TRUE(model.GetSurface().AddPoints(std::array{measured.GetUniqueId()}, KindT::Surface));
            return [] {
                SurVolModelC later;
                later.m_oSurfaces.LoadSurfaces();
                EXPECT_TRUE(later.GetSurface().LoadPoints());
                const auto& points = later.GetSurface().GetPoints();
                return points.empty() ? std::nullopt
                                      : Histories::ToPlace(points.front().place.x, points.front().place.y);
            };
        });
        *isDone = true;
    });
    Answer(L"1 point(s) deleted", L"OK");
    EXPECT_TRUE(*isDone);
}

// As former versions have stored it: each measurement of T is a point, and one of them was wrong.
TEST_F(Volumes, OfTwoMeasurementsOfAPointASurfaceHasOne)
{
    Move(L'X', 4, 5, 7);
    Do([] {
        SurVolModelC model;
        model.m_oSurfaces.LoadSurfaces();
        ASSERT_TRUE(model.GetSurface().LoadPoints());
        ASSERT_TRUE(model.GetSurface().AddPoints(Keys(L"X"), KindT::Surface));
        ASSERT_TRUE(model.Triangulate());
    });
    InJob([](auto&) { return Point(L'X')->SetAbstractPoint(Point(L'T')->GetAbstractPoint()), true; });
    StartVolume();
    Press({KEY_F1});
    Answer(L"have been changed", L"OK");
    Expect(L"Volume Results");
    EXPECT_EQ(StoredVolumes(), std::vector{200.0});
    EXPECT_EQ(Stored(), L"ABCD/T");
}

// Expected: echo 47.4 9.6 | cs2cs -f %.5f EPSG:4326 EPSG:32632
TEST_F(Volumes, APointOfTheGnssAntennaNeedsACoordinateSystem)
{
    InJob([](auto&) {
        constexpr double DEGREE = std::numbers::pi / 180;
        Point(L'X')->SetPosition(SDI::PositionC(SDI::WGS84_GEODETIC, {47.4 * DEGREE, 9.6 * DEGREE, 450.6}));
        return true;
    });
    Do([] {
        SurVolModelC model;
        model.m_oSurfaces.LoadSurfaces();
        auto& surface = model.GetSurface();
        ASSERT_TRUE(surface.LoadPoints());
        EXPECT_EQ(surface.AddPoints(Keys(L"X"), KindT::Surface)->status, PlaceStatusT::NoPosition);
        CVT::UseUtm32();
        EXPECT_EQ(surface.AddPoints(Keys(L"X"), KindT::Surface)->status, PlaceStatusT::Usable);
        ASSERT_TRUE(surface.LoadPoints());
        const auto& place = surface.GetPoints().back().place;
        EXPECT_NEAR(place.x, 545273.72586, 1e-4);
        EXPECT_NEAR(place.y, 5249790.71566, 1e-4);
        EXPECT_NEAR(place.z, 450.6, 1e-4);
        EXPECT_TRUE(surface.HasMixedHeights());
    });
}
} // namespace
