#include "Applications/Common/DXFImport/Import.h"

#include "Applications/Common/DxfExport/DxfConverter.h"
#include "Common/Converters/Test/TestReaders.h"
#include "Common/LineToolkit/Screens/JobReferences.h"

#include <future>
#include <random>

namespace {
using namespace DXF;
using namespace TestReaders;
using EXP::FailureT;
using GMP::Point3DC;
using testing::ElementsAre;

// "0 POINT|10 1" as lines of a file
std::string Pairs(std::string text)
{
    bool isCode = true;
    for (char& c : text) {
        if (c == '|' || (c == ' ' && isCode))
            isCode = std::exchange(c, '\n') == '|';
    }
    return text + "\n";
}

std::string Drawing(const std::string& entities, const std::string& before = {})
{
    return Pairs(before + "0 SECTION|2 ENTITIES|" + entities + "|0 ENDSEC|0 EOF");
}

std::string Describe(const VertexC& place)
{
    const StringC plan = UTL::Format(L"%g,%g", place.GetX(), place.GetY());
    return UTL::ToUtf8(std::isnan(place.GetZ()) ? plan : plan + UTL::Format(L",%g", place.GetZ()));
}

// "layer 1,2 - 3,4 ) 5,6; …": a straight, then an arc clockwise
std::string Describe(const std::string& file, const SettingsT& settings = {})
{
    std::string all;
    std::istringstream in(file);
    const auto passedOver = ReadDrawing(
        in, settings, {[&](const EntityT& entity) {
            all += (all.empty() ? "" : "; ") +
                   UTL::ToUtf8(entity.layer + (entity.block.empty() ? L"" : L":" + entity.block));
            all += entity.colour ? UTL::ToUtf8(UTL::Format(L" #%06X ", entity.colour)) : " ";
            all += Describe(entity.segments.empty() ? entity.place : entity.segments.front().from);
            for (const auto& segment : entity.segments)
                all += (segment.centre.IsEmpty() ? " - " : segment.isClockwise ? " ) " : " ( ") + Describe(segment.to);
        }});
    return passedOver ? all + " without " + std::to_string(passedOver) : all;
}

TEST(DxfReader, ReadsEntities)
{
    const std::pair<const char*, const char*> cases[] = {
        {"999 a comment|0 POINT|8 My Layer|1 |10  +10.5 |20 2e1", "MyLayer 10.5,20"},
        {"0 POINT|8 |10 1|20 2|30 -9999.9985|0 POINT|10 1|20 2|30 -9999.99", "0 1,2; 0 1,2,-9999.99"},
        {"0 POINT|8 B\xE4ume|10 1|20 2|0 POINT|8 Bäume|10 1|20 2|0 POINT|8 \\U+0416|10 1|20 2",
         "Bäume 1,2; Bäume 1,2; Ж 1,2"},
        {"0 INSERT|2 TREE|8 VEG|10 1|20 2|0 ATTRIB|10 5|20 5|0 SEQEND|0 INSERT|10 1|20 2|1001 APP",
         "VEG:TREE 1,2 without 1"},
        {"0 BLOCK|0 LINE|10 0|20 0|11 1|21 1|0 ENDBLK|0 LINE|10 0|20 0|11 2|21 2", "0 0,0 - 2,2"},
        {"0 TEXT|10 x|0 SPLINE|0 POINT|10 1|0 LINE|10 1|20 1|0 LWPOLYLINE|10 1|20 1", " without 5"},
        {"0 CIRCLE|10 0|20 0|40 5|0 ARC|10 0|20 0|50 0|51 90|0 CIRCLE|10 0|20 0|40 0",
         "0 5,0 ( -5,6.12323e-16; 0 -5,6.12323e-16 ( 5,0 without 2"},
        {"0 LWPOLYLINE|70 1|10 0|20 0|42 -1|10 4|20 0|10 4|20 0|10 4|20 -3|38 5", "0 0,0,5 ) 4,0,5 - 4,-3,5 - 0,0,5"},
        {"0 POLYLINE|70 8|0 VERTEX|10 0|20 0|30 1|42 2|0 VERTEX|10 4|20 0|30 3|0 SEQEND", "0 0,0,1 ( 2,-4,2 ( 4,0,3"},
        {"0 POLYLINE|8 A|30 7|0 VERTEX|8 B|10 0|20 0|30 0|0 VERTEX|10 1|20 0|0 POINT|10 9|20 9",
         "A 0,0,7 - 1,0,7; 0 9,9"},
        {"0 POLYLINE|30 -9999.999|0 VERTEX|10 0|20 0|30 51.25|0 VERTEX|10 1|20 0|30 52.5|0 SEQEND",
         "0 0,0,51.25 - 1,0,52.5"},
        {"0 POLYLINE|30 -9999.999|0 VERTEX|10 0|20 0|30 0|0 VERTEX|10 1|20 0|30 0|0 SEQEND", "0 0,0 - 1,0"},
        {"0 POLYLINE|30 0|0 VERTEX|10 0|20 0|30 431.7|0 VERTEX|10 1|20 0|30 -9999.999|0 VERTEX|10 2|20 0|30 432.2|"
         "0 SEQEND",
         "0 0,0,431.7 - 1,0 - 2,0,432.2"},
        {"0 POLYLINE|70 8|30 0|0 VERTEX|10 0|20 0|30 -9999.999|0 VERTEX|10 1|20 0|30 2|0 SEQEND", "0 0,0 - 1,0,2"},
        {"0 POLYLINE|70 64|0 VERTEX|70 192|10 1|20 1|0 VERTEX|70 192|10 2|20 1|0 VERTEX|70 128|10 0|20 0|0 SEQEND",
         "0 1,1 - 2,1"},
        {"0 3DFACE|10 0|20 0|11 1|21 0|12 1|22 1|13 0|23 1|0 3DFACE|10 0|20 0|11 1|21 0",
         "0 0,0 - 1,0 - 1,1 - 0,1 - 0,0 without 1"},
        {"0 LINE|10 3|20 4|11 3|21 4|0 LINE|10 3|20 4|30 1|11 3|21 4|31 2", "0 3,4,1 - 3,4,2 without 1"},
        {"0 LINE|67 1|10 0|20 0|11 841|21 0|0 POLYLINE|67 1|0 VERTEX|67 1|10 0|20 0|0 VERTEX|67 1|10 5|20 5|0 SEQEND|"
         "67 1|0 CIRCLE|67 1|10 0|20 0|40 5|0 POINT|67 0|10 1|20 2",
         "0 1,2 without 3"},
    };
    for (const auto& [entities, expected] : cases)
        EXPECT_EQ(Describe(Drawing(entities)), expected) << entities;

    EXPECT_EQ(Describe("\xEF\xBB\xBF  0\r\nPOINT\r\n 10\r\n1\r\n 20\r2\r0\r\nEOF\r\n\r\n\x1A"), "0 1,2");
    EXPECT_EQ(Describe(Drawing("0 POINT|1 " + std::string(3000, 'x') + "|10 1|20 2")), "0 1,2");
}

TEST(DxfReader, DecodesNamesByTheCodePageOfTheFile)
{
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"AC1015", "ANSI_1250",
         "\x8E"
         "1|\x8A"
         "1|\x8D"
         "1",
         "Ž1 Š1 Ť1"},
        {"AC1018", "ansi_1251", "\xC6\xF3\xEA", "Жук"},
        {"AC1015", "", "\x8E\x80|B\xE4ume", "Ž€ Bäume"},
        {"AC1009", "DOS850", "B\x84ume", "Bäume"},
        {"AC1015", "ANSI_932", "\x93\xB9\x98H", "道路"},
        {"AC1015", "ANSI_936", "\xC4\xA3", "模"},
        {"AC1021", "ANSI_936", "\xC4\xA3", "ģ"},
        {"AC1015", "ANSI_874", "\xE0\xA2\xB5", "เขต"},
        {"AC1015", "ANSI_1252", "\\M+193B9\\M+19848\\U+017D|\\M+5B5C0|\\M+9ABCD|\\M+1", "道路Ž 道 \\M+9ABCD \\M+1"},
        {"AC1015", "ANSI_1252", "Bäume", "Bäume"},
        {"AC1015", "../../1250//x", "\x8E", "Ž"},
    };
    for (const auto& [version, page, layers, expected] : cases) {
        std::string entities;
        std::istringstream names(layers);
        for (std::string name; std::getline(names, name, '|');)
            entities += "0 POINT|10 1|20 2|8 " + name + "|";
        const std::string stated = *page ? std::string("9 $DWGCODEPAGE|3 ") + page + "|" : "";
        std::string read = Describe(Drawing(entities + "999 end", std::string("0 SECTION|2 HEADER|9 $ACADVER|1 ") +
                                                                      version + "|" + stated + "0 ENDSEC|"));
        for (std::size_t at = 0; (at = read.find(" 1,2", at)) != read.npos;)
            read.erase(at, read.compare(at, 5, " 1,2;") == 0 ? 5 : 4);
        EXPECT_EQ(read, expected) << version << " " << page;
    }
}

