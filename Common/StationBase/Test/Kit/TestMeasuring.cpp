#include "Common/StationBase/Test/TestMeasuring.h"

#include "Common/Samples/Sample.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"

void TestMeasuringC::SetUp()
{
    Set("bDistValid", 1);
    Set("bConnected", 1);
    Set("fSignal", 65);
    Set("fInclineLength", 1e-5);
    Aim(0, 100, 100);
    SEN::WriteField({});
    RemoveTestJobs();
    SwitchOn();
    if (m_bWithJob)
        Do([] { MakeTestJob(L"Site"); });
    Change<WPI::MeasConfigC>([](auto& config) {
        config.SetQTKMode(MeasT::AM_Off);
        config.SetEDMMode(MeasT::EM_Fast);
        config.SetReflectorHeight(0, MeasT::DS_Entered);
    });
    Change<WPI::CorrectionC>([](auto& correction) { correction.SetRefractionMode(false); });
    SetStation(0, 0, 0, 0);
}

void TestMeasuringC::UseMode(MeasT::EDMModeT mode, MeasT::QTKModeEnumT recognition)
{
    Change<WPI::MeasConfigC>(
        [=](auto& config) { EXPECT_TRUE(config.SetEDMMode(mode) && config.SetQTKMode(recognition)); });
}

void TestMeasuringC::SetGridScale(float ppm)
{
    Change<WPI::CorrectionC>([=](auto& correction) { correction.SetIndividualPPM(ppm); });
}

void TestMeasuringC::SearchLostPrism(decltype(WPI::PrismSearchConfigC::SK_None) kind)
{
    Change<WPI::PrismSearchConfigC>([=](auto& search) {
        search.SetLossOfLockSearchKind(kind);
        search.SetLossOfLockPredictionDuration(1);
    });
}

void TestMeasuringC::SetStation(double east, double north, double height, float instrumentHeight, double orientation)
{
    Change<WPI::InstrumentSetupC>([=](auto& setup) {
        setup.SetStationPosition({SDI::LOCAL_GRID, {north, east, height}});
        setup.SetInstrumentHeight(instrumentHeight);
        setup.SetDeltaAzimuthCorrection(orientation * GON);
    });
}

void TestMeasuringC::Set(const char* name, double value)
{
    char text[32];
    std::snprintf(text, sizeof text, "%.14g", value);
    BSS::UTI::RegistryC::Instance().SetString("Settings", name, text);
}

void TestMeasuringC::Aim(double hz, double v, double slope)
{
    Set("fHzAngle", hz * GON);
    Set("fVAngle", v * GON);
    Set("fSlopeDist", slope);
}

void TestMeasuringC::AimAt(double east, double north, double height, bool isFace2)
{
    WPI::InstrumentSetupC setup;
    Do([&] { setup.Get(); });
    const auto& station = setup.GetStationPosition();
    east -= station.GetEast();
    north -= station.GetNorth();
    const double up = height - station.GetHeight() - setup.GetInstrumentHeight();
    const double direction = (std::atan2(east, north) - setup.GetDeltaAzimuthCorrection()) / GON;
    const double zenith = std::atan2(std::hypot(east, north), up) / GON;
    const double hz = std::fmod(direction + (isFace2 ? 1000 : 800), 400);
    const double v = isFace2 ? 400 - zenith : zenith;
    AimSteadily(hz, v, std::hypot(east, north, up));
}

void TestMeasuringC::AimSteadily(double hz, double v, double slope)
{
    Aim(hz, v, slope);
    EXPECT_TRUE(Until([=] {
        WPI::MeasDataC meas;
        WPI::Sensor()->GetMeasurementRunning(WPI::Sensor()->GetMeasHandleLast(), meas);
        return std::abs(std::remainder(meas.GetHorizontalAngle() / GON - hz, 400)) < 0.002 &&
               std::abs(meas.GetVerticalAngle() / GON - v) < 0.002;
    }));
}

void TestMeasuringC::AddPoint(const StringC& id, double east, double north, double height)
{
    Do([&] {
        ODM::DbTransactionC transaction;
        transaction.Begin(true, false);
        SMP::AddControlPoint(*ABL::AppSystemInfoC::GetMeasJobDatabase(false), id, east, north, height);
        transaction.Commit();
    });
}

std::vector<TestMeasuringC::PointT> TestMeasuringC::ReadPoints()
{
    std::vector<PointT> points;
    ODM::DbTransactionC transaction;
    transaction.Begin(false, true);
    auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    for (const auto& meas : ODM::DbWMXMeasurementExtentC(job).SetupIterator()) {
        const auto point = meas->GetResultTechPoint();
        const auto* const result = meas->GetMeasurementResult();
        const auto code = ABL::CodesStoreC::GetCodeInstance(point);
        points.push_back({point->GetAbstractPoint()->GetPointId(), point->GetPosition(), meas->GetWMXMeasData(),
                          result ? *result : ODM::DbGenericResultC(),
                          code.IsNull() ? StringC() : code->GetDescriptor()->GetCodeId()});
    }
    return points;
}

TestMeasuringC::PointT TestMeasuringC::WaitForPoint(std::size_t count)
{
    EXPECT_TRUE(Until([=] { return ReadPoints().size() >= count; }));
    const auto points = Points();
    EXPECT_EQ(points.size(), count);
    return points.empty() ? PointT() : points.back();
}

TestMeasuringC::PointT TestMeasuringC::Measure()
{
    const auto count = Points().size();
    GUI::HostC::Press({GUI::KEY_F1});
    return WaitForPoint(count + 1);
}

void TestMeasuringC::ExpectAt(const PointT& point, double east, double north, double height)
{
    EXPECT_NEAR(point.position.GetEast(), east, 0.0001);
    EXPECT_NEAR(point.position.GetNorth(), north, 0.0001);
    EXPECT_NEAR(point.position.GetHeight(), height, 0.0001);
}
