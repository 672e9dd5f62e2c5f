// Whoever measures what he knows already wants to check it: nothing was corrected, so nothing is to be moved.
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Screenkit/Test/PlayKeys.h"

namespace {
using namespace GUI;

struct PlaceT {
    double east, north;
};

class Checks : public TestMeasuringC {
protected:
    Checks() { m_iPace = 4; }

    // At the height of the instrument; its circle reads azimuths.
    void Aim(const PlaceT& place) const
    {
        const double east = place.east - m_oStation.east, north = place.north - m_oStation.north;
        AimSteadily(std::fmod(std::atan2(east, north) / GON + 400, 400), 100, std::hypot(east, north));
    }

    // On the survey screen, which goes on at once
    void Measure(const std::string& id, const PlaceT& place) const
    {
        PlayKeys("expect 20000 Survey: Site\ntype " + id + "\npress ENTER");
        Aim(place);
        const auto count = Points().size();
        PlayKeys("press F1\nexpect 20000 Point " + id + " stored\nexpect 20000 Survey: Site");
        EXPECT_EQ(Points().size(), count + 1);
    }

    void SetAzimuth(const std::string& backsight, const PlaceT& place) const
    {
        PlayKeys("press F5\nexpect 20000 Set");
        Aim(place);
        PlayKeys("type " + backsight + "\npress F1\nexpect 20000 has been set.\npress F4");
    }

    PlaceT m_oStation{0, 0};
};

// The station and the first point have the same id, as numbers begin with 1.
TEST_F(Checks, MoveNothing)
{
    constexpr PlaceT MAST{60, 80}, P{50, 10}, K{-40, 70};
    AddPoint(L"K", K.east, K.north, 0);
    PlayKeys("tap Survey\nexpect 20000 Circular Prism\npress F1");
    Measure("P", P);
    SetAzimuth("MAST", MAST);
    Measure("MAST", {60.0064, 79.9952});
    Measure("1", {30, 40});
    Measure("K", {-40.003, 70.002});
    Measure("P", {50.002, 10.003});
    SetAzimuth("TREE", {-30, 20});
    Measure("TREE", {-30.004, 19.995});
    Measure("MAST", {60.002, 80.001});
    Measure("1", {30.002, 40.001});

    // On P, back to what was measured from the first station
    PlayKeys("press SHIFT F6\nexpect 20000 Main Menu\ntap Setup\nexpect 20000 Station Setup Begin\npress F1\n"
             "expect 20000 Method\npress ENTER\ntype Known BS\npress ENTER DOWN ENTER\ntype From Job\n"
             "press ENTER DOWN\ntype P\npress ENTER DOWN\ntype 0\npress F1\nexpect 20000 Calc HDist\ntype K\n"
             "press ENTER");
    m_oStation = P;
    Aim(K);
    PlayKeys("press F1\nexpect 20000 has been set.\npress F4\nexpect 20000 Main Menu\ntap Survey\n"
             "expect 20000 Circular Prism\npress F1");
    for (const auto& [id, place] : {std::pair("MAST", MAST), {"TREE", {-30, 20}}, {"K", K}, {"1", {30, 40}}})
        Measure(id, {place.east + 0.004, place.north - 0.003});
}

// From the next station the first one is measured, and the backsight that gave it an azimuth.
TEST_F(Checks, MoveNoStationBehind)
{
    constexpr PlaceT S{200, 300}, B{200, 420}, P{260, 330};
    AddPoint(L"S", S.east, S.north, 0);
    const auto setUp = [](const std::string& method, const std::string& station) {
        PlayKeys("tap Setup\nexpect 20000 Station Setup Begin\npress F1\nexpect 20000 Method\npress ENTER\ntype " +
                 method + "\npress ENTER DOWN ENTER\ntype From Job\npress ENTER DOWN\ntype " + station +
                 "\npress ENTER DOWN\ntype 0\npress F1");
    };
    setUp("Set Az", "S");
    m_oStation = S;
    PlayKeys("expect 20000 Aim at point");
    Aim(B);
    PlayKeys("type B\npress F1\nexpect 20000 has been set.\npress F4\nexpect 20000 Main Menu\ntap Survey\n"
             "expect 20000 Circular Prism\npress F1");
    Measure("P", P);
    PlayKeys("press SHIFT F6\nexpect 20000 Main Menu");
    setUp("Known BS", "P");
    m_oStation = P;
    PlayKeys("expect 20000 Calc HDist\ntype S\npress ENTER");
    Aim(S);
    PlayKeys("press F1\nexpect 20000 has been set.\npress F4\nexpect 20000 Main Menu\ntap Survey\n"
             "expect 20000 Circular Prism\npress F1");
    Measure("S", {S.east + 0.004, S.north - 0.006});
    Measure("B", {B.east - 0.007, B.north + 0.003});
}
} // namespace
