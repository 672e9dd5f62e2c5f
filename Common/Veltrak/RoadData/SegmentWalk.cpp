#include "Common/Veltrak/RoadData/SegmentWalk.h"

namespace VK {
using namespace RCL;

namespace {
constexpr double INSIDE = 1e-6;
constexpr double OPEN = std::numeric_limits<double>::quiet_NaN();

// The nearest one on the line itself; null: none
GMP::RefCountPtrC<Project3DResultC> FindFoot(const StringlineC& line, const GMP::VertexC& point)
{
    InfosT infos;
    ProjectionsT feet;
    line.ProjectPointToCurve(GMP::Point3DC(point), infos, feet);
    const bool isFound =
        GetClosestProjection(infos, feet) == 1 && feet[0]->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) == EXT_ON_PATH;
    return isFound ? feet[0] : nullptr;
}

// A whole transition curve has no radius where it meets the straight.
bool IsStraightAt(SegmentTypeT type, bool atStart)
{
    return atStart ? type == SEG_CLOTHOID_0 || type == SEG_CUBIC_PARABOLA_0 || type == SEG_BLOSS_0
                   : type == SEG_CLOTHOID_1 || type == SEG_CUBIC_PARABOLA_1 || type == SEG_BLOSS_1;
}
} // namespace

SegmentWalkC::SegmentWalkC(const RoadLayerC& layer, const SectionC::NodeT& node, AlignmentT alignment)
    : m_poLine(node ? layer.GetStringlineById(node->GetUniqueId()) : nullptr),
      m_poCentreline(layer.GetCentreline()),
      m_poChainageLine(layer.GetChainageStringline()),
      m_eAlignment(alignment)
{
    if (m_poLine && m_poCentreline && m_poChainageLine && node->GetExtStatus(alignment) != EXT_NONE)
        ListElements();
    if (m_aoElements.empty())
        m_aoElements.push_back({EXT_NONE, OPEN, OPEN});
    else
        GoTo(*node);
}

void SegmentWalkC::ListElements()
{
    const auto& polyline = *m_poLine->GetPolyline();
    const auto curve =
        m_eAlignment == ALIGNMENT_HZ ? polyline.GetHorizontalAlignment() : polyline.GetVerticalAlignment();
    double pathStart = 0;
    for (unsigned p = 0; p < curve->GetPathCount(); ++p) {
        const GMP::PathC& path = *curve->GetPath(p);
        m_aoElements.push_back({p == 0 ? EXT_START : EXT_GAP, p == 0 ? OPEN : pathStart - INSIDE, pathStart + INSIDE});
        for (unsigned i = 0; i < path.GetSegmentCount(); ++i) {
            m_aoElements.push_back({EXT_ON_PATH, pathStart + path.GetStartDistance(i) + INSIDE,
                                    pathStart + path.GetStartDistance(i + 1) - INSIDE});
        }
        pathStart += path.GetLength();
    }
    if (!m_aoElements.empty())
        m_aoElements.push_back({EXT_END, pathStart - INSIDE, OPEN});
}

// On a joint, to the element that the node says it is on
void SegmentWalkC::GoTo(const SectionNodeC& node)
{
    const double distance = (m_eAlignment == ALIGNMENT_HZ ? node.GetDistance2D() : node.GetDistance3D()).GetDbl();
    while (HasNext() &&
           (GetStatus() != node.GetExtStatus(m_eAlignment) || distance > m_aoElements[m_unAt].end + 2 * INSIDE))
        NextSegment();
    const bool isOnJoint = GetStatus() == EXT_ON_PATH && distance > m_aoElements[m_unAt].end &&
                           m_aoElements[m_unAt + 1].status == EXT_ON_PATH;
    if (isOnJoint && GetPlace(false).type != node.GetSegmentType(m_eAlignment))
        NextSegment();
}

GMP::RefCountPtrC<Compute3DResultC> SegmentWalkC::Compute(bool atStart) const
{
    const double distance = atStart ? m_aoElements[m_unAt].start : m_aoElements[m_unAt].end;
    if (std::isnan(distance))
        return nullptr;
    return m_eAlignment == ALIGNMENT_HZ ? GetPlaceAt(*m_poLine, distance) : GetPlaceOnProfile(*m_poLine, distance);
}

PlaceT SegmentWalkC::GetPlace(bool atStart) const
{
    const auto result = Compute(atStart);
    if (!result)
        return {};
    PlaceT place;
    place.point = result->GetBasePt(BASE_PROJ_HZ);
    if (result->GetExtStatus(ALIGNMENT_VT, BASE_PROJ_HZ) != EXT_ON_PATH)
        place.point.SetZ(OPEN);
    if (GetStatus() != EXT_ON_PATH)
        return place;
    place.direction = result->GetDirection(m_eAlignment, BASE_PROJ_HZ);
    place.type = result->GetSegmentType(m_eAlignment, BASE_PROJ_HZ);
    if (!IsStraightAt(result->GetSubSegmentType(m_eAlignment, BASE_PROJ_HZ), atStart))
        place.radius = result->GetRadius(m_eAlignment, BASE_PROJ_HZ);
    return place;
}

// Square to the centreline, and from there square to a chainage line of its own
ChainageC SegmentWalkC::GetChainage(bool atStart) const
{
    GMP::RefCountPtrC<PlacesResultC> place = Compute(atStart);
    if (place && m_poLine != m_poChainageLine && m_poLine != m_poCentreline)
        place = FindFoot(*m_poCentreline, place->GetBasePt(BASE_PROJ_HZ));
    if (place && m_poLine != m_poChainageLine && m_poCentreline != m_poChainageLine)
        place = FindFoot(*m_poChainageLine, place->GetBasePt(BASE_PROJ_HZ));
    ChainageC chainage;
    if (place)
        m_poChainageLine->GetChainage(chainage, place->GetDistance2D(BASE_PROJ_HZ));
    return chainage;
}
} // namespace VK
