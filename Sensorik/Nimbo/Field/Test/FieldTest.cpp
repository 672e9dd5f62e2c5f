#include "Baselink/Registry.h"
#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <cmath>
#include <gmock/gmock.h>

namespace {
using namespace SEN;
constexpr double GON = std::numbers::pi / 200;
constexpr double NONE = -1;

DirectionT At(double dHz, double dV)
{
    return *DirectionFromGon(dHz, dV);
}

FieldT Field(std::string_view strText)
{
    std::string strFault;
    FieldT oField = FieldFromText(strText, &strFault);
    EXPECT_EQ(strFault, "");
    return oField;
}

std::string Name(const PrismT* poPrism)
{
    return poPrism ? poPrism->strName : "none";
}

double Sin(double dGon)
{
    return std::sin(dGon * GON);
}

double Cos(double dGon)
{
    return std::cos(dGon * GON);
}

// Each case is also turned into the other quadrants, and measured in both faces.
TEST(Field, HitsAreThoseOfTheClosedFormulas)
{
    const struct {
        const char* szField;
        double dHz, dV, dSlope;
    } aCases[] = {{"wall 5 100 10", 5, 100, 10},
                  {"wall 5 100 10", 375, 80, 10 / Cos(30) / Cos(20)},
                  {"wall 5 100 10", 104.9, 100, 10 / Sin(0.1)}, // grazing
                  {"wall 5 100 10", 105, 100, NONE},
                  {"wall 5 100 10", 205, 100, NONE},
                  {"wall 5 100 10", 5, 0, NONE},
                  {"wall 0 200 1.5", 123, 110, 1.5 / Sin(10)}, // a floor
                  {"wall 0 200 1.5", 123, 90, NONE},
                  {"wall 0 50 4", 77, 0, 4 / Cos(50)}, // overhanging
                  {"wall 0 50 4", 200, 20, 4 / Cos(70)},

                  // Radius 5 m, the axis 3 m to the right
                  {"tube 0 100 3 0 5 40", 100, 100, 8},
                  {"tube 0 100 3 0 5 40", 300, 100, 2},
                  {"tube 0 100 3 0 5 40", 100, 0, 4},
                  {"tube 0 100 3 0 5 40", 100, 200, 4},
                  {"tube 0 100 3 0 5 40", 100, 1, 3 * Sin(1) + std::sqrt(25 - 9 * Cos(1) * Cos(1))},
                  {"tube 0 100 3 0 5 40", 300, 1, -3 * Sin(1) + std::sqrt(25 - 9 * Cos(1) * Cos(1))},
                  {"tube 0 100 3 0 5 40", 0, 100, 40},
                  {"tube 0 100 3 0 5 40", 12, 100, 40 / Cos(12)}, // the corner is at 12.57 gon
                  {"tube 0 100 3 0 5 40", 13, 100, 8 / Sin(13)},
                  {"tube 0 100 3 0 5 40", 199.9, 100, 8 / Sin(0.1)},
                  {"tube 0 100 3 0 5 40", 200, 100, NONE},

                  // Rising by 10 gon, the axis 1 m above the instrument; a shaft
                  {"tube 0 90 0 1 5 40", 0, 90, 40},
                  {"tube 0 90 0 1 5 40", 0, 0, 6 / Cos(10)},
                  {"tube 0 90 0 1 5 40", 0, 120, 4 / Sin(30)},
                  {"tube 0 90 0 1 5 40", 100, 100, std::sqrt(24)},
                  {"tube 0 0 0 0 2 30", 333, 50, 2 / Sin(50)},
                  {"tube 0 0 0 0 2 30", 333, 0, 30},

                  // From outside: beside the tube, and behind its face
                  {"tube 0 100 10 0 5 40", 100, 100, 5},
                  {"tube 0 100 10 0 5 40", 100, 200.0 / 3, std::sqrt(75)}, // touching it
                  {"tube 0 100 10 0 5 40", 100, 66, NONE},
                  {"tube 0 100 10 0 5 40", 300, 100, NONE},
                  {"tube 0 100 10 0 5 40", 5, 100, NONE},
                  {"tube 0 100 0 0 5 -20", 210, 100, 20 / Cos(10)},
                  {"tube 0 100 0 0 5 -20", 220, 100, NONE},
                  {"tube 0 100 0 0 5 -20", 0, 100, NONE},

                  {"tube 0 100 0 0 5 40; wall 0 100 20", 0, 100, 20},
                  {"tube 0 100 0 0 5 40; wall 0 100 20", 50, 100, 5 / Sin(50)},
                  {"prism P 0 100 10", 0, 100, NONE}};
    for (const auto& o : aCases)
        for (const double dTurn : {0.0, 137.0, 250.0, 396.0}) {
            const FieldT oField = Turned(Field(o.szField), dTurn * GON);
            const DirectionT oSight = At(o.dHz + dTurn, o.dV);
            for (const DirectionT oFace : {oSight, OtherFace(oSight)})
                EXPECT_NEAR(FirstHit(oField, oFace).value_or(NONE), o.dSlope, 1e-4)
                    << o.szField << " at " << o.dHz << ' ' << o.dV << ", turned by " << dTurn;
        }
}

TEST(Field, ThePrismInSightIsTheNearestWithinOneGon)
{
    const FieldT oField = Field("prism Far 399.8 100 90; prism A 399.8 100 10; prism B 0.4 100 20; prism Up 50 0.3 5");
    const struct {
        double dHz, dV;
        const char* szName;
    } aCases[] = {{0, 100, "A"},        {0.2, 100, "B"}, {200.2, 300, "B"}, {398.8, 100, "A"}, {1.41, 100, "none"},
                  {1.2, 100.8, "none"}, {0.4, 101, "B"}, {250, 0.6, "Up"},  {50, 399.4, "Up"}, {199.8, 100, "none"}};
    for (const auto& o : aCases)
        EXPECT_EQ(Name(PrismInSight(oField, At(o.dHz, o.dV))), o.szName) << o.dHz << ' ' << o.dV;
}

TEST(Field, TheNadirIsInTheFirstFace)
{
    EXPECT_FALSE(At(0, 200).IsFace2());
    EXPECT_TRUE(At(0, 200.0001).IsFace2());
}

TEST(Field, AWindowHoldsAcrossZeroAndInBothFaces)
{
    for (const DirectionT oCentre : {At(0, 90), At(200, 310)}) {
        const SearchWindowT oWindow{oCentre, 20 * GON, 10 * GON, 25, 50};
        for (const DirectionT o : {At(390, 85), At(10, 95), At(195, 312)})
            EXPECT_TRUE(oWindow.Holds(o, 25));
        for (const DirectionT o : {At(389.999, 90), At(0, 95.001), At(200, 90), At(0, 310)})
            EXPECT_FALSE(oWindow.Holds(o, 30));
        EXPECT_FALSE(oWindow.Holds(oCentre, 24) || oWindow.Holds(oCentre, 51));
    }
}

TEST(Field, ASweepMeetsEveryPrismOnce)
{
    const FieldT oField = Field("prism Low 10 105 9; prism West 390 100 9; prism High 10 95 9; prism Near 10.01 100 9");
    for (const bool bClockwise : {true, false}) {
        const PrismT* poPrism = NextPrism(oField, {}, {0, bClockwise});
        std::string strMet = Name(poPrism);
        for (int i = 0; i < 4 && poPrism; ++i) {
            poPrism = NextPrism(oField, {}, {poPrism->oDirection.dHz, bClockwise}, poPrism);
            strMet += ' ' + Name(poPrism);
        }
        EXPECT_EQ(strMet, bClockwise ? "High Low Near West High" : "West Near High Low West");
    }
}

class Scene : public testing::Test {
protected:
    Scene()
    {
        std::filesystem::remove("scene.ini");
        m_oSettings.SetFile("scene.ini");
    }
    std::string Placed() const { return m_oSettings.GetString("Settings", "Field"); }

