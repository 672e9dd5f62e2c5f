#pragma once

#include "Appframe/Codes/Codes.h"
#include "Baselink/Registry.h"
#include "Common/StationBase/Test/TestJob.h"
#include "Common/StationBase/Test/TestStation.h"
#include "Jobstore/DbCode.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "NimboCore/Sensor/Config.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <future>
#include <numbers>

// The instrument at the origin with the empty job "Site": aimed by hand, fast distances, no corrections, no pole.
class TestMeasuringC : public TestStationC {
protected:
    using MeasT = SDI::WMXMeasDataC;
    static constexpr double GON = std::numbers::pi / 200;

    struct PointT {
        StringC id;
        SDI::PositionC position;
        MeasT meas;
        ODM::DbGenericResultC result;
        StringC code;
    };

    void SetUp() override;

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

    // The user's pole stands so far before the point, from now on.
    static void SetTargetOffset(double length)
    {
        Change<WPI::OffsetC>([=](auto& offset) {
            offset.SetOffsetMode(0);
            offset.SetOffsetLength(length);
        });
    }

    static void UseMode(MeasT::EDMModeT mode, MeasT::QTKModeEnumT recognition = MeasT::AM_Off);

    static void SetGridScale(float ppm);

    static void SearchLostPrism(decltype(WPI::PrismSearchConfigC::SK_None) kind);

    // Orientation: gon from the circle reading to the azimuth
    static void SetStation(double east, double north, double height, float instrumentHeight, double orientation = 0);

    // What the simulated instrument meets
    static void Set(const char* name, double value);

    static void Aim(double hz, double v, double slope);

    // Answers when the sensor has the angles.
    static void AimSteadily(double hz, double v, double slope);

    // At a reflector in that place, from the station in force and without corrections; steadily
    static void AimAt(double east, double north, double height, bool isFace2 = false);

    // A control point in the measurement job
    static void AddPoint(const StringC& id, double east, double north, double height);

    // A line as in a key sequence: "prism P1 45 97.5 35", "wall 5 100 10", "target 45 97.5" (docs/field.md)
    static void Place(const std::string& line) { EXPECT_EQ(SEN::ChangeScene(line), "") << line; }

    // In the screen thread: the measured points of the job
    static std::vector<PointT> ReadPoints();
    static std::vector<PointT> Points() { return Do(ReadPoints); }

    // The last one, when there are so many
    static PointT WaitForPoint(std::size_t count);

    // With ALL on F1
    static PointT Measure();

    static void ExpectAt(const PointT& point, double east, double north, double height);

    // For a constructor to clear
    bool m_bWithJob = true;
};
