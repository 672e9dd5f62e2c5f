#include "Common/Samples/Sample.h"

namespace {
// In international feet: 60 m from E 2000, N 1000 to the east, 100 m high, with a curve that leaves the straight by
// 0.02 mm
constexpr const char* CURVE = R"(0
SECTION
2
HEADER
9
$INSUNITS
70
2
0
ENDSEC
0
SECTION
2
ENTITIES
0
LWPOLYLINE
8
AXIS
38
328.083989501312
10
6561.679790026247
20
3280.839895013123
42
0.000000666666667
10
6758.530183727034
20
3280.839895013123
0
ENDSEC
0
EOF
)";

const SMP::SampleC s_oFlatCurve("flat-curve", [](SMP::CardC& card) { card.AddFile("Data/Flat Curve.dxf", CURVE); });
} // namespace
