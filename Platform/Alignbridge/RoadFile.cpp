#include "Alignbridge/RoadFile.h"

#include "Alignbridge/RoadDocument.h"

using namespace GMP;

namespace LandXmlToMqX {
namespace {
using D = RoadDocumentC;

// So far beyond an end of the profile a cross section still has its height
constexpr double OVERHANG = 0.0002;

std::vector<EquationT> ReadEquations(const D& document, const D::NodeT& alignment, double start)
{
    std::vector<EquationT> equations;
    double jumps = 0; // of the equations before
    for (const auto& [internal, ahead] : document.ReadEquations(alignment)) {
        equations.push_back({internal + jumps - start, ahead - start});
        jumps = ahead - internal;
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

// Sections have heights above sea level, templates heights above the centreline. A section without layers of its own is
// its template.
std::vector<SectionT> ReadSections(const D& document, const D::NodeT& alignment, const RoadT& road)
{
    const D::NodesT templates = D::FindAll(D::Find(&document.GetRoot(), L"TrellanTemplates"), L"Template");
    std::vector<SectionT> sections;
    for (const D::NodeT* node : D::FindAll(&alignment, L"CrossSect")) {
        SectionT section{document.GetLength(*node, L"sta") - road.start, document.ReadLayers(*node)};
        const double height = GetProfileHeight(*road.centreline, section.distance);
        for (LayerT& layer : section.layers)
            for (VertexT& vertex : layer.vertices)
                vertex.height -= std::isnan(height) ? 0 : height;
        const auto named = std::ranges::find(templates, node->GetName(), &D::NodeT::GetName);
        if (section.layers.empty() && named != templates.end())
            section.layers = document.ReadLayers(**named);
        for (LayerT& layer : section.layers) {
            std::ranges::stable_sort(layer.vertices, {}, &VertexT::offset);
            NameVertices(layer);
        }
        sections.push_back(std::move(section));
    }
    std::ranges::stable_sort(sections, {}, &SectionT::distance);

    // Two sections at one place are a step.
    for (std::size_t i = 1; i < sections.size(); ++i)
        sections[i].distance = std::max(sections[i].distance, sections[i - 1].distance + SHORTEST);
    return sections;
}
} // namespace

double GetProfileHeight(const Polyline3DC& centreline, double distance)
{
    const auto profile = centreline.GetVerticalAlignment();
    if (profile->IsEmpty())
        return 0;
    const Point3DC &first = profile->GetFromPoint(), &last = profile->GetToPoint();
    Point3DC point;
    if (profile->ComputePointAlongCurve(distance - first.GetX(), 0, point, PT_X_AXIS) == 0)
        return point.GetY();
    return std::abs(distance - first.GetX()) < OVERHANG  ? first.GetY()
           : std::abs(distance - last.GetX()) < OVERHANG ? last.GetY()
                                                         : GetQuietNAN4Double();
}

std::optional<RoadT> ReadRoad(const std::filesystem::path& path)
{
    const D document(path);
    const D::NodesT alignments = D::FindAll(&document.GetRoot(), L"Alignment");
    const auto found = std::ranges::find_if(alignments, [](auto* node) { return D::Find(node, L"CoordGeom"); });
    if (found == alignments.end())
        return std::nullopt;

    const D::NodeT& alignment = **found;
    RoadT road;
    road.name = alignment.GetName();
    road.start = document.GetLength(alignment, L"staStart", 0);
    road.centreline = new Polyline3DC;
    for (const auto& element : document.ReadPlan(alignment))
        road.centreline->AddSegment(*element);
    if (road.centreline->IsEmpty())
        return std::nullopt;
    for (const auto& element : document.ReadProfile(alignment, road.start))
        road.centreline->GetVerticalAlignment()->AddSegment(*element);
    road.equations = ReadEquations(document, alignment, road.start);
    road.sections = ReadSections(document, alignment, road);
    return road;
}
} // namespace LandXmlToMqX
