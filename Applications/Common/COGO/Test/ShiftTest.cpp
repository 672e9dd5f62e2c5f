#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Applications/Common/COGO/Shift/ShiftRotateScale.h"
#include "Applications/Common/COGO/Test/TestCogo.h"
#include "Applications/Common/COGO/Test/TestGeometry.h"
#include "Baselink/Hardware.h"
#include "Jobstore/PointRank.h"
#include "Screenkit/Application.h"

extern "C" unsigned long Start10028(int, int);

namespace {
using namespace GUI;
using COG::At;
using P = SDI::PositionC;
using testing::ElementsAre;
constexpr unsigned short NO = KEY_F4, YES = KEY_F6;
constexpr auto RECORD = "CogoShiftRotateScaleApplResultsC";

class Shifting : public TestCogoC {
protected:
    // In the measurement job, with two attributes
    static void AddCode(const StringC& id, const StringC& description, const StringC& group = {}, double most = 100)
    {
        Write([&] {
            const auto code =
                ABL::DBCommonFunctionsC::GetCode(id, ODM::DbCodeDescriptorC::IU_PointCode, true, nullptr, false);
            code->SetDescription(description);
            for (const long sequence : {0, 1}) {
                auto& attribute = *ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(COG::GetJob());
                attribute.SetCodeDescriptor(code);
                attribute.SetSequence(sequence);
                attribute.SetDefaultValue({ODM::DbVariantC::VT_Long, 0});
                attribute.SetMaximum({ODM::DbVariantC::VT_Double, most});
            }
            if (!group.empty()) {
                code->SetCodeGroup(ODM::DbCodeGroupC::CreateCodeGroup(COG::GetJob()));
                code->GetCodeGroup()->SetName(group);
            }
        });
    }

    static void Code(const COG::PointRefT& point, const StringC& code, const std::vector<StringC>& values)
    {
        Write([&] {
            ABL::CodesStoreC(point).Store(
                ABL::DBCommonFunctionsC::GetCode(code, ODM::DbCodeDescriptorC::IU_PointCode, false, nullptr, false),
                &values);
        });
    }

    // Code, group and values
    static StringC CodeOf(const StringC& id)
    {
        StringC text;
        Read([&] {
            const auto code = ABL::CodesStoreC::GetCodeInstance(ABL::DBCommonFunctionsC::GetMain(id, COG::GetJob()));
            if (code.IsNull())
                return;
            const auto group = code->GetDescriptor()->GetCodeGroup();
            text = code->GetDescriptor()->GetCodeId() + (group.IsNull() ? L"" : L"/" + group->GetName());
            for (const auto& value : ABL::CodesStoreC::GetAttributeValues(code))
                text += L"," + value;
        });
        return text;
    }

    static void UseJob(const StringC& name)
    {
        ODM::DbDatabaseInfoC job;
        job.SetJobName(name);
        Do([&] {
            ABL::AppSystemInfoC::SetActiveJob(ABL::JobHelperC::JUT_MeasJob, job, ABL::AppSystemInfoC::DEV_Internal);
        });
    }

    static std::vector<StringC> Listed()
    {
        return Do([] {
            std::vector<StringC> ids;
            const auto* const model = DesktopC::GetCurrentController()->GetModelAs<COG::ShiftRotateScaleModelC>();
            for (const auto& entry : model->m_oPointList.GetEntries())
                ids.push_back(entry.id);
            return ids;
        });
    }

    static void AddRange(const StringC& first, const StringC& last)
    {
        Press({KEY_SHIFT, KEY_F5}, L"by Range");
        Fill({first, last});
        Press({KEY_F1}, L"added");
    }

    static void AddAll() { Press({KEY_F2, KEY_F1}, L"added"); }

    // From the first page to the store screen
    static void ShiftEast(const StringC& metres)
    {
        Press({KEY_F6});
        Fill({L"", metres});
        Press({KEY_F1}, L"Store in Job");
    }

    static void StoreWith(const StringC& prefix)
    {
        Fill({L"", L"", prefix});
        Press({KEY_F1}, L"Points Skipped");
    }

    static void Open(short page)
    {
        Do([=] {
            static_cast<TabbedControllerC*>(DesktopC::GetCurrentController())->GetTabbedDialog()->SelectPage(page);
        });
    }

    static void Leave() { Press({KEY_SHIFT, KEY_F6}, L"Main Menu"); }

