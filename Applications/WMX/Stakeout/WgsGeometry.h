#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

namespace GMP {
class CircularArcC;
class LineC;
} // namespace GMP

namespace STO {
GMP::ResultT CreateWgsLine(GMP::Point3DC start, double dDirection, double dDistance, double dVerticalAngle,
                           GMP::LineC&);
GMP::ResultT CreateWgsArc(GMP::Point3DC start, GMP::Point3DC second, GMP::Point3DC end, GMP::CircularArcC&);
GMP::ResultT CreateWgsArc(GMP::Point3DC start, GMP::Point3DC end, double dRadius, bool bFlag, GMP::CircularArcC&);
} // namespace STO
