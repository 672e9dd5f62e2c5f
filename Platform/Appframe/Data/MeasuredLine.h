#pragma once

#include "Shapecalc/Polycurve.h"

namespace ABL {
// A measured line is a polyline in plan with heights at its vertices. Older jobs hold it as a polyline in space without
// profile: for that this answers the plan, else the geometry itself.
GMP::RefCountPtrC<GMP::GeometryBaseC> AsMeasuredLine(const GMP::RefCountPtrC<GMP::GeometryBaseC>&);
} // namespace ABL