TEST(DxfReader, ConvertsUnitsWhateverTheLocale)
{
    const DecimalCommaC comma;
    const auto read = [](SettingsT::UnitT unit) {
        return Describe(Drawing("0 LWPOLYLINE|38 1.5|10 3937|20 0|42 1|10 0|20 0"), {.m_eUnit = unit});
    };
    EXPECT_EQ(read(SettingsT::UnitT::UsFoot), "0 1200,0,0.457201 ( 0,0,0.457201");
    EXPECT_EQ(read(SettingsT::UnitT::IntFoot), "0 1200,0,0.4572 ( 0,0,0.4572");
    EXPECT_EQ(read(SettingsT::UnitT::Millimetre), "0 3.937,0,0.0015 ( 0,0,0.0015");
}

TEST(DxfReader, FindsTheUnitThatTheHeaderDeclares)
{
    const auto read = [](const std::string& start) {
        std::istringstream in(Drawing("0 POINT|10 1|20 2", start));
        const auto* const unit = ReadUnit(in);
        return unit ? unit->metres : 0;
    };
    const auto declare = [](const std::string& number) {
        return "999 by hand|0 SECTION|2 HEADER|9 $LUNITS|70 2|9 $INSUNITS|70 " + number + "|9 $LUPREC|70 4|0 ENDSEC|";
    };
    EXPECT_EQ(read(declare("2")), 0.3048);
    EXPECT_EQ(read(declare("21")), 1200 / 3937.0);
    EXPECT_EQ(read(declare("4")), 0.001);
    EXPECT_DOUBLE_EQ(read(declare("10")), 0.9144);
    EXPECT_EQ(read(declare("0")), 0);
    EXPECT_EQ(read(declare("20")), 0); // parsecs
    EXPECT_EQ(read("0 SECTION|2 TABLES|0 ENDSEC|" + declare("2")), 0);
    EXPECT_EQ(read(""), 0);
    std::istringstream noDrawing("<?xml?>");
    EXPECT_EQ(ReadUnit(noDrawing), nullptr);

    EXPECT_EQ(
        Describe(Drawing("0 CIRCLE|10 1|20 0.5|40 0.1"), {.m_eUnit = SettingsT::UnitT::IntFoot, .m_dOwnUnit = 1000}),
        "0 1100,500 ( 900,500; 0 900,500 ( 1100,500");
}

