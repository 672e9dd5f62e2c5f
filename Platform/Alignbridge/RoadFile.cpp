#include "Alignbridge/RoadFile.h"

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Spiral.h"
#include "Toolbox/Text.h"

#include <charconv>
#include <pugixml.hpp>
#include <stdexcept>

using namespace GMP;

namespace LandXmlToMqX {
namespace {
constexpr double SHORTEST = 0.001; // elements below it are left out
constexpr const char* VERTEX_NAMES = "VK Vertex Name";

[[noreturn]] void Fail(const char* text)
{
    throw std::runtime_error(text);
}

// The numbers of a text, whatever separates them
std::vector<double> GetNumbers(std::string_view text, double factor = 1)
{
    std::vector<double> numbers;
    while (true) {
        text.remove_prefix(std::min(text.find_first_of("0123456789.-"), text.size()));
        if (text.empty())
            return numbers;
        double number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error == std::errc())
            numbers.push_back(number * factor);
        text.remove_prefix(std::max<std::size_t>(1, static_cast<std::size_t>(end - text.data())));
    }
}

double GetNumber(const pugi::xml_attribute& attribute, double missing, double factor = 1)
{
    const std::vector<double> numbers = GetNumbers(attribute.value(), factor);
    return numbers.empty() ? missing : numbers[0];
}

double GetFactor(const pugi::xml_node& units)
{
    const std::string_view metric = units.child("Metric").attribute("linearUnit").value();
    const std::string_view imperial = units.child("Imperial").attribute("linearUnit").value();
    static constexpr std::pair<std::string_view, double> METRIC[] = {
        {"millimeter", 0.001}, {"centimeter", 0.01}, {"kilometer", 1000}};
    static constexpr std::pair<std::string_view, double> IMPERIAL[] = {
        {"foot", 0.3048000000012192}, {"USSurveyFoot", 0.3048006096015289}, {"inch", 0.0254}, {"mile", 1609.347219}};
    for (const auto& [name, factor] : METRIC)
        if (name == metric)
            return factor;
    for (const auto& [name, factor] : IMPERIAL)
        if (name == imperial)
            return factor;
    return 1;
}

// Points stand as northing and easting.
Point3DC GetPoint(const pugi::xml_node& node, double factor)
{
    const std::vector<double> numbers = GetNumbers(node.text().get(), factor);
    return numbers.size() < 2 ? Point3DC() : Point3DC(numbers[1], numbers[0]);
}

bool IsClockwise(const pugi::xml_node& node, const char* unknown)
{
    const std::string_view rotation = node.attribute("rot").value();
    if (rotation != "cw" && rotation != "ccw" && !rotation.empty())
        Fail(unknown);
    return rotation == "cw";
}

RefCountPtrC<SegmentC> ReadSpiral(const pugi::xml_node& node, double factor)
{
    const std::string_view type = node.attribute("spiType").value();
    RefCountPtrC<SpiralC> spiral;
    if (type == "clothoid")
        spiral = new ClothoidC;
    else if (type == "cubic")
        spiral = new Parabola3C;
    else if (type == "bloss")
        spiral = new BlossC;
    else
        Fail("Unsupported spiral type");
    // "INF" is no number.
    const double start = GetNumber(node.attribute("radiusStart"), 0, factor);
    const double end = GetNumber(node.attribute("radiusEnd"), 0, factor);
    const double length = GetNumber(node.attribute("length"), 0, factor);
    const bool clockwise = IsClockwise(node, "unknown value for <Spiral> attribute 'rot'");
    const Point3DC from = GetPoint(node.child("Start"), factor);
    const Point3DC to = GetPoint(node.child("End"), factor);
    const ResultT result = start == 0    ? spiral->CreateEntry(from, to, end, length, clockwise)
                           : end == 0    ? spiral->CreateExit(from, to, start, length, clockwise)
                           : start > end ? spiral->CreateEntry(from, to, start, end, length, clockwise)
                                         : spiral->CreateExit(from, to, start, end, length, clockwise);
    if (result != 0)
        Fail("Invalid <Spiral> element");
    return spiral;
}

RefCountPtrC<SegmentC> ReadIrregularLine(const pugi::xml_node& node, double factor)
{
    Point3DCollectionC points = {GetPoint(node.child("Start"), factor)};
    const std::vector<double> numbers = GetNumbers(node.child("PntList2D").text().get(), factor);
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2)
        points.emplace_back(numbers[i + 1], numbers[i]);
    points.push_back(GetPoint(node.child("End"), factor));
    auto line = MakeRef<MultipointCurveC>();
    if (line->Create(points) != 0)
        Fail("Empty <IrregularLine> element");
    return line;
}