    static void AddPair(const StringC& source, const StringC& target)
    {
        Press({KEY_F2}, L"Match Type");
        Fill({source, target});
        Press({KEY_F1});
    }
};

TEST_F(Shifting, ListsEachPointOnceAndKeepsTheList)
{
    for (const auto* id : {L"10", L"2", L"1", L"1A", L"B7", L"12C", L"D1", L"5000000000000002", L"4294967298"})
        Add(id, 0, 0, 0);
    Start(Shift);
    AddRange(L"10", L"1");
    AddRange(L"1", L"10");
    EXPECT_THAT(Listed(), testing::UnorderedElementsAre(L"1", L"2", L"10"));
    Press({KEY_SHIFT, KEY_F4});
    Press({KEY_F4, KEY_SHIFT, KEY_F5});
    Fill({L"5000000000000001", L"5000000000000003"});
    Press({KEY_F3}, L"1 point(s) added");
    Fill({L"A", L"C"});
    Press({KEY_F1}, L"3 point(s) added");
    EXPECT_THAT(Listed(), ElementsAre(L"5000000000000002", L"1A", L"12C", L"B7"));

    Press({KEY_F3}, L"Select Point");
    HostC::Type(L"12C");
    Press({KEY_F1}, L"1 point(s) added");
    Press({KEY_UP, KEY_F4, KEY_F4});
    EXPECT_THAT(Listed(), ElementsAre(L"5000000000000002", L"12C"));
    Leave();
    Write([] { ABL::DBCommonFunctionsC::GetMain(L"5000000000000002", COG::GetJob())->ModifyStatus(1, 0); });
    Start(Shift);
    EXPECT_THAT(Listed(), ElementsAre(L"12C"));
}

TEST_F(Shifting, ARangeOfIdsWithLettersFollowsTheirNumbers)
{
    for (const auto* id : {L"A1", L"A2", L"A9", L"a10", L"A11", L"B3", L"5"})
        Add(id, 0, 0, 0);
    Start(Shift);
    AddRange(L"A2", L"A10");
    EXPECT_THAT(Listed(), ElementsAre(L"A2", L"A9", L"a10"));
}

TEST_F(Shifting, ARangePassesOverAStationThatWasNeverSetUp)
{
    const auto station = Put(L"1", P::CC_Reference, At(0, 0, 0));
    Write([&] { ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(COG::GetJob())->SetStationTechPoint(station); });
    Add(L"2", 10, 20, 0);
    Start(Shift);
    AddRange(L"1", L"2");
    EXPECT_THAT(Listed(), ElementsAre(L"2"));
}

TEST_F(Shifting, AsksForWhatIsMissingAndScalesAboutTheBasePoint)
{
    AddParcel();
    Start(Shift);
    Press({KEY_F1});
    Dismiss(L"Choose the points");
    AddRange(L"B", L"D");
    Press({KEY_F6});
    Fill({L">>", L"A", L"D"});
    EXPECT_EQ(Value(L"ΔEasting") + Value(L"ΔHeight"), L"100.000 m");
    Open(3);
    Fill({L"", L"2.5", L">"});
    Press({KEY_F1}, L"outside 0 to 2");
    Press({NO}, L"Use Base Point");
    Press({KEY_UP});
    Enter(L"1.001");
    Press({KEY_F1}, L"shifts are missing");
    Press({NO}, L"ΔNorthing");
    EXPECT_EQ(Focus(), L"Method");
    Press({KEY_F1}, L"shifts are missing");
    Press({YES});
    Dismiss(L"need a rotation point");
    EXPECT_EQ(Focus(), L"Rotation Point");
    Fill({L"B"});
    Press({KEY_F1}, L"shifts are missing");
    Press({YES}, L"Store in Job");
    Press({KEY_F1}, L"keep their ids in this job");
    Press({NO}, L"Store in Job");
    StoreWith(L"N");
    ExpectPoint(L"NB", 180, 40, 105);
    ExpectPoint(L"NC", 119.94, 70.03, 103);
    ExpectPoint(L"ND", 200.02, -40.08, NAN);
    const auto stored = Stored(L"NB").at(0).position;
    EXPECT_EQ(std::tuple(stored.GetCoordinateClass(), stored.GetCoordinateSubClass(), stored.GetCoordinateSourcePos()),
              std::tuple(15, 7, 43));
    const auto record = Records(RECORD).at(0);
    EXPECT_EQ(record.Keys(),
              "_EastingShift _HeightShift _NoOfPtsCreated _NoOfPtsSkipped _NorthingShift _Rotation _Scale _Task");
    EXPECT_EQ(std::tuple(record.Number("_EastingShift"), record.Number("_Scale"), record.Number("_NoOfPtsCreated")),
              std::tuple(100, 1.001, 3));
}

TEST_F(Shifting, TakesAllThreeShiftsFromAnInverse)
{
    AddParcel();
    Start(Shift);
    Press({KEY_F6, KEY_DOWN, KEY_DOWN, KEY_F2}, L"Inverse Pt to Pt");
    Press({KEY_F1}, L"Enter Shifts");
    EXPECT_EQ(Value(L"ΔEasting") + Value(L"ΔNorthing") + Value(L"ΔHeight"), L"80.000 m60.000 m5.000 m");
    Press({KEY_F4}, L"ΔNorthing [m]");
    Press({KEY_ESC, KEY_SHIFT, KEY_F4}, L"Multiply by");
    Fill({L"-2"});
    Press({KEY_F1}, L"-120.000 m");
    Press({KEY_F6, KEY_DOWN, KEY_DOWN, KEY_F4}, L"Last Inverses");
    Press({KEY_F1}, L"59.0334 g");
}

// D has no height, and the bench mark nothing else.
TEST_F(Shifting, KeepsWhatAnInverseDoesNotHave)
{
    AddParcel();
    Put(L"BM", P::CC_Control, {{4, 1, 2}, {0, 0, 110}});
    Start(Shift);
    Press({KEY_F6, KEY_DOWN, KEY_DOWN, KEY_DOWN});
    Enter(L"1.25");
    Press({KEY_F2}, L"Inverse Pt to Pt");
    Fill({L"A", L"D"});
    Press({KEY_F1}, L"Enter Shifts");
    EXPECT_EQ(Value(L"ΔEasting") + Value(L"ΔNorthing") + Value(L"ΔHeight"), L"100.000 m-20.000 m1.250 m");
    Press({KEY_F2}, L"Inverse Pt to Pt");
    Fill({L"A", L"BM"});
    Press({KEY_F1}, L"Enter Shifts");
    EXPECT_EQ(Value(L"ΔEasting") + Value(L"ΔNorthing") + Value(L"ΔHeight"), L"100.000 m-20.000 m10.000 m");
}

// By two points that were proposed anew
TEST_F(Shifting, IsNotWhatHasNeverShown)
{
    AddParcel();
    Start(Shift);
    Press({KEY_F6});
    Fill({L">>"});
    Leave();
    Start(Shift);
    AddRange(L"B", L"B");
    Open(2);
    Fill({L"", L"A", L"100"});
    Press({KEY_F1}, L"Store in Job");
    StoreWith(L"N");
    ExpectPoint(L"NB", 60, -80, 105);
}

TEST_F(Shifting, BeginsAnewWhenAPointOfItsListIsCorrectedAbove)
{
    AddParcel();
    Start(Shift);
    AddRange(L"B", L"C");
    ShiftEast(L"10");
    Above([] {});
    Expect(L"Store in Job");
    Above([] { Put(L"C", P::CC_Control, At(25, 90, 103)); });
    Press({KEY_F1}, L"Store in Job");
    StoreWith(L"N");
    ExpectPoint(L"NB", 90, 60, 105);
    ExpectPoint(L"NC", 35, 90, 103);
}

TEST_F(Shifting, ListsItsPointsUnderTheNamesThatTheyHaveNow)
{
    AddParcel();
    Start(Shift);
    AddRange(L"B", L"C");
    Above([] {
        Write([] { ABL::DBCommonFunctionsC::GetMain(L"C", COG::GetJob())->GetAbstractPoint()->SetPointId(L"C7"); });
    });
    EXPECT_THAT(Listed(), testing::ElementsAre(L"B", L"C7"));
}

TEST_F(Shifting, TakesWhatCountsForAPointWhoseMeasurementWasLeftOutSince)
{
    const auto wrong = Put(L"1", P::CC_Measured, At(9, 9, 100));
    Start(Shift);
    AddAll();
    Leave();
    Put(L"1", P::CC_Measured, At(0, 0, 100));
    Write([&] {
        ODM::SetUsed(*wrong, false);
        ABL::AverageHelperC::WriteAverages(L"1", COG::GetJob());
    });
    Start(Shift);
    ShiftEast(L"10");
    StoreWith(L"N");
    Read([] {
        const auto point = ABL::DBCommonFunctionsC::GetMain(L"N1", COG::GetJob());
        EXPECT_TRUE(COG::IsAt(point->GetPosition(), 10, 0, 100));
    });
}

TEST_F(Shifting, MakesOnePointOfTwoUnderNoIdentifier)
{
    Put(L"N-COLUMN-0017", P::CC_Measured, At(0, 0, 100));
    Put(L"S-COLUMN-0017", P::CC_Measured, At(0, 9, 100));
    Start(Shift);
    AddAll();
    ShiftEast(L"10");
    Fill({L"", L"", L"NEW_"});
    Press({KEY_F1});
    Dismiss(L"both become NEW_-COLUMN-0017");
    Fill({L"NEW"});
    Press({KEY_F1}, L"Points Skipped");
    ExpectPoint(L"NEWN-COLUMN-0017", 10, 0, 100);
    ExpectPoint(L"NEWS-COLUMN-0017", 10, 9, 100);
}

TEST_F(Shifting, ScalesAGroundDistanceWhereThePointsAre)
{
    Add(L"A", 0, 0, 500);
    Do(COG::UseUtm32);
    Configure([](auto& config) { config.m_eDistanceKind = COG::DistanceKindT::Ground; });
    Start(Shift);
    AddAll();
    Press({KEY_F6});
    Fill({L">", L"40.96655294", L"1000.354758"});
    Press({KEY_F1}, L"Store in Job");
    StoreWith(L"N");
    ExpectPoint(L"NA", 600, 800, 500);
}

TEST_F(Shifting, StoresEachClassItsOwnWayAndNothingTwice)
{
    Put(L"1", P::CC_Measured, At(0, 0, 100));
    Put(L"1", P::CC_Measured, At(0.02, 0, 100));
    const auto wrong = Put(L"1", P::CC_Measured, At(9, 9, 100));
    const auto apart = Put(L"1", P::CC_Measured, At(5, 5, 100));
    Write([&] { wrong->ModifyStatus(1, 0), apart->ModifyAveragingStatus(1, 0), apart->ModifyStatus(8 | 32, 0); });
    for (const auto* id : {L"2", L"N2"})
        Put(id, P::CC_Reference, At(0, 0, 100));
    for (const auto* id : {L"3", L"N3", L"4", L"N4", L"5", L"N5"})
        Add(id, 0, 0, 100);
    Put(L"6", P::CC_None, {});
    Put(L"7", P::CC_Control, {{SDI::CrsC::SK_Ellipsoidal, 0L, 1L}, {0.8, 0.1, 100}});
    Start(Shift);
    AddRange(L"1", L"7");
    ShiftEast(L"10");
    Fill({L"", L"", L"N"});
    Press({KEY_F1}, L"N3 exists already as CTRL");
    Press({KEY_ESC}, L"N4 exists already");
    Press({KEY_F5}, L"Points Skipped");
    EXPECT_EQ(Value(L"Points Created") + L" " + Value(L"Points Skipped"), L"5 4");
    ExpectPoint(L"N2", 0, 0, 100);
    ExpectPoint(L"N3", 0, 0, 100);
    ExpectPoint(L"N4", 10, 0, 100);
    ExpectPoint(L"N5", 10, 0, 100);
    const auto family = Stored(L"N1");
    ASSERT_EQ(family.size(), 4U);
    EXPECT_EQ(family[2].position.GetCoordinateClass(), P::CC_Averaged);
    EXPECT_TRUE(COG::IsAt(family[2].position, 10.01, 0, 100));
    EXPECT_EQ(family[3].status, 8U);

    // The next run has its own list.
    Press({KEY_F1, KEY_F6, KEY_F6, KEY_F6, KEY_SHIFT, KEY_F4});
    AddRange(L"3", L"3");
    Press({KEY_F1}, L"Store in Job");
    StoreWith(L"M");
    EXPECT_EQ(Value(L"Points Created"), L"1");
    EXPECT_THAT(Stored(L"M1"), testing::IsEmpty());
}

TEST_F(Shifting, AMeasurementThatWasLeftOutStaysSoInTheNewPoint)
{
    Put(L"1", P::CC_Measured, At(0, 0, 100));
    const auto wrong = Put(L"1", P::CC_Measured, At(9, 9, 100));
    Write([&] {
        ODM::SetUsed(*wrong, false);
        ABL::AverageHelperC::WriteAverages(L"1", COG::GetJob());
    });
    Start(Shift);
    AddAll();
    ShiftEast(L"10");
    StoreWith(L"N");
    Read([] {
        const auto point = ABL::DBCommonFunctionsC::GetMain(L"N1", COG::GetJob());
        EXPECT_TRUE(COG::IsAt(point->GetPosition(), 10, 0, 100));
    });
}

TEST_F(Shifting, ACorrectedRunReplacesItsPointsOrIsAveragedWithThem)
{
    const auto run = [](const StringC& east) {
        Press({KEY_F1});
        Enter(east);
        Press({KEY_F1}, L"Store in Job");
        Press({KEY_F1});
    };
    Put(L"1", P::CC_Measured, At(0, 0));
    Put(L"2", P::CC_Measured, At(0, 50));
    Put(L"3", P::CC_Control, At(20, 50));
    Put(L"4", P::CC_Reference, At(30, 50));
    Put(L"N2", P::CC_Measured, At(10, 50)); // was measured, and stays
    Start(Shift);
    AddRange(L"1", L"4");
    ShiftEast(L"10");
    Fill({L"", L"", L"N"});
    Press({KEY_F1}, L"to 0.000 m apart");
    Press({YES}, L"Points Skipped");
    run(L"-10");
    Expect(L"exist already");
    Expect(L"to 20.000 m apart");
    HostC::SaveScreenshot("shift-known-ids.png");
    Press({NO}, L"Store in Job");
    Press({KEY_F1}, L"exist already");
    Press({KEY_F2}, L"Points Skipped");
    Expect(L"out of averaging limit: 1");
    ExpectPoint(L"N1", -10, 0, NAN);
    ExpectPoint(L"N3", 10, 50, NAN);
    ExpectPoint(L"N4", 20, 50, NAN);
    EXPECT_EQ(Stored(L"N2").size(), 3U); // with the mean

    run(L"-12");
    Press({YES}, L"N3 exists already");
    Press({KEY_F4}, L"Points Skipped");
    Expect(L"out of averaging limit: 2");
    EXPECT_NEAR(Stored(L"N1").back().position.GetEast(), EAST - 11, MM);
}

// What refers to a point, as a setup or a plane, goes on with its record.
TEST_F(Shifting, MovesPointsInPlaceAndThoseThatTakeEachOthersIds)
{
    const auto isSame = [](const StringC& id, const COG::PointRefT& point) {
        return Do([&] { return ABL::DBCommonFunctionsC::GetMain(id, COG::GetJob()) == point; });
    };
    AddCode(L"TREE", L""), AddCode(L"POLE", L"");
    const auto a = Put(L"A", P::CC_Control, At(0, 0)), na = Put(L"NA", P::CC_Control, At(50, 0));
    Code(a, L"TREE", {L"1", L"2"});
    Code(na, L"POLE", {L"3", L"4"});
    Start(Shift);
    AddAll();
    ShiftEast(L"10");
    Fill({L"", L"", L"N"});
    Press({KEY_F1}, L"NA exists already");
    Press({KEY_F6}, L"Points Skipped");
    ExpectPoint(L"NA", 10, 0, NAN);
    ExpectPoint(L"NNA", 60, 0, NAN);
    EXPECT_EQ(CodeOf(L"NA") + L" " + CodeOf(L"NNA"), L"TREE,1,2 POLE,3,4");
    EXPECT_TRUE(isSame(L"NA", na));

    Press({KEY_F1});
    EXPECT_THAT(Listed(), ElementsAre(L"A", L"NA"));
    Press({KEY_F1}, L"Store in Job");
    Fill({L"", L">"});
    Press({KEY_F1}, L"keep their ids in this job");
    Press({YES}, L"A exists already");
    Press({KEY_F5}, L"Points Skipped");
    ExpectPoint(L"A", 10, 0, NAN);
    ExpectPoint(L"NA", 20, 0, NAN);
    EXPECT_EQ(CodeOf(L"A"), L"TREE,1,2");
    EXPECT_TRUE(isSame(L"A", a));
}

// A station was computed from both.
TEST_F(Shifting, AStationThatWasComputedFromPointsMovedInPlaceIsNamedOnce)
{
    const auto station = Put(L"FREE", P::CC_Reference, At(20, 30));
    const std::vector targets = {Put(L"A", P::CC_Control, At(0, 0)), Put(L"B", P::CC_Control, At(50, 0))};
    Write([&] {
        const ODM::DbWMXInstrumentSetupRefC setup(ODM::DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(COG::GetJob()));
        setup->SetStationTechPoint(station);
        const ODM::DbApplicationC prototype(L"ApplSetup", ODM::DbApplicationC::AD_Survey, 0);
        const ODM::DbApplicationRefC application(ODM::DbApplicationC::CreateApplication(COG::GetJob(), &prototype));
        application->SetInstrumentSetup(setup);
        ODM::DbSetupApplResultsAccessorC results;
        results.AttachApplResult(application.Ptr());
        results.SetResultInfo(results.RI_All);
        for (const auto& target : targets) {
            const ODM::DbPointResultRefC result(ODM::DbPointResultC::CreatePointResult(COG::GetJob()));
            result->SetApplication(application);
            result->SetTechnicalPoint(target);
        }
    });
    Start(Shift);
    AddRange(L"A", L"B");
    ShiftEast(L"10");
    Press({KEY_F1}, L"keep their ids in this job");
    Press({YES}, L"A exists already");
    Press({KEY_F5}, L"FREE was computed from points");
    Press({KEY_F4}, L"Points Skipped");
}

TEST_F(Shifting, BringsCodesRecordAndLogIntoAnotherJob)
{
    Do([] { MakeTestJob(L"Town"); });
    AddCode(L"POLE", L"Mast"), AddCode(L"WELL", L"Well", {}, 5);
    UseJob(L"Site");
    AddCode(L"TREE", L"Tree", L"Green"), AddCode(L"POLE", L"Pole"), AddCode(L"WELL", L"Well");
    const std::tuple<StringC, StringC, std::vector<StringC>, StringC> cases[] = {
        {L"1", L"TREE", {L"7", L"8"}, L"TREE/Green,7,8"},
        {L"2", L"TREE", {L"9"}, L"TREE/Green,9,"},
        {L"3", L"POLE", {L"1", L"1"}, L""},
        {L"4", L"WELL", {L"4", L"5"}, L"WELL,4,5"},
        {L"5", L"WELL", {L"4", L"6"}, L""}};
    for (const auto& [id, code, values, arrives] : cases)
        Code(Put(id, P::CC_Measured, At(0, 0, 100)), code, values);
    Put(L"1", P::CC_Measured, At(0, 0.02, 100));
    const auto folder =
        std::filesystem::path(ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0));
    std::filesystem::remove(folder / "cogo.txt");
    Do([&] {
        auto shift = std::make_unique<COG::ShiftRotateScaleControllerC>();
        shift->GetConfig().SetLogFileGen(true);
        shift->GetConfig().SetLogFileName(L"cogo.txt");
        shift->GetConfig().SetLogFilePath(folder.wstring());
        AppMgntC::ShowController(std::move(shift));
    });
    AddAll();
    ShiftEast(L"10");
    Fill({L">", L">"});
    Press({KEY_F1}, L"Points Skipped");
    Press({KEY_F6});
    Leave();
    EXPECT_THAT(Records(RECORD), testing::IsEmpty());
    ExpectPoint(L"2", 0, 0, 100);

