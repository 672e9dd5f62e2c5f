#include "Applications/Common/Trellan/Road/RoadFile.h"
#include "Applications/Common/Trellan/Shell/Ids.h"

namespace VKE {
namespace {
using D = LandXmlToMqX::RoadDocumentC;

constexpr std::size_t NAME_CHARS = 32, DESCRIPTION_CHARS = 64;

HeaderT ReadHeader(const D::NodeT& root)
{
    const auto* const project = D::Find(&root, L"Project");
    const StringC name = D::GetAttribute(project, L"name");
    return {name.substr(name.size() - std::min(name.size(), NAME_CHARS)),
            D::GetAttribute(project, L"desc").substr(0, DESCRIPTION_CHARS),
            D::GetAttribute(D::Find(&root, L"Author"), L"createdBy").substr(0, NAME_CHARS),
            D::GetAttribute(D::Find(&root, L"Alignments"), L"name")};
}

// Heights count from the base. Vertices keep their order unless they change sides in it.
TemplateDataC ReadTemplate(const D& document, const D::NodeT& node, double base)
{
    TemplateDataC shape{node.GetName(), {}, document.GetLength(node, L"zelRefHeight", 0)};
    for (const auto& surface : document.ReadLayers(node)) {
        LayerDataC layer{surface.name};
        for (const auto& vertex : surface.vertices)
            layer.vertices.push_back({vertex.offset, vertex.height - base, vertex.name});
        if (!std::ranges::is_sorted(layer.vertices, {}, [](auto& v) { return (v.offset > 0) - (v.offset < 0); }))
            std::ranges::stable_sort(layer.vertices, {}, &VertexDataC::offset);
        shape.layers.push_back(std::move(layer));
    }
    std::ranges::stable_sort(shape.layers, std::greater(), &LayerDataC::GetCentreHeight);
    return shape;
}

// Makes templates of cross sections that bring their own layers. Those of equal content share one.
class TemplateMakerC {
public:
    explicit TemplateMakerC(CrossSectionsDataC& sections) : m_oSections(sections) {}

    StringC Take(TemplateDataC shape)
    {
        for (LayerDataC& layer : shape.layers)
            layer.NameVertices();
        for (const TemplateDataC& known : m_oSections.templates)
            if (known.HasSameContent(shape))
                return known.name;
        const StringC base = shape.name.empty() ? LoadText(T::Template) : shape.name;
        shape.name = base;
        while (m_oSections.FindTemplate(shape.name))
            shape.name = base + std::to_wstring(++m_oNumbers[base]);
        return m_oSections.templates[m_oSections.AddTemplate(std::move(shape))].name;
    }

private:
    CrossSectionsDataC& m_oSections;
    std::map<StringC, int> m_oNumbers;
};

void ReadTemplates(const D& document, CrossSectionsDataC& sections)
{
    const auto* const container = D::Find(&document.GetRoot(), L"TrellanTemplates");
    sections.name = D::GetAttribute(container, L"name");
    for (const auto* node : D::FindAll(container, L"Template"))
        if (!sections.FindTemplate(node->GetName()))
            sections.AddTemplate(ReadTemplate(document, *node, 0));
}

void ReadSections(const D& document, const D::NodeT& container, RoadT& road)
{
    const std::vector<StringC> given = GetNames(road.sections.templates);
    TemplateMakerC maker(road.sections);
    road.sections.name = container.GetName();
    for (const auto* node : D::FindAll(&container, L"CrossSect")) {
        const double station = document.GetLength(*node, L"sta");
        const double base = road.alignment.GetHeightAtChainage(station).value_or(0);
        if (std::ranges::binary_search(given, node->GetName()))
            road.sections.Assign({station, node->GetName()});
        else
            road.sections.Assign({station, maker.Take(ReadTemplate(document, *node, base))});
    }
}

// Of a plan or profile that has no element yet
void ReadStartPoints(const D& document, const D::NodeT& node, RoadT& road)
{
    if (const auto start = road.alignment.IsEmpty() ? document.GetPoint(node, L"Start") : GMP::Point3DC();
        !start.IsEmpty())
        road.planStart = {start.GetX(), start.GetY()};
    if (const auto* const first = D::Find(D::Find(&node, L"ProfAlign"), L"PVI");
        first && road.Get(ChainT::Profile).IsEmpty())
    {
        const auto start = document.GetPair(*first);
        road.profileStart = {start.GetX() - road.alignment.GetStartChainage(), start.GetY()};
    }
}

void ReadAlignment(const D& document, const D::NodeT& node, RoadT& road)
{
    if (const auto* const irregular = D::Find(D::Find(&node, L"CoordGeom"), L"IrregularLine"))
        document.Fail(FileFaultC::UnsupportedElement, *irregular);
    const double start = document.GetLength(node, L"staStart", 0);
    road.header.alignmentName = node.GetName();
    for (const auto& element : document.ReadPlan(node)) {
        road.alignment.AddSegment(*element);
        if (element->GetGeometryType() == GMP::SegmentC::GT_CLOTHOID)
            road.spiralKind = GTK::ST_Clothoid;
        else if (element->GetGeometryType() == GMP::SegmentC::GT_PARABOLA3)
            road.spiralKind = GTK::ST_CubicParabola;
    }
    for (const auto& element : document.ReadProfile(node, start))
        road.alignment.GetProfile().AddSegment(*element);
    road.alignment.SetStartChainage(start);
    ReadStartPoints(document, node, road);
    for (const auto& [internal, ahead] : document.ReadEquations(node))
        road.equations.Add(ahead, internal);
    if (const auto* const sections = D::Find(&node, L"CrossSects"))
        ReadSections(document, *sections, road);
}
} // namespace

RoadFileT ReadRoadFile(const std::filesystem::path& path)
{
    const D document(path);
    const D::NodeT& root = document.GetRoot();
    RoadFileT file{{ReadHeader(root)}, D::GetAttribute(D::Find(&root, L"Application"), L"name") != PROGRAM_NAME};
    if (D::GetAttribute(D::Find(&root, L"Alignments"), L"spiType") == L"cubic")
        file.road.spiralKind = GTK::ST_CubicParabola;
    ReadTemplates(document, file.road.sections);
    if (const auto* const alignment = D::Find(&root, L"Alignment"))
        ReadAlignment(document, *alignment, file.road);
    return file;
}
} // namespace VKE
