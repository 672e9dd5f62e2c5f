#pragma once

#include "Appframe/Codes/Codes.h"
#include "Baselink/Registry.h"
#include "Common/StationBase/Test/TestJob.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Wpi/Config.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <future>
#include <numbers>

// The instrument at the origin with the empty job "Site": aimed by hand, fast distances, no corrections, no pole.
class TestMeasuringC : public TestStationC {
protected:
    using MeasT = SDI::WMXMeasDataC;
    static constexpr double GON = std::numbers::pi / 200;

    // Only a failing test waits so long.
    static constexpr long PATIENCE_MS = 40000;

    struct PointT {
        StringC id;
        SDI::PositionC position;
        MeasT meas;
        ODM::DbGenericResultC result;
        StringC code;
    };

    void SetUp() override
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

    // In the screen thread; it has ended when this returns, so it must show no message.
    template <class F>
    static std::invoke_result_t<F> Do(const F& fn)
    {
        std::packaged_task<decltype(fn())()> task(fn);
        auto result = task.get_future();
        GUI::DesktopC::Post([task = std::make_shared<decltype(task)>(std::move(task))] { (*task)(); });
        result.wait();
        GUI::HostC::WaitIdle(PATIENCE_MS);
        return result.get();
    }

    // Asked in the screen thread
    template <class F>
    static testing::AssertionResult Until(const F& isSo)
    {
        using ClockT = std::chrono::steady_clock;
        for (const auto end = ClockT::now() + std::chrono::milliseconds(PATIENCE_MS); !Do(isSo);) {
            if (ClockT::now() > end)
                return Failure();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        return testing::AssertionSuccess();
    }

    static testing::AssertionResult Shows(const StringC& text)
    {
        const auto shows = [&](const GUI::ScreenStateT& screen) { return screen.Contains(text); };
        return GUI::HostC::WaitFor(shows, PATIENCE_MS) ? testing::AssertionSuccess() : Failure();
    }

    // With what the screen holds
    static testing::AssertionResult Failure()
    {
        const auto screen = Screen();
        StringC text = screen.title + L" | " + screen.message;
        for (const auto& item : screen.texts)
            text += L" | " + item.text;
        return testing::AssertionFailure() << UTL::ToUtf8(text);
    }

    // Of the settings in force
    template <class Settings>
    static void Change(const std::function<void(Settings&)>& change)
    {
        Do([&] {
            Settings settings;
            EXPECT_TRUE(settings.Get());
            change(settings);
            EXPECT_TRUE(settings.Activate());
        });
    }

    static void UseMode(MeasT::EDMModeT mode, MeasT::QTKModeEnumT recognition = MeasT::AM_Off)
    {
        Change<WPI::MeasConfigC>(
            [=](auto& config) { EXPECT_TRUE(config.SetEDMMode(mode) && config.SetQTKMode(recognition)); });
    }

    static void SetGridScale(float ppm)
    {
        Change<WPI::CorrectionC>([=](auto& correction) { correction.SetIndividualPPM(ppm); });
    }

    static void SearchLostPrism(decltype(WPI::PrismSearchConfigC::SK_None) kind)
    {
        Change<WPI::PrismSearchConfigC>([=](auto& search) {
            search.SetLossOfLockSearchKind(kind);
            search.SetLossOfLockPredictionDuration(1);
        });
    }

    // Orientation: gon from the circle reading to the azimuth
    static void SetStation(double east, double north, double height, float instrumentHeight, double orientation = 0)
    {
        Change<WPI::InstrumentSetupC>([=](auto& setup) {
            setup.SetStationPosition({SDI::CrsC(3, 1, 2), {north, east, height}});
            setup.SetInstrumentHeight(instrumentHeight);
            setup.SetDeltaAzimuthCorrection(orientation * GON);
        });
    }

    // What the simulated instrument meets
    static void Set(const char* name, double value)
    {
        char text[32];
        std::snprintf(text, sizeof text, "%.14g", value);
        BSS::UTI::RegistryC::Instance().SetString("Settings", name, text);
    }

    static void Aim(double hz, double v, double slope)
    {
        Set("fHzAngle", hz * GON);
        Set("fVAngle", v * GON);
        Set("fSlopeDist", slope);
    }

    // A line as in a key sequence: "prism P1 45 97.5 35", "wall 5 100 10", "target 45 97.5" (docs/field.md)
    static void Place(const std::string& line) { EXPECT_EQ(SEN::ChangeScene(line), "") << line; }

    // In the screen thread: the measured points of the job
    static std::vector<PointT> ReadPoints()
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
    static std::vector<PointT> Points() { return Do(ReadPoints); }

    // The last one, when there are so many
    static PointT WaitForPoint(std::size_t count)
    {
        EXPECT_TRUE(Until([=] { return ReadPoints().size() >= count; }));
        const auto points = Points();
        EXPECT_EQ(points.size(), count);
        return points.empty() ? PointT() : points.back();
    }

    // With ALL on F1
    static PointT Measure()
    {
        const auto count = Points().size();
        GUI::HostC::Press({GUI::KEY_F1});
        return WaitForPoint(count + 1);
    }

    static void ExpectAt(const PointT& point, double east, double north, double height)
    {
        EXPECT_NEAR(point.position.GetEast(), east, 0.0001);
        EXPECT_NEAR(point.position.GetNorth(), north, 0.0001);
        EXPECT_NEAR(point.position.GetHeight(), height, 0.0001);
    }

    // For a constructor to clear
    bool m_bWithJob = true;
};