    UseJob(L"Town");
    for (const auto& [id, code, values, arrives] : cases)
        EXPECT_EQ(CodeOf(id), arrives);
    EXPECT_TRUE(COG::IsAt(Stored(L"1").at(2).position, 10, 0.01, 100));
    EXPECT_EQ(Records(RECORD).at(0).Number("_NoOfPtsCreated"), 6);
    std::ostringstream log;
    log << std::ifstream(folder / "cogo.txt").rdbuf();
    EXPECT_THAT(log.str(), testing::HasSubstr("Easting Shift = 10.0"));
}

TEST_F(Shifting, StoresNothingWhileTheCardIsOut)
{
    auto& hardware = BSS::HAL::SimulationC::Instance();
    Do([] { MakeTestJob(L"Card", ABL::AppSystemInfoC::DEV_Card); });
    Add(L"A", 0, 0, 100);
    Start(Shift);
    AddAll();
    ShiftEast(L"10");
    Fill({L"", L"", L"N"});
    hardware.InsertCard(false);
    Press({KEY_F1});
    Dismiss(L"No memory card");
    EXPECT_THAT(Stored(L"NA"), testing::IsEmpty());
    Do([&] { hardware.InsertCard(true); }); // followed before the next key
    Press({KEY_F1}, L"Points Skipped");
    ExpectPoint(L"NA", 10, 0, 100);
}

