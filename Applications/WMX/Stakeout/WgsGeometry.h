#pragma once

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"

// Lines and arcs between points that have only WGS 84 latitude and longitude: made in a plane about the start point
// and brought back. Any other point gives E_REFERENCE; on failure the element stays as it was.
namespace STO {
// The direction counts from east to north, the vertical angle from the horizon.
GMP::ResultT CreateWgsLine(GMP::Point3DC start, double direction, double distance, double verticalAngle, GMP::LineC&);
GMP::ResultT CreateWgsArc(GMP::Point3DC start, GMP::Point3DC second, GMP::Point3DC end, GMP::CircularArcC&);
GMP::ResultT CreateWgsArc(GMP::Point3DC start, GMP::Point3DC end, double radius, bool clockwise, GMP::CircularArcC&);
} // namespace STO
