#include "Applications/Common/DXFImport/Geometry.h"

#include "Common/Converters/SlopingArc.h"
#include "Shapecalc/CircularArc.h"

#include <numbers>

namespace DXF {
namespace {
using GMP::Point3DC;

constexpr double PI = std::numbers::pi;

// Metres: what is nearer together is one place, and an arc that bulges less is straight
constexpr double SAME = 1e-6;
constexpr double MAX_RADIUS = 1e9;

double GetDistance(const VertexC& a, const VertexC& b)
{
    return std::hypot(b.GetX() - a.GetX(), b.GetY() - a.GetY());
}

bool IsSame(const VertexC& a, const VertexC& b)
{
    return GetDistance(a, b) < SAME && !(std::abs(a.GetZ() - b.GetZ()) >= SAME);
}

// In object coordinates
struct ArcT {
    VertexC from, to, centre;
    double turn;

    VertexC GetPoint(double part) const { return EXP::GetPointOnArc(from, to, centre, turn, part); }
};

void AddTilted(const ArcT& arc, const ExtrusionC& plane, SegmentsT& segments)
{
    constexpr double MAX_PIECES = 256;
    const double step = EXP::GetLongestTurn(GetDistance(arc.centre, arc.from), plane.GetTilt());
    const double pieces = std::clamp(std::ceil(std::abs(arc.turn) / step), 1.0, MAX_PIECES);
    for (int i = 0; i < pieces; ++i) {
        const auto at = [&](double part) { return Point3DC(plane.ObjectToWorld(arc.GetPoint((i + part) / pieces))); };
        GMP::CircularArcC piece;
        if (piece.Create(at(0), at(0.5), at(1)) == 0 && piece.GetCentralAngle() <= PI)
            segments.push_back({at(0), at(1), piece.GetCenterPoint(), piece.IsClockwise()});
        else
            segments.push_back({at(0), at(1)});
    }
}

SegmentsT ToWorld(const ArcT& arc, const ExtrusionC& plane)
{
    SegmentsT segments;
    const bool isMirrored = plane.ObjectToWorld({0, 0, 1}).GetZ() < 0;
    if (plane.GetTilt() > 1e-9)
        AddTilted(arc, plane, segments);
    else
        segments.push_back({plane.ObjectToWorld(arc.from), plane.ObjectToWorld(arc.to), plane.ObjectToWorld(arc.centre),
                            (arc.turn < 0) != isMirrored});
    return segments;
}

std::vector<SegmentsT> Split(const ArcT& arc, const ExtrusionC& plane)
{
    // A half circle stays one, though its angle has been written with few digits.
    if (std::abs(arc.turn) <= PI + 1e-7)
        return {ToWorld(arc, plane)};
    const VertexC middle = arc.GetPoint(0.5);
    return {ToWorld({arc.from, middle, arc.centre, arc.turn / 2}, plane),
            ToWorld({middle, arc.to, arc.centre, arc.turn / 2}, plane)};
}

std::vector<SegmentsT> ArcsFromBulge(const VertexC& from, const VertexC& to, double bulge, const ExtrusionC& plane)
{
    const double chord = GetDistance(from, to);
    if (chord < SAME || std::abs(bulge) * chord / 2 < SAME || std::abs(bulge + 1 / bulge) * chord / 4 > MAX_RADIUS)
        return {{{plane.ObjectToWorld(from), plane.ObjectToWorld(to)}}};
    const double left = (1 / bulge - bulge) / 4; // of the centre from the middle of the chord, in chords
    const double x = to.GetX() - from.GetX(), y = to.GetY() - from.GetY();
    const VertexC centre(from.GetX() + x / 2 - y * left, from.GetY() + y / 2 + x * left);
    return Split({from, to, centre, 4 * std::atan(bulge)}, plane);
}
} // namespace

std::vector<SegmentsT> ArcsFromAngles(const VertexC& centre, double radius, double start, double sweep,
                                      const ExtrusionC& plane)
{
    if (!(radius > 0 && radius * sweep >= SAME))
        return {};
    const auto at = [&](double angle) {
        return VertexC(centre.GetX() + radius * std::cos(angle), centre.GetY() + radius * std::sin(angle),
                       centre.GetZ());
    };
    return Split({at(start), at(sweep < 2 * PI ? start + sweep : start), centre, sweep}, plane);
}

SegmentsT BuildPolyline(std::vector<PointLiteT> vertices, bool isClosed, const ExtrusionC& plane)
{
    if (isClosed && !vertices.empty())
        vertices.push_back(vertices.front());
    SegmentsT segments;
    for (std::size_t i = 1; i < vertices.size(); ++i) {
        const auto& [from, bulge] = vertices[i - 1];
        if (IsSame(from, vertices[i].place))
            continue;
        for (const auto& part : ArcsFromBulge(from, vertices[i].place, bulge, plane))
            segments.insert(segments.end(), part.begin(), part.end());
    }
    return segments;
}
} // namespace DXF
