#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/SensorManager.h"
#include "Baselink/Hardware.h"
#include "Common/StationBase/CheckAdjust/Formats.h"
#include "Common/StationBase/CheckAdjust/ResultRecord.h"
#include "Common/StationBase/Test/FileLimit.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/StationBase/Test/TestSettings.h"
#include "Jobstore/DbApplication.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Screenkit/Config.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"

namespace {
using namespace GUI;
using namespace WBL;
using CalibrationT = NCF::CalibrationConfigC;

class CheckAdjust : public TestSettingsC {
protected:
    static constexpr double MGON = GON / 1000;

    struct JobT {
        std::vector<ODM::DbGenericResultC> results;
        std::map<unsigned long, SDI::WMXCalibrationDataC> calibrations;
        unsigned long calibrationOfLastPoint = 0;
    };

    void Start(const StringC& entry)
    {
        Open(CMD::CheckAndAdjust);
        Answer(L"direct sunlight", L"OK");
        Pick(entry);
    }

    static void Pick(const StringC& entry)
    {
        Expect(L"Check & Adjust Menu");
        TestScreen::Tap(entry);
    }

    static void AwaitTitle(const StringC& title)
    {
        Await([&](const auto& screen) { return !screen.modal && screen.title.ends_with(title); }, title);
    }

    static void FirstFace(double hz, double v)
    {
        AwaitTitle(L"Adjustment I");
        Aim(hz, v, 150);
        Press({KEY_F1});
        AwaitTitle(L"Adjustment II");
    }

    static void SecondFace(double hz, double v)
    {
        Aim(hz, v, 150);
        Press({KEY_F1});
    }

    // To a level target, with these errors in mgon
    static void MeasureSet(double c, double i)
    {
        FirstFace(50 + c / 1000, 100 + i / 1000);
        SecondFace(250 - c / 1000, 300 + i / 1000);
        AwaitTitle(L"Accuracy");
    }

    // One set, up to the results
    void Determine(double c, double i)
    {
        Start(L"Combined (l,t,i,c,QTK)");
        MeasureSet(c, i);
        Press({KEY_F1}, L"Results");
    }

    static StringC Row(const StringC& name) { return TestScreen::ValueOf(Screen(), name); }
    static bool IsMeasuring()
    {
        return Do([] { return ABL::SensorManagerC::IsActivated(0); });
    }
    static double Collimation() { return InForce<CalibrationT>().GetHzCollimationError() / MGON; }

    static JobT ReadJob()
    {
        JobT read;
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        ABL::TransactionManagerC::RunRead([&] {
            for (const auto& application : ODM::DbExtentT<ODM::DbApplicationC>(job).SetupIterator()) {
                if (application->GetApplId() != L"ApplCheckAndAdjust")
                    continue;
                EXPECT_EQ(application->GetApplType(), 10100U);
                DbCheckAndAdjustApplResultsAccessorC record;
                record.AttachApplResult(&*application);
                read.results.push_back(*record.GetGenericResult());
            }
            for (const auto& record : ODM::DbExtentT<ODM::DbWMXCalibrationC>(job).SetupIterator())
                read.calibrations[record->GetUniqueId()] = record->GetWMXCalibrationData();
            for (const auto& meas : ODM::DbWMXMeasurementExtentC(job).SetupIterator())
                read.calibrationOfLastPoint = meas->GetWMXCalibration()->GetUniqueId();
            return true;
        });
        return read;
    }

    static std::string Keys(const ODM::DbGenericResultC& record)
    {
        std::string keys;
        for (const auto& [key, value] : record.GetValues())
            keys += key + ' ';
        return keys;
    }