TEST(DxfReader, TakesColoursFromEntityOrLayer)
{
    const auto read = [](const std::string& attributes, bool whiteAsBlack = true) {
        return Describe(Drawing("0 LINE|10 0|20 0|11 1|21 1|" + attributes,
                                "0 LAYER|2 A|62 5|0 LAYER|2 A|62 1|0 LAYER|2 OFF|62 -1|"),
                        {.m_bWhiteAsBlack = whiteAsBlack});
    };
    const std::pair<const char*, const char*> cases[] = {
        {"8 A", "A #FF0000"},      {"8 A|62 256", "A #FF0000"}, {"8 A|62 -1", "A #0000FF"}, {"8 OFF", "OFF"},
        {"8 B|62 256", "B"},       {"8 A|62 7", "A"},           {"8 A|62 3", "A #00FF00"},  {"8 A|62 94", "A #007F00"},
        {"8 A|62 9", "A #C0C0C0"}, {"8 A|62 215", "A #7F3F7F"}};
    for (const auto& [attributes, expected] : cases)
        EXPECT_EQ(read(attributes), std::string(expected) + " 0,0 - 1,1");
    EXPECT_EQ(read("62 7", false), "0 #FFFFFF 0,0 - 1,1");
}

class DxfImport : public testing::Test, public ExchangeJobC {
protected:
    DXF::CountsT ImportFile(const std::string& file)
    {
        EXP::RunC run(m_oHost);
        return Import(file, m_oSettings, *this, run);
    }

