#include "Appframe/Codes/ZephCodes.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/AutoLog.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Baselink/Configurator.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Baselink/Time.h"
#include "Common/StationBase/Config/LockCheck.h"
#include "Common/StationBase/MeasCtrl/SurveyResults.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "Common/StationBase/SurveyAppl/SurveyController.h"
#include "Common/StationBase/Test/TestCodes.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbJob.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Polycurve.h"

#include <QImage>
#include <fstream>

namespace {
using GUI::HostC;
using CodeT = ODM::DbCodeDescriptorC;
using SettingsT = WBL::SurveyConfigModelC;

class Survey : public TestMeasuringC {
protected:
    // By way of the begin panel
    static void OpenSurvey()
    {
        Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
        HostC::Press({GUI::KEY_F1});
        ASSERT_TRUE(Shows(L"Survey: Site"));
    }

    static void OpenAutoPage()
    {
        OpenSurvey();
        HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6});
        ASSERT_TRUE(Shows(L"AUTO1"));
    }

    static void Configure(const std::function<void(SettingsT&)>& change)
    {
        Do([&] {
            WBL::SurveyConfigControllerC settings;
            change(*settings.GetModelAs<SettingsT>());
            EXPECT_TRUE(settings.StoreConfigData());
        });
    }

    // With quick codes of two digits switched on
    static void AddQuickCode(const StringC& digits, const StringC& id, CodeT::IntendedUseKindT use, long linework = 0)
    {
        Do([&] { UseQuickCode(digits, id, use, linework); });
    }

    static void UseTimesAsIds()
    {
        Do([] {
            std::vector<ABL::IdTemplateT> templates(ABL::IdTemplateT::CATEGORIES);
            templates[ABL::IdGeneratorC::TC_Survey].timeAndDate = true;
            EXPECT_TRUE(ABL::IdTemplateT::StoreAll(templates));
        });
    }

    static ODM::DbDatabaseC* Job() { return ABL::AppSystemInfoC::GetMeasJobDatabase(false); }

    // In the screen thread
    static WBL::SurveyControllerC& Controller()
    {
        return dynamic_cast<WBL::SurveyControllerC&>(*GUI::AppMgntC::GetApplication(10000)->GetActiveController());
    }

    static testing::AssertionResult Offers(int key, const StringC& label)
    {
        const auto offers = [&](const auto& screen) { return screen.keys[key] == label && screen.keyEnabled[key]; };
        return HostC::WaitFor(offers, PATIENCE_MS) ? testing::AssertionSuccess() : Failure();
    }
};

// What a caller of the survey screen has when it closes
struct OutcomeT {
    long code = 0;
    bool hasPoint = false;
    SDI::PositionC position;
};

class CallerC : public GUI::ControllerC {
public:
    CallerC(OutcomeT& outcome, unsigned long modifier) : m_oOutcome(outcome)
    {
        auto survey = ABL::ControllerFactoryContainerC::CreateController(CTR::Survey);
        m_poModel = survey->GetModelAs<ABL::SurveyModelC>();
        m_poModel->SetSurveyModifier(modifier);
        m_poModel->SetSurveyExitFunctionKeyOnF4({5541}, EC_KEY_CONT);
        AddController(1, std::move(survey), true);
    }

    void OnActiveControllerClosed(long, long code) override
    {
        m_oOutcome = {code, !m_poModel->GetPointRef().IsNull(), m_poModel->GetPosition()};
    }

private:
    OutcomeT& m_oOutcome;
    ABL::SurveyModelC* m_poModel;
};

TEST_F(Survey, OthersMeasureOnePointWithIt)
{
    OutcomeT outcome;
    Do([&] { GUI::AppMgntC::ShowController(std::make_unique<CallerC>(outcome, ABL::SurveyModelC::SM_SinglePoint)); });
    ASSERT_TRUE(Shows(L"Survey: Site"));
    EXPECT_EQ(Screen().keys[3], L"DONE");
    EXPECT_EQ(Screen().keys[4], L"") << "SETAZ belongs to the survey application";
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Main Menu"));
    EXPECT_EQ(outcome.code, GUI::FunctionKeyI::EC_KEY_CONT);
    EXPECT_TRUE(outcome.hasPoint);
    EXPECT_NEAR(outcome.position.GetNorth(), 100, 1e-4);
}

TEST_F(Survey, OthersMeasureOnePointInBothFaces)
{
    OutcomeT outcome;
    constexpr unsigned long BOTH = ABL::SurveyModelC::SM_SinglePoint | ABL::SurveyModelC::SM_TwoFaces;
    Do([&] { GUI::AppMgntC::ShowController(std::make_unique<CallerC>(outcome, BOTH)); });
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"300.0000 g"));
    EXPECT_TRUE(Points().empty());
    Aim(200, 300, 100.01);
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Main Menu"));
    ExpectAt(WaitForPoint(1), 0, 100.005, 0);
    EXPECT_NEAR(outcome.position.GetNorth(), 100.005, 1e-4);

    // With one key
    UseMode(MeasT::EM_Fast, MeasT::AM_On);
    Place("prism P 0 100 50");
    Place("target 0 100");
    Do([&] { GUI::AppMgntC::ShowController(std::make_unique<CallerC>(outcome, BOTH)); });
    HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F4});
    ASSERT_TRUE(Shows(L"Main Menu"));
    ExpectAt(WaitForPoint(2), 0, 50, 0);
}

TEST_F(Survey, OffsetsTypedOnTheScreenMoveOnePoint)
{
    Change<WPI::OffsetC>([](auto& offset) { offset.SetOffsetMode(0); });
    OpenSurvey();
    HostC::Press({GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"Offset Cross"));
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN});
    HostC::Type(L"2.5");
    HostC::Press({GUI::KEY_ENTER, GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_RIGHT});
    EXPECT_TRUE(Shows(L"Reset after REC"));
    ExpectAt(Measure(), 2.5, 100, 0);
    ExpectAt(Measure(), 0, 100, 0);
}

TEST_F(Survey, RecRightAfterAPointDoesNotTakeItsDistance)
{
    OpenSurvey();
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Shows(L"100.000 m"));
    GUI::DesktopC::Post([] {
        Controller().OnF3Pressed();
        Controller().OnF3Pressed();
    });
    EXPECT_FALSE(WaitForPoint(2).meas.IsSlopeDistValid());
    ExpectAt(Points()[0], 0, 100, 0);
}

TEST_F(Survey, QuitRightAfterAllLosesNoPoint)
{
    OpenSurvey();
    HostC::Press({GUI::KEY_F1, GUI::KEY_SHIFT, GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"Main Menu"));
    EXPECT_EQ(Points().size(), 1U);
}

