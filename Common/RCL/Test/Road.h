#pragma once

#include "Common/RCL/Stringline.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Spiral.h"

namespace RCL {
// Builds an alignment element after element, and knows by integrating the curvature where it must run.
class AlignmentC {
public:
    enum KindT { LINE, ARC, ENTRY, EXIT, BLOSS_ENTRY };

    AlignmentC(double x, double y, double direction) : m_oEnd(x, y), m_dDirection(direction) {}

    // The radius is positive to the right.
    AlignmentC& Add(KindT kind, double length, double radius = 0)
    {
        const double from = GetDirectionAt(m_dLength);
        const GMP::Point3DC to = GetPointAt(m_dLength);
        m_aPieces.push_back({kind, m_dLength, length, radius == 0 ? 0 : -1 / radius});
        m_dLength += length;
        const double size = std::abs(radius);
        const bool bRight = radius > 0;
        GMP::LineC line;
        GMP::CircularArcC arc;
        GMP::ClothoidC clothoid;
        GMP::BlossC bloss;
        GMP::SegmentC* segment = &line;
        switch (kind) {
        case LINE:
            line.Create(to, from, length);
            break;
        case ARC:
            arc.Create(to, GetPointAt(m_dLength), size, bRight);
            segment = &arc;
            break;
        case ENTRY:
            clothoid.CreateEntry(to, from, size, length, bRight);
            segment = &clothoid;
            break;
        case EXIT:
            clothoid.CreateExit(to, from, size, length, bRight);
            segment = &clothoid;
            break;
        case BLOSS_ENTRY:
            bloss.CreateEntry(to, from, size, length, bRight);
            segment = &bloss;
            break;
        }
        plan->AddSegment(*segment);
        return *this;
    }

    double GetDirectionAt(double distance) const { return Integrate(distance).direction; }
    GMP::Point3DC GetPointAt(double distance) const
    {
        const PlaceC place = Integrate(distance);
        return {place.x, place.y};
    }
    double GetLength() const { return m_dLength; }

    GMP::RefCountPtrC<GMP::Polyline3DC> plan = GMP::MakeRef<GMP::Polyline3DC>();

private:
    struct PieceC {
        KindT kind;
        double start, length, curvature;
        double GetCurvature(double distance) const
        {
            const double t = (distance - start) / length;
            switch (kind) {
            case ENTRY:
                return curvature * t;
            case EXIT:
                return curvature * (1 - t);
            case BLOSS_ENTRY:
                return curvature * t * t * (3 - 2 * t);
            default:
                return curvature;
            }
        }
    };
    struct PlaceC {
        double x, y, direction;
    };

    // Small steps, each with its middle's direction corrected for the bend
    PlaceC Integrate(double distance) const
    {
        PlaceC place{m_oEnd.GetX(), m_oEnd.GetY(), m_dDirection};
        for (const PieceC& piece : m_aPieces) {
            const double length = std::min(piece.length, distance - piece.start);
            if (length <= 0)
                break;
            const int steps = piece.curvature == 0 ? 1 : 2000;
            const double step = length / steps;
            for (int i = 0; i < steps; ++i) {
                const double k = piece.GetCurvature(piece.start + (i + 0.5) * step), turn = k * step;
                const double middle = place.direction + turn / 2, chord = step * (1 - turn * turn / 24);
                place.x += chord * std::cos(middle);
                place.y += chord * std::sin(middle);
                place.direction += turn;
            }
        }
        return place;
    }

    GMP::VertexC m_oEnd;
    double m_dDirection;
    double m_dLength = 0;
    std::vector<PieceC> m_aPieces;
};

// Straight, clothoid, arc, clothoid, straight, Bloss curve, arc back: 650 m
inline AlignmentC MakeAlignment()
{
    AlignmentC alignment(512345.678, 5234567.891, 0.7);
    alignment.Add(AlignmentC::LINE, 100).Add(AlignmentC::ENTRY, 60, 200).Add(AlignmentC::ARC, 150, 200);
    alignment.Add(AlignmentC::EXIT, 60, 200).Add(AlignmentC::LINE, 80).Add(AlignmentC::BLOSS_ENTRY, 50, -150);
    alignment.Add(AlignmentC::ARC, 150, -150);
    return alignment;
}

// From 400 m up with 2 % to 300 m, there over a crest of 100 m, and down with 3 %
inline void AddProfile(GMP::Polyline3DC& polyline, double length)
{
    const auto profile = polyline.GetVerticalAlignment();
    const GMP::Point3DC start(0, 400), top(300, 406), end(length, 406 - 0.03 * (length - 300));
    GMP::Parabola2C crest;
    crest.Create(start, top, end, 100);
    profile->AddSegment(GMP::LineC(start, crest.GetFromPoint()));
    profile->AddSegment(crest);
    profile->AddSegment(GMP::LineC(crest.GetToPoint(), end));
}
inline double GetProfileHeight(double distance)
{
    if (distance <= 250)
        return 400 + 0.02 * distance;
    const double x = distance - 250;
    return distance >= 350 ? 406 - 0.03 * (distance - 300) : 405 + 0.02 * x - 0.05 * x * x / 200;
}

inline GMP::RefCountPtrC<StringlineC> MakeStringline(const GMP::RefCountPtrC<GMP::Polyline3DC>& polyline)
{
    const auto line = GMP::MakeRef<StringlineC>();
    std::vector<DbPathStationingC> paths;
    double station = 0;
    for (unsigned i = 0; i < polyline->GetPathCount(); ++i) {
        const auto* path = polyline->GetPath(i);
        if (i > 0)
            station += std::hypot(path->GetFromPoint().GetX() - polyline->GetPath(i - 1)->GetToPoint().GetX(),
                                  path->GetFromPoint().GetY() - polyline->GetPath(i - 1)->GetToPoint().GetY());
        paths.push_back({station, station + path->GetLength()});
        station = paths.back().end;
    }
    line->GetStationing().SetStations(paths, {});
    line->SetPolyline(polyline);
    return line;
}
} // namespace RCL