    DXF::CountsT ImportText(const std::string& text)
    {
        std::ofstream("in.dxf", std::ios::binary) << text;
        return ImportFile("in.dxf");
    }

    static std::string Describe(const StringC& id, const ODM::DbCodeInstanceSetC* codes)
    {
        const auto code = EXP::ReadCodes(codes).at(0);
        return UTL::ToUtf8(id + L" " + code.id + L"/" + code.group.value_or(L"") + L"/" + code.description);
    }

    // Of points, then lines: "id code/group/description"
    LinesT List()
    {
        LinesT all;
        Change([&] {
            for (const auto& point : ODM::DbAbstractPointExtentC(this).SetupIterator())
                all.push_back(Describe(point->GetPointId(), point->GetCodeInstanceSet()));
            for (const auto& line : ODM::DbFeatureExtentC(this).SetupIterator())
                all.push_back(Describe(line->GetFeatureId(), line->GetCodeInstanceSet()));
        });
        return all;
    }

    // As the line toolkit takes them, by code
    std::map<std::string, std::vector<GMP::RefCountPtrC<GMP::PolycurveC>>> GetReferences()
    {
        std::map<std::string, std::vector<GMP::RefCountPtrC<GMP::PolycurveC>>> lines;
        Change([&] {
            for (const auto& line : ODM::DbFeatureExtentC(this).SetupIterator()) {
                const std::string code = UTL::ToUtf8(EXP::ReadCodes(line->GetCodeInstanceSet()).at(0).id);
                const auto reference = GTK::ReadReference(line, *this);
                const auto stored = line->GetGeometry().Cast<GMP::PolycurveC>();
                ASSERT_TRUE(reference) << code;
                EXPECT_NEAR(reference->GetLength(), stored->GetLength(), 0.002) << code;
                lines[code].push_back(stored);
            }
        });
        return lines;
    }

    static double GetDistance(const Point3DC& place, const std::vector<GMP::RefCountPtrC<GMP::PolycurveC>>& lines,
                              GMP::GeometryC::Dimension dimension = GMP::GeometryC::DIM_SPACE)
    {
        double least = INFINITY;
        for (const auto& line : lines) {
            for (unsigned i = 0; i < line->GetSegmentCount(); ++i) {
                double distance = INFINITY;
                (*line->GetPath(0))[i].GetClosestDistance(place, distance, dimension);
                least = std::min(least, distance);
            }
        }
        return least;
    }

    static std::string ManyPoints(int count = 2000)
    {
        std::string entities = "999 points";
        for (int i = 0; i < count; ++i)
            entities += "|0 POINT|10 1|20 2";
        return Drawing(entities);
    }

    unsigned long CountPoints() { return ODM::DbTechnicalPointExtentC(this).GetCount(); }

