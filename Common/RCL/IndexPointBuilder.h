#pragma once

#include "Common/RCL/IndexPoint.h"
#include "Shapecalc/Polycurve.h"

#include <vector>

namespace RCL {
// The index points of one stringline
struct IndexPointListC {
    std::vector<IndexPointHzC> hz;
    std::vector<PerimeterPointC> perimeter; // clockwise, with the ends pushed out along their tangents
    std::vector<IndexPointVtC> vt;
};

inline constexpr std::uint32_t DEFAULT_ELEMENTS = 40;

// Chooses index points at the start of every path, gap and the end extension, after `elements` elements, where the
// sense of turning changes and before it has turned by a right angle. Between two of them lies one where their tangents
// meet, so that the chain of chords follows the alignment on its outer side. `absoluteX` as for PolylineInfoC.
IndexPointListC BuildIndexPoints(const GMP::Polyline3DC& polyline, bool absoluteX,
                                 std::uint32_t elements = DEFAULT_ELEMENTS);
} // namespace RCL
