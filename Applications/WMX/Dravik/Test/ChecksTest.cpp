#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Jobs/CoordSysStore.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Applications/WMX/Dravik/Test/TestGuidance.h"
#include "Common/Samples/Sample.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Jobstore/DbApplication.h"
#include "Registry/Commands.h"

namespace {
using namespace DVK;
using namespace GUI;
using TestScreen::ValueOf;
using enum TiepointResultStatusT;

TEST(TiePoint, IsHeldAgainstEachTolerance)
{
    constexpr double GON = MLK::GON;
    const auto at = [](double east, double north, double height) {
        return SDI::PositionC(SDI::LOCAL_GRID, {north, east, height});
    };
    struct {
        double east, north, height, azimuth;
        TiepointResultStatusT status;
    } const cases[] = {{-0.009, 10.009, 5.009, 399.991, Within},
                       {0.005, 10, 5, 0.02, Outside},
                       {0, 10.011, 5, 0, Outside},
                       {0, 10, 4.989, 0, Outside}};
    for (const auto& [east, north, height, azimuth, status] : cases) {
        const auto result = EvaluateTiePoint(at(0, 0, 0), at(0, 10, 5), at(east, north, height), azimuth * GON, {});
        EXPECT_EQ(result.status, status);
        EXPECT_NEAR(result.dHz / GON, std::remainder(azimuth, 400), 1e-9);
    }
    EXPECT_EQ(EvaluateTiePoint(at(0, 0, 0), at(0, 0, 5), at(0, 0, 5), 0, {}).status, None);
}

class Checks : public GuidanceC {
protected:
    // The instrument may be waiting for the machine PC afterwards.
    static void Hit(unsigned short key)
    {
        HostC::Key(key, true);
        HostC::Key(key, false);
    }

    // Answers the point's id.
    StringC Measure(const decltype(MID_C_CtrlMeas)& command, const std::optional<ComProtocolC>& answer = {})
    {
        Hit(KEY_F1);
        const auto request = pc.Await(command.id);
        pc.Answer(request, answer.value_or(MID_A_MPCOk(request.GetHeader())));
        Command(MID_C_TestDravik());
        return std::get<4>(command.Unpack(request).value());
    }

