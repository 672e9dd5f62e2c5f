// A crew measures a line with the prism at its one end and the GNSS antenna at the other. Its coordinate system has a
// geoid or a CSCS model, whose file lies on the card. The office gets the line as the instrument shows it.
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Baselink/Files/PathMap.h"
#include "Common/Converters/Test/TestReaders.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Screenkit/Test/PlayKeys.h"

namespace {
using ABL::AppSystemInfoC;
using testing::Contains;
using testing::HasSubstr;
using testing::StartsWith;

// PROJ's UTM zone 32 has 47.4° N, 9.6° E at N 5249790.7157, E 545273.7259. Each model shifts that by a constant.
struct ModelT {
    CPI::FileTypeT type;
    const char* grid;
    double north, east, height;
    const char* length; // of the line, from T
};
const ModelT GEOID{CPI::ftGeoid, "values 1\norigin 47 9\nstep 1 1\nsize 2 2\n47.25 47.25 47.25 47.25\n",
                   5249790.7157, 545273.7259,
                   404.85,       "27.866"};
const ModelT CSCS{
    CPI::ftCSCS,  "values 2\norigin 5200000 500000\nstep 99999 99999\nsize 2 2\n.25 -.5 .25 -.5 .25 -.5 .25 -.5\n",
    5249790.9657, 545273.2259,
    452.1,        "28.257"};

class MixedJob : public TestMeasuringC {
protected:
    MixedJob() { m_bWithJob = false; }

    static void WriteFile(const ModelT& model)
    {
        std::string folder;
        ASSERT_TRUE(CDT::FIL::PathMapC::getPath(1, model.type, folder));
        std::ofstream(folder + "/Model.grid") << "grid 1\nellipsoid WGS 1984;6378137;0.0033528106647474805\n"
                                              << model.grid;
    }

    static void AddCoordSystem(ODM::DbDatabaseC& job, CPI::FileTypeT model)
    {
        const auto system = AddUtm32(job);
        if (model == CPI::ftGeoid) {
            const ODM::DbGeoidModelRefC geoid = ODM::DbGeoidModelC::CreateGeoidModel(&job);
            geoid->SetFileName("Model.grid");
            geoid->SetDatumKind(SDI::CrsC::DK_WGS84);
            geoid->SetSystemKind(SDI::CrsC::SK_Grid);
            system->SetGeoidModel(geoid);
        } else {
            const ODM::DbCSCSModelRefC shifts = ODM::DbCSCSModelC::CreateCSCSModel(&job);
            shifts->SetFileName("Model.grid");
            shifts->SetModelKind(SDI::CrsC::SK_Grid);
            system->SetCSCSModel(shifts);
        }
    }

    static GMP::Point3DC AddPoint(ODM::DbDatabaseC& job, const StringC& id, SDI::PositionC position)
    {
        const ODM::DbTechnicalPointRefC point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
        point->SetAbstractPoint(ODM::DbAbstractPointC::CreateAbstractPoint(&job));
        point->GetAbstractPoint()->SetPointId(id);
        position.SetCoordinateClass(SDI::PositionC::CC_Measured);
        point->SetPosition(position);
        GMP::Point3DC vertex;
        EXPECT_TRUE(ABL::DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex));
        return vertex;
    }

    // From T, which the total station has measured, to G, below the antenna
    static void AddLine(ODM::DbDatabaseC& job, const StringC& name)
    {
        constexpr double DEGREE = std::numbers::pi / 180;
        const auto from = AddPoint(job, L"T", {SDI::LOCAL_GRID, {5249800, 545300, 400}});
        const auto to = AddPoint(job, L"G", {SDI::WGS84_GEODETIC, {47.4 * DEGREE, 9.6 * DEGREE, 452.1}});
        const auto geometry = UTL::MakeRef<GMP::Polyline2DC>(from.GetSpatialReference());
        geometry->AddSegment(GMP::LineC(from, to));
        const ODM::DbFeatureRefC line = ODM::DbFeatureC::CreateFeature(&job);
        line->SetFeatureId(name);
        line->SetGeometry(geometry);
        line->ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
    }

    // Site becomes the measurement job. Office holds such a line to import.
    static void MakeJobs(const ModelT& model)
    {
        Do([&] {
            for (const auto& [name, line] : {std::pair(L"Office", L"WALL"), {L"Site", L"AXIS"}}) {
                MakeTestJob(name);
                auto& job = *AppSystemInfoC::GetMeasJobDatabase(false);
                std::optional<ODM::DbTransformationSetC> system;
                ExchangeJobC::Change([&] {
                    AddCoordSystem(job, model.type);
                    AddLine(job, line);
                    system.emplace(*ODM::DbTransformationSetExtentC(&job).SetupIterator().GetElement());
                });
                EXPECT_TRUE(AppSystemInfoC::SetCurrentTransformationSet(*system, false));
            }
        });
    }