    // As another program sees it, or a power failure leaves it
    unsigned long CountStored()
    {
        return std::async(std::launch::async, [this] { return CountPoints(); }).get();
    }

    SettingsT m_oSettings;
    EXP::RunC::HostT m_oHost;
};

class DxfImportOf : public DxfImport, public testing::WithParamInterface<std::string> {};

TEST_P(DxfImportOf, GivesTheWorldCoordinatesOfItsWriter)
{
    const LinesT entities = Python("make-drawings.py", GetParam() + " PLAN.DXF");
    ASSERT_GT(entities.size(), 30u);
    EXPECT_EQ(ImportFile("PLAN.DXF").passedOver, 0u);
    auto lines = GetReferences();
    auto points = ODM::DbTechnicalPointExtentC(this).SetupIterator();
    for (const auto& entity : entities) {
        std::istringstream words(entity);
        std::string layer;
        bool isTilted = false;
        double length = 0;
        words >> layer >> isTilted >> length;
        SCOPED_TRACE(layer);
        std::vector<Point3DC> places;
        for (double x, y, z; words >> x >> y >> z;)
            places.emplace_back(x, y, z);
        Point3DC start;
        if (length == 0)
            Change([&] { start = Vertex(points.GetElement()), points.Advance(); });
        else
            start = lines[layer].at(0)->GetFromPoint();
        EXPECT_LT(GMP::VectorC(start, places.front()).GetLength(), 1e-4);
        if (length == 0)
            continue;
        for (const auto& line : lines[layer])
            length -= line->GetLength();
        EXPECT_NEAR(length, 0, isTilted ? 0.005 : 1e-4);
        for (const auto& place : places)
            EXPECT_LT(GetDistance(place, lines[layer]), isTilted ? 0.0012 : 1e-4);
    }
}
INSTANTIATE_TEST_SUITE_P(Version, DxfImportOf, testing::Values("R12", "R2000"), [](auto& info) { return info.param; });

TEST_F(DxfImport, GivesBackWhatWasExportedInFeet)
{
    ExchangeJobC source;
    Change([&] {
        source.AddFeature(L"L", GMP::LineC({0, -20, 1}, {0, 0, 2}), Arc({0, 0, 2}, {10, 10, 2}, {10, 0}, true),
                          Arc({10, 10, 2}, {5, 15, 2}, {10, 15}, false));
        source.AddPoint(L"Flat", 7, 8, NAN);
    });
    m_oSettings.m_eUnit = SettingsT::UnitT::IntFoot;
    for (const bool withHeights : {true, false}) {
        EXP::DxfSettingsT settings;
        settings.m_bHeights = withHeights;
        EXP::RunC run;
        EXP::DxfConverterC(source, settings, 0.3048, run).Convert("out.dxf");
        EXPECT_EQ(ImportFile("out.dxf").lines, withHeights ? 4u : 1u);
    }
    auto lines = GetReferences()["0"];
    const auto polyline = lines.back();
    lines.pop_back();
    EXPECT_NEAR(polyline->GetLength(), 20 + 12.5 * std::numbers::pi, 1e-4);
    for (const Point3DC& place : {Point3DC(0, -10, 1.5), {2.92893, 7.07107, 2}, {13.53553, 18.53553, 2}, {5, 15, 2}}) {
        EXPECT_LT(GetDistance(place, lines), 1e-4);
        EXPECT_LT(GetDistance(place, {polyline}, GMP::GeometryC::DIM_PLAN), 1e-4);
    }
    Change([&] {
        const P position = ODM::DbTechnicalPointExtentC(this).SetupIterator().GetElement()->GetPosition();
        EXPECT_NEAR(position.GetNorth(), 8, 1e-6);
        EXPECT_EQ(position.GetCRS(), SDI::LOCAL_GRID_2D);
        EXPECT_EQ(position.GetCoordinateSubClass(), P::CSC_PositionOnly);
        EXPECT_EQ(position.GetCoordinateClass(), P::CC_Control);
        EXPECT_EQ(position.GetCoordinateSourcePos(), P::CS_DxfImport);
    });
}