TEST_F(Survey, ThePointIdsGoOnAfterTheAzimuthWasSet)
{
    const auto proposal = [] { return Do([] { return Controller().GetSurveyModel()->GetPointId(); }); };
    OpenSurvey();
    Measure();
    const auto next = proposal();
    HostC::Press({GUI::KEY_F5});
    ASSERT_TRUE(Shows(L"Backsight ID"));
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(proposal(), next);

    // The backsight takes that id, and lies in the east.
    HostC::Press({GUI::KEY_F5});
    HostC::Type(next);
    HostC::Press({GUI::KEY_ENTER, GUI::KEY_DOWN, GUI::KEY_DOWN});
    HostC::Type(L"100");
    HostC::Press({GUI::KEY_F1});
    if (Screen().modal)
        HostC::Press({GUI::KEY_ENTER});
    ASSERT_TRUE(Shows(L"Survey: Site"));
    EXPECT_NE(proposal(), next);
    ExpectAt(Measure(), 100, 0, 0);
}

TEST_F(Survey, PointsOfOneSecondHaveTheirOwnIds)
{
    constexpr short CATEGORY = ABL::IdGeneratorC::TC_Survey;
    const BSS::TIM::GpsTimeC time({60000, BSS::TIM::TIMEBASE_GPS});
    const auto proposal = [&] {
        return Do([&] {
            ABL::IdGeneratorC ids(CATEGORY);
            EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(&time));
            return ids.GetCurrentPtID();
        });
    };
    UseTimesAsIds();
    const auto first = proposal();
    AddPoint(first, 0, 0, 0);
    EXPECT_EQ(proposal(), first + L"_2");
}

TEST_F(Survey, ATypedIdHoldsWhereIdsAreTimes)
{
    UseTimesAsIds();
    OpenSurvey();
    HostC::Type(L"WELL");
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(Measure().id, L"WELL");
    Aim(0, 100, 90);
    EXPECT_EQ(Measure().id.size(), 13u) << "the next one is a time again";
}

TEST_F(Survey, AsksBeforeAPointIsStoredAtThePlaceOfTheLast)
{
    OpenSurvey();
    Measure();
    Aim(0, 100, 100.07);
    HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F4}); // in both faces
    ASSERT_TRUE(Shows(L"other face"));
    HostC::Press({GUI::KEY_ENTER});
    ASSERT_TRUE(Shows(L"lies at the same place"));
    HostC::Press({GUI::KEY_ESC});
    Aim(0, 100, 100.08);
    EXPECT_TRUE(Measure().result.IsEmpty()) << "the differences of the faces went with the refused point";
    EXPECT_EQ(Points().size(), 2U);

    Do([] {
        WBL::LockCheckModelC check;
        check.SetTargetCheck(false);
        EXPECT_TRUE(check.SaveData());
    });
    Measure();
}

TEST_F(Survey, AnAveragedDistanceIsStoredWithItsCount)
{
    UseMode(MeasT::EM_Average);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetAveragedDistCountMax(999); });
    OpenSurvey();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Averaging Mode"));
    ASSERT_TRUE(Shows(L"100.000 m"));
    HostC::SaveScreenshot("averaging.png");
    HostC::Press({GUI::KEY_ESC});
    ASSERT_TRUE(Shows(L"Survey: Site"));
    EXPECT_TRUE(Points().empty());

    Change<WPI::MeasConfigC>([](auto& config) { config.SetAveragedDistCountMax(3); });
    auto point = Measure();
    const auto& count = point.result.GetValues().at("_AvgDistCount");
    EXPECT_EQ(count.GetLongVal(), 3);
    WBL::DistAvgMeasResultsAccessorC(&point.result).InitDefaults();
    EXPECT_EQ(count.GetLongVal(), 0);
    EXPECT_TRUE(Shows(L"Survey: Site"));
}

TEST_F(Survey, ARunningDistanceFollowsAChangeOfMode)
{
    UseMode(MeasT::EM_Tracking);
    OpenSurvey();
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Offers(0, L"STOP"));
    UseMode(MeasT::EM_Standard);
    EXPECT_TRUE(Offers(0, L"ALL"));
    EXPECT_TRUE(Shows(L"100.000 m"));
}

TEST_F(Survey, RepeatedMeasurementsOfAPointAreCompared)
{
    const auto measureAgain = [](const StringC& id, double slope) {
        Do([&] { Controller().GetSurveyModel()->SetPointId(id); });
        Aim(0, 100, slope);
        Measure();
    };
    const auto useMode = [](long mode) {
        Do([=] {
            ABL::TransactionManagerC::RunWrite([=] {
                const auto job = ABL::AppSystemInfoC::GetMeasJobDatabase(false)->GetJobObject();
                job->SetAveragingMode(mode);
                job->SetAveragingLimitPos(0.05);
                job->SetAveragingLimitHgt(0.05);
                return true;
            });
        });
    };
    useMode(ODM::DbJobC::AV_Average);
    OpenSurvey();
    measureAgain(L"A", 100);
    EXPECT_EQ(Screen().keys[7], L"CONF");
    measureAgain(L"A", 100.02);
    EXPECT_TRUE(Shows(L"2 measurements on pt - diff OK"));
    EXPECT_EQ(Screen().keys[7], L"AVGE");
    measureAgain(L"A", 100.5);
    EXPECT_TRUE(Shows(L"out of averaging limit"));
    EXPECT_EQ(Do([] { return Controller().GetActiveControllerID(); }), WBL::SurveyControllerC::CTL_PointAveraging);
    HostC::SaveScreenshot("mean.png");
    HostC::Press({GUI::KEY_ESC});

    // Renamed in a program above, they are still measurements of one point.
    Do([] {
        ABL::TransactionManagerC::RunWrite([] {
            ABL::DBCommonFunctionsC::GetMain(L"A", Job())->GetAbstractPoint()->SetPointId(L"A1");
            return true;
        });
    });
    Press({GUI::KEY_SHIFT, GUI::KEY_F2}, L"0.327");
    HostC::Press({GUI::KEY_ESC});

    useMode(ODM::DbJobC::AV_Absolute);
    measureAgain(L"B", 50);
    measureAgain(L"B", 50.5);
    EXPECT_TRUE(Shows(L"out of absolute limit"));
    EXPECT_EQ(Do([] { return Controller().GetActiveControllerID(); }), WBL::SurveyControllerC::CTL_PointAveraging);
    EXPECT_TRUE(Shows(L"0.250")) << "each lies so far from the middle";
    HostC::SaveScreenshot("absolute.png");
}

