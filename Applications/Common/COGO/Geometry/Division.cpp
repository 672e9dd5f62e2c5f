#include "Applications/Common/COGO/Geometry/Division.h"

#include "Numerix/Angle.h"
#include "Numerix/GridPoint.h"

#include <numbers>

namespace COG {
namespace {
using std::numbers::pi;

// Metres: a vertex so near to the line lies on it, a rotation point so near to the boundary on that.
constexpr double ON_THE_LINE = 0.00005, ON_THE_BOUNDARY = 0.001;

PlaceT ToPlace(const PositionC& position)
{
    return {position.GetEast(), position.GetNorth()};
}

PlaceT ToStep(double azimuth)
{
    return {std::sin(azimuth), std::cos(azimuth)};
}

double ToAzimuth(PlaceT step)
{
    return std::atan2(step.real(), step.imag());
}

VertexT Between(const VertexT& a, const VertexT& b, double part)
{
    return {a.place + (b.place - a.place) * part, a.height + (b.height - a.height) * part, false};
}

struct RayT {
    PlaceT start, step;

    double GetOffset(PlaceT place) const { return Cross(place - start, step); }

    VertexT Meet(const VertexT& a, const VertexT& b) const
    {
        const double offsetA = GetOffset(a.place), offsetB = GetOffset(b.place);
        return Between(a, b, offsetA == offsetB ? 0 : offsetA / (offsetA - offsetB));
    }
};

// All dividing lines of one kind. One number tells them apart, an offset or an azimuth; part 1 grows with it.
struct SweepT {
    struct NodeT : VertexT {
        // The number of the line through it, and how many metres that line moves there for a change of 1
        double at = 0;
        double reach = 1;
    };

    std::vector<NodeT> nodes;
    PlaceT origin;

    // None: the lines swing about the origin
    std::optional<double> direction;

    const NodeT& After(size_t i) const { return nodes[(i + 1) % nodes.size()]; }