    BSS::UTI::RegistryC& m_oSettings = BSS::UTI::RegistryC::Instance();
};

TEST_F(Scene, KeepsWhatIsPlacedAndTurnsItWithTheCircle)
{
    for (const char* szLine :
         {"prism P1 45 97.5 35", "prism P2 10 100 5", "wall 5 100 10", "tube 350 99 -1.5 2 5.25 60",
          "prism P2 120.0001 310 6", "prism P3 1 1 1", "prism P3 off", "target 399 100"})
        ASSERT_EQ(ChangeScene(szLine), "") << szLine;
    ASSERT_TRUE(TurnCircle(60 * GON));
    EXPECT_EQ(Placed(), "prism P1 105 97.5 35; prism P2 380.0001 90 6; wall 65 100 10; tube 10 99 -1.5 2 5.25 60");
    EXPECT_NEAR(ReadScene().oTelescope.dHz, 59 * GON, 1e-10);
}

TEST_F(Scene, AnImpossibleLineChangesNothing)
{
    EXPECT_NE(ChangeScene("target 0 100"), "") << "nothing is placed that would give the distance";
    ASSERT_EQ(ChangeScene("prism P1 45 97.5 35"), "");
    const auto File = [] { return (std::ostringstream() << std::ifstream("scene.ini").rdbuf()).str(); };
    const std::string strBefore = File();
    for (const char* szLine : {"prism",
                               "prism P1",
                               "prism P1 45 97.5",
                               "prism P1 45 97.5 0",
                               "prism P1 45 401 35",
                               "prism P1 nan 100 35",
                               "prism P1 45 97.5 35 m",
                               "prism P1 45 97,5 35",
                               "prism P1 45 97.5 1e9",
                               "prism P2 off",
                               "prism a;b 0 100 5",
                               "prism \xFF 0 100 5",
                               "wall 5 100 -10",
                               "wall off",
                               "tube 0 100 0 0 0 40",
                               "tube 0 100 0 0 5",
                               "tube 0 100 1e300 0 5 40",
                               "target 0",
                               "target 0 -1",
                               "target 0 100 -5",
                               "tilt 0.01",
                               "tilt 0 2",
                               "signal -1",
                               "signal",
                               "distance",
                               "distance -1",
                               "distance away",
                               "sensor 1",
                               "field prism P1 45 97.5 35; wall 5 100",
                               "tree 0 100 5",
                               ""})
        EXPECT_NE(ChangeScene(szLine), "") << szLine;
    EXPECT_EQ(File(), strBefore);
}

TEST_F(Scene, ItsDescriptionBringsAllOfItBack)
{
    const auto Obey = [](const std::vector<std::string>& vecLines) {
        for (const std::string& strLine : vecLines)
            ASSERT_EQ(ChangeScene(strLine), "") << strLine;
    };
    Obey({"prism P1 45 97.5 35", "wall 5 100 10", "target 310.12345 302.5", "signal 12", "tilt 0.01 -0.02"});
    const auto vecInField = DescribeScene();
    Obey({"field off", "target 10 98 50", "distance 51", "distance off", "sensor off"});
    const auto vecTyped = DescribeScene();
    for (const auto& vecLines : {vecInField, vecTyped}) {
        Obey(vecLines);
        EXPECT_EQ(DescribeScene(), vecLines);
    }
    EXPECT_EQ(Placed(), "");
    const ConditionsT oNow = ReadConditions();
    EXPECT_EQ(oNow.dTyped, 51);
    EXPECT_FALSE(oNow.bInSight || oNow.bConnected);
    Obey(vecInField);
    EXPECT_EQ(Placed(), "prism P1 45 97.5 35; wall 5 100 10");
    EXPECT_NEAR(ReadScene().oTelescope.dHz, 4.87140776, 1e-8); // 310.12345 gon
    EXPECT_TRUE(ReadConditions().bInSight && ReadConditions().bConnected);
}

TEST_F(Scene, PassesOverWhatIsImpossibleInTheSettings)
{
    m_oSettings.SetString("Settings", "Field", "wall 5 100; prism P1 45 97.5 35");
    EXPECT_EQ(ToText(ReadScene().oField), "prism P1 45 97.5 35");
    EXPECT_THAT(FindFaultInField(), testing::StartsWith("a wall needs"));
}
} // namespace