    void Acknowledge(U16 id)
    {
        const auto request = pc.Await(id);
        pc.Answer(request, MID_A_MPCOk(request.GetHeader()));
        Command(MID_C_TestDravik());
    }
};

TEST_F(Checks, TheMachinePcChecksTheTiePoint)
{
    Begin();
    EXPECT_EQ(Ask(MID_C_TiepointCheck()), MID_E_CmdFailed.id) << "there is none";
    Stop();

    MakeControlJob(L"Control");
    AddPoint(L"TIE", 1970, 1040, 103.5);
    Place(Prism("TIE", -29.996, 40.003, 1.998));
    Place("target 123 99");
    Begin();
    Command(MID_C_TiepointCheck());
    const auto [status, station, tie, east, north, height, hz] = pc.Await(MID_V_TiepointResults);
    EXPECT_TRUE(status == Within && tie == L"TIE");
    EXPECT_NEAR(east, 0.004, 1e-4);
    EXPECT_NEAR(north, 0.003, 1e-4);
    EXPECT_NEAR(height, -0.002, 1e-4);
    EXPECT_NEAR(hz / GON, 0.00637, 1e-4); // 5 mm across 50 m
    EXPECT_EQ(pc.Next().GetMsgId(), MID_V_CompUpdated.id);
    EXPECT_NEAR(TelescopeHz(), 123, 1e-3);

    // Without prism, and with too little light: no box, one result, and back
    for (const char* const fault : {"signal 1", "prism TIE off"}) {
        Place(fault);
        Command(MID_C_TiepointCheck());
        EXPECT_EQ(std::get<0>(pc.Await(MID_V_TiepointResults)), None);
        pc.Await(MID_V_CompUpdated);
        AwaitState(DravikStateT::Ready);
        EXPECT_NEAR(TelescopeHz(), 123, 1e-3);
        pc.Send(MID_C_StartDravik());
        EXPECT_EQ(pc.Next().GetMsgId(), MID_E_ApplAlreadyRunning.id);
    }
}

// In the new measurement job, too. Expected: echo 47.4 9.6 | cs2cs -f %.5f EPSG:4326 EPSG:32632
TEST_F(Checks, AFixpointInWgs84CountsWhereItLiesInTheGrid)
{
    MakeControlJob(L"Control");
    Do([] {
        ABL::ProvideStandardParts();
        ABL::DeterminedCoordSysT utm{.name = L"UTM 32", .kind = ODM::DbTransformationSetC::TS_Classic3D};
        utm.parts.ellipsoid = ABL::FindCoordSysRecord<ODM::DbEllipsoidC>(L"WGS 1984");
        utm.parts.projection = ABL::FindCoordSysRecord<ODM::DbProjectionC>(L"UTM 32N");
        utm.transformationName = utm.name;
        utm.helmert.SetHeightKind(SDI::CrsC::HK_Ellipsoidal);
        const auto stored = ABL::StoreCoordSys(utm);
        EXPECT_TRUE(stored && ABL::AppSystemInfoC::SetCurrentTransformationSet(*stored, true));
        constexpr double DEG = MLK::GON / 0.9;
        SDI::PositionC fixpoint(SDI::WGS84_GEODETIC, {47.4 * DEG, 9.6 * DEG, 452.1});
        fixpoint.SetCoordinateClass(SDI::PositionC::CC_Control);
        ABL::TransactionManagerC::RunWrite([&] {
            return !ABL::WriteNewPoint(ABL::AppSystemInfoC::GetDataJobDatabase(false), L"GNSS", fixpoint).IsNull();
        });
    });
    SetStation(545303.72586, 5249750.71566, 448.6, 1.5F, 30);
    Place(Prism("GNSS", -29.996, 40.003, 1.998));
    Place("target 123 99");
    Begin();
    Command(MID_C_TiepointCheck());
    const auto [status, station, tie, east, north, height, hz] = pc.Await(MID_V_TiepointResults);
    EXPECT_TRUE(status == Within && tie == L"GNSS");
    EXPECT_NEAR(east, 0.004, 1e-4);
    EXPECT_NEAR(north, 0.003, 1e-4);
    EXPECT_NEAR(height, -0.002, 1e-4);

    // It is not the machine.
    AwaitState(DravikStateT::Ready);
    Place("target 329.04 97.45");
    Command(MID_C_TrackingStart());
    pc.Await(MID_V_WrongPrism.id);
}

TEST_F(Checks, AResectionGivesItsDeviationsAndItsFirstTarget)
{
    AddPoint(L"OTHER", 1, 2, 3);
    AddPoint(L"T1", 2000, 1050, 100);
    Change<WPI::InstrumentSetupC>([](auto& setup) { setup.SetSetupMethod(SDI::WMXSetupDataC::SM_Resection); });
    Begin();
    Do([] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        const auto setup = WBL::MeasJobInfoC::Instance()->GetInstrumentSetup();
        ODM::DbTransactionC transaction;
        transaction.Begin();
        const ODM::DbApplicationC prototype(L"ApplSetup", ODM::DbApplicationC::AD_Survey, 10073);
        const ODM::DbApplicationRefC application(ODM::DbApplicationC::CreateApplication(job, &prototype));
        application->SetInstrumentSetup(setup);
        ODM::DbSetupApplResultsAccessorC results;
        results.AttachApplResult(application.Ptr());
        results.SetSigmaNorth(0.002);
        results.SetSigmaHzOrientation(0.00001);
        const auto target = SMP::AddControlPoint(*job, L"T1", 2000.01, 1050, 100);
        const ODM::DbPointResultRefC result(ODM::DbPointResultC::CreatePointResult(job));
        result->SetApplication(application);
        result->SetTechnicalPoint(target);
        result->SetRoleName("Target 1");
        MeasT meas;
        meas.SetReflectorHeight(2);
        const ODM::DbWMXMeasurementRefC measurement(ODM::DbWMXMeasurementC::CreateWMXMeasurement(job));
        measurement->SetWMXMeasData(meas);
        measurement->SetResultTechPoint(target);
        transaction.Commit();
    });
    const auto [method, present, station, backsight, e, n, h, orientation, dEast, dNorth, dHeight, dHz,
                instrumentHeight] = MID_D_SetupResults.Unpack(pc.Ask(MID_C_GetSetupResults())).value();
    EXPECT_EQ(std::tuple(method, present, dEast, dNorth, dHeight, dHz), std::tuple(3, 0b1010, 0, 0.002, 0, 0.00001));

