// A corner of a parcel is measured wrong, and put right in each way that a surveyor has. After each of them the parcel
// is the same in all programs and files.
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Map/MapLayers.h"
#include "Common/Converters/Test/TestReaders.h"
#include "Common/StationBase/Test/TestCodes.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Screenkit/Test/PlayKeys.h"
#include "Shapecalc/Envelope.h"

#include <complex>

namespace {
using PlaceT = std::complex<double>; // east and north

// The corners A to D, where they really are
const PlaceT A{20, 20}, B{60, 20}, C{60, 45}, D{20, 45};

class Corners : public TestMeasuringC {
protected:
    Corners() { m_iPace = 4; }

    static void Open(const std::string& program) { PlayKeys("tap Programs\nexpect 20000 Programs\ntap " + program); }

    static void Survey(const std::string& id, const PlaceT& place)
    {
        PlayKeys("press ENTER CE CE CE CE CE CE CE CE\ntype " + id + "\npress ENTER");
        AimAt(place.real(), place.imag(), 0);
        PlayKeys("press F1\nexpect 20000 Point " + id + " stored");
    }

    static std::string Format(const char* format, double value)
    {
        char text[40];
        std::snprintf(text, sizeof text, format, value);
        return text;
    }

    static void ExpectOnScreens(const std::string& area, const std::string& perimeter)
    {
        PlayKeys(
            "tap Manage\ntap Data\nexpect 20000 Data: Site\ntap Areas\nexpect 20000 AREA1\npress F3\nexpect 20000 " +
            area + "\npress ESC ESC ESC\nexpect 20000 Main Menu");
        Open("COGO\nexpect 20000 COGO Begin\npress F1\nexpect 20000 COGO Main Menu\ntap Area Division\n"
             "expect 20000 Choose Area\nexpect 20000 " +
             area + "\npress SHIFT F6\nexpect 20000 Programs\npress ESC\nexpect 20000 Main Menu");
        Open("Reference Line\nexpect 20000 Reference Line Begin\npress F1\nexpect 20000 Choose Task\n"
             "tap Stake Polyline\nexpect 20000 AREA1\npress F2\nexpect 20000 " +
             perimeter + "\npress SHIFT F6\nexpect 20000 Programs\npress ESC\nexpect 20000 Main Menu");
    }

    static void ExpectOnMap(const PlaceT& corner)
    {
        Do([&] {
            const auto layer = UTL::MakeRef<ABL::FeatureLayerC>(ABL::AppSystemInfoC::GetMeasJobDatabase(false));
            GMP::EnvelopeC extent;
            bool isIncomplete = false;
            EXPECT_TRUE(layer->GetExtent(extent, isIncomplete));
            EXPECT_NEAR(extent.GetXMax(), corner.real(), 0.001);
        });
    }

    static std::string Export(const std::string& format, const std::string& file)
    {
        const auto folder = std::filesystem::current_path() / "data/korvel-vantaro/wmx6271-simulator/Card/Data";
        std::filesystem::remove(folder / file);
        Open(format + " Export\nexpect 20000 " + file +
             "\npress F1\nexpect 20000 The file is written\npress F4\npress ESC\nexpect 20000 Main Menu");
        return (folder / file).string();
    }

    static void ExpectInFiles(const PlaceT& corner, double area)
    {
        EXPECT_THAT(TestReaders::Read(Export("DXF", "Site.dxf")),
                    testing::Contains(testing::StartsWith("LINE " + Format("%g", corner.real()) + " 45 ")));
        const auto value = [&, file = Export("LandXML", "Site.xml")](const std::string& path) {
            return std::stod(TestReaders::Execute("xmllint --xpath \"string(" + path + ")\" '" + file + "'").at(0));
        };
        EXPECT_NEAR(value("//*[local-name()='Parcel']/@area"), area, 0.01);
        EXPECT_NEAR(value("substring-after(//*[local-name()='Start'][@pntRef='C'], ' ')"), corner.real(), 0.001);
    }

    static void ExpectParcel(const PlaceT& corner)
    {
        SCOPED_TRACE(corner);
        const double area = (std::conj(B - A) * (corner - A) + std::conj(corner - A) * (D - A)).imag() / 2;
        const double perimeter = std::abs(B - A) + std::abs(corner - B) + std::abs(D - corner) + std::abs(A - D);
        ExpectOnScreens(Format("%.2f", area), Format("%.3f", perimeter));
        ExpectOnMap(corner);
        ExpectInFiles(corner, area);
    }
};
} // namespace

TEST_F(Corners, AParcelIsTheSameForAllHoweverItsCornerCameRight)
{
    const std::string survey = "tap Survey\nexpect 20000 Circular Prism\npress F1\nexpect 20000 Survey: Site\n";
    const std::string data = "tap Manage\ntap Data\nexpect 20000 Data: Site\n";
    const std::string leaveData = "press ESC ESC\nexpect 20000 Main Menu";
    const std::string leave = "press SHIFT F6\nexpect 20000 Main Menu";
    Do([] { UseQuickCode(L"14", L"LOT", ODM::DbCodeDescriptorC::IU_AreaCode); });
    PlayKeys(survey + "type 14\nexpect 20000 AREA1");
    Survey("A", A);
    Survey("B", B);
    Survey("C", C + 8.0);
    Survey("D", D);
    PlayKeys(leave);
    ExpectParcel(C + 8.0);

    // Measured again: its mean is out of the limit.
    PlayKeys(survey);
    Survey("C", C);
    PlayKeys("expect 20000 Edit Point\npress ESC\nexpect 20000 Survey: Site\n" + leave);
    ExpectParcel(C + 4.0);

    // The wrong measurement is left out.
    PlayKeys(data + "type C\npress F3\nexpect 20000 Edit Point\ntap AVGE\npress UP UP F4\nexpect 20000 No\npress F1\n" +
             leaveData);
    ExpectParcel(C);

    // Its coordinates are typed.
    PlayKeys(data +
             "press F2\nexpect 20000 New Point\ntype C\npress ENTER DOWN\ntype 61\npress ENTER DOWN\ntype 45\npress "
             "ENTER DOWN\ntype 0\n"
             "press F1\nexpect 20000 Data: Site\n" +
             leaveData);
    ExpectParcel(C + 1.0);

    // It is set out, 20 cm too far.
    Open("Stakeout\nexpect 20000 Stakeout Begin\npress F1\nexpect 20000 Store ID");
    PlayKeys("type C\npress ENTER");
    AimAt(61.2, 45, 0);
    PlayKeys("press F2\nexpect 20000 0.161\npress F3\nexpect 20000 stored\npress SHIFT F6\nexpect 20000 "
             "Programs\npress ESC\nexpect 20000 Main Menu");
    ExpectParcel(C + 1.0);

    // The typed coordinates go, and then the mean: what was left out stays so.
    for (const std::string record : {"CTRL", "AVGE"}) {
        PlayKeys(data + "type C\ntap " + record + "\nexpect 20000 Edit Point\npress ESC F4\nexpect 20000 C (" + record +
                 ")\npress F6\n" + leaveData);
        ExpectParcel(C);
    }
}