// Two corners are measured as 11.
TEST_F(Survey, AtTheLimitTheShotJustMeasuredGetsTheNewId)
{
    OpenSurvey();
    for (const double slope : {100, 50}) {
        HostC::Type(L"11");
        Aim(0, 100, slope);
        Measure();
    }
    ASSERT_TRUE(Shows(L"out of averaging limit"));
    HostC::Press({GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"MEAS"));
    HostC::Type(L"12");
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Survey: Site"));
    EXPECT_TRUE(Shows(L"13"));
    const auto points = Points();
    ASSERT_EQ(points.size(), 2U);
    EXPECT_EQ(points[0].id + L" " + points[1].id, L"11 12");
}

TEST_F(Survey, QuickCodesMeasureAndCodeThePoint)
{
    AddQuickCode(L"42", L"POLE", CodeT::IU_PointCode);
    Do([] {
        ABL::ZephCodesConfigModelC page;
        page.m_bOn = true;
        page.m_astrCodes = {L"KERB", L"TREE"};
        EXPECT_TRUE(page.SaveData());
    });
    OpenSurvey();
    HostC::Type(L"42");
    EXPECT_EQ(WaitForPoint(1).code, L"POLE");

    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"TREE"));
    HostC::SaveScreenshot("quick-codes.png");
    Aim(0, 100, 90);
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_ENTER});
    const auto tree = WaitForPoint(2);
    EXPECT_EQ(tree.code, L"TREE");
    ExpectAt(tree, 0, 90, 0);
}

TEST_F(Survey, DigitsThatChooseNoQuickCodeAreTyped)
{
    using KeysT = std::vector<unsigned short>;
    AddQuickCode(L"42", L"POLE", CodeT::IU_PointCode);
    OpenSurvey();
    std::size_t count = 0;
    const auto measure = [&](const KeysT& keys) {
        Aim(0, 100, 30. + 5. * static_cast<double>(count));
        for (const auto key : keys)
            HostC::Press({key});
        HostC::Press({GUI::KEY_F1});
        return WaitForPoint(++count);
    };
    EXPECT_EQ(measure({'4', 'A'}).id, L"4A");
    EXPECT_EQ(measure({'7'}).id, L"7");
    HostC::Press({GUI::KEY_DOWN});
    const std::pair<KeysT, float> heights[] = {{{'1', '.', '8'}, 1.8F},
                                               {{'2'}, 2.F},
                                               {{'3', GUI::KEY_ENTER}, 3.F},
                                               {{'4', GUI::KEY_UP, GUI::KEY_DOWN}, 4.F},
                                               {{'4', GUI::KEY_CE, '1', '.', '4'}, 1.4F},
                                               {{'4', GUI::KEY_ESC, '2', '.', '5'}, 2.5F},
                                               {{'-', '4', '2'}, -42.F},
                                               {{GUI::KEY_ENTER, '4', '2'}, 42.F}};
    for (const auto& [keys, height] : heights)
        EXPECT_FLOAT_EQ(measure(keys).meas.GetReflectorHeight(), height) << "case " << count;

    // A code that is complete leaves the line as it was; so does one that needs another digit.
    Aim(0, 100, 20);
    HostC::Type(L"42");
    const auto pole = WaitForPoint(++count);
    EXPECT_EQ(pole.code, L"POLE");
    EXPECT_FLOAT_EQ(pole.meas.GetReflectorHeight(), 42);
    HostC::Type(L"4");
    TestScreen::Tap(L"Point ID");
    const auto tapped = measure({'2'});
    EXPECT_EQ(tapped.id, L"2");
    EXPECT_FLOAT_EQ(tapped.meas.GetReflectorHeight(), 4);
}

// The store changes settings, but not those of the codes.
TEST_F(Survey, AQuickCodeGoesOnWhenThePointBeforeIsStoredMeanwhile)
{
    AddQuickCode(L"42", L"POLE", CodeT::IU_PointCode);
    SetTargetOffset(1);
    OpenSurvey();
    HostC::Press({GUI::KEY_DOWN});
    PressAhead({GUI::KEY_F1, '4'});
    EXPECT_EQ(WaitForPoint(1).code, L"");
    Aim(0, 100, 50);
    HostC::Press({'2'});
    const auto pole = WaitForPoint(2);
    EXPECT_EQ(pole.code, L"POLE");
    EXPECT_EQ(pole.meas.GetReflectorHeight(), 0);
}

TEST_F(Survey, ATouchedFieldTakesTheNextDigits)
{
    AddQuickCode(L"42", L"POLE", CodeT::IU_PointCode);
    OpenSurvey();
    const auto touch = [](const StringC& text) { return [=] { TestScreen::Tap(text); }; };
    const auto press = [](unsigned short key) { return [=] { HostC::Press({key}); }; };
    const auto enter = [](const StringC& text) { return [=] { Enter(text); }; };
    const StringC height = L"Reflector Ht";
    const struct {
        const char* name;
        std::vector<std::function<void()>> steps;
        bool isForField;
    } cases[] = {
        {"the field", {touch(height)}, true},
        {"another key between", {touch(height), press(GUI::KEY_UP), press(GUI::KEY_DOWN)}, false},
        {"something typed before", {touch(height), enter(L"3")}, false},
        {"typed after a second touch", {touch(height), touch(height), enter(L"3")}, false},
        {"what takes nothing", {touch(height), touch(L"Horiz Dist")}, false},
        {"another page between", {touch(height), touch(Screen().tabs.at(1)), touch(Screen().tabs.at(0))}, false},
        {"another screen between", {touch(height), press(GUI::KEY_PROG), press(GUI::KEY_ESC)}, false}};
    std::size_t count = 0;
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Aim(0, 100, 30. + 5. * static_cast<double>(count));
        for (const auto& step : each.steps)
            step();
        HostC::Type(L"42");
        if (each.isForField)
            HostC::Press({GUI::KEY_F1});
        const auto point = WaitForPoint(++count);
        EXPECT_EQ(point.code, each.isForField ? L"" : L"POLE");
        EXPECT_EQ(point.meas.GetReflectorHeight() == 42, each.isForField);
        HostC::Press({GUI::KEY_DOWN});
        Enter(L"1.5");
    }
}

TEST_F(Survey, TheCodeInUseGoesAlongWithItsList)
{
    AddQuickCode(L"42", L"POLE", CodeT::IU_PointCode);
    OpenSurvey();
    HostC::Type(L"42");
    WaitForPoint(1);
    Press({GUI::KEY_F6, GUI::KEY_F6}, L"Point Code");
    HostC::Press({GUI::KEY_DOWN});
    const auto edit = [](const auto& change) {
        Press({GUI::KEY_ENTER}, L"Code List");
        Press({GUI::KEY_F3}, L"Edit Code");
        change();
        Press({GUI::KEY_F1}, L"Code List");
        Press({GUI::KEY_F1}, L"Survey: Site");
    };
    edit([] {
        HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_DOWN});
        Enter(L"Wood");
        HostC::Press({GUI::KEY_DOWN});
        Enter(L"Girth");
    });
    ASSERT_TRUE(Shows(L"Girth"));
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_ENTER});
    Enter(L"90");
    HostC::Press({GUI::KEY_UP, GUI::KEY_UP});

    // Its value stays with it when the one before goes, and the code has its new name.
    edit([] {
        Enter(L"MAST");
        HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_DOWN, GUI::KEY_CE, GUI::KEY_ENTER});
    });
    ASSERT_TRUE(Shows(L"Girth"));
    EXPECT_FALSE(Screen().Contains(L"Wood"));
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Girth"), L"90");
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Point Code"), L"MAST");
    HostC::SaveScreenshot("edited-code.png");
    Aim(0, 100, 90);
    EXPECT_EQ(Measure().code, L"MAST");
}