    RayT GetLine(double at) const
    {
        return direction ? RayT{origin + at * ToStep(*direction + pi / 2), ToStep(*direction)}
                         : RayT{origin, ToStep(at)};
    }
};

SweepT SweepAcross(const BoundaryT& boundary, PlaceT origin, double direction)
{
    SweepT sweep{{}, origin, direction};
    const auto first = sweep.GetLine(0);
    for (const auto& vertex : boundary.vertices)
        sweep.nodes.push_back({vertex, first.GetOffset(vertex.place)});
    return sweep;
}

// The index of the vertex at that place; on an edge one is put in. None: the place is off the boundary.
std::optional<size_t> PutOnBoundary(std::vector<VertexT>& ring, PlaceT place)
{
    const auto distance = [=](const VertexT& vertex) { return std::abs(vertex.place - place); };
    if (const auto nearest = std::ranges::min_element(ring, {}, distance); distance(*nearest) < ON_THE_BOUNDARY)
        return nearest - ring.begin();
    for (size_t i = 0; i < ring.size(); ++i) {
        const auto &from = ring[i], &to = ring[(i + 1) % ring.size()];
        const auto foot = Between(from, to, FindNearest(from.place, to.place, place));
        if (distance(foot) < ON_THE_BOUNDARY) {
            ring.insert(ring.begin() + static_cast<long>(i + 1), foot);
            return i + 1;
        }
    }
    return std::nullopt;
}

// The azimuths are counted on along the boundary, so that they do not jump in the north. A rotation point on the
// boundary stands there twice, with the azimuths of its two edges: the lines between those leave from it.
SweepT SweepAbout(const BoundaryT& boundary, PlaceT pivot)
{
    auto ring = boundary.vertices;
    const auto own = PutOnBoundary(ring, pivot);
    SweepT sweep{std::vector<SweepT::NodeT>(ring.size()), own ? ring[*own].place : pivot, std::nullopt};
    const size_t first = own ? (*own + 1) % ring.size() : 0;
    SweepT::NodeT last;
    for (size_t step = 0; step < ring.size() - (own ? 1 : 0); ++step) {
        const size_t i = (first + step) % ring.size();
        const auto arm = ring[i].place - sweep.origin;
        sweep.nodes[i] = last = {ring[i], last.at + std::remainder(ToAzimuth(arm) - last.at, 2 * pi), std::abs(arm)};
    }
    const auto start = sweep.nodes[first];
    if (own) {
        sweep.nodes[*own] = {{ring[*own].place, ring[*own].height, false}, start.at, start.reach};
        sweep.nodes.insert(sweep.nodes.begin() + static_cast<long>(*own), {ring[*own], last.at, last.reach});
    } else if (std::abs(last.at - start.at) > pi)
        throw FaultT{FaultT::PivotInside};
    return sweep;
}

SweepT MakeSweep(const BoundaryT& boundary, const CutT& cut)
{
    if (cut.line == DividingLineT::Swing)
        return SweepAbout(boundary, ToPlace(cut.a));
    const auto base = ToPlace(cut.b) - ToPlace(cut.a);
    if (std::abs(base) < MAT::SAME_PLACE)
        throw FaultT{FaultT::NoBaseLine};
    return SweepAcross(boundary, ToPlace(cut.a), ToAzimuth(base) - (cut.line == DividingLineT::Parallel ? 0 : pi / 2));
}

// In however many pieces. Summed about a point of the line, so that the line itself adds nothing.
double CalcLeftArea(const SweepT& sweep, double at)
{
    const auto line = sweep.GetLine(at);
    double sum = 0;
    for (size_t i = 0; i < sweep.nodes.size(); ++i) {
        const auto &a = sweep.nodes[i], &b = sweep.After(i);
        if (a.at >= at && b.at >= at)
            continue;
        const auto from = a.at < at ? a.place : line.Meet(a, b).place;
        const auto to = b.at < at ? b.place : line.Meet(a, b).place;
        sum += Cross(from - line.start, to - line.start);
    }
    return std::abs(sum) / 2;
}

// By halving between the extreme corners, far below a micrometre
double FindLine(const SweepT& sweep, double area)
{
    constexpr int HALVINGS = 50;
    const auto [first, last] = std::ranges::minmax(sweep.nodes, {}, &SweepT::NodeT::at);
    double low = first.at, high = last.at;
    for (int i = 0; i < HALVINGS; ++i) {
        const double middle = (low + high) / 2;
        (CalcLeftArea(sweep, middle) < area ? low : high) = middle;
    }
    return (low + high) / 2;
}

// The boundary with a vertex wherever the line crosses it
class CutRingC {
public:
    CutRingC(const SweepT&, double at);

    // The two vertices between which the line runs through the parcel, in the order of the boundary
    std::pair<size_t, size_t> FindEnds() const;

    const VertexT& operator[](size_t i) const { return m_oVertices[i]; }

    // Of the part whose boundary leads from one end to the other
    DivisionT::PartT Measure(size_t from, size_t to) const;
    bool IsLeft(size_t from) const;

private:
    enum class SideT { Left, On, Right };

    // Neighbours that lie on the line. Where the boundary goes on to the side that it came from, it only touches.
    struct ContactT {
        size_t first, last;
        bool crosses;
    };

    size_t Next(size_t i) const { return (i + 1) % m_oVertices.size(); }
    std::vector<ContactT> FindContacts() const;
    double GetDistance(size_t a, size_t b) const { return std::abs(m_oVertices[a].place - m_oVertices[b].place); }

