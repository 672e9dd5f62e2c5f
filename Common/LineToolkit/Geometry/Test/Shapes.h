#pragma once

#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"
#include "Shapecalc/Parabola2.h"

#include <gtest/gtest.h>

// Elements and references for tests. Points are (east, north).
namespace Shapes {
using GMP::Point3DC;
inline constexpr double PI = std::numbers::pi;

inline GMP::LineC Line(const Point3DC& from, const Point3DC& to)
{
    return {from, to};
}

// A positive radius turns right.
inline GMP::CircularArcC Arc(const Point3DC& from, const Point3DC& to, double radius)
{
    GMP::CircularArcC arc;
    EXPECT_EQ(arc.Create(from, to, radius, radius > 0), 0);
    return arc;
}

inline GMP::Parabola2C Parabola(const Point3DC& from, double length, double gradeIn, double gradeOut)
{
    GMP::Parabola2C parabola;
    const Point3DC to(from.GetX() + length, from.GetY() + length * (gradeIn + gradeOut) / 2);
    EXPECT_EQ(parabola.Create(from, to, gradeIn, gradeOut), 0);
    return parabola;
}

template <class... Elements>
GTK::GtkReference2DC Chain(const Elements&... elements)
{
    GTK::GtkReference2DC chain;
    (chain.AddSegment(elements), ...);
    return chain;
}

inline GTK::GtkReference2DC Through(const std::vector<Point3DC>& points,
                                    GTK::ReferenceTypeT type = GTK::ReferenceTypeT::Line2D)
{
    GTK::GtkReference2DC chain(type);
    for (std::size_t i = 1; i < points.size(); ++i)
        chain.AddSegment(Line(points[i - 1], points[i]));
    return chain;
}

// 1,000 m to the north, under that profile
template <class... Elements>
GTK::GtkReference3DC WithProfile(const Elements&... elements)
{
    GTK::GtkReference3DC road;
    road.AddSegment(Line({0, 0}, {0, 1000}));
    (road.GetProfile().AddSegment(elements), ...);
    return road;
}

inline testing::AssertionResult IsAt(const GMP::VertexC& point, double east, double north)
{
    if (std::hypot(point.GetX() - east, point.GetY() - north) <= 0.00005)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << std::fixed << "it is at " << point.GetX() << ", " << point.GetY();
}
} // namespace Shapes