    static void Open(const std::string& program) { PlayKeys("tap Programs\nexpect 20000 Programs\ntap " + program); }

    // Told: what is said before the counts
    static std::string Export(const std::string& format, const std::string& file, const std::string& counts,
                              const std::string& told = {})
    {
        Open(format + " Export\nexpect 20000 " + file + "\npress F1\n" + told + "expect 20000 " + counts +
             "\npress F4\npress ESC\nexpect 20000 Main Menu");
        return (CDT::FIL::PathMapC::getRoot(1) / "Data" / file).string();
    }

    static void ExpectInFiles(const ModelT& model)
    {
        char drawn[80];
        std::snprintf(drawn, sizeof drawn, "%.4f %.4f", model.east, model.north);
        EXPECT_THAT(TestReaders::Read(Export("DXF", "Site.dxf", "Points: 2")),
                    testing::IsSupersetOf({HasSubstr(std::string(" POINT ") + drawn),
                                           HasSubstr(std::string("LINE 545300 5249800 400 > ") + drawn)}));
        const auto document = Export("LandXML", "Site.xml", "Points: 2");
        for (const std::string element : {"CgPoint[@name='G']", "End[@pntRef='G']"}) {
            const auto name = element.substr(0, element.find('['));
            const auto place = TestReaders::Execute("xmllint --xpath \"string(//*[local-name()='" + name + "']" +
                                                    element.substr(name.size()) + ")\" '" + document + "'");
            std::istringstream values(place.at(0));
            double north = 0, east = 0, height = 0;
            EXPECT_TRUE(values >> north >> east >> height) << element;
            EXPECT_NEAR(north, model.north, 0.0001) << element;
            EXPECT_NEAR(east, model.east, 0.0001) << element;
            EXPECT_NEAR(height, model.height, 0.0001) << element;
        }
    }

    static void ExpectWhole(const ModelT& model)
    {
        WriteFile(model);
        MakeJobs(model);
        ExpectInFiles(model);
        const std::string length = std::string("press F2\nexpect 20000 ") + model.length + "\npress ESC\n";
        Open("Reference Line\nexpect 20000 Reference Line Begin\npress F1\nexpect 20000 Choose Task\n"
             "tap Stake Polyline\nexpect 20000 AXIS\n" +
             length +
             "expect 20000 Choose Reference\npress F5\nexpect 20000 Import Reference\npress DOWN RIGHT\n"
             "expect 20000 WALL\npress F1\nexpect 20000 as a 3D reference\npress F4\nexpect 20000 WALL has been "
             "imported\npress F4\nexpect 20000 WALL\n" +
             length + "press SHIFT F6\nexpect 20000 Programs");
    }
};
} // namespace

TEST_F(MixedJob, ReachesTheOfficeWithAGeoid)
{
    ExpectWhole(GEOID);
}

TEST_F(MixedJob, ReachesTheOfficeWithACscsModel)
{
    ExpectWhole(CSCS);
}

// Another instrument, which has not got the file
TEST_F(MixedJob, NamesTheMissingFileWhereverAPlaceIsLacking)
{
    const std::string told = "expect 20000 Model.grid is missing\npress F4\n";
    MakeJobs(GEOID);
    EXPECT_THAT(TestReaders::Read(Export("DXF", "Site.dxf", "Cannot be exported: 2", told)),
                testing::ElementsAre(HasSubstr("POINT 545300 5249800 400")));
    Export("LandXML", "Site.xml", "Cannot be exported: 2", told);
    Open("Reference Line\nexpect 20000 Reference Line Begin\npress F1\nexpect 20000 Choose Task\n"
         "tap Stake Polyline\nexpect 20000 AXIS\npress F1\n" +
         told + "press F5\nexpect 20000 Import Reference\npress DOWN RIGHT\nexpect 20000 WALL\npress F1\n" + told +
         "press SHIFT F6\nexpect 20000 Programs\npress ESC");
    Open("COGO\nexpect 20000 COGO Begin\npress F1\nexpect 20000 COGO Main Menu\npress F1\n"
         "expect 20000 Inverse Pt to Arc\npress F1\n" +
         told);
}
