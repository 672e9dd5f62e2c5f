#include "Applications/Common/DxfExport/DxfWriter.h"

#include "Common/Converters/DrawingUnit.h"
#include "Common/Converters/SlopingArc.h"
#include "Common/Converters/Text.h"
#include "Numerix/Angle.h"

#include <numbers>

namespace EXP {
namespace {
using GMP::VertexC;
using SDI::PositionC;
using S = DxfStyleT;

constexpr double PI = std::numbers::pi;

struct LineTypeT {
    const char* name;
    const char* description;
    const char* length;
    std::vector<const char*> dashes;
};

// By line style
const LineTypeT LINE_TYPES[] = {
    {"Solid_Line", "Solid Line", "0.0", {}},
    {"Dashed_Line", "Dashed Line", "0.75", {"0.50", "-0.25"}},
    {"Dotted_Line", "Dotted Line", "0.25", {"0.00", "-0.25"}},
    {"DashDot_Line", "DashDot Line", "18.0", {"12.0", "-3.0", "0.0", "-3.0"}},
    {"DashDotDot_Line", "DashDotDot Line", "21.0", {"12.0", "-3.0", "0.0 ", "-3.0", "0.0 ", "-3.0"}},
};

// Drawn in this order; lengths are multiples of the symbol size
struct SymbolT {
    PositionC::CoordinateClassEnumT coordinateClass;
    const char* name;
    struct StrokeT {
        enum { Dot, Line, Circle } kind;
        double x1 = 0, y1 = 0, x2 = 0, y2 = 0; // of a circle x1 is the radius
    };
    std::vector<StrokeT> strokes;
};
constexpr auto Dot = SymbolT::StrokeT::Dot, Line = SymbolT::StrokeT::Line, Circle = SymbolT::StrokeT::Circle;

// clang-format off
const SymbolT SYMBOLS[] = {
    {PositionC::CC_Adjusted, "Adjusted",
     {{Line, 0, 1, 0.706, -0.706}, {Line, 0.706, -0.706, -0.706, -0.706}, {Line, -0.706, -0.706, 0, 1}, {Circle, 1}}},
    {PositionC::CC_Averaged, "Averaged", {{Dot}, {Circle, 1}, {Circle, 0.5}}},
    {PositionC::CC_Control, "Control", {{Line, 0, 1, 1, -1}, {Line, 1, -1, -1, -1}, {Line, -1, -1, 0, 1}}},
    {PositionC::CC_Estimated, "Estimated", {{Line, -1, 0, 1, 0}, {Line, 0, -1, 0, 1}}},
    {PositionC::CC_None, "Indefined",
     {{Circle, 0.5}, {Line, 0.355, 0.355, 1, 1}, {Line, 0.355, -0.355, 1, -1}, {Line, -0.355, -0.355, -1, -1},
      {Line, -0.355, 0.355, -1, 1}}},
    {PositionC::CC_Measured, "Measured", {{Dot}, {Circle, 1}}},
    {PositionC::CC_Navigated, "Navigated",
     {{Dot}, {Line, -1, 1, 1, 1}, {Line, 1, 1, 1, -1}, {Line, 1, -1, -1, -1}, {Line, -1, -1, -1, 1}}},
    {PositionC::CC_Reference, "Reference", {{Line, 0, -1, 1, 1}, {Line, 1, 1, -1, 1}, {Line, -1, 1, 0, -1}}},
};
// clang-format on

// Of the labels by kind: the corner of the symbol that they stand at, and their justification
constexpr struct {
    double east, north;
    int horizontal, vertical;
} LABEL_PLACES[] = {{-1, 1, 2, 0}, {1, 1, 0, 0}, {1, -1, 0, 3}, {-1, -1, 2, 3}};

std::string GetCodePoint(wchar_t c)
{
    return UTL::UnicodeToAscii(UTL::Format(L"U+%04X", c <= 0xFFFF ? static_cast<int>(c) : 0xFFFD));
}

// The file is in Latin-1; other characters stand as their numbers.
std::string ToText(const StringC& text)
{
    std::string bytes;
    for (const wchar_t c : text) {
        if (c > 0xFF)
            bytes += "\\" + GetCodePoint(c);
        else if (c == L'^')
            bytes += "^ ";
        else
            bytes += IsControlCharacter(c) ? ' ' : static_cast<char>(c);
    }
    return bytes;
}

std::string ToLayer(const StringC& name)
{
    constexpr std::size_t MAX_LAYER = 255;
    std::string bytes;
    for (const wchar_t c : UTL::Trim(name)) {
        const bool isForbidden = IsControlCharacter(c) || FORBIDDEN_IN_LAYER.find(c) != FORBIDDEN_IN_LAYER.npos;
        bytes += c > 0xFF ? GetCodePoint(c) : std::string(1, isForbidden ? '_' : static_cast<char>(c));
    }
    return bytes.empty() ? "0" : bytes.substr(0, MAX_LAYER);
}

std::string MakeLayerName(const CodesT& codes, S::LayersT layers)
{
    if (layers == S::LayersT::One || codes.empty())
        return "0";
    const CodeT& code = codes.front();
    if (layers == S::LayersT::ByGroup)
        return ToLayer(code.group.value_or(StringC()));
    StringC name = layers == S::LayersT::ByDescription ? code.id + L" " + code.description : code.id;
    if (layers != S::LayersT::ByCode) {
        for (const auto& attribute : code.attributes)
            name += L" " + attribute.value;
    }
    return ToLayer(name);
}

bool IsArc(const PieceT& piece)
{
    return piece.kind == PieceT::KindT::Arc;
}

// Counter-clockwise from the x axis
double GetDegrees(const VertexC& centre, const VertexC& point)
{
    return MAT::AdjustAngle(std::atan2(point.GetY() - centre.GetY(), point.GetX() - centre.GetX())) * 180 / PI;
}

VertexC GetPoint(const PieceT& arc, double part)
{
    return GetPointOnArc(arc.from, arc.to, arc.centre, arc.turn, part);
}
} // namespace

DxfWriterC::DxfWriterC(std::ostream& out, const DxfStyleT& style, bool withHeights, double unit)
    : m_oOut(out), m_oStyle(style), m_bHeights(withHeights), m_dUnit(unit)
{}

void DxfWriterC::Group(int code, std::string_view value)
{
    const std::string digits = std::to_string(code);
    m_oOut << std::string_view("   ").substr(digits.size()) << digits << '\n' << value << '\n';
}

void DxfWriterC::Real(int code, double value)
{
    Group(code, Fixed(value));
}

void DxfWriterC::Length(int code, double metres)
{
    Group(code, Fixed(metres / m_dUnit, GetDecimals(m_dUnit)));
}

// The flatter an arc, the longer its radius and the more its ends move with each digit.
void DxfWriterC::Degrees(int code, double value)
{
    Group(code, Fixed(value, 15));
}

void DxfWriterC::Integer(int code, long value)
{
    Group(code, std::to_string(value));
}

void DxfWriterC::WriteXYZ(const VertexC& point, int code)
{
    Length(code, point.GetX());
    Length(code + 10, point.GetY());
    if (m_bHeights && std::isfinite(point.GetZ()))
        Length(code + 20, point.GetZ());
}

void DxfWriterC::WriteAttributes(const AttributesT& attributes)
{
    const bool isKnown = attributes.lineStyle >= 0 && attributes.lineStyle < std::ssize(LINE_TYPES);
    Group(8, attributes.layer);
    Integer(62, ColourC::ToNumber(attributes.colour));
    Group(6, LINE_TYPES[isKnown ? attributes.lineStyle : 0].name);
}

void DxfWriterC::BeginDocument(const GMP::EnvelopeC& extent)
{
    const auto section = [this](const char* name) {
        Group(0, "SECTION");
        Group(2, name);
    };
    section("HEADER");
    WriteHeader(extent.IsEmpty() ? GMP::EnvelopeC(0, 0, 0, 0) : extent);
    Group(0, "ENDSEC");
    section("TABLES");
    WriteLineTypes();
    Group(0, "ENDSEC");
    section("BLOCKS");
    if (m_oStyle.m_bSymbols)
        WriteSymbols();
    Group(0, "ENDSEC");
    section("ENTITIES");
}

void DxfWriterC::EndDocument()
{
    Group(0, "ENDSEC");
    Group(0, "EOF");
}

void DxfWriterC::WriteHeader(const GMP::EnvelopeC& extent)
{
    const double size = m_oStyle.m_dSize;
    const std::pair<const char*, VertexC> corners[] = {{"$EXTMIN", {extent.GetXMin(), extent.GetYMin(), 0}},
                                                       {"$EXTMAX", {extent.GetXMax(), extent.GetYMax(), 0}},
                                                       {"$LIMMIN", {extent.GetXMin(), extent.GetYMin()}},
                                                       {"$LIMMAX", {extent.GetXMax(), extent.GetYMax()}}};
    const auto* const unit = DrawingUnitT::FindByMetres(m_dUnit);
    const std::tuple<const char*, int, std::string> variables[] = {
        {"$LTSCALE", 40, Fixed(size)},
        {"$ATTMODE", 70, "1"},
        {"$FILLMODE", 70, "1"},
        {"$TEXTSIZE", 40, Fixed(2 * size)},
        {"$TEXTSTYLE", 7, "STANDARD"},
        {"$CELTYPE", 6, "BYLAYER"},
        {"$PLINEGEN", 70, "1"},
        {"$CECOLOR", 62, "0"},
        {"$LUNITS", 70, "2"},
        {"$LUPREC", 70, "3"},
        {"$AUPREC", 70, "4"},
        {"$ANGBASE", 50, Fixed(0)},
        {"$ANGDIR", 70, "0"},
        {"$PDMODE", 70, m_oStyle.m_bSymbols ? "0" : "2"},
        {"$PDSIZE", 40, Fixed(size)},
        {"$MEASUREMENT", 70, "1"},
        {"$INSUNITS", 70, std::to_string(unit ? unit->number : 0)},
    };
    Group(9, "$ACADVER");
    Group(1, "AC1009");
    for (const auto& [name, corner] : corners) {
        Group(9, name);
        WriteXYZ(corner);
    }
    for (const auto& [name, code, value] : variables) {
        Group(9, name);
        Group(code, value);
    }
}

void DxfWriterC::WriteLineTypes()
{
    Group(0, "TABLE");
    Group(2, "LTYPE");
    Integer(70, 1);
    for (const auto& type : LINE_TYPES) {
        Group(0, "LTYPE");
        Group(2, type.name);
        Integer(70, 0);
        Group(3, type.description);
        Integer(72, 65);
        Integer(73, std::ssize(type.dashes));
        Group(40, type.length);
        for (const char* dash : type.dashes)
            Group(49, dash);
    }
    Group(0, "ENDTAB");
}

void DxfWriterC::WriteSymbols()
{
    const double size = m_oStyle.m_dSize;
    for (const auto& symbol : SYMBOLS) {
        Group(0, "BLOCK");
        Group(2, symbol.name);
        Integer(70, 64);
        WriteXYZ({0, 0, 0});
        Group(3, symbol.name);
        for (const auto& [kind, x1, y1, x2, y2] : symbol.strokes) {
            if (kind == Dot) {
                m_oOut << " 0\nPOINT\n";
                WriteAttributes({});
                for (const int code : {10, 20, 30})
                    Real(code, 0);
            } else if (kind == Line) {
                WriteLine({x1 * size, y1 * size}, {x2 * size, y2 * size}, {});
            } else if (const double radius = x1 * size; radius > 0) {
                for (const double turn : {-PI, PI})
                    WriteArc({PieceT::KindT::Arc, {-radius, 0}, {radius, 0}, turn, radius, {0, 0}}, {});
            }
        }
        Group(0, "ENDBLK");
    }
}

// A class without a symbol stays a plain point.
void DxfWriterC::WritePoint(const PointT& point)
{
    const AttributesT attributes{MakeLayerName(point.codes, m_oStyle.m_eLayers)};
    const auto* const symbol = std::ranges::find(SYMBOLS, point.coordinateClass, &SymbolT::coordinateClass);
    if (m_oStyle.m_bSymbols && symbol != std::end(SYMBOLS))
        m_oOut << " 0\nINSERT\n 2\n" << symbol->name << '\n';
    else
        m_oOut << " 0\nPOINT\n";
    WriteAttributes(attributes);
    WriteXYZ(point.place);
    for (int kind = 0; kind < S::LK_Count; ++kind) {
        if (m_oStyle.m_ulLabelMask & 1 << kind && (kind != S::LK_Height || std::isfinite(point.place.GetZ())))
            WriteLabel(point, kind, attributes.layer);
    }
}

void DxfWriterC::WriteLabel(const PointT& point, int kind, const std::string& pointLayer)
{
    const auto& label = m_oStyle.m_aoLabels[kind];
    const auto& [east, north, horizontal, vertical] = LABEL_PLACES[kind];
    const auto length = [&](double metres) { return Fixed(metres / m_dUnit, label.decimals); };
    const VertexC& at = point.place;
    const VertexC place(at.GetX() + east * m_oStyle.m_dSize, at.GetY() + north * m_oStyle.m_dSize, at.GetZ());
    Group(0, "TEXT");
    WriteXYZ(place);
    WriteAttributes({label.usesPointLayer ? pointLayer : ToLayer(label.layer), label.colour});
    Real(40, 3 * m_oStyle.m_dSize);
    Group(1, kind == S::LK_PointId       ? ToText(point.id)
             : kind == S::LK_Coordinates ? length(at.GetX()) + ";" + length(at.GetY())
             : kind == S::LK_Height      ? length(at.GetZ())
                                         : ToText(point.codes.empty() ? StringC() : point.codes.back().id));
    Integer(72, horizontal);
    Integer(73, vertical);
    WriteXYZ(place, 11);
}

// A polyline with heights can have no arcs.
void DxfWriterC::WriteFeature(const FeatureT& feature)
{
    const AttributesT attributes{MakeLayerName(feature.codes, m_oStyle.m_eLayers), feature.display.GetColour(),
                                 feature.display.GetLineStyle()};
    for (const auto& path : feature.paths) {
        if (m_oStyle.m_bPolylines && !(m_bHeights && std::ranges::any_of(path, IsArc))) {
            WritePolyline(path, feature.isArea, attributes);
            continue;
        }
        for (const auto& piece : path)
            IsArc(piece) ? WriteArc(piece, attributes) : WriteLine(piece.from, piece.to, attributes);
    }
}

void DxfWriterC::WritePolyline(const FeatureT::PathT& path, bool isClosed, const AttributesT& attributes)
{
    enum : long { CLOSED = 1, IN_SPACE = 8, VERTEX_IN_SPACE = 32 };
    const auto writeVertex = [&](const VertexC& vertex, double turn) {
        Group(0, "VERTEX");
        Group(8, attributes.layer);
        if (m_bHeights)
            Integer(70, VERTEX_IN_SPACE);
        if (turn != 0)
            Real(42, std::tan(turn / 4));
        WriteXYZ(vertex);
    };
    Group(0, "POLYLINE");
    Group(66, "  1");
    Integer(70, isClosed * CLOSED + m_bHeights * IN_SPACE);
    WriteAttributes(attributes);
    for (const auto& piece : path)
        writeVertex(piece.from, piece.turn);
    writeVertex(path.back().to, 0);
    Group(0, "SEQEND");
}

void DxfWriterC::WriteLine(const VertexC& from, const VertexC& to, const AttributesT& attributes)
{
    Group(0, "LINE");
    WriteAttributes(attributes);
    WriteXYZ(from);
    WriteXYZ(to, 11);
}

// An arc of DXF runs counter-clockwise. It is told by its centre: one that is hardly bent has that too far away.
void DxfWriterC::WriteArc(const PieceT& arc, const AttributesT& attributes)
{
    constexpr int MAX_HALVINGS = 6;
    constexpr double STRAIGHT = 1e-5;
    if (2 * arc.radius * std::pow(std::sin(arc.turn / 4), 2) < STRAIGHT)
        return WriteLine(arc.from, arc.to, attributes);
    if (m_bHeights && std::abs(arc.to.GetZ() - arc.from.GetZ()) > 2 * ARC_TOLERANCE)
        return WriteSlopingArc(arc, attributes, MAX_HALVINGS);
    Group(0, "ARC");
    WriteAttributes(attributes);
    WriteXYZ({arc.centre.GetX(), arc.centre.GetY(), (arc.from.GetZ() + arc.to.GetZ()) / 2});
    Length(40, arc.radius);
    Degrees(50, GetDegrees(arc.centre, arc.turn > 0 ? arc.from : arc.to));
    Degrees(51, GetDegrees(arc.centre, arc.turn > 0 ? arc.to : arc.from));
}

// An arc of DXF lies in a plane, and one that climbs evenly does not: it is halved until tilted arcs follow it. Their
// normals turn whole grid coordinates, and so need all their digits.
void DxfWriterC::WriteSlopingArc(const PieceT& arc, const AttributesT& attributes, int halvingsLeft)
{
    constexpr double FARTHEST_PART = 0.21;
    const TiltedCircleT circle(arc.from, arc.to, arc.centre, arc.turn);
    if (halvingsLeft > 0 && circle.GetDistance(GetPoint(arc, FARTHEST_PART)) > ARC_TOLERANCE) {
        PieceT first = arc, second = arc;
        first.to = second.from = GetPoint(arc, 0.5);
        first.turn = second.turn = arc.turn / 2;
        WriteSlopingArc(first, attributes, halvingsLeft - 1);
        WriteSlopingArc(second, attributes, halvingsLeft - 1);
        return;
    }
    const auto degrees = [&](const VertexC& end) { return GetDegrees(circle.centre, circle.plane.WorldToObject(end)); };
    const auto& normal = circle.plane.GetNormal();
    Group(0, "ARC");
    WriteAttributes(attributes);
    WriteXYZ(circle.centre);
    Length(40, circle.radius);
    Degrees(50, degrees(arc.turn > 0 ? arc.from : arc.to));
    Degrees(51, degrees(arc.turn > 0 ? arc.to : arc.from));
    Group(210, Fixed(normal.GetX(), 20));
    Group(220, Fixed(normal.GetY(), 20));
    Group(230, Fixed(normal.GetZ(), 20));
}
} // namespace EXP