    Stop();
    Place(Prism("T1", 0, 50, 0.5));
    Begin();
    Command(MID_C_TiepointCheck());
    const auto checked = pc.Await(MID_V_TiepointResults);
    EXPECT_TRUE(std::get<0>(checked) == Within && std::get<2>(checked) == L"T1");
    EXPECT_NEAR(std::get<3>(checked), 0, 1e-4) << "against the control job";
}

TEST_F(Checks, TheSetupsPoleIsUsedAndItsConstantNotKept)
{
    AddPoint(L"TIE", 2000, 1050, 100);
    Place(Prism("TIE", 0, 50, 0.5));
    Begin([](auto& config) { config.startWithBeginPanel = true; });
    Do([] {
        auto& tie = Application().GetTiepointCheck().tiePoint;
        tie = {TiePointT::KindT::FromSetup, tie.point, 2, 0.0175};
    });
    Press({KEY_F2, KEY_F6}, L"Tie Point");
    Hit(KEY_F4);
    Expect(L"is within tolerance");
    Press({KEY_F4}, L"Hz Tolerance");
    Place("prism TIE off");
    Hit(KEY_F4);
    Expect(L"The prism cannot be found");
    pc.Await(MID_V_TiepointResults);
    Hit(KEY_F4);
    EXPECT_EQ(std::get<0>(pc.Await(MID_V_TiepointResults)), None);
}

TEST_F(Checks, TheSettingsCloseByThemselvesAndKeepWhatWasConfirmed)
{
    Begin([](auto& config) { config.startWithBeginPanel = true; });
    Press({KEY_F2, KEY_F6, KEY_F4}, L"Choose a tie point first.");
    Press({KEY_F4});
    Enter(L"120");
    Press({KEY_F1, KEY_F2, KEY_F6});
    if (!Screen().Contains(L"Auto Restart"))
        Press({KEY_F6});
    Press({KEY_SHIFT, KEY_F2, KEY_DOWN, KEY_DOWN, KEY_RIGHT, KEY_F1});
    Press({KEY_SHIFT, KEY_F2, KEY_RIGHT}, L"Extended Settings");
    Expect(L"Machine Guidance Begin");
    Press({KEY_F2, KEY_DOWN, '9'});
    EXPECT_TRUE(Do(DesktopC::IsInEditMode));
    Expect(L"Machine Guidance Begin");
    Do([] {
        CPI::ConfigSetArchiveC main(10140, 0), extended(10140, 1);
        ASSERT_TRUE(main.Load() && extended.Load());
        EXPECT_TRUE(main.GetVersionNumber() == 4 && extended.GetVersionNumber() == 5);
        U16 flag = 0;
        double radius = 0, limit = 0;
        main >> flag >> radius >> flag >> flag >> flag >> flag >> flag >> limit;
        EXPECT_TRUE(radius == 0.1 && limit == 120);
        std::array<U16, 8> values{};
        for (auto& value : values)
            extended >> value;
        EXPECT_THAT(values, testing::ElementsAre(0, 0, 1, 0, 0, 0, 20, 2));

        extended.SetVersionNumber(6);
        extended.Store();
        const auto config = UTL::MakeRef<ConfigModelC>();
        EXPECT_TRUE(config->LoadConfigData() && !config->thinning);
    });
}

TEST_F(Checks, AControlMeasurementShowsTheMachinePcsAnswer)
{
    Place(Prism("P", 30, 40, 2));
    Place("target 10.9666 97.4549");
    Begin([](auto& config) { config.controlMeasKey = true; });
    Press({KEY_F4, KEY_DOWN}, L"Mini Prism");
    Enter(L"0.4");
    Hit(KEY_F1);
    const auto request = pc.Await(MID_C_CtrlMeas.id);
    pc.Answer(request, MID_D_CtrlMeasResults(-0.012, 0, L"C", 7, 1.5, 2.5));
    const auto [azimuth, v, slope, pole, id, east, north, height] = MID_C_CtrlMeas.Unpack(request).value();
    EXPECT_EQ(id, L"C1");
    EXPECT_NEAR(pole, 0.4, 1e-6);
    EXPECT_NEAR(height, 103.1, 1e-4);
    Expect(L"Control Result");
    EXPECT_THAT(ValueOf(Screen(), L"Dev Across"),
                testing::AllOf(testing::HasSubstr(L"-0.012"), testing::HasSubstr(L"L")));
    EXPECT_EQ(ValueOf(Screen(), L"Dev Height"), L"0.000 m");
    EXPECT_EQ(ValueOf(Screen(), L"Point"), L"0");
    Press({KEY_F4});

    EXPECT_EQ(Measure(MID_C_CtrlMeas, MID_D_CtrlMeasOutOfTol(0.3)), L"C2");
    Press({KEY_F4});
    EXPECT_EQ(Measure(MID_C_CtrlMeas, MID_D_CtrlMeasResults(NAN, 0, L"C2", 0, 0, 0)), L"C2");
    Expect(L"does not answer");
}