TEST_F(Shifting, TellsOfAReceivingJobThatHasGone)
{
    Do([] { MakeTestJob(L"Town"); });
    const auto name = Do([] { return COG::GetJob()->GetDBName(); });
    UseJob(L"Site");
    Add(L"A", 0, 0, 100);
    Start(Shift);
    AddAll();
    ShiftEast(L"10");
    Fill({L">", L">"});
    const std::filesystem::path folder = ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0);
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        if (file.path().stem() == name)
            std::filesystem::remove(file);
    }
    Press({KEY_F1});
    Dismiss(L"be opened");
    EXPECT_EQ(Screen().title, L"Store Transformed Points");
    ExpectPoint(L"A", 0, 0, 100);
}

TEST_F(Shifting, ByMatchedPointsSpreadsTheResidualsAndRecordsThePairs)
{
    Add(L"1", 0, 0, 100), Add(L"2", 100, 0, 100), Add(L"3", 0, 100, NAN);
    Add(L"K1", 10, 0, 105), Add(L"K2", 110.1, 0, 105), Add(L"K3", 10, 100, 105);
    Configure([](auto& config) { config.m_eResidualDistributionKind = COG::ResidualDistributionKindT::Distance; });
    Do([] { Start10028(0, 0); });
    AddPair(L"1", L"K1"), AddPair(L"2", L"K2"), AddPair(L"3", L"K2");
    Expect(L"used in another pair");
    Press({NO}, L"Match Type");
    EXPECT_EQ(Value(L"Target Point"), L"K2");
    Press({KEY_RIGHT}, L"K3");
    Press({KEY_F1, KEY_F6});
    Dismiss(L"3 lacks the position or height");
    Press({KEY_F5, KEY_SHIFT, KEY_F5}, L"Fix Parameters");
    Fill({L"", L"", L"5.25", L"1"});
    Press({KEY_F4});
    EXPECT_EQ(Screen().keys[3], L"FIX");
    Press({KEY_DOWN, KEY_F4}, L"0.0000 ppm");
    Press({KEY_UP});
    HostC::Type(L"0");
    Press({KEY_F4});
    EXPECT_EQ(Screen().keys[3], L"ADJST");
    Press({KEY_F1, KEY_F6}, L"-0.067\xE005");
    Press({KEY_F5}, L"0.250\xE005");
    Press({KEY_F1, KEY_F1}, L"Rotate");
    AddRange(L"2", L"3");
    Press({KEY_F1}, L"Store in Job");
    StoreWith(L"N");
    ExpectPoint(L"N2", 110.1, 0, 105);
    ExpectPoint(L"N3", 10, 100, NAN);
    const auto record = Records(RECORD).at(0);
    EXPECT_EQ(record.Text("_SrcPtID_1") + record.Text("_TgtPtID_1") + record.Text("_MatchK_2"), L"2K2Pos Only");
    EXPECT_NEAR(record.Number("_ResidE_1"), -0.2 / 3, MM);
    EXPECT_NEAR(record.Number("_ResidH_0"), 0.25, MM);
    EXPECT_EQ(std::tuple(record.Number("_NoOfCppStored"), record.Number("_TgtPtN_2"), record.Number("_Rotation")),
              std::tuple(3, NORTH + 100, 0));
}

TEST_F(Shifting, APointMeasuredForAPairFillsTheFocusedLine)
{
    AddParcel();
    SetStation(EAST, NORTH, 100, 1.5F);
    Do([] { Start10028(0, 0); });
    Press({KEY_F2}, L"Match Type");
    Fill({L"A", L"C"});
    Press({KEY_UP, KEY_F5}, L"Survey: Site");
    AimAt(EAST + 10, NORTH + 20, 100);
    Enter(L"NEW");
    Press({KEY_F1}, L"Match Type");
    EXPECT_EQ(Value(L"Source Point") + Value(L"Target Point"), L"NEWC");
}
} // namespace
