#include "Applications/Common/DxfExport/DxfConverter.h"
#include "Common/Converters/Test/TestReaders.h"
#include "Shapecalc/MultipointCurve.h"

#include <csignal>
#include <iomanip>
#include <sys/resource.h>

namespace {
using namespace EXP;
using namespace TestReaders;
using GMP::LineC;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using P = SDI::PositionC;
using V = ODM::DbVariantC;

class DxfExport : public testing::Test, public ExchangeJobC {
protected:
    CountsT Export(const std::string& file = "out.dxf", double unit = 1)
    {
        RunC run(m_oHost);
        return DxfConverterC(*this, m_oSettings, unit, run).Convert(file);
    }

    LinesT Drawing(double unit = 1)
    {
        Export("out.dxf", unit);
        return Read("out.dxf");
    }

    void AddManyPoints()
    {
        Change([&] {
            for (int i = 0; i < 1200; ++i)
                AddPoint(std::to_wstring(i), i, 0, 0);
        });
        BSS::BIO::SaveFile("out.dxf", "former");
    }

    static void ExpectFormerFile()
    {
        EXPECT_EQ(Load("out.dxf"), "former");
        EXPECT_FALSE(std::filesystem::exists("out.dxf.new"));
    }

    DxfSettingsT m_oSettings;
    RunC::HostT m_oHost;
};

TEST_F(DxfExport, WritesRelease12WhateverTheLocale)
{
    Change([&] {
        AddCode(AddPoint(L"P1", 10, 2000, 5)->GetAbstractPoint(), L"TREE");
        SDI::DisplayAttributesC red;
        red.SetColour(0x0000FF);
        AddFeature(L"L1", LineC({0, 0, 0}, {100, 50, 0}))->SetDisplayAttributes(red);
    });
    m_oSettings.m_eLayers = DxfStyleT::LayersT::ByCode;
    m_oSettings.m_ulLabelMask = 1;
    m_oSettings.m_aoLabels[0] = {L"IDS", 0x0000FF};
    const DecimalCommaC comma;
    Export();
    std::string text = Load("out.dxf");
    std::ranges::replace(text, '\n', '|');
    EXPECT_THAT(text, testing::StartsWith("  0|SECTION|  2|HEADER|  9|$ACADVER|  1|AC1009|  9|$EXTMIN| 10|10.000000| "
                                          "20|2000.000000| 30|0.000000|"));
    EXPECT_THAT(text,
                testing::EndsWith(
                    "  2|BLOCKS|  0|ENDSEC|  0|SECTION|  2|ENTITIES|"
                    " 0|POINT|  8|TREE| 62|0|  6|Solid_Line| 10|10.000000| 20|2000.000000| 30|5.000000|"
                    "  0|TEXT| 10|9.900000| 20|2000.100000| 30|5.000000|  8|IDS| 62|1|  6|Solid_Line| 40|0.300000|"
                    "  1|P1| 72|2| 73|0| 11|9.900000| 21|2000.100000| 31|5.000000|"
                    "  0|POLYLINE| 66|  1| 70|8|  8|0| 62|1|  6|Solid_Line|"
                    "  0|VERTEX|  8|0| 70|32| 10|0.000000| 20|0.000000| 30|0.000000|"
                    "  0|VERTEX|  8|0| 70|32| 10|100.000000| 20|50.000000| 30|0.000000|"
                    "  0|SEQEND|  0|ENDSEC|  0|EOF|"));
}

TEST_F(DxfExport, OfAnEmptyJobIsAnEmptyDrawing)
{
    EXPECT_THAT(Drawing(), ElementsAre());
}

// A straight, a quarter to the right, three quarters to the left across the x axis; a round area
TEST_F(DxfExport, KeepsArcsInEveryForm)
{
    Change([&] {
        SDI::DisplayAttributesC dashedGreen;
        dashedGreen.SetColour(0x00FF00);
        dashedGreen.SetLineStyle(dashedGreen.LS_Dashed);
        AddFeature(L"L", LineC({0, -20, 1}, {0, 0, 2}), Arc({0, 0, 2}, {10, 10, 2}, {10, 0}, true),
                   Arc({10, 10, 2}, {5, 15, 2}, {10, 15}, false))
            ->SetDisplayAttributes(dashedGreen);
        AddFeature<GMP::Area2DC>(L"A", Arc({105, 200, 7}, {105, 200, 7}, {100, 200}, false));
    });
    const LinesT inSpace{"[0] 90 Dashed_Line LINE 0 -20 1 > 0 0 2",
                         "[0] 90 Dashed_Line ARC 10 10 2 > 2.9289 7.0711 2 > 0 0 2",
                         "[0] 90 Dashed_Line ARC 10 10 2 > 13.5355 18.5355 2 > 5 15 2",
                         "[0] 0 Solid_Line ARC 105 200 7 > 100 205 7 > 95 200 7",
                         "[0] 0 Solid_Line ARC 95 200 7 > 100 195 7 > 105 200 7"};
    EXPECT_EQ(Drawing(), inSpace);
    m_oSettings.m_bHeights = false;
    EXPECT_THAT(Drawing(), ElementsAre("[0] 90 Dashed_Line POLYLINE 0", "LINE 0 -20 0 > 0 0 0",
                                       "ARC 10 10 0 > 2.9289 7.0711 0 > 0 0 0",
                                       "ARC 10 10 0 > 13.5355 18.5355 0 > 5 15 0", "[0] 0 Solid_Line POLYLINE 1",
                                       "ARC 105 200 0 > 100 205 0 > 95 200 0", "ARC 95 200 0 > 100 195 0 > 105 200 0"));
    EXPECT_THAT(Load("out.dxf"), Not(HasSubstr("\n 30\n")));
    m_oSettings.m_bPolylines = false;
    m_oSettings.m_ulContent = m_oSettings.Lines;
    EXPECT_THAT(Drawing(0.5), ElementsAre("[0] 90 Dashed_Line LINE 0 -40 0 > 0 0 0",
                                          "[0] 90 Dashed_Line ARC 20 20 0 > 5.8579 14.1421 0 > 0 0 0",
                                          "[0] 90 Dashed_Line ARC 20 20 0 > 27.0711 37.0711 0 > 10 30 0"));
}

// Far from the origin: a ramp; a kerb that tilts so little that the axes of its planes follow the other rule; a road
TEST_F(DxfExport, KeepsTheHeightsOfSlopingArcs)
{
    constexpr double E = 2'600'000, N = 5'200'000, PI = std::numbers::pi;
    const struct {
        double radius, turn, rise;
    } cases[] = {{5, 1.5 * PI, 2}, {10, -PI / 2, -0.15}, {800, 0.05, -3}};
    for (const auto& [radius, turn, rise] : cases) {
        const auto at = [&](double part) {
            return GMP::Point3DC(E + radius * std::cos(part * turn), N + radius * std::sin(part * turn),
                                 400 + part * rise);
        };
        ExchangeJobC job;
        Change([&] { job.AddFeature(L"L", Arc(at(0), at(1), {E, N}, turn < 0)); });
        RunC run;
        DxfConverterC(job, m_oSettings, 1, run).Convert("out.dxf");
        const LinesT arcs = Read("out.dxf");
        ASSERT_THAT(arcs, testing::SizeIs(testing::AllOf(testing::Ge(1u), testing::Le(16u))));
        for (std::size_t i = 0; i < arcs.size(); ++i) {
            std::istringstream words(arcs[i].substr(arcs[i].find("ARC")));
            for (const double part : {0.0, 0.5, 1.0}) {
                std::string word;
                double x = 0, y = 0, z = 0;
                words >> word >> x >> y >> z;
                const auto expected = at((i + (turn > 0 ? part : 1 - part)) / arcs.size());
                EXPECT_LT(GMP::VectorC(expected, GMP::VertexC(x, y, z)).GetLength(), 1e-4) << arcs[i];
            }
        }
    }
}

// Their centres lie up to the moon's distance away.
TEST_F(DxfExport, KeepsTheEndsOfNearlyStraightArcs)
{
    constexpr double E = 2'600'000, N = 5'200'000;
    for (const double chord : {60.0, 900.0}) {
        for (const double sagitta : {0.004, 0.0003, 0.00002, 0.000001}) {
            const double radius = chord * chord / 8 / sagitta + sagitta / 2;
            ExchangeJobC job;
            Change([&] {
                job.AddFeature(L"L",
                               Arc({E, N, 400}, {E + chord, N, 400}, {E + chord / 2, N + sagitta - radius}, true));
            });
            RunC run;
            DxfConverterC(job, m_oSettings, 1, run).Convert("out.dxf");
            const std::string entity = Read("out.dxf").at(0);
            for (const double end : {E, E + chord}) {
                std::ostringstream place;
                place << std::setprecision(12) << end << ' ' << N << " 400";
                EXPECT_THAT(entity, HasSubstr(place.str())) << sagitta;
            }
        }
    }
}

TEST_F(DxfExport, TellsMicrometresInEveryUnitAndWhichItIs)
{
    Change([&] { AddPoint(L"P", 2'600'000.123456, 0.3048, 0.001); });
    const std::tuple<double, const char*, const char*> cases[] = {
        {1, "6", " 10\n2600000.123456\n 20\n0.304800\n 30\n0.001000\n"},
        {0.3048, "2", " 20\n1.000000\n"},
        {1200 / 3937.0, "21", " 20\n0.999998\n"},
        {1000, "7", " 10\n2600.000123456\n 20\n0.000304800\n 30\n0.000001000\n"},
        {5280 * 1200 / 3937.0, "24", " 20\n0.000189394\n"},
        {0.5, "0", " 20\n0.609600\n"}};
    for (const auto& [unit, number, place] : cases) {
        Export("out.dxf", unit);
        EXPECT_THAT(Load("out.dxf"), HasSubstr(place));
        EXPECT_THAT(Load("out.dxf"), HasSubstr("$INSUNITS\n 70\n" + std::string(number) + "\n"));
    }
}

TEST_F(DxfExport, DrawsTheLinesOfTheJobAsTheyAreNow)
{
    Change([&] {
        const auto a = AddPoint(L"A", 0, 0, 1), b = AddPoint(L"B", 10, 0, 1), c = AddPoint(L"C", 0, 10, 1);
        AddFeature<GMP::Polyline3DC>(L"Of an older job", LineC(Vertex(a), Vertex(b)));
        AddFeature<GMP::Area2DC>(L"Area", LineC(Vertex(a), Vertex(b)), LineC(Vertex(b), Vertex(c)),
                                 LineC(Vertex(c), Vertex(a)));
        b->SetPosition({SDI::LOCAL_GRID, {0, 12, 3}});
        GMP::MultipointCurveC bends;
        bends.Create({{50, 0, 0}, {51, 1, 0}, {52, 0, 0}});
        AddFeature(L"With a gap", bends, LineC({60, 0, 0}, {61, 0, 0}));
        const auto profiled = UTL::MakeRef<GMP::Polyline3DC>();
        profiled->AddSegment(LineC({70, 0}, {80, 0}));
        profiled->GetVerticalAlignment()->AddSegment(LineC({0, 400}, {10, 401}));
        AddFeature(L"With a profile")->SetGeometry(profiled);
        AddFeature(L"Deleted", LineC({0, 0}, {1, 1}))->ModifyStatus(1, 0);
        AddFeature(L"Reference", LineC({0, 0}, {1, 1}))->ModifyStatus(ODM::DbFeatureC::FS_Auxiliary, 0);
    });
    m_oSettings.m_ulContent = m_oSettings.Lines | m_oSettings.Areas;
    const std::string line = "[0] 0 Solid_Line POLYLINE 8";
    EXPECT_THAT(Drawing(),
                ElementsAre(line, "LINE 0 0 1 > 12 0 3", line, "LINE 50 0 0 > 51 1 0", "LINE 51 1 0 > 52 0 0", line,
                            "LINE 60 0 0 > 61 0 0", line, "LINE 70 0 400 > 80 0 401", "[0] 0 Solid_Line POLYLINE 9",
                            "LINE 0 0 1 > 12 0 3", "LINE 12 0 3 > 0 10 1", "LINE 0 10 1 > 0 0 1"));
}

TEST_F(DxfExport, NamesLayersByCodes)
{
    Change([&] {
        AddCode(AddPoint(L"1", 1, 2, 3)->GetAbstractPoint(), L"TREE", L"Bäume", L"VEG",
                {{L"Kind", {V::VT_WString, L"A"}}, {L"None", {}}, {L"Girth", {V::VT_Long, 7}}});
    });
    m_oSettings.m_ulContent = m_oSettings.Points;
    for (int layers = 0; layers < 5; ++layers) {
        m_oSettings.m_eLayers = DxfStyleT::LayersT(layers);
        Export(std::to_string(layers) + ".dxf");
    }
    EXPECT_THAT(Read("?.dxf"), ElementsAre("[0] POINT 1 2 3", "[VEG] POINT 1 2 3", "[TREE] POINT 1 2 3",
                                           "[TREE A 7] POINT 1 2 3", "[TREE Bäume A 7] POINT 1 2 3"));
}

TEST_F(DxfExport, LabelsPointsInTheUsersUnitWhateverTheirNames)
{
    Change([&] {
        AddCode(AddPoint(L"A^I\n0\nEOF", 30.48, 60.96, 3.048)->GetAbstractPoint(), L"a/b\r\n*Ж");
        AddPoint(L"Flat", 0, 0, NAN);
    });
    m_oSettings.m_eLayers = DxfStyleT::LayersT::ByCode;
    m_oSettings.m_dSize = 0.3048;
    m_oSettings.m_ulLabelMask = 15;
    m_oSettings.m_aoLabels = {
        {{L"ID", 0x0000FF}, {L"XY", 0x00FF7F, 1}, {L"Z", 0x010203, 3}, {L"C", 0xFF0000, 0, true}}};
    EXPECT_THAT(Drawing(0.3048),
                ElementsAre("[a_b___U+0416] POINT 100 200 10", "[ID] 1 TEXT 'A^I 0 EOF' RIGHT 99 201 10",
                            "[XY] 70 TEXT '100.0;200.0' LEFT 101 201 10", "[Z] 0 TEXT '10.000' TOP_LEFT 101 199 10",
                            "[a_b___U+0416] 5 TEXT 'a/b  *\\U+0416' TOP_RIGHT 99 199 10", "[0] POINT 0 0 0",
                            "[ID] 1 TEXT 'Flat' RIGHT -1 1 0", "[XY] 70 TEXT '0.0;0.0' LEFT 1 1 0",
                            "[0] 5 TEXT '' TOP_RIGHT -1 -1 0"));
}

TEST_F(DxfExport, ShowsTheClassOfAPointByItsSymbol)
{
    Change([&] {
        AddPoint(L"1", 1, 0, 0, P::CC_Control);
        AddPoint(L"2", 2, 0, 0, P::CC_Measured);
        AddPoint(L"3", 3, 0, 0, P::CC_Undefined);
    });
    m_oSettings.m_bSymbols = true;
    EXPECT_THAT(Drawing(), ElementsAre("BLOCK Adjusted LLLAA", "BLOCK Averaged PAAAA", "BLOCK Control LLL",
                                       "BLOCK Estimated LL", "BLOCK Indefined AALLLL", "BLOCK Measured PAA",
                                       "BLOCK Navigated PLLLL", "BLOCK Reference LLL", "[0] INSERT Control 1 0 0",
                                       "[0] INSERT Measured 2 0 0", "[0] POINT 3 0 0"));
}

TEST_F(DxfExport, TakesTheFilteredPointsAndCountsThoseWithoutAPlace)
{
    Change([&] {
        AddPoint(L"K1", 1, 0, 0);
        AddPoint(L"K1", {}, P::CC_None);
        AddPoint(L"K2", 2, 0, 0);
        AddPoint(L"K3", 3, 0, 0)->ModifyStatus(ODM::DbTechnicalPointC::TPS_Deleted, 0);
        AddPoint(L"K4", {}, P::CC_None);
        AddPoint(L"K5", {SDI::WGS84_GEODETIC, {0.8, 0.1, 400}});
        AddPoint(L"Other", 6, 0, 0);
        AddPoint(L"Mast", {}, P::CC_None);
    });
    m_oSettings.m_oFilter.SetPointFilter(m_oSettings.m_oFilter.PF_IdWildcard);
    m_oSettings.m_oFilter.SetPointIdWildcard(L"K*");
    m_oSettings.m_oFilter.SetSortOrder(m_oSettings.m_oFilter.SO_IdDown);
    const CountsT counts = Export();
    EXPECT_EQ(counts.points, 2u);
    EXPECT_EQ(counts.leftOut, 2u);
    EXPECT_EQ(counts.filtered, 1u);
    EXPECT_THAT(Read("out.dxf"), ElementsAre("[0] POINT 2 0 0", "[0] POINT 1 0 0"));
}

// GPS Survey and Survey need no setup.
TEST_F(DxfExport, LeavesOutAStationThatWasNeverSetUpUnlessItWasMeasuredFrom)
{
    const auto getExtent = [this] {
        Export();
        const std::string text = Load("out.dxf");
        const auto start = text.find("$EXTMIN");
        return text.substr(start, text.find("$EXTMAX") - start);
    };
    Change([&] {
        Calibrate(AddInstrument(1, "WMX", "1"));
        Occupy(AddPoint(L"1", 0, 0, 0, P::CC_Reference), SDI::WMXSetupDataC::SM_None);
        AddPoint(L"K1", 2600, 1200, 400);
    });
    EXPECT_THAT(getExtent(), HasSubstr("2600.000000\n 20\n1200.000000"));
    EXPECT_THAT(Read("out.dxf"), ElementsAre("[0] POINT 2600 1200 400"));
    Change([&] { Observe(AddPoint(L"K2", 10, 0, 0), 0, 1.5, 10); });
    EXPECT_THAT(getExtent(), HasSubstr(" 10\n0.000000\n 20\n0.000000"));
    EXPECT_EQ(Read("out.dxf").size(), 3U);
}

TEST_F(DxfExport, AsksOutsideATransactionAndStopsOnlyOnYes)
{
    AddManyPoints();
    std::vector<long> shown;
    int asked = 0;
    m_oHost.showProgress = [&](long percent) { shown.push_back(percent); };
    m_oHost.isEscPending = [&] { return shown.size() == 50 && asked < 2; };
    m_oHost.confirmStop = [&] {
        EXPECT_EQ(ODM::DbTransactionC::Current(), nullptr);
        return ++asked == 1;
    };
    EXPECT_EQ(GetFailure([&] { Export(); }), FailureT::Cancelled);
    ExpectFormerFile();

    shown.clear();
    EXPECT_EQ(Export().points, 1200u);
    EXPECT_EQ(asked, 2);
    EXPECT_THAT(shown, testing::SizeIs(100));
}

TEST_F(DxfExport, KeepsHalfAMegabyteFree)
{
    AddManyPoints();
    int checks = 0;
    m_oHost.getFreeSpace = [&] { return 500 * 1024 - (++checks > 1); };
    EXPECT_EQ(GetFailure([&] { Export(); }), FailureT::NoSpace);
    EXPECT_EQ(checks, 2);
    ExpectFormerFile();
}

TEST_F(DxfExport, ReportsAWriteError)
{
    AddManyPoints();
    rlimit former;
    getrlimit(RLIMIT_FSIZE, &former);
    const rlimit small{70'000, former.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const long failure = GetFailure([&] { Export(); });
    setrlimit(RLIMIT_FSIZE, &former);
    EXPECT_EQ(failure, FailureT::File);
    ExpectFormerFile();
}

TEST_F(DxfExport, EndsWithAnErrorOfTheJob)
{
    AddManyPoints();
    m_oHost.showProgress = [&](long) { Close(); };
    EXPECT_THROW(Export(), ODM::DbErrorC);
    ExpectFormerFile();
}
} // namespace