    std::vector<VertexT> m_oVertices;
    std::vector<SideT> m_oSides;
};

CutRingC::CutRingC(const SweepT& sweep, double at)
{
    const auto line = sweep.GetLine(at);
    const auto side = [=](const SweepT::NodeT& node) {
        return std::abs(node.at - at) * node.reach < ON_THE_LINE ? SideT::On
               : node.at < at                                    ? SideT::Left
                                                                 : SideT::Right;
    };
    for (size_t i = 0; i < sweep.nodes.size(); ++i) {
        const auto &a = sweep.nodes[i], &b = sweep.After(i);
        m_oVertices.push_back(a);
        m_oSides.push_back(side(a));
        if (side(a) != side(b) && side(a) != SideT::On && side(b) != SideT::On) {
            m_oVertices.push_back(line.Meet(a, b));
            m_oSides.push_back(SideT::On);
        }
    }
}

auto CutRingC::FindContacts() const -> std::vector<ContactT>
{
    std::vector<ContactT> contacts;
    for (size_t before = 0; before < m_oSides.size(); ++before) {
        if (m_oSides[before] == SideT::On || m_oSides[Next(before)] != SideT::On)
            continue;
        size_t last = Next(before);
        while (m_oSides[Next(last)] == SideT::On)
            last = Next(last);
        contacts.push_back({Next(before), last, m_oSides[Next(last)] != m_oSides[before]});
    }
    return contacts;
}

// Where the line runs along an edge first, it enters the parcel at that edge's inner end.
std::pair<size_t, size_t> CutRingC::FindEnds() const
{
    std::vector<ContactT> crossings, touchedEdges;
    for (const auto& contact : FindContacts()) {
        if (contact.crosses || contact.first != contact.last)
            (contact.crosses ? crossings : touchedEdges).push_back(contact);
    }
    if (crossings.empty())
        throw FaultT{touchedEdges.empty() ? FaultT::LineMisses : FaultT::LineOnBoundary};
    if (crossings.size() > 2)
        throw FaultT{FaultT::LineCrossesOften};

    const auto innerEnd = [this](const ContactT& contact, const ContactT& other) {
        return GetDistance(contact.first, other.first) < GetDistance(contact.last, other.first) ? contact.first
                                                                                                : contact.last;
    };
    const size_t a = innerEnd(crossings[0], crossings[1]), b = innerEnd(crossings[1], crossings[0]);
    const auto liesBetween = [&](const ContactT& edge) {
        return std::max(GetDistance(edge.first, a), GetDistance(edge.first, b)) < GetDistance(a, b);
    };
    if (std::ranges::any_of(touchedEdges, liesBetween))
        throw FaultT{FaultT::LineCrossesOften};
    return std::minmax(a, b);
}

DivisionT::PartT CutRingC::Measure(size_t from, size_t to) const
{
    std::vector<VertexT> part{m_oVertices[from]};
    unsigned long corners = 2;
    for (size_t i = Next(from); i != to; i = Next(i)) {
        part.push_back(m_oVertices[i]);
        corners += m_oVertices[i].isCorner && GetDistance(i, from) > 0 && GetDistance(i, to) > 0;
    }
    part.push_back(m_oVertices[to]);
    return {CalcArea(part), corners};
}

bool CutRingC::IsLeft(size_t from) const
{
    while (m_oSides[from] == SideT::On)
        from = Next(from);
    return m_oSides[from] == SideT::Left;
}

double PlaceLine(const BoundaryT& boundary, const SweepT& sweep, const CutT& cut)
{
    if (cut.area && !(*cut.area > 0 && *cut.area < CalcArea(boundary.vertices)))
        throw FaultT{FaultT::BadSubArea};
    if (cut.area)
        return FindLine(sweep, *cut.area);
    const double offset = cut.through ? sweep.GetLine(0).GetOffset(ToPlace(*cut.through)) : cut.offset;
    if (!sweep.direction || std::isnan(offset))
        throw FaultT{};
    return offset;
}
} // namespace

DivisionT Divide(const BoundaryT& boundary, const CutT& cut)
{
    constexpr double LEAST_AREA = 0.0001;
    const auto sweep = MakeSweep(boundary, cut);
    const double at = PlaceLine(boundary, sweep, cut);
    const CutRingC ring(sweep, at);
    const auto [first, second] = ring.FindEnds();
    DivisionT division{.points = {boundary.ToPosition(ring[first]), boundary.ToPosition(ring[second])},
                       .parts = {ring.Measure(first, second), ring.Measure(second, first)},
                       .direction = MAT::AdjustAngle(sweep.direction.value_or(at)),
                       .offset = sweep.direction ? at : 0};
    if (!ring.IsLeft(first))
        std::swap(division.parts[0], division.parts[1]);
    if (std::min(division.parts[0].area, division.parts[1].area) < LEAST_AREA)
        throw FaultT{FaultT::LineOnBoundary};
    return division;
}
} // namespace COG