TEST_F(DxfImport, GivesBackASlopingArc)
{
    ExchangeJobC source;
    Change([&] { source.AddFeature(L"L", Arc({510, 900, 100}, {490, 900, 102}, {500, 900}, false)); });
    const EXP::DxfSettingsT settings;
    EXP::RunC run;
    EXP::DxfConverterC(source, settings, 1, run).Convert("out.dxf");
    ImportFile("out.dxf");
    const auto lines = GetReferences()["0"];
    for (int i = 0; i <= 50; ++i) {
        const double angle = std::numbers::pi * i / 50;
        EXPECT_LT(GetDistance({500 + 10 * std::cos(angle), 900 + 10 * std::sin(angle), 100 + i / 25.0}, lines), 0.002)
            << i;
    }
}

TEST_F(DxfImport, CodesByLayerAndGoesOnWithFreeNumbers)
{
    Change([&] {
        AddCode(AddPoint(L"Pt_2", 0, 0, 0)->GetAbstractPoint(), L"OWN");
        AddCode(AddFeature(L"%s%d1", GMP::LineC({0, 0}, {1, 1})), L"OWN");
    });
    m_oSettings.m_strLinePrefix = L"%s%d";
    const std::string drawing = Drawing("0 POINT|8 WALLS_OF_THE_OLD_MILL|10 1|20 2|0 INSERT|2 TREE|8 VEG|10 1|20 2|"
                                        "0 LINE|8 VEG|10 0|20 0|11 1|21 1");
    ImportText(drawing);
    Change([&] {
        ODM::DbTechnicalPointExtentC(this).SetupIterator({ODM::SO_Descending}).GetElement()->ModifyStatus(1, 0);
    });
    const auto counts = ImportText(drawing);
    EXPECT_EQ(counts.points * 100 + counts.blocks * 10 + counts.lines, 111u);
    const std::string wall = " WALLS_OF_THE_OL/WALLS_OF_THE_OL/DXF Layer";
    EXPECT_THAT(List(), ElementsAre("Pt_2 OWN//", "Pt_1" + wall, "Blk_1 TREE/VEG/DXF Block", "Pt_3" + wall,
                                    "Blk_2 TREE/VEG/DXF Block", "%s%d1 OWN//", "%s%d2 VEG/VEG/DXF Layer",
                                    "%s%d3 VEG/VEG/DXF Layer"));
    EXPECT_EQ(ODM::DbCodeDescriptorExtentC(this).GetCount(), 4u);
    EXPECT_EQ(ODM::DbCodeGroupExtentC(this).GetCount(), 2u);
}

TEST_F(DxfImport, MakesPointsOfVertices)
{
    m_oSettings.m_bVertexPoints = true;
    const auto counts = ImportText(Drawing("0 LWPOLYLINE|8 A|70 1|10 0|20 0|10 4|20 0|10 4|20 3|10 0|20 3|10 0|20 0|"
                                           "0 LWPOLYLINE|8 B|38 9|10 0|20 0|42 0.5|10 4|20 0"));
    EXPECT_EQ(counts.points, 4u + 2u);
    auto lines = GetReferences();
    Change([&] {
        const auto& ring = *lines["A"].at(0)->GetPath(0);
        const ODM::DbTechnicalPointExtentC points(this);
        LinesT ids;
        for (unsigned i = 0; i < ring.GetSegmentCount(); ++i)
            ids.push_back(UTL::ToUtf8(EXP::ReadPointId(points.CreateRefForUniqueId(ring[i].GetFromPoint().GetID())) +
                                      EXP::ReadPointId(points.CreateRefForUniqueId(ring[i].GetToPoint().GetID()))));
        EXPECT_THAT(ids, ElementsAre("Pt_1Pt_2", "Pt_2Pt_3", "Pt_3Pt_4", "Pt_4Pt_1"));
        const auto straight = ODM::DbFeatureExtentC(this).GetUniqueIds(ODM::DbFeatureStatusFilterC(4, 0));
        EXPECT_EQ(straight.size(), 1u);
        EXPECT_TRUE(
            GTK::ReadReference(ODM::DbFeatureExtentC(this).SetupIterator({ODM::SO_Descending}).GetElement(), *this)
                ->Is3DPoints());
    });
}

