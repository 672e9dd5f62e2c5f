#pragma once

#include "Baselink/Hardware.h"
#include "Common/MessageLink/Test/TestPeer.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "Sensorik/Common/SensorI.h"

#include <gmock/gmock.h>

// The station at E 2000, N 1000, H 100, its telescope 1.5 m higher, its circle's zero at 30 gon. The user measures with
// a pole of 1.6 m. The test is the peer.
class TestTrackingC : public TestMeasuringC {
protected:
    using SearchT = WPI::PrismSearchConfigC;

    TestTrackingC()
    {
        m_iPace = 4;
        m_bWithJob = false;
    }

    void SetUp() override
    {
        TestMeasuringC::SetUp();
        SetStation(2000, 1000, 100, 1.5F, 30);
        Change<WPI::MeasConfigC>([](auto& config) { config.SetReflectorHeight(1.6F, MeasT::DS_Entered); });
        SearchLostPrism(SearchT::SK_None);
    }

    // Of measurement, compensator and search
    static std::string GetSettings()
    {
        return Do([] {
            NCF::MeasurementConfigC meas;
            SearchT search;
            meas.get();
            search.Get();
            bool isOnlyFast = false;
            SEN::getSensor().getTmc().getAutoModeOnlyFastInc(isOnlyFast);
            return meas.toBytes() + search.toBytes() + (isOnlyFast ? "fast" : "");
        });
    }

    // A line that places the prism so many metres from the telescope
    static std::string Prism(const std::string& name, double east, double north, double up)
    {
        const double level = std::hypot(east, north);
        char line[100];
        std::snprintf(line, sizeof line, "prism %s %.9f %.9f %.9f", name.c_str(),
                      std::fmod(std::atan2(east, north) / GON + 770, 400), std::atan2(level, up) / GON,
                      std::hypot(level, up));
        return line;
    }

    static double TelescopeHz() { return SEN::ReadScene().oTelescope.dHz / GON; }
};
