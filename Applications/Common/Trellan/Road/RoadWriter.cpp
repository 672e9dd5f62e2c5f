#include "Applications/Common/Trellan/Road/RoadFile.h"
#include "Applications/Common/Trellan/Shell/Ids.h"
#include "Baselink/Files/File.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Spiral.h"

#include <charconv>

namespace VKE {
namespace {
using GMP::SegmentC;
using NodeT = XML::AnyXMLDocObjectC;
using AttributesT = std::initializer_list<std::pair<const wchar_t*, StringC>>;

StringC Number(double value)
{
    char text[400]; // holds the largest number
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed, 6).ptr};
}

StringC Pair(double first, double second)
{
    return Number(first) + L" " + Number(second);
}

NodeT& Describe(NodeT& node, const wchar_t* tag, AttributesT attributes)
{
    node.SetType(tag);
    for (const auto& [name, value] : attributes)
        node.SetAttribute(name, value);
    return node;
}

NodeT& Add(NodeT& parent, const wchar_t* tag, AttributesT attributes = {})
{
    const auto node = UTL::MakeRef<NodeT>();
    parent.SetChild(node);
    return Describe(*node, tag, attributes);
}

void AddPoint(NodeT& element, const wchar_t* tag, const GMP::VertexC& point)
{
    if (!point.IsEmpty())
        Add(element, tag).AppendText(Pair(point.GetY(), point.GetX()));
}