// Null for what is no element of an alignment
RefCountPtrC<SegmentC> ReadElement(const pugi::xml_node& node, double factor)
{
    const std::string_view tag = node.name();
    const Point3DC from = GetPoint(node.child("Start"), factor);
    const Point3DC to = GetPoint(node.child("End"), factor);
    if (tag == "Line") {
        auto line = MakeRef<LineC>();
        if (line->Create(from, to) != 0)
            Fail("Empty <Line> element");
        return line;
    }
    if (tag == "Curve") {
        const bool clockwise = IsClockwise(node, "unknown value for <Curve> attribute 'rot'");
        auto arc = MakeRef<CircularArcC>();
        if (arc->Create(from, to, GetPoint(node.child("Center"), factor), clockwise, 0.001) != 0)
            Fail("Invalid <Curve> element");
        return arc;
    }
    if (tag == "Spiral")
        return ReadSpiral(node, factor);
    return tag == "IrregularLine" ? ReadIrregularLine(node, factor) : nullptr;
}

void AddElement(PolycurveC& line, const SegmentC& element)
{
    if (element.GetLength() >= SHORTEST)
        line.AddSegment(element);
}

void AddStraight(PolycurveC& profile, const Point3DC& from, const Point3DC& to)
{
    if (std::hypot(to.GetX() - from.GetX(), to.GetY() - from.GetY()) >= SHORTEST)
        profile.AddSegment(LineC(from, to));
}

// Curves are fitted into the tangents between the points before and after their intersection point.
void ReadProfile(const pugi::xml_node& node, double start, double factor, PolycurveC& profile)
{
    struct VerticalT {
        Point3DC point;
        std::string_view tag;
        double size; // radius or length
    };
    std::vector<VerticalT> verticals;
    for (const pugi::xml_node& child : node.children()) {
        const std::string_view tag = child.name();
        const std::vector<double> numbers = GetNumbers(child.text().get(), factor);
        if ((tag == "PVI" || tag == "CircCurve" || tag == "ParaCurve") && numbers.size() >= 2)
            verticals.push_back({Point3DC(numbers[0] - start, numbers[1]), tag,
                                 GetNumber(child.attribute(tag == "CircCurve" ? "radius" : "length"), 0, factor)});
    }
    if (verticals.empty())
        return;
    Point3DC last = verticals[0].point;
    for (std::size_t i = 1; i < verticals.size(); ++i) {
        const auto& [point, tag, size] = verticals[i];
        if (tag == "PVI") {
            AddStraight(profile, last, point);
            last = point;
            continue;
        }
        if (i + 1 == verticals.size())
            return; // a curve without an end
        const Point3DC& before = verticals[i - 1].point;
        const Point3DC& after = verticals[i + 1].point;
        CircularArcC arc;
        Parabola2C parabola;
        const bool isArc = tag == "CircCurve";
        if (isArc && arc.Create(before, point, after, std::abs(size)) != 0)
            Fail("Invalid <Curve> element");
        if (!isArc && parabola.Create(before, point, after, size) != 0)
            Fail("Invalid <Parabola> element");
        const SegmentC& curve = isArc ? static_cast<const SegmentC&>(arc) : parabola;
        AddStraight(profile, last, curve.GetFromPoint());
        AddElement(profile, curve);
        last = curve.GetToPoint();
    }
}

std::vector<EquationT> ReadEquations(const pugi::xml_node& alignment, double start, double factor)
{
    std::vector<EquationT> equations;
    double jumps = 0; // of the equations before
    for (const pugi::xml_node& node : alignment.children("StaEquation")) {
        const double ahead = GetNumber(node.attribute("staAhead"), NAN, factor) - start;
        const double internal = GetNumber(node.attribute("staInternal"), NAN, factor) - start;
        if (std::isnan(ahead) || std::isnan(internal))
            continue;
        const double back = internal + jumps;
        jumps += ahead - back;
        equations.push_back({back, ahead});
    }
    return equations;
}

// Vertices without a name are numbered from the centre outwards.
void NameVertices(LayerT& layer)
{
    const auto isLeft = [](const VertexT& vertex) { return vertex.offset < 0; };
    auto left = std::count_if(layer.vertices.begin(), layer.vertices.end(), isLeft);
    int right = 0;
    for (VertexT& vertex : layer.vertices) {
        const std::wstring place = vertex.offset < 0    ? L"L" + std::to_wstring(left--)
                                   : vertex.offset == 0 ? L"CL"
                                                        : L"R" + std::to_wstring(++right);
        if (vertex.name.empty())
            vertex.name = place + L":" + layer.name.substr(0, 12);
    }
}