TEST_F(DxfImport, NamesTheLineOfAFaultAndLeavesTheJobAlone)
{
    const std::string good = ManyPoints(), head = good.substr(0, good.find("0\nENDSEC"));
    constexpr unsigned long HEAD = 6 + 2000 * 6;
    const std::tuple<std::string, BadFileT::FaultT, unsigned long> cases[] = {
        {std::string("Some Binary DXF\r\n\x1A\0\0", 20), BadFileT::Binary, 1},
        {"<?xml version=\"1.0\"?>\n", BadFileT::NoGroupCode, 1},
        {head, BadFileT::CutOff, HEAD},
        {head + "0", BadFileT::CutOff, HEAD + 1},
        {head + Pairs("0 BLOCK|0 EOF"), BadFileT::CutOff, HEAD + 4},
        {head + Pairs("1O 5|0 EOF"), BadFileT::NoGroupCode, HEAD + 1},
        {head + Pairs("10 nan|0 EOF"), BadFileT::NoNumber, HEAD + 2},
        {head + Pairs("30 1e999|0 EOF"), BadFileT::NoNumber, HEAD + 2},
        {head + Pairs("20 1,5|0 EOF"), BadFileT::NoNumber, HEAD + 2},
    };
    for (const auto& [text, fault, line] : cases) {
        try {
            ImportText(text);
            ADD_FAILURE() << "Taken: " << text.substr(text.size() - 15);
        } catch (const BadFileT& bad) {
            EXPECT_EQ(std::pair(bad.fault, bad.line), std::pair(fault, line));
        }
    }
    EXPECT_EQ(GetFailure([&] { ImportText(""); }), FailureT::File);
    EXPECT_EQ(GetFailure([&] { ImportFile("missing.dxf"); }), FailureT::File);
    EXPECT_EQ(CountPoints() + ODM::DbJobAttachmentExtentC(this).GetCount(), 0u);
}

// The user goes on at 10 %, and stops at 20 %. Until then nothing is in the job, however long he thinks about it.
TEST_F(DxfImport, KeepsWhatItHasOnlyWhenStopped)
{
    long progress = 0, asked = 0;
    m_oHost.showProgress = [&](long percent) { progress = percent; };
    m_oHost.isEscPending = [&] { return progress == 10 * (asked + 1); };
    m_oHost.confirmStop = [&] {
        EXPECT_EQ(CountStored(), 0u);
        return ++asked == 2;
    };
    EXPECT_EQ(GetFailure([&] { ImportText(ManyPoints()); }), FailureT::Cancelled);
    const auto kept = CountStored();
    EXPECT_NEAR(kept, 400, 15);

    int checks = 0;
    m_oHost = {.getFreeSpace = [&] { return 500 * 1024 - (++checks > 1); }};
    EXPECT_EQ(GetFailure([&] { ImportText(ManyPoints()); }), FailureT::NoSpace);
    EXPECT_EQ(checks, 2);
    EXPECT_EQ(CountPoints(), kept);
    Change([&] {
        const auto attachment = ODM::DbJobAttachmentExtentC(this).SetupIterator().GetElement();
        ODM::DbVariantC last;
        attachment->GetGenericResult("DXFImporter")->GetVariant("_LastPoinId", last);
        EXPECT_EQ(last.GetULongVal(), kept);
    });
}