StringC GetDate(double mjd)
{
    using namespace std::chrono;
    constexpr long MJD_1970 = 40587;
    const year_month_day date(sys_days(days(static_cast<long>(mjd) - MJD_1970)));
    return UTL::Format(L"%4d-%02d-%02d", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

void WriteHeader(NodeT& root, const HeaderT& header)
{
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    Describe(root, L"LandXML",
             {{L"xmlns", LoadText(T::XmlNamespace)},
              {L"xmlns:xsi", LoadText(T::XmlSchemaNamespace)},
              {L"xsi:schemeLocation", LoadText(T::XmlSchemaLocation)},
              {L"version", LoadText(T::XmlVersion)},
              {L"date", GetDate(now)},
              {L"time", GUI::EditTimeCtrlC::Time2String(now, false)},
              {L"readOnly", L"false"},
              {L"language", L"english"}});
    NodeT& application =
        Add(root, L"Application",
            {{L"name", PROGRAM_NAME},
             {L"version", UTL::Format(L"%d, %d", GetVersion().getVersionNumber(), GetVersion().getRelease())},
             {L"manufacturer", LoadText(T::Manufacturer)},
             {L"manufacturerURL", LoadText(T::ManufacturerUrl)}});
    Add(application, L"Author", {{L"createdBy", header.author}});
    NodeT& project = Add(root, L"Project", {{L"name", header.projectName}});
    if (!header.description.empty())
        project.SetAttribute(L"desc", header.description);
    Add(Add(root, L"Units"), L"Metric",
        {{L"linearUnit", L"meter"},
         {L"squareUnit", L"squareMeter"},
         {L"cubicUnit", L"cubicMeter"},
         {L"temperatureUnit", L"celcius"},
         {L"pressureUnit", L"HPA"}});
}

void WriteElement(NodeT& plan, const SegmentC& element, double chainage)
{
    const auto rotation = [](bool clockwise) { return clockwise ? L"cw" : L"ccw"; };
    const auto radius = [](double value) { return std::isfinite(value) ? Number(std::abs(value)) : L"INF"; };
    const auto* const arc = GTK::AsArc(element);
    const auto* const spiral = dynamic_cast<const GMP::SpiralC*>(&element);
    const auto type = element.GetGeometryType();
    NodeT& node = Add(plan, arc ? L"Curve" : spiral ? L"Spiral" : L"Line", {{L"staStart", Number(chainage)}});
    AddPoint(node, L"Start", element.GetFromPoint());
    if (arc) {
        Describe(node, L"Curve",
                 {{L"rot", rotation(arc->IsClockwise())}, {L"crvType", L"arc"}, {L"radius", radius(arc->GetRadius())}});
        AddPoint(node, L"Center", arc->GetCenterPoint());
    } else if (spiral) {
        Describe(node, L"Spiral",
                 {{L"spiType", type == SegmentC::GT_BLOSS       ? L"bloss"
                               : type == SegmentC::GT_PARABOLA3 ? L"cubic"
                                                                : L"clothoid"},
                  {L"length", Number(element.GetLength())},
                  {L"rot", rotation(spiral->IsClockwise())},
                  {L"radiusStart", radius(element.GetFromRadius())},
                  {L"radiusEnd", radius(element.GetToRadius())}});
        AddPoint(node, L"PI", spiral->GetPIPoint());
    }
    AddPoint(node, L"End", element.GetToPoint());
}

// Each element is written with the point at its end.
void WriteProfile(NodeT& alignment, const RoadT& road)
{
    const auto& profile = road.Get(ChainT::Profile);
    NodeT& points = Add(Add(alignment, L"Profile"), L"ProfAlign");
    const auto add = [&](const wchar_t* tag, const GMP::VertexC& point, AttributesT attributes) {
        const double chainage = road.alignment.GetStartChainage() + point.GetX();
        Add(points, tag, attributes).AppendText(Pair(chainage, point.GetY()));
    };
    add(L"PVI", road.GetJoint(ChainT::Profile, 0), {});
    for (std::size_t i = 0; i < profile.GetSegmentCount(); ++i) {
        const SegmentC& element = *profile.GetSegment(i);
        const StringC length = Number(element.GetToPoint().GetX() - element.GetFromPoint().GetX());
        if (const auto* const arc = GTK::AsArc(element)) {
            if (arc->GetPIPoint().IsEmpty())
                throw FileFaultC(FileFaultC::InvalidCurve, "<CircCurve>");
            add(L"CircCurve", arc->GetPIPoint(), {{L"length", length}, {L"radius", Number(-arc->GetRadius())}});
        } else if (const auto* const parabola = dynamic_cast<const GMP::Parabola2C*>(&element)) {
            add(L"ParaCurve", parabola->GetPIPoint(), {{L"length", length}});
        }
        add(L"PVI", element.GetToPoint(), {});
    }
}

void WriteLayers(NodeT& node, const TemplateDataC& shape, double base)
{
    if (shape.referenceHeight != 0)
        node.SetAttribute(L"zelRefHeight", Number(shape.referenceHeight));
    for (const LayerDataC& layer : shape.layers) {
        NodeT& surface = Add(node, L"CrossSectSurf", {{L"name", layer.name}});
        NodeT& points = Add(surface, L"PntList2D");
        NodeT& names = Add(surface, L"Feature", {{L"code", LandXmlToMqX::VERTEX_NAMES}});
        for (const VertexDataC& vertex : layer.vertices) {
            points.AppendText(Pair(vertex.offset, base + vertex.height) + L" ");
            names.AppendText(&vertex == layer.vertices.data() ? vertex.name : L"," + vertex.name);
        }
    }
}

void WriteAlignment(NodeT& node, const RoadT& road)
{
    if (road.alignment.IsEmpty() && road.IsBegun(ChainT::Plan))
        AddPoint(node, L"Start", road.planStart);
    NodeT& plan = Add(node, L"CoordGeom");
    for (std::size_t i = 0; i < road.alignment.GetSegmentCount(); ++i)
        WriteElement(plan, *road.alignment.GetSegment(i), road.GetChainage(ChainT::Plan, i));
    if (road.IsBegun(ChainT::Profile))
        WriteProfile(node, road);
    for (const auto& [ahead, internal, back] : road.equations.Get())
        Add(node, L"StaEquation",
            {{L"staAhead", Number(ahead)}, {L"staBack", Number(back)}, {L"staInternal", Number(internal)}});
    if (road.sections.assignments.empty())
        return;
    NodeT& sections = Add(node, L"CrossSects", {{L"name", road.sections.name}});
    const auto profile = road.Get(ChainT::Profile).ExportToPolyline();
    for (const auto& [station, name] : road.sections.assignments)
        WriteLayers(Add(sections, L"CrossSect", {{L"name", name}, {L"sta", Number(station)}}),
                    *road.sections.FindTemplate(name),
                    profile ? LandXmlToMqX::GetProfileHeight(*profile, station - road.alignment.GetStartChainage())
                            : 0);
}

bool IsSameChain(const RoadT& written, const RoadT& read, ChainT chain)
{
    const auto &elements = written.Get(chain), &others = read.Get(chain);
    bool isSame = elements.GetSegmentCount() == others.GetSegmentCount();
    for (std::size_t i = 0; isSame && i < elements.GetSegmentCount(); ++i) {
        const SegmentC &a = *elements.GetSegment(i), &b = *others.GetSegment(i);
        isSame = a.GetGeometryType() == b.GetGeometryType() &&
                 GTK::GetDistance(a.GetToPoint(), b.GetToPoint()) < GAP_TOLERANCE &&
                 std::abs(a.GetLength() - b.GetLength()) < GAP_TOLERANCE;
    }
    return isSame;
}

bool ComesBack(const RoadT& road, const std::filesystem::path& file)
try {
    const RoadT read = ReadRoadFile(file).road;
    return IsSameChain(road, read, ChainT::Plan) && IsSameChain(road, read, ChainT::Profile);
} catch (const FileFaultC&) {
    return false;
}

bool IsBlank(const RoadT& road)
{
    return !road.IsBegun(ChainT::Plan) && !road.IsBegun(ChainT::Profile) && road.alignment.GetStartChainage() == 0 &&
           road.equations.Get().empty() && road.sections.templates.empty();
}
} // namespace

bool WriteRoadFile(const RoadT& road, const std::filesystem::path& path)
{
    const auto root = UTL::MakeRef<NodeT>();
    WriteHeader(*root, road.header);
    if (!road.sections.templates.empty()) {
        NodeT& templates = Add(*root, L"TrellanTemplates", {{L"name", road.sections.name}});
        for (const TemplateDataC& shape : road.sections.templates)
            WriteLayers(Add(templates, L"Template", {{L"name", shape.name}}), shape, 0);
    }
    const HeaderT& header = road.header;
    const StringC name = !header.alignmentName.empty() ? header.alignmentName
                         : !header.projectName.empty() ? header.projectName
                                                       : L"No Name";
    NodeT& alignments =
        Add(*root, L"Alignments",
            {{L"name", name}, {L"spiType", road.spiralKind == GTK::ST_CubicParabola ? L"cubic" : L"clothoid"}});
    if (!IsBlank(road))
        WriteAlignment(Add(alignments, L"Alignment",
                           {{L"name", name},
                            {L"length", Number(road.alignment.GetLength())},
                            {L"staStart", Number(road.alignment.GetStartChainage())}}),
                       road);

    const std::filesystem::path trial = std::filesystem::path(path) += "~";
    XML::XMLOutStreamC stream(trial);
    const bool isComplete = root->ExportToXML(stream) && stream.Close(), isKept = isComplete && ComesBack(road, trial);
    const bool isWritten = isKept && BSS::BIO::CopyWhole(trial, path);
    std::error_code ignored;
    std::filesystem::remove(trial, ignored);
    if (isComplete && !isKept)
        throw FileFaultC(FileFaultC::NotKept, "");
    return isWritten;
}
} // namespace VKE