// K1 is an oak, and corrected to an elm while another program is open above its measurement.
TEST_F(Survey, AKnownPointBringsItsValuesAsTheyWereCorrectedAboveUnlessTheyAreTyped)
{
    AddPoint(L"K1", 0, 10, 0);
    const auto store = [](const StringC& species) {
        Do([&] {
            EXPECT_TRUE(ABL::TransactionManagerC::RunWrite([&] {
                const auto tree = ABL::DBCommonFunctionsC::GetCode(L"TREE", CodeT::IU_PointCode, true, Job(), false);
                if (!tree->GetCodeAttributeDescriptorSet()) {
                    auto* const described = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(Job());
                    described->SetCodeDescriptor(tree);
                    described->SetAttrDescrName(L"Species");
                }
                const std::vector values{species};
                return ABL::CodesStoreC(ABL::DBCommonFunctionsC::GetMain(L"K1", Job())).Store(tree, &values);
            }));
        });
    };
    store(L"Oak");
    OpenSurvey();
    for (const StringC typed : {L"", L"Ash"}) {
        store(L"Oak");
        Enter(L"K1");
        Press({GUI::KEY_F6, GUI::KEY_F6}, L"Species");
        if (!typed.empty()) {
            HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN});
            Enter(typed);
        }
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::ReflectorManagement); });
        store(L"Elm");
        Press({GUI::KEY_ESC}, L"Survey: Site");
        EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Species"), typed.empty() ? L"Elm" : typed);
        AimAt(0, 10, 0);
        Measure();
        Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            const auto code = ABL::CodesStoreC::GetCodeInstance(ABL::DBCommonFunctionsC::GetMain(L"K1", Job()));
            EXPECT_EQ(ABL::CodesStoreC::GetAttributeValues(code), std::vector{typed.empty() ? L"Elm" : typed});
        });
        Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6}, L"Point ID");
    }
}

TEST_F(Survey, AFreeQuickCodeIsRecordedOnceWithTheTimeOfItsPoint)
{
    AddQuickCode(L"17", L"RAIN", CodeT::IU_FreeCode);
    OpenSurvey();
    HostC::Type(L"17");
    const auto first = WaitForPoint(1);
    EXPECT_EQ(first.code, L"");
    Aim(0, 100, 90);
    Measure();
    Do([&] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        const ODM::DbExtentT<ODM::DbFreeCodeC> codes(Job());
        ASSERT_EQ(codes.GetCount(), 1);
        const auto code = codes.SetupIterator().GetElement();
        EXPECT_EQ(ODM::Each(code->GetCodeInstanceSet()).GetElement()->GetDescriptor()->GetShortcut(), L"17");
        EXPECT_EQ(code->GetTimeStamp(), ABL::DBCommonFunctionsC::GetMain(first.id, Job())->GetTimeStamp());
    });
}

TEST_F(Survey, QuickCodesBeginLinesAndAreasThatTakeTheNextPoints)
{
    AddQuickCode(L"11", L"KERB", CodeT::IU_LineCode);
    AddQuickCode(L"22", L"POND", CodeT::IU_AreaCode);
    OpenSurvey();
    HostC::Type(L"11");
    Aim(0, 100, 30);
    EXPECT_EQ(Measure().code, L"");
    HostC::Type(L"22");
    Aim(0, 100, 40);
    Measure();
    HostC::Type(L"11"); // the first kerb ends
    Aim(100, 100, 30);
    Measure();
    Aim(100, 100, 60);
    Measure();

    // Code, and how far the geometry reaches east and north
    using FeatureT = std::tuple<StringC, long, long>;
    const auto features = Do([] {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        std::vector<FeatureT> found;
        for (const auto& feature : ODM::DbFeatureExtentC(Job()).SetupIterator()) {
            GMP::EnvelopeC extent;
            const auto stored = feature->GetGeometry();
            if (const auto* const geometry = dynamic_cast<const GMP::GeometryC*>(stored.Get()))
                geometry->GetEnvelope(extent);
            found.emplace_back(ODM::Each(feature->GetCodeInstanceSet()).GetElement()->GetDescriptor()->GetCodeId(),
                               std::lround(extent.GetWidth()), std::lround(extent.GetHeight()));
        }
        return found;
    });
    EXPECT_EQ(features, (std::vector<FeatureT>{{L"KERB", 0, 10}, {L"POND", 60, 40}, {L"KERB", 30, 0}}));
}

// Each touch asks for the line that it hits alone.
TEST_F(Survey, LinesAreOpenedAndClosedByTouchAfterAQuestion)
{
    AddQuickCode(L"11", L"KERB", CodeT::IU_LineCode);
    AddQuickCode(L"12", L"WALL", CodeT::IU_LineCode);
    const auto lengths = [] {
        return Do([] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            std::vector<long> found;
            for (const auto& line : ODM::DbFeatureExtentC(Job()).SetupIterator())
                found.push_back(std::lround(dynamic_cast<const GMP::PolycurveC&>(*line->GetGeometry()).GetLength()));
            return found;
        });
    };
    const auto measure = [](double hz, double distance) {
        Aim(hz, 100, distance);
        Measure();
    };
    OpenSurvey();
    HostC::Type(L"11");
    ASSERT_TRUE(Shows(L"Survey: Site > LINE1 KERB"));
    measure(0, 40);
    measure(100, 40);
    HostC::Type(L"12"); // takes over
    ASSERT_TRUE(Shows(L"Survey: Site > LINE2 WALL"));
    measure(200, 40);
    measure(300, 40);
    EXPECT_EQ(lengths(), (std::vector<long>{57, 57}));

    const auto touchBetween = [](double east, double north) {
        const auto place = Do([=] {
            auto& map = *Controller().GetMapDialog();
            GMP::Point3DC pixel;
            map.GetMapView()->GetScreenDisplay()->GetDisplayTransformation()->TransformCoords(
                {east, north}, pixel, GUI::DisplayTransformationC::World, GUI::DisplayTransformationC::Device);
            return GUI::PointT{static_cast<short>(pixel.GetX() + map.GetSize().left),
                               static_cast<short>(pixel.GetY() + map.GetSize().top)};
        });
        HostC::Touch(place.x, place.y, true);
        HostC::Touch(place.x, place.y, false);
        HostC::WaitIdle(PATIENCE_MS);
    };
    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_SHIFT, GUI::KEY_F3});
    touchBetween(20, 20);
    ASSERT_TRUE(Shows(L"Shall the next points join LINE1 KERB?"));
    HostC::SaveScreenshot("open-line.png");
    HostC::Press({GUI::KEY_F4}); // NO
    ASSERT_TRUE(Shows(L"LINE2 WALL"));
    touchBetween(20, 20);
    HostC::Press({GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"Survey: Site > LINE1 KERB"));
    HostC::SaveScreenshot("open-on-map.png");
    measure(100, 50);
    EXPECT_EQ(lengths(), (std::vector<long>{67, 57}));
    touchBetween(20, 20);
    ASSERT_TRUE(Shows(L"Close LINE1 KERB?"));
    HostC::Press({GUI::KEY_F6});
    measure(100, 60);
    EXPECT_EQ(lengths(), (std::vector<long>{67, 57}));
}

