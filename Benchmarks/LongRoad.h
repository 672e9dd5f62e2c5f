#pragma once

#include "Common/RCL/Functions.h"
#include "Common/RCL/Test/Road.h"

#include <random>

namespace LongRoad {
using GMP::Point3DC;
using GMP::RefCountPtrC;
using RCL::RCL_Traverse;

constexpr unsigned ELEMENTS = 10'000; // of the centreline
constexpr unsigned LINES = 50;
constexpr unsigned LINE_ELEMENTS = 1'000; // of each other stringline

// Straights of 60 m with bends of 200 m to 1000 m radius between them, and a profile of crests and sags
inline RefCountPtrC<GMP::Polyline3DC> MakeLine(unsigned elements, double aside)
{
    const auto line = GMP::MakeRef<GMP::Polyline3DC>();
    std::mt19937 random(1);
    std::uniform_real_distribution<double> size(200, 1000), turn(-0.25, 0.25);
    double direction = 0.3;
    Point3DC last;
    RCL_Traverse(Point3DC(500'000, 5'000'000), direction, 0, aside, last);
    while (line->GetSegmentCount() < elements) {
        GMP::LineC straight;
        straight.Create(last, direction, 60);
        line->AddSegment(straight);
        const double change = turn(random), radius = size(random) + (change < 0 ? -aside : aside);
        const double chord = 2 * radius * std::sin(std::abs(change) / 2), mean = direction + change / 2;
        last = straight.GetToPoint();
        const Point3DC to(last.GetX() + chord * std::cos(mean), last.GetY() + chord * std::sin(mean));
        GMP::CircularArcC arc;
        arc.Create(last, to, radius, change < 0);
        line->AddSegment(arc);
        last = to;
        direction += change;
    }
    const double length = line->GetLength();
    const auto profile = line->GetVerticalAlignment();
    Point3DC from(0, 100);
    for (double x = 200; x < length; x += 200) {
        const Point3DC to(x, 100 + 5 * std::sin(x / 500));
        profile->AddSegment(GMP::LineC(from, to));
        from = to;
    }
    profile->AddSegment(GMP::LineC(from, Point3DC(length, 100)));
    return line;
}

inline std::vector<RefCountPtrC<GMP::Polyline3DC>> MakeRoad()
{
    std::vector<RefCountPtrC<GMP::Polyline3DC>> lines{MakeLine(ELEMENTS, 0)};
    while (lines.size() < LINES)
        lines.push_back(MakeLine(LINE_ELEMENTS, (int(lines.size()) - int(LINES) / 2) * 0.5));
    return lines;
}
} // namespace LongRoad