    void SurveyPoint()
    {
        Aim(10, 100, 20);
        Expect(L"Main Menu");
        TestScreen::Tap(L"Survey");
        Press({KEY_F1}, L"Survey: ");
        Measure();
        Quit();
    }
};

TEST_F(CheckAdjust, RecordsWhatWasAcceptedAndTheNextPointRefersToIt)
{
    Change<WPI::CalibrationC>([](auto& old) {
        old.SetHzCollimationError(2 * MGON);
        old.SetVerticalIndexError(-1 * MGON);
        old.m_VerticalIndex = {{55000}, 7, 0.5 * MGON};
    });
    SurveyPoint();
    Start(L"Combined (l,t,i,c,QTK)");
    Choose(L"Adjust QTK", L"Off");
    MeasureSet(6, -4);
    EXPECT_EQ(Value(L"σ c Hz-Col"), L"");
    EXPECT_EQ(Value(L"σ QTK Hz"), L"no line");
    Press({KEY_F5});
    EXPECT_FALSE(IsEditable(L"Adjust QTK"));
    MeasureSet(8, -5);
    Press({KEY_F5});
    MeasureSet(13, -9);
    Press({KEY_F1, KEY_DOWN, KEY_DOWN, KEY_F4});
    EXPECT_EQ(Row(L"i V-Index"), L"-0.0070 No");
    Press({KEY_F5});
    EXPECT_EQ(Row(L"c Hz-Col"), L"0.0110 0.0020");
    EXPECT_EQ(Screen().keys[3], L"") << "USE goes with its column";
    Cont();
    Pick(L"End Check & Adjust");
    SurveyPoint();

    const auto now = InForce<CalibrationT>();
    EXPECT_NEAR(Collimation(), 11, 0.01);
    EXPECT_NEAR(now.m_HzCollimation.m_dStdDev / MGON, 2.0817, 0.01);
    EXPECT_EQ(now.m_HzCollimation.m_dTemperature, 20);
    EXPECT_EQ(now.GetVerticalIndexError(), -1 * MGON);
    EXPECT_EQ(now.m_VerticalIndex.m_Date.m_dMjd, 55000);
    EXPECT_EQ(now.m_VerticalIndex.m_dTemperature, 7);
    EXPECT_EQ(now.m_VerticalIndex.m_dStdDev, 0.5 * MGON);

    const auto job = Do(ReadJob);
    ASSERT_EQ(job.results.size(), 1U);
    EXPECT_EQ(job.results[0].GetName(), "CheckAndAdjustApplResults");
    EXPECT_EQ(
        Keys(job.results[0]),
        "_CalibUniqueId _CompCrossNew _CompCrossOld _CompCrossStdDev _CompLengthNew "
        "_CompLengthOld _CompLngthStdDev _DateAndTime _HzColNew _HzColOld _HzColStdDev _InternalTemp _NoOfMeasments ");
    const auto& values = job.results[0].GetValues();
    EXPECT_EQ(values.at("_HzColOld").GetDoubleVal(), 2 * MGON);
    EXPECT_NEAR(values.at("_HzColNew").GetDoubleVal() / MGON, 11, 0.01);
    EXPECT_EQ(values.at("_HzColStdDev").GetDoubleVal(), now.m_HzCollimation.m_dStdDev);
    EXPECT_EQ(values.at("_DateAndTime").GetDoubleVal(), now.m_HzCollimation.m_Date.m_dMjd);
    EXPECT_EQ(values.at("_NoOfMeasments").GetLongVal(), 3);
    const auto id = static_cast<unsigned long>(values.at("_CalibUniqueId").GetLongVal());
    EXPECT_TRUE(job.calibrations.at(id).IsEqual(now));
    EXPECT_EQ(job.calibrationOfLastPoint, id);
}

TEST_F(CheckAdjust, WhatIsNotAcceptedChangesNothing)
{
    Determine(30, 0);
    Press({KEY_F4, KEY_F2});
    MeasureSet(5, 0);
    EXPECT_EQ(Value(L"No. of Meas"), L"1");
    Press({KEY_F1}, L"Results");
    EXPECT_EQ(Row(L"c Hz-Col"), L"0.0050 Yes");
    EXPECT_EQ(Row(L"l Comp"), L"0.0001 Yes");
    EXPECT_EQ(Row(L"QTK V"), L"0.0001 Yes");
    Press({KEY_ESC}, L"Check & Adjust Menu");
    EXPECT_EQ(Collimation(), 0);
    EXPECT_TRUE(Do(ReadJob).results.empty());
}

TEST_F(CheckAdjust, ASetThatFailsLeavesThoseBeforeIt)
{
    Start(L"Combined (l,t,i,c,QTK)");
    FirstFace(50, 100);
    SecondFace(50, 100);
    Answer(L"gave no result", L"OK");
    Cont();
    Answer(L"no valid values", L"OK");
    Press({KEY_F5});
    MeasureSet(4, 0);
    Press({KEY_F5});

    const struct {
        const char* setting;
        double bad, good;
        const wchar_t* message;
    } troubles[] = {{"bDistValid", 0, 1, L"No prism"},
                    {"fInclineLength", 0.08 * GON, 0, L"not steady"},
                    {"bConnected", 0, 1, L"not steady"}};
    for (const auto& [setting, bad, good, message] : troubles) {
        FirstFace(50, 100);
        Set(setting, bad);
        SecondFace(249.95, 300);
        Expect(message);
        Set(setting, good);
        EXPECT_TRUE(Until([] { return NMN::NimboSystemAccessorC::getNimboStatusController()->isSensorConnected(); }));
        Answer(message, L"RETRY");
    }
    MeasureSet(6, 0);
    EXPECT_EQ(Value(L"No. of Meas"), L"2");
    Press({KEY_F1}, L"Results");
    EXPECT_EQ(Row(L"c Hz-Col"), L"0.0050 Yes");
}

TEST_F(CheckAdjust, TheCompensatorIsOffAgainAfterEveryWayOut)
{
    Change<WPI::MeasConfigC>([](auto& config) {
        config.SetCompensatorMode(false);
        config.SetRestoreCompensatorMode(true); // also after switching on
    });
    const std::function<void()> waysOut[] = {[] {
                                                 Press({KEY_ESC, KEY_ESC});
                                             },
                                             [] { Quit(); },
                                             [] {
                                                 Place("tilt 0.1 0");
                                                 Press({KEY_F1});
                                                 Expect(L"not steady");
                                                 Place("tilt 0 0");
                                                 Answer(L"not steady", L"ABORT");
                                                 Pick(L"End Check & Adjust");
                                             },
                                             [] {
                                                 FirstFace(0, 50);
                                                 SecondFace(200, 350);
                                                 AwaitTitle(L"Accuracy");
                                                 Press({KEY_F1, KEY_F1});
                                                 Pick(L"End Check & Adjust");
                                             },
                                             [this] { FailPower(); }};
    for (const auto& leave : waysOut) {
        SCOPED_TRACE(&leave - waysOut);
        Aim(0, 50, 150);
        Start(L"Tilting Axis (a)");
        AwaitTitle(L"Adjustment I");
        EXPECT_TRUE(InForce().GetCompensatorMode() && IsMeasuring());
        leave();
        AwaitTitle(L"Main Menu");
        EXPECT_FALSE(InForce().GetCompensatorMode() || IsMeasuring());
    }
}

TEST_F(CheckAdjust, AdvisesAFreshCollimationBeforeTheTiltingAxis)
{
    Change<WPI::CalibrationC>([](auto& old) { old.m_HzCollimation.m_Date.m_dMjd -= 0.05; });
    Start(L"Tilting Axis (a)");
    Answer(L"Hz-collimation error with", L"OK");
    FirstFace(0.101, 50);
    SecondFace(199.899, 350);
    Answer(L"0.1 gon", L"OK");
    EXPECT_EQ(Value(L"No. of Meas"), L"0");
}

TEST_F(CheckAdjust, WarnsOfAChangingTemperature)
{
    static struct : SEN::CentralServicesI {
        std::atomic<double> celsius = 11;
        RetCodeT getBoardTemperature(double& read) override
        {
            read = celsius;
            return CPI::RC_OK;
        }
    } board;
    NIO::NioControllerC::getInstance().connect(&board);
    Start(L"Compensator (l,t)");
    Press({KEY_F1});
    AwaitTitle(L"Accuracy");
    board.celsius = 13;
    Cont();
    Answer(L"temperature of the instrument", L"OK");
    Press({KEY_F1}, L"Check & Adjust Menu");
    EXPECT_EQ(InForce<CalibrationT>().m_CompensatorTransversal.m_dTemperature, 12);
}

TEST_F(CheckAdjust, StaysOnTheResultsWhenTheSensorRefusesThem)
{
    struct : SEN::SensorI {
        SEN::SensorI& simulated = SEN::getSensor();
        SEN::TmcI refusing;
        std::uint16_t getId() const override { return simulated.getId(); }
        SEN::TmcI& getTmc() override { return refusing; }
        SEN::EdmI& getEdm() override { return simulated.getEdm(); }
        SEN::AngI& getAng() override { return simulated.getAng(); }
        SEN::AtaI& getAta() override { return simulated.getAta(); }
        SEN::MotI& getMot() override { return simulated.getMot(); }
        SEN::AutI& getAut() override { return simulated.getAut(); }
        SEN::CentralServicesI& getCentralServices() override { return simulated.getCentralServices(); }
    } broken;
    Determine(5, 0);
    SEN::setSensor(&broken);
    Press({KEY_F1}, L"has not taken");
    SEN::setSensor(nullptr);
    Answer(L"has not taken", L"OK");
    EXPECT_EQ(Collimation(), 0);
    EXPECT_TRUE(Do(ReadJob).results.empty());
    AwaitTitle(L"Results");
    Press({KEY_F1}, L"Check & Adjust Menu");
    EXPECT_NEAR(Collimation(), 5, 0.01);
}

TEST_F(CheckAdjust, AJobThatCannotBeWrittenGetsNothingUntilItsNextPoint)
{
    Do([] { MakeTestJob(L"Card", ABL::AppSystemInfoC::DEV_Card); });
    SurveyPoint();
    const auto expectNoRecordThenAPoint = [this](double collimation, std::size_t calibrations) {
        Pick(L"End Check & Adjust");
        EXPECT_NEAR(Collimation(), collimation, 0.01);
        EXPECT_TRUE(Do(ReadJob).results.empty());
        EXPECT_EQ(Do(ReadJob).calibrations.size(), calibrations);
        SurveyPoint();
        const auto job = Do(ReadJob);
        EXPECT_NEAR(job.calibrations.at(job.calibrationOfLastPoint).GetHzCollimationError() / MGON, collimation, 0.01);
    };

    Determine(5, 0);
    {
        const FileLimitC roomForTheCalibrationStore(16384);
        Cont();
        Answer(L"The job cannot be read or written", L"OK");
    }
    Answer(L"new values are in use", L"OK");
    expectNoRecordThenAPoint(5, 1);

    Determine(3, 0);
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    Cont();
    Answer(L"new values are in use", L"OK");
    BSS::HAL::SimulationC::Instance().InsertCard(true);
    expectNoRecordThenAPoint(8, 2);
}

TEST_F(CheckAdjust, IsRefusedUnderAProgram)
{
    const auto canRun = [] {
        return ABL::CommandFactoryContainerC::GetFactory(CMD::CheckAndAdjust)->SilentQueryCanExecute();
    };
    EXPECT_TRUE(Do(canRun));
    Give(CCF::PROP_REMOTE);
    EXPECT_FALSE(Do(canRun));
    Give(CCF::PROP_REMOTE, false);
    TestScreen::Tap(L"Survey");
    Press({KEY_F1}, L"Survey: ");
    EXPECT_FALSE(Do(canRun));
}

TEST_F(CheckAdjust, WritesValuesAndRangesInTheUsersUnits)
{
    using U = UnitAngleC;
    const struct {
        U::UnitT unit;
        StringC error, tiny, limits;
    } values[] = {{U::Gon, L"-0.0185", L"0.0000", L"0.1 gon 0.05 gon"},
                  {U::DegMinSec, L"-0°01'00\"", L"0°00'00\"", L"0°05'24\" 0°02'42\""},
                  {U::Degree, L"-0.0166", L"0.0000", L"0.09° 0.045°"},
                  {U::Mil, L"-0.295", L"0.000", L"1.6 mil 0.8 mil"}};
    const struct {
        U::UnitT unit;
        ConfigC::FormatAngleVertT format;
        StringC level, steep, hint;
    } ranges[] = {
        {U::Gon, ConfigC::ZenithAngle, L"90 gon < V < 110 gon\n290 gon < V < 310 gon",
         L"High point: 30 gon to 70 gon or 330 gon to 370 gon\n\nLow point: 130 gon to 170 gon or 230 gon to 270 gon",
         L"30 gon and 70 gon or between 130 gon and 170 gon."},
        {U::Mil, ConfigC::ZenithAngle, L"1440 mil < V < 1760 mil\n4640 mil < V < 4960 mil",
         L"High point: 480 mil to 1120 mil or 5280 mil to 5920 mil\n\nLow point: 2080 mil to 2720 mil or 3680 mil to 4320 mil",
         L"480 mil and 1120 mil or between 2080 mil and 2720 mil."},
        {U::Degree, ConfigC::ElevationAngle, L"-9° < V < 9°", L"High point: 27° to 63°\n\nLow point: -27° to -63°",
         L"27° and 63° or between -27° and -63°."},
        {U::DegMinSec, ConfigC::ElevationPercent, L"-15% < V < 15%",
         L"High point: 51% to 196%\n\nLow point: -51% to -196%", L"51% and 196% or between -51% and -196%."}};
    Do([&] {
        auto& config = *ConfigC::Instance();
        for (const auto& [unit, error, tiny, limits] : values) {
            config.SetUnitAngle(unit);
            EXPECT_EQ(FormatError(-18.46 * MGON, 3), error) << "59.8 seconds";
            EXPECT_EQ(FormatError(-1e-9, 3), tiny);
            EXPECT_EQ(FormatLimit(0.1 * GON) + L' ' + FormatLimit(0.05 * GON), limits);
        }
        for (const auto& [unit, format, level, steep, hint] : ranges) {
            config.SetUnitAngle(unit);
            config.SetFormatAngleVert(format);
            EXPECT_EQ(FormatSightRanges(MODE_Combined), level);
            EXPECT_EQ(FormatSightRanges(MODE_TiltAxis), steep);
            EXPECT_TRUE(FormatAimingHint(MODE_TiltAxis).ends_with(hint)) << hint;
        }
        EXPECT_EQ(FormatTemperature(21.9) + FormatTemperature(-0.5) + FormatTemperature(HUGE_VAL), L"210-----");
        config.SetUnitTemperature(ConfigC::Fahrenheit);
        EXPECT_EQ(FormatTemperature(21.9), L"71");
        config.SetUnitDistance(UnitDistanceC::IntFootInch);
        EXPECT_TRUE(FormatAimingHint(MODE_Combined).ends_with(L"330 fi."));
    });
}

TEST_F(CheckAdjust, RemindsAfterTheIntervalThatWasSet)
{
    Change<WPI::CalibrationC>([](auto& old) { old.m_TiltingAxis.m_Date.m_dMjd -= 40; });
    for (const auto& [interval, isDue] : {std::pair{L"3 Months", false}, {L"1 Month", true}}) {
        Open(CMD::CheckAndAdjust);
        Answer(L"direct sunlight", L"OK");
        Press({KEY_F2}, L"Reminder");
        Choose(L"Reminder", interval);
        Cont();
        Pick(L"End Check & Adjust");
        SwitchOff();
        SwitchOn();
        EXPECT_EQ(Screen().modal, isDue);
    }
    Expect(L"1 Month");
}

// Its turns take long enough to be stopped.
class CheckAdjustSlowly : public CheckAdjust {
protected:
    CheckAdjustSlowly() { m_iPace = 1; }
};

TEST_F(CheckAdjustSlowly, AStoppedTurnCostsOneSetAndAStoppedMeasurementEndsTheProcedure)
{
    Start(L"Combined (l,t,i,c,QTK)");
    MeasureSet(4, 0);
    Press({KEY_F5, KEY_F1});
    Answer(L"Instrument turns", L"STOP");
    AwaitTitle(L"Accuracy");
    EXPECT_EQ(Value(L"No. of Meas"), L"1");
    Press({KEY_F5});
    Do([] { // MEAS and ABORT, both before the sensor can answer
        for (const auto key : {KEY_F1, KEY_F6}) {
            HostC::Key(key, true);
            HostC::Key(key, false);
        }
    });
    AwaitTitle(L"Check & Adjust Menu");
    EXPECT_FALSE(IsMeasuring());
}

class CheckAdjustByHand : public CheckAdjust {
protected:
    CheckAdjustByHand()
    {
        m_bWithJob = false;
        Fit("HWOptionMotor", false);
        Fit("HWOptionQTK", false);
    }