TEST_F(Survey, WithoutLineworkALineQuickCodeMeasuresAndCodesThePoint)
{
    AddQuickCode(L"11", L"KERB", CodeT::IU_LineCode, 1);
    OpenSurvey();
    HostC::Type(L"11");
    EXPECT_EQ(WaitForPoint(1).code, L"KERB");
    Aim(0, 100, 90);
    EXPECT_EQ(Measure().code, L"KERB");
}

TEST_F(Survey, SettingsLeftWithEscStayAsTheyWere)
{
    OpenSurvey();
    HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F2, GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"Log Auto Pts"));
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_F6, GUI::KEY_ESC});
    ASSERT_TRUE(Shows(L"Survey: Site"));
    EXPECT_EQ(Screen().tabs.back(), L"Auto");

    HostC::Press({GUI::KEY_SHIFT, GUI::KEY_F2});
    for (int page = 0; page < 3 && !Screen().Contains(L"Log Auto Pts"); ++page)
        HostC::Press({GUI::KEY_F6});
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"Survey: Site"));
    EXPECT_EQ(Screen().tabs.back(), L"Map");
    EXPECT_FALSE(Do([] { return WBL::SurveyConfigControllerC().GetModelAs<SettingsT>()->IsAutoLogAvailable(); }));
}

TEST_F(Survey, ARemotePointStandsAboveItsBase)
{
    Configure([](auto& settings) { settings.SetRemoteHeightAvailable(true); });
    SetGridScale(400);
    SetStation(0, 0, 0, 1.5F);
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.5F, MeasT::DS_Entered); });
    OpenSurvey();
    EXPECT_FALSE(Screen().keyEnabled[3]) << "REMOT needs the distance of the base point";
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Offers(3, L"REMOT"));
    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(Shows(L"Survey Remote Point"));

    // 100 m away and 50 gon up: 100 m above the telescope, which stands 1.5 m above the ground
    Aim(0, 50, 100);
    ASSERT_TRUE(Shows(L"101.500 m"));
    auto remotePoint = Measure();
    Aim(0, 0.001, 100);
    ASSERT_TRUE(Shows(L"0.0010 g"));
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"So near the vertical"));
    HostC::Press({GUI::KEY_ENTER});
    Aim(1, 50, 100);
    ASSERT_TRUE(Shows(L"1.0000 g"));
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"1.571 m off the base point"));
    HostC::Press({GUI::KEY_F4, GUI::KEY_F4});

    ASSERT_TRUE(Shows(L"Survey: Site"));
    const auto points = Points();
    ASSERT_EQ(points.size(), 2U);
    ExpectAt(points[0], 0, 100.04, 0);
    ExpectAt(remotePoint, 0, 100.04, 101.5);
    EXPECT_NEAR(remotePoint.meas.GetSlopeDistance(), 141.42136, 1e-4);
    const auto& values = remotePoint.result.GetValues();
    EXPECT_NEAR(values.at("_DeltaHtBaseRem").GetDoubleVal(), 101.5, 1e-4);
    WBL::RemoteHeightMeasResultsAccessorC(&remotePoint.result).InitDefaults();
    EXPECT_EQ(values.at("_DeltaHtBaseRem").GetDoubleVal(), 0);
    EXPECT_EQ(values.at("_BasePtId").GetWStringVal(), points[0].id);
}

// At 300 m curvature and refraction raise a point by 0.87 * d² / 2R = 6.138 mm, at 302 m by 6.220 mm. The base point
// lies 2 m behind the reflector and 0.25 m higher.
TEST_F(Survey, TheReflectorItselfIsARemotePointAboveItsBase)
{
    Configure([](auto& settings) { settings.SetRemoteHeightAvailable(true); });
    Change<WPI::CorrectionC>([](auto& correction) { correction.SetRefractionMode(true); });
    Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.5F, MeasT::DS_Entered); });
    Change<WPI::OffsetC>([](auto& offset) {
        offset.SetOffsetMode(0);
        offset.SetOffsetLength(2);
        offset.SetOffsetUp(0.25);
    });
    SetStation(0, 0, 0, 1.5F);
    Aim(0, 100, 300);
    UseTimesAsIds();
    OpenSurvey();
    HostC::Press({GUI::KEY_F2});
    ASSERT_TRUE(Offers(3, L"REMOT"));
    HostC::Press({GUI::KEY_F4});
    ASSERT_TRUE(Shows(L"Survey Remote Point"));
    ASSERT_TRUE(Shows(L"1.250 m"));
    auto remotePoint = Measure();
    const auto base = Points().front();
    EXPECT_EQ(remotePoint.result.GetValues().at("_BasePtId").GetWStringVal(), base.id);
    ExpectAt(remotePoint, 0, 302, 1.5 + 0.006220);
    ExpectAt(base, 0, 302, 0.25 + 0.006138);
}

TEST_F(Survey, PointsAreRecordedWhileThePrismMovesAndGoOnWhenItWasLost)
{
    SearchLostPrism(WPI::PrismSearchConfigC::SK_Qtk);
    OpenAutoPage();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"AUTO2"));
    Aim(0, 100, 101);
    ASSERT_TRUE(Shows(L"101.000 m"));
    EXPECT_EQ(Points().size(), 1U) << "moved by less than the distance between points";
    Aim(0, 100, 105);
    ASSERT_TRUE(Shows(L"AUTO3"));

    Set("bDistValid", 0);
    ASSERT_TRUE(Shows(L"No prism was found"));
    Aim(0, 100, 110);
    Set("bDistValid", 1);
    HostC::Press({GUI::KEY_F5});
    ASSERT_TRUE(Shows(L"AUTO4"));
    HostC::Press({GUI::KEY_F1});

    const auto points = Points();
    ASSERT_EQ(points.size(), 3U);
    ExpectAt(points[0], 0, 100, 0);
    ExpectAt(points[1], 0, 105, 0);
    ExpectAt(points[2], 0, 110, 0);
}

