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

// The highest layer comes first.
TemplateDataC ToTemplate(const LandXmlToMqX::SectionT& section)
{
    TemplateDataC shape{section.name, {}, section.referenceHeight};
    for (const auto& layer : section.layers)
        shape.layers.push_back({layer.name, layer.vertices});
    std::ranges::stable_sort(shape.layers, std::greater(), &LayerDataC::GetCentreHeight);
    return shape;
}

// Makes templates of cross sections that bring their own layers. Those of equal content share one.
class TemplateMakerC {
public:
    explicit TemplateMakerC(CrossSectionsDataC& sections) : m_oSections(sections) {}

    StringC Take(TemplateDataC shape)
    {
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
    sections.name = D::GetAttribute(D::Find(&document.GetRoot(), L"TrellanTemplates"), L"name");
    for (const auto& shape : document.ReadTemplates())
        if (!sections.FindTemplate(shape.name))
            sections.AddTemplate(ToTemplate(shape));
}

// A cross section that differs from the template of its name gets one of its own.
void ReadSections(const D& document, const D::NodeT& alignment, const GMP::PolycurveC& profile, RoadT& road)
{
    const double start = road.alignment.GetStartChainage();
    TemplateMakerC maker(road.sections);
    for (const auto& section : document.ReadSections(alignment, profile, start, road.alignment.GetLength())) {
        TemplateDataC shape = ToTemplate(section);
        const TemplateDataC* const given = road.sections.FindTemplate(section.name);
        const bool isGiven = given && given->HasSameLayers(shape);
        road.sections.Assign({start + section.distance, isGiven ? section.name : maker.Take(std::move(shape))});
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
    GMP::Polyline2DC profile;
    for (const auto& element : document.ReadProfile(node, start)) {
        road.alignment.GetProfile().AddSegment(*element);
        profile.AddSegment(*element);
    }
    road.alignment.SetStartChainage(start);
    ReadStartPoints(document, node, road);
    for (const auto& equation : document.ReadEquations(node))
        road.equations.Add(equation.ahead, equation.internal);
    if (const auto* const sections = D::Find(&node, L"CrossSects"))
        road.sections.name = sections->GetName();
    ReadSections(document, node, profile, road);
}

StringC ListLeftOut(const D::NodeT& root, const D::NodeT& alignment)
{
    StringC list;
    const auto add = [&](const StringC& item) { list += (list.empty() ? L"" : L", ") + item; };
    const auto addOthers = [&](std::size_t count, unsigned short text) {
        if (count > 1)
            add(UTL::Format(LoadText(text), int(count - 1)));
    };
    addOthers(D::FindAll(&root, L"Alignment").size(), T::OtherAlignments);
    addOthers(D::FindAll(&alignment, L"ProfAlign").size(), T::OtherProfiles);
    for (const auto* const tag : {L"Cant", L"Superelevation"})
        if (D::Find(&alignment, tag))
            add(tag);
    return list;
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
    if (const auto* const alignment = document.FindRoad()) {
        ReadAlignment(document, *alignment, file.road);
        file.leftOut = ListLeftOut(root, *alignment);
    } else if (file.isForeign)
        document.Fail(FileFaultC::NoGeometry, root);
    return file;
}
} // namespace VKE