TEST_F(Checks, AControlMeasurementKeepsPoleAndPrismBelowAnotherProgram)
{
    Place(Prism("P", 30, 40, 2));
    Place("target 10.9666 97.4549");
    Begin([](auto& config) { config.controlMeasKey = true; });
    const auto machines = GetReflector();
    Press({KEY_F4, KEY_DOWN}, L"Mini Prism");
    Enter(L"1.75");
    for (const auto& chosen : {GetReflector(), machines}) {
        Change<WPI::MeasConfigC>([&](auto& config) { EXPECT_TRUE(config.SetReflector(chosen)); });
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::SearchWindows); });
        EXPECT_NE(GetReflector(), chosen);
        Press({KEY_ESC}, L"Control Measurement");
        EXPECT_EQ(GetReflector(), chosen);
    }
    Hit(KEY_F1);
    const auto request = pc.Await(MID_C_CtrlMeas.id);
    pc.Answer(request, MID_D_CtrlMeasResults(0, 0, L"C1", 0, 0, 0));
    EXPECT_NEAR(std::get<3>(MID_C_CtrlMeas.Unpack(request).value()), 1.75, 1e-6);
    Expect(L"Control Result");
    Press({KEY_F4, KEY_ESC}, L"Machine Guidance: Ready");
    EXPECT_EQ(GetReflector(), machines);
}

TEST_F(Checks, AFailedShotEndsAndGivesTheSettingsBack)
{
    Place("prism P 0 100 20");
    Begin([](auto& config) { config.prismSelectKey = true; });
    Press({KEY_F2}, L"Prism Selection");
    const auto before = GetSettings();
    const std::pair<const char*, const wchar_t*> faults[] = {
        {"signal 1", L"weak"}, {"target 100 100", L"cannot be found"}, {"tilt 0.1 0", L"level"}};
    for (const auto& [fault, message] : faults) {
        Place(fault);
        if (fault == faults[2].first) {
            ASSERT_TRUE(Until([] { return WBL::GetCompensatorStatus() != WBL::CS_InRange; }));
        }
        Hit(KEY_F1);
        Expect(message);
        Press({KEY_ESC});
        Await([](const auto& screen) { return !screen.busy && !screen.modal; }, L"the end of the shot");
        EXPECT_TRUE(before == GetSettings()) << fault;
    }
}

TEST_F(Checks, TheMachineIsMeasuredPointByPoint)
{
    Begin([](auto& config) { config.startWithBeginPanel = config.machineConfigKey = true; });
    Press({KEY_F2, KEY_F2}, L"Measure the configuration");
    Hit(KEY_F6);
    Acknowledge(MID_C_SlipfConfigStart.id);
    for (const auto* const id : {L"A1", L"A2", L"A3", L"A4", L"A1"})
        EXPECT_EQ(Measure(MID_C_SlipfConfig), id);
    EXPECT_EQ(Measure(MID_C_SlipfConfig, MID_D_SlipfOutOfTol()), L"A2");
    Press({KEY_F4});
    EXPECT_EQ(Measure(MID_C_SlipfConfig, MID_D_SlipfConfigRes(1)), L"A1");
    Press({KEY_ESC}, L"Leave the machine configuration?");
    Press({KEY_F4}, L"A Points");
    EXPECT_EQ(Measure(MID_C_SlipfConfig, MID_D_SlipfConfigRes(2.5)), L"A1");
    Expect(L"2.500");
    Press({KEY_F4}, L"Rapt27");
    EXPECT_EQ(Measure(MID_C_SlipfConfig), L".B1");
    Press({KEY_F4}, L"is complete");
    Hit(KEY_F4);
    Acknowledge(MID_C_SlipfConfigEnd.id);
    Expect(L"Auto Restart");
}
} // namespace