TEST_F(Survey, PointsGoOnBeingRecordedWhenAnotherScreenWasOpen)
{
    Change<WPI::OffsetC>([](auto& offset) { offset.SetOffsetLength(2); }); // for one point
    OpenAutoPage();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"AUTO2"));
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Offsets); });
    ASSERT_TRUE(Shows(L"Offset Cross"));
    HostC::Press({GUI::KEY_ESC});
    ASSERT_TRUE(Until([] { return Controller().GetSurveyState() == WBL::SS_Continuous; }));
    Aim(0, 100, 105);
    ASSERT_TRUE(Shows(L"AUTO3"));
    HostC::Press({GUI::KEY_F1});
    const auto points = Points();
    ASSERT_EQ(points.size(), 2U) << "the place where one stands is recorded once";
    ExpectAt(points[0], 0, 102, 0);
    ExpectAt(points[1], 0, 105, 0);
}

TEST_F(Survey, PointsAreRecordedWithoutAReflectorWhateverModeThePrismHas)
{
    Configure([](auto& settings) { settings.SetAutoPtEdmMode(MeasT::EM_SyncTracking); });
    Change<WPI::MeasConfigC>([](auto& config) { config.SetEDMKind(MeasT::EK_RL); });
    OpenAutoPage();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"AUTO2"));
    Aim(0, 100, 105);
    ASSERT_TRUE(Shows(L"AUTO3"));
    HostC::Press({GUI::KEY_F1});
}

TEST_F(Survey, OffsetPointsLieAcrossTheWayOfTheirOwnRecording)
{
    const auto record = [](double east, double north) {
        const auto count = Points().size();
        AimAt(east, north, 0);
        ASSERT_TRUE(Until([=] {
            const auto& at = Controller().GetSurveyModel()->GetPosition();
            return std::hypot(at.GetEast() - east, at.GetNorth() - north) < 0.001;
        }));
        HostC::Press({GUI::KEY_F3});
        WaitForPoint(count + 1);
    };
    const auto expectAt = [](const StringC& id, double east, double north) {
        Do([&] {
            ODM::DbTransactionC transaction;
            transaction.Begin(false, true);
            const auto point = ABL::DBCommonFunctionsC::GetMain(id, Job());
            ASSERT_FALSE(point.IsNull()) << UTL::ToUtf8(id);
            EXPECT_NEAR(point->GetPosition().GetEast(), east, 0.002) << UTL::ToUtf8(id);
            EXPECT_NEAR(point->GetPosition().GetNorth(), north, 0.002) << UTL::ToUtf8(id);
        });
    };
    OpenAutoPage();
    Do([] { Controller().GetConfig()->SetAutoLogCondition(SettingsT::ALC_User); });
    Press({GUI::KEY_F2, GUI::KEY_RIGHT, GUI::KEY_DOWN}, L"OS1_");
    Enter(L"2");
    HostC::SaveScreenshot("offset-points.png");
    Press({GUI::KEY_F1, GUI::KEY_F1});
    ASSERT_TRUE(Offers(0, L"STOP"));
    record(0, 100);
    record(0, 105);
    record(0.01, 105);                 // the pole sways
    Press({GUI::KEY_F1, GUI::KEY_F1}); // STOP, START
    ASSERT_TRUE(Offers(0, L"STOP"));
    record(50, 105);
    record(50, 110);
    expectAt(L"OS1_AUTO1", 2, 100);
    expectAt(L"OS1_AUTO3", 2.01, 105);
    expectAt(L"OS1_AUTO4", 52, 105);

    ABL::AutoLogOffsetModelC offset;
    offset.SetIdPrefix(L"LEFT");
    EXPECT_EQ(offset.MakePointId(L"HARBOUR_QUAY_017"), L"LEFTOUR_QUAY_017");
}

TEST_F(Survey, ThePlaceOfAnIdIsNotAskedAboutForItsCase)
{
    OpenSurvey();
    Enter(L"Tree");
    Measure();
    Do([] { Controller().GetSurveyModel()->SetPointId(L"TREE"); });
    EXPECT_EQ(Measure().id, L"TREE");
}

TEST_F(Survey, OthersHaveTheQuickCodePageToo)
{
    Do([] {
        ABL::ZephCodesConfigModelC page;
        page.m_bOn = true;
        page.m_astrCodes = {L"KERB"};
        EXPECT_TRUE(page.SaveData());
    });
    OutcomeT outcome;
    Do([&] { GUI::AppMgntC::ShowController(std::make_unique<CallerC>(outcome, ABL::SurveyModelC::SM_SinglePoint)); });
    ASSERT_EQ(Screen().tabs.back(), L"Quick");
    while (!Screen().Contains(L"KERB"))
        HostC::Press({GUI::KEY_F6});
    Press({GUI::KEY_ENTER}, L"Main Menu");
    EXPECT_EQ(WaitForPoint(1).code, L"KERB");
}

TEST_F(Survey, TheQuickCodePageTakesTheCodesOfTheListAndItsOwnDigits)
{
    AddQuickCode(L"11", L"KERB", CodeT::IU_LineCode);
    Do([] {
        ABL::ZephCodesConfigModelC page;
        page.m_bOn = true;
        page.m_astrCodes = {L"KERB", L"POLE"};
        EXPECT_TRUE(page.SaveData());
    });
    OpenSurvey();
    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"POLE"));
    HostC::Type(L"1");
    ASSERT_TRUE(Shows(L"LINE1 KERB"));
    HostC::Type(L"2");
    EXPECT_EQ(WaitForPoint(1).code, L"POLE");
    EXPECT_EQ(Do([] { return ODM::DbFeatureExtentC(Job()).GetCount(); }), 1u);
}

// Also when its button was never pressed in the job that knows it
TEST_F(Survey, ALineCodeOfTheQuickCodePageBeginsALineInTheNextJobToo)
{
    AddQuickCode(L"11", L"KERB", CodeT::IU_LineCode);
    Do([] {
        ABL::ZephCodesConfigModelC page;
        page.m_bOn = true;
        page.m_astrCodes = {L"KERB"};
        EXPECT_TRUE(page.SaveData());
    });
    OpenSurvey();
    Press({GUI::KEY_ESC, GUI::KEY_ESC}, L"Main Menu");
    Do([] { MakeTestJob(L"Site", ABL::AppSystemInfoC::DEV_Card); });
    OpenSurvey();
    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6});
    ASSERT_TRUE(Shows(L"KERB"));
    HostC::Type(L"1");
    ASSERT_TRUE(Shows(L"LINE1 KERB"));
    EXPECT_EQ(Do([] { return ODM::DbFeatureExtentC(Job()).GetCount(); }), 1u);
}