// Until the end the memory shows nothing of what the job will take, which is twice as much while the log is there.
TEST_F(DxfImport, LeavesSpaceForWhatIsNotYetStored)
{
    constexpr std::uint64_t FREE = 1000 * 1024, LEAST_LEFT = 400 * 1024;
    const auto getSize = [] {
        std::uint64_t size = 0;
        for (const auto& file : std::filesystem::directory_iterator(std::filesystem::current_path()))
            size += file.path().extension().string().starts_with(".job") ? file.file_size() : 0;
        return size;
    };
    int checks = 0;
    m_oHost.getFreeSpace = [&] { return ++checks, FREE; };
    EXPECT_EQ(GetFailure([&] { ImportText(ManyPoints()); }), FailureT::NoSpace);
    const int fitting = 101 * (checks - 2); // one check before the first point, and the last one fails
    EXPECT_GT(fitting, 300);

    const auto before = getSize();
    m_oHost = {};
    ImportText(ManyPoints(fitting));
    EXPECT_LE(getSize() - before, FREE - LEAST_LEFT);
}

// What a power failure finds is what another program reads meanwhile.
TEST_F(DxfImport, NothingIsInTheJobBeforeAllIs)
{
    std::set<unsigned long> seen;
    m_oHost.showProgress = [&](long percent) {
        if (percent < 100)
            seen.insert(CountStored());
    };
    ImportText(ManyPoints());
    EXPECT_THAT(seen, ElementsAre(0));
    EXPECT_EQ(CountStored(), 2000u);
}

TEST_F(DxfImport, EndsWithAnErrorOfTheJob)
{
    m_oHost.showProgress = [&](long) { Close(); };
    EXPECT_THROW(ImportText(ManyPoints()), ODM::DbErrorC);
}

// Lines of a drawing are replaced, dropped and swapped. What is then taken must be geometry that a job can hold.
TEST_F(DxfImport, StandsDamagedDrawings)
{
    const std::string sound = Drawing("0 ARC|10 1|20 2|30 3|40 0.05|50 10|51 300|210 0.1|220 0|230 -1|"
                                      "0 LWPOLYLINE|70 1|38 1|10 0|20 0|42 2|10 4|20 0|42 -0.1|10 4|20 3|"
                                      "0 POLYLINE|70 0|30 2|0 VERTEX|10 0|20 0|42 1|0 VERTEX|10 1|20 1|0 SEQEND|"
                                      "0 INSERT|2 B|8 \\U+00E4|10 1|20 1|0 3DFACE|10 0|20 0|11 1|21 0|12 1|22 1",
                                      "0 LAYER|2 0|62 1|0 BLOCK|0 ENDBLK|");
    const char* const words[] = {"0",        "1e12",        "-1e12",  "1e-300", "1e300",  "",
                                 "-32768",   "99999999999", "VERTEX", "EOF",    "CIRCLE", "\\U+",
                                 "\xFF\xC3", "10",          "210",    "42",     "360",    "+"};
    std::mt19937 random(28);
    int taken = 0;
    for (int round = 0; round < 4000; ++round) {
        LinesT lines;
        std::istringstream in(sound);
        for (std::string line; std::getline(in, line);)
            lines.push_back(line);
        for (int change = round % 4; change >= 0; --change) {
            const auto at = lines.begin() + random() % (lines.size() - 2);
            if (const auto kind = random() % 8; kind == 0)
                lines.erase(at, at + 1 + random() % 2);
            else if (kind == 1)
                std::iter_swap(at, lines.begin() + random() % lines.size());
            else
                *at = words[random() % std::size(words)];
        }
        std::string text;
        for (const auto& line : lines)
            text += line + "\n";
        try {
            EXPECT_THAT(::Describe(text), testing::Not(testing::ContainsRegex("nan|inf"))) << text;
            if (++taken % 10 == 0)
                ImportText(text);
        } catch (const BadFileT& bad) {
            EXPECT_LE(bad.line, lines.size());
        }
    }
    EXPECT_GT(taken, 500);
    EXP::RunC run;
    const EXP::DxfSettingsT all;
    EXPECT_EQ(EXP::DxfConverterC(*this, all, 1, run).Convert("out.dxf").leftOut, 0u);
}
} // namespace