LayerT ReadLayer(const pugi::xml_node& node, double factor)
{
    LayerT layer;
    layer.name = UTL::FromUtf8(node.attribute("name").value());
    std::vector<std::wstring> names;
    for (const pugi::xml_node& feature : node.children("Feature")) {
        if (std::string_view(feature.attribute("code").value()) != VERTEX_NAMES)
            continue;
        std::wstring text = UTL::FromUtf8(feature.text().get()) + L",";
        names.clear();
        for (std::size_t comma = 0; (comma = text.find(L',')) != std::wstring::npos; text.erase(0, comma + 1))
            names.push_back(UTL::Trim(std::wstring_view(text).substr(0, comma)));
    }
    const std::vector<double> numbers = GetNumbers(node.child("PntList2D").text().get(), factor);
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2)
        layer.vertices.push_back({names.size() == numbers.size() / 2 ? names[i / 2] : L"", numbers[i], numbers[i + 1]});
    std::stable_sort(layer.vertices.begin(), layer.vertices.end(),
                     [](const VertexT& a, const VertexT& b) { return a.offset < b.offset; });
    NameVertices(layer);
    return layer;
}

std::vector<LayerT> ReadLayers(const pugi::xml_node& section, double factor)
{
    std::vector<LayerT> layers;
    for (const pugi::xml_node& node : section.children("CrossSectSurf"))
        layers.push_back(ReadLayer(node, factor));
    return layers;
}

// Sections have heights above sea level, templates heights above the centreline. A section without layers of its own is
// its template.
std::vector<SectionT> ReadSections(const pugi::xml_node& alignment, const pugi::xml_node& templates, const RoadT& road,
                                   double factor)
{
    std::vector<SectionT> sections;
    for (const pugi::xml_node& node : alignment.child("CrossSects").children("CrossSect")) {
        const double distance = GetNumber(node.attribute("sta"), NAN, factor) - road.start;
        if (std::isnan(distance))
            Fail("A cross section has no station");
        SectionT section{distance, ReadLayers(node, factor)};
        const double height = GetProfileHeight(*road.centreline, distance);
        for (LayerT& layer : section.layers)
            for (VertexT& vertex : layer.vertices)
                vertex.height -= std::isnan(height) ? 0 : height;
        if (section.layers.empty())
            section.layers = ReadLayers(
                templates.find_child_by_attribute("Template", "name", node.attribute("name").value()), factor);
        sections.push_back(std::move(section));
    }
    std::stable_sort(sections.begin(), sections.end(),
                     [](const SectionT& a, const SectionT& b) { return a.distance < b.distance; });
    return sections;
}
} // namespace

double GetProfileHeight(const Polyline3DC& centreline, double distance)
{
    const auto profile = centreline.GetVerticalAlignment();
    if (profile->IsEmpty())
        return 0;
    Point3DC point;
    const double along = distance - profile->GetFromPoint().GetX();
    return profile->ComputePointAlongCurve(along, 0, point, PT_X_AXIS) == 0 ? point.GetY() : GetQuietNAN4Double();
}

std::optional<RoadT> ReadRoad(const std::filesystem::path& path)
{
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_file(path.c_str());
    if (!result)
        throw std::runtime_error("The road file cannot be read: " + std::string(result.description()) + " at byte " +
                                 std::to_string(result.offset));
    const pugi::xml_node alignment = document.find_node([](const pugi::xml_node& node) {
        return std::string_view(node.name()) == "Alignment" && node.child("CoordGeom");
    });
    if (!alignment)
        return std::nullopt;

    const pugi::xml_node root = document.document_element();
    const double factor = GetFactor(root.child("Units"));
    RoadT road;
    road.name = UTL::FromUtf8(alignment.attribute("name").value());
    road.start = GetNumber(alignment.attribute("staStart"), 0, factor);
    road.centreline = new Polyline3DC;
    for (const pugi::xml_node& node : alignment.child("CoordGeom").children())
        if (const RefCountPtrC<SegmentC> element = ReadElement(node, factor))
            AddElement(*road.centreline, *element);
    if (road.centreline->IsEmpty())
        return std::nullopt;
    ReadProfile(alignment.child("Profile").child("ProfAlign"), road.start, factor,
                *road.centreline->GetVerticalAlignment());
    road.equations = ReadEquations(alignment, road.start, factor);
    road.sections = ReadSections(alignment, root.child("TrellanTemplates"), road, factor);
    return road;
}
} // namespace LandXmlToMqX