TEST_F(Survey, AStationThatWasNeverSetUpStaysOutOfTheExtentUntilItIsMeasuredFrom)
{
    AddPoint(L"CP1", 600000, 200000, 400);
    AddPoint(L"CP2", 600100, 200050, 400);
    OpenSurvey();
    const auto width = [] {
        return Do([] {
            GMP::EnvelopeC extent;
            bool isIncomplete = false;
            Controller().GetMapDialog()->GetSurveyPointLayer()->GetExtent(extent, isIncomplete);
            return extent.GetWidth();
        });
    };
    EXPECT_NEAR(width(), 100, 1);
    Measure();
    EXPECT_GT(width(), 500000);
}

TEST_F(Survey, ACallerMaySwitchTheHourGlassOff)
{
    for (const short wish : {0, -1}) {
        OutcomeT outcome;
        bool wasBusy = false;
        Do([&] {
            CPI::TemporaryArchiveC archive(0, 300);
            archive << wish;
            EXPECT_TRUE(archive.Store());
            HostC::SetDisplay([&](const QImage&) { wasBusy = wasBusy || Screen().busy; });
            GUI::AppMgntC::ShowController(std::make_unique<CallerC>(outcome, ABL::SurveyModelC::SM_SinglePoint));
        });
        EXPECT_TRUE(Shows(L"Survey: Site"));
        HostC::SetDisplay({});
        EXPECT_EQ(wasBusy, wish == 0);
        Press({GUI::KEY_ESC}, L"Main Menu");
    }
}

TEST_F(Survey, TheProgKeyOpensTheProgramsOverIt)
{
    OpenSurvey();
    Press({GUI::KEY_PROG, GUI::KEY_PROG});
    EXPECT_EQ(Screen().title, L"Programs");
    Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, L"Survey: Site");
    Press({GUI::KEY_SHIFT, GUI::KEY_F6}, L"Main Menu");
    Press({GUI::KEY_PROG});
    EXPECT_EQ(Screen().title, L"Programs");
}

// What a program above the survey measures takes ids. One that the user has typed stays.
TEST_F(Survey, ProposesNoIdThatAnotherProgramHasTaken)
{
    const auto expectId = [](const StringC& id) {
        Await([&](const auto& screen) { return TestScreen::ValueOf(screen, L"Point ID") == id; }, L"point id " + id);
    };
    OpenSurvey();
    expectId(L"2");
    Press({GUI::KEY_PROG}, L"Programs");
    AddPoint(L"2", 1, 2, 3);
    Press({GUI::KEY_ESC}, L"Survey: Site");
    expectId(L"3");
    Enter(L"2");
    Press({GUI::KEY_PROG}, L"Programs");
    Press({GUI::KEY_ESC}, L"Survey: Site");
    expectId(L"2");
}

TEST_F(Survey, DoesNotBeginInADamagedJob)
{
    const auto file = ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0) + "/Site.job";
    AddPoint(L"A", 1, 2, 3);
    SwitchOff();
    std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(24576) << std::string(4096, '\0');
    SwitchOn();
    const auto expectTold = [] {
        Expect(L"Site is damaged");
        HostC::SaveScreenshot("damaged.png");
        while (Screen().modal)
            Press({GUI::KEY_ENTER});
    };
    expectTold();
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement); });
    EXPECT_NE(Screen().message.find(L"damaged"), StringC::npos);
    Press({GUI::KEY_ESC});
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    Press({GUI::KEY_F1});
    expectTold();
    EXPECT_TRUE(Screen().Contains(L"Add. Constant"));
    Press({GUI::KEY_ESC}, L"Main Menu");

    SwitchOff();
    std::filesystem::resize_file(file, 5000);
    SwitchOn();
    On([] { ABL::CommandFactoryContainerC::GetFactory(CMD::DataManagement)->CanExecute(); });
    expectTold();
}

TEST_F(Survey, AutomaticPointsOfAFieldControllerTellTheSupervisorOfTheirSettings)
{
    CCF::CommonConfiguratorC::c_poInstance->getSensorTypeProperties()->setProperty(CCF::PROP_REMOTE, true);
    OpenAutoPage();
    std::vector<int> modes; // in force when it tells
    OBS::ObserverC told(
        [&](unsigned short, unsigned long) {
            WPI::MeasConfigC config;
            config.Get();
            modes.push_back(config.GetEDMMode());
        },
        OBS::UM_DIRECT);
    Do([&] { told.Attach(WBL::SensorSupervisorC::Instance()->GetSubject()); });
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Offers(0, L"STOP"));
    Do([&] { told.Detach(); });
    EXPECT_TRUE(!modes.empty() && modes.front() == MeasT::EM_Fast);
}

TEST_F(Survey, TheAutoPageFollowsItsMask)
{
    OpenAutoPage();
    Do([] {
        constexpr short AUTO = 3;
        auto mask = ABL::DisplayMaskT::Load(AUTO);
        mask.lines[1] = {332};
        EXPECT_TRUE(mask.Store(AUTO));
    });
    EXPECT_TRUE(Shows(L"Instrument Ht"));
    EXPECT_TRUE(Offers(0, L"START"));
}

TEST_F(Survey, ATapOnTheMapTurnsTheTelescope)
{
    const auto tap = [](short x, short y) {
        HostC::Touch(x, y, true);
        HostC::Touch(x, y, false);
        HostC::WaitIdle(PATIENCE_MS);
    };
    const auto looksAt = [](double hz) {
        return Until([=] {
            return std::abs(Controller().GetSurveyModel()->GetMeas().GetHorizontalAngle() - hz * GON) < 5 * GON;
        });
    };
    SetStation(0, 0, 0, 0, 20);
    OpenSurvey();
    Aim(30, 100, 100);
    Measure();
    Aim(60, 100, 100);
    ASSERT_TRUE(looksAt(60));
    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_SHIFT, GUI::KEY_F3}); // FIT
    tap(303, 100);                                                                      // the station's icon
    tap(160, 128);                                                                      // half way to the point
    EXPECT_TRUE(looksAt(30));
    HostC::SaveScreenshot("map-aimed.png");
}