    static void TurnTo(double hz, double v)
    {
        Await([](const auto& screen) { return TestScreen::ValueOf(screen, L"∆ Hz").ends_with(L"200.0000 g"); },
              L"∆ Hz");
        Aim(hz, v, 150);
        Await([](const auto& screen) { return TestScreen::ValueOf(screen, L"∆ Hz").ends_with(L"0.1000 g"); }, L"∆ Hz");
        Press({KEY_F4});
    }
};

TEST_F(CheckAdjustByHand, WorksWithoutMotorsTargetRecognitionAndJob)
{
    Aim(250.004, 300.002, 150);
    Start(L"Combined (l,t,i,c)");
    Expect(L"250.0040 g");
    EXPECT_EQ(Value(L"Adjust QTK"), L"no line");
    Press({KEY_F1});
    TurnTo(50.104, 100);
    AwaitTitle(L"Adjustment II");
    SecondFace(49.996, 100.002);
    AwaitTitle(L"Accuracy");
    Press({KEY_F1, KEY_F1});
    Answer(L"new values are in use", L"OK");
    EXPECT_NEAR(Collimation(), -4, 0.01);

    Pick(L"Compensator (l,t)");
    Press({KEY_F1});
    TurnTo(250.096, 100.002);
    AwaitTitle(L"Accuracy");
    EXPECT_EQ(Value(L"No. of Meas"), L"1");
    Press({KEY_ESC});
    Pick(L"View Current Values");
    Expect(L"a T-Axis");
    EXPECT_FALSE(Screen().Contains(L"QTK"));
}
} // namespace
