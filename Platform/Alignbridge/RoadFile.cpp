#include "Alignbridge/RoadFile.h"

#include "Alignbridge/RoadDocument.h"

using namespace GMP;

namespace LandXmlToMqX {
namespace {
using D = RoadDocumentC;

// So far beyond an end of the profile a cross section still has its height
constexpr double OVERHANG = 0.0002;

constexpr std::size_t LAYER_IN_NAME = 12;

// Two sections at one place are a step.
void SortSections(std::vector<SectionT>& sections)
{
    std::ranges::stable_sort(sections, {}, &SectionT::distance);
    for (std::size_t i = 1; i < sections.size(); ++i)
        sections[i].distance = std::max(sections[i].distance, sections[i - 1].distance + SHORTEST);
}
} // namespace

double GetProfileHeight(const PolycurveC& profile, double distance)
{
    if (profile.IsEmpty())
        return 0;
    const Point3DC &first = profile.GetFromPoint(), &last = profile.GetToPoint();
    Point3DC point;
    if (profile.ComputePointAlongCurve(distance - first.GetX(), 0, point, PT_X_AXIS) == 0)
        return point.GetY();
    return std::abs(distance - first.GetX()) < OVERHANG  ? first.GetY()
           : std::abs(distance - last.GetX()) < OVERHANG ? last.GetY()
                                                         : 0;
}

void UpdateBack(std::vector<EquationT>& equations)
{
    double jumps = 0;
    for (EquationT& equation : equations) {
        equation.back = equation.internal + jumps;
        jumps = equation.ahead - equation.internal;
    }
}

// The last vertex on the centreline counts as its own; others there lie left of it.
std::wstring GetPlaceName(const std::vector<VertexT>& vertices, std::size_t index)
{
    const auto isCentred = [](const VertexT& vertex) { return std::abs(vertex.offset) <= CENTRED; };
    const auto isRight = [](const VertexT& vertex) { return vertex.offset > CENTRED; };
    const auto centre = std::find_if(vertices.rbegin(), vertices.rend(), isCentred);
    const bool hasCentre = centre != vertices.rend();
    const auto middle = hasCentre ? centre.base() - 1 : std::ranges::find_if(vertices, isRight);
    const long place = static_cast<long>(index) - (middle - vertices.begin());
    return place < 0                 ? L"L" + std::to_wstring(-place)
           : hasCentre && place == 0 ? L"CL"
                                     : L"R" + std::to_wstring(place + !hasCentre);
}

std::wstring MakeVertexName(const std::vector<VertexT>& vertices, std::size_t index, const std::wstring& layer)
{
    return GetPlaceName(vertices, index) + L":" + layer.substr(0, LAYER_IN_NAME);
}

std::optional<RoadT> ReadRoad(const std::filesystem::path& path)
{
    const D document(path);
    const D::NodeT* const found = document.FindRoad();
    if (!found)
        return std::nullopt;

    const D::NodeT& alignment = *found;
    RoadT road;
    road.name = alignment.GetName();
    road.start = document.GetLength(alignment, L"staStart", 0);
    road.centreline = new Polyline3DC;
    for (const auto& element : document.ReadPlan(alignment))
        road.centreline->AddSegment(*element);
    if (road.centreline->IsEmpty())
        return std::nullopt;
    const auto profile = road.centreline->GetVerticalAlignment();
    for (const auto& element : document.ReadProfile(alignment, road.start))
        profile->AddSegment(*element);
    road.equations = document.ReadEquations(alignment);
    road.sections = document.ReadSections(alignment, *profile, road.start, road.centreline->GetLength());
    SortSections(road.sections);
    return road;
}
} // namespace LandXmlToMqX