TEST_F(Survey, WhenTheReflectorMovesTheMapDrawsNothingElse)
{
    struct LayerT : GUI::LayerC {
        void Draw(GUI::MapViewC&) override { ++drawn; }
        int drawn = 0;
    };
    const auto layer = GMP::MakeRef<LayerT>();
    const auto isReflectorEastOf = [](double east) {
        return Until([=] {
            const auto place =
                Controller().GetMapDialog()->GetTrackLayer()->GetShownGeometry(ABL::MapControllerC::MeasuredPosition);
            return place && place.Cast<GMP::Point3DC>()->GetX() > east;
        });
    };
    const auto getMap = [] {
        const QImage picture = HostC::GetPicture();
        return picture.copy(0, picture.height() / 4, picture.width(), picture.height() / 2);
    };
    UseMode(MeasT::EM_Tracking);
    OpenSurvey();
    AimSteadily(10, 100, 100);
    Measure();
    HostC::Press({GUI::KEY_F2}); // DIST
    Do([&] { Controller().AddLayer(layer); });
    HostC::Press({GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_F6, GUI::KEY_SHIFT, GUI::KEY_F3}); // FIT
    ASSERT_TRUE(isReflectorEastOf(10));
    HostC::WaitIdle(PATIENCE_MS);
    const QImage before = getMap();
    const int drawn = layer->drawn;
    ASSERT_GT(drawn, 0);
    AimSteadily(20, 100, 100);
    EXPECT_TRUE(isReflectorEastOf(30));
    HostC::WaitIdle(PATIENCE_MS);
    EXPECT_NE(getMap(), before);
    EXPECT_EQ(layer->drawn, drawn);
    HostC::SaveScreenshot("map-moved.png");
}

TEST_F(Survey, ATypedDistanceMakesAPoint)
{
    OpenSurvey();
    Do([] { GUI::AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(CTR::DistanceInput)); });
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Screen().modal) << "no distance yet";
    HostC::Press({GUI::KEY_ENTER});
    HostC::Type(L"12.5");
    HostC::Press({GUI::KEY_ENTER});
    HostC::SaveScreenshot("typed-distance.png");
    HostC::Press({GUI::KEY_F1, GUI::KEY_F3});
    ExpectAt(WaitForPoint(1), 0, 12.5, 0);
}

TEST_F(Survey, TheBeginPanelRemindsOfTheSetupWhenAskedTo)
{
    SetStation(0, 0, 0, 1.55F);
    Do([] {
        CPI::ConfigSetArchiveC reminder(0, 506);
        reminder << true;
        EXPECT_TRUE(reminder.Store());
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey);
    });
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"1.550 m"));
    EXPECT_TRUE(Screen().Contains(L"has no setup")) << "as after the loss of the instrument's own settings";
    HostC::SaveScreenshot("setup-reminder.png");
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Shows(L"Survey: Site"));
}

// Another setting is changed in the USER menu before CONT.
TEST_F(Survey, TheReflectorChosenOnTheBeginPanelStays)
{
    const auto inUse = [] {
        return Do([] {
            WPI::MeasConfigC config;
            EXPECT_TRUE(config.Get());
            return config.GetReflector();
        });
    };
    const auto changeAnother = [] {
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.5F, MeasT::DS_Entered); });
    };
    const auto open = [] {
        Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
        TestScreen::Tap(L"Reflector");
    };
    const auto former = inUse();
    open();
    HostC::Press({GUI::KEY_RIGHT});
    const auto chosen = TestScreen::ValueOf(Screen(), L"Reflector");
    changeAnother();
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Reflector"), chosen);
    Press({GUI::KEY_F1}, L"Survey: Site");
    EXPECT_NE(inUse(), former);
    Press({GUI::KEY_SHIFT, GUI::KEY_F6}, L"Main Menu");

    // One that is made there; the second list begins in the name, too.
    open();
    for (const auto* const name : {L"Peg 1", L"Peg 2"}) {
        Press({GUI::KEY_ENTER}, L"Reflectors");
        Press({GUI::KEY_F2}, L"New Reflector");
        HostC::Type(name);
        HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN});
        Enter(L"12.5");
        Press({GUI::KEY_F1}, L"Reflectors");
        Press({GUI::KEY_F1}, L"Survey");
        changeAnother();
        EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Reflector"), name);
        EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Add. Constant"), L"12.5 mm");
    }
    HostC::SaveScreenshot("chosen-reflector.png");

    // What is put into use elsewhere was chosen later.
    Change<WPI::MeasConfigC>([&](auto& config) { EXPECT_TRUE(config.SetReflector(former)); });
    Change<WPI::MeasConfigC>([&](auto& config) { EXPECT_TRUE(config.SetReflector(L"Peg 1")); });
    EXPECT_EQ(TestScreen::ValueOf(Screen(), L"Reflector"), L"Peg 1");
    Press({GUI::KEY_F1}, L"Survey: Site");
    EXPECT_EQ(inUse(), L"Peg 1");
}

TEST_F(Survey, TheBeginPanelTellsOfALostSetupUnasked)
{
    SetStation(1000, 2000, 100, 1.55F);
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetSetupMethod(SDI::WMXSetupDataC::SM_KnownAzimuth); });
    OpenSurvey();
    Measure();
    Press({GUI::KEY_SHIFT, GUI::KEY_F6}, L"Main Menu");
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetSetupMethod(SDI::WMXSetupDataC::SM_None); });
    SetStation(0, 0, 0, 0);
    Do([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::Survey); });
    Press({GUI::KEY_F1}, L"has no setup");
    Press({GUI::KEY_F1}, L"Survey: Site");
}

TEST_F(Survey, TheRecordingEndsBeforeAPointOutOfLevel)
{
    OpenAutoPage();
    HostC::Press({GUI::KEY_F1});
    ASSERT_TRUE(Shows(L"AUTO2"));
    Set("fInclineLength", 0.01);
    Aim(0, 100, 110);
    ASSERT_TRUE(Shows(L"out of level"));
    Set("fInclineLength", 1e-5);
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_TRUE(Offers(0, L"START"));
    EXPECT_EQ(Points().size(), 1U);
}

TEST_F(Survey, EachRuleRecordsWhenItsPointIsDue)
{
    struct CaseT {
        long rule;
        std::size_t atStart;
        std::function<void()> makeDue;
    };
    const CaseT cases[] = {{SettingsT::ALC_Height, 1, [] { Aim(0, 95, 100); }},
                           {SettingsT::ALC_StopAndGo, 1, [] { Aim(0, 100, 101); }},
                           {SettingsT::ALC_User, 0, [] { HostC::Press({GUI::KEY_F3}); }}};
    OpenAutoPage();
    std::size_t count = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.rule);
        Aim(0, 100, 100);
        Do([&] { Controller().GetConfig()->SetAutoLogCondition(c.rule); });
        HostC::Press({GUI::KEY_F1});
        ASSERT_TRUE(Until([] { return Controller().GetSurveyState() == WBL::SS_Continuous; }));
        WaitForPoint(count += c.atStart);
        c.makeDue();
        WaitForPoint(++count);
        HostC::Press({GUI::KEY_F1});
    }
}
} // namespace
