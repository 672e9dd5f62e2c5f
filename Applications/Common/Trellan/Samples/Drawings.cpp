#include "Common/Samples/Sample.h"

namespace VKE {
namespace {
// From another program, due north from the pillar of the sample "site". Its first straight ends 20 m short of CP1,
// where the second begins.
constexpr const char* HAUL_ROAD = R"(<?xml version="1.0"?>
<LandXML>
  <Application name="Design Office"/>
  <Project name="Haul Road"/>
  <Units><Metric linearUnit="meter"/></Units>
  <Alignments>
    <Alignment name="Haul Road" staStart="0">
      <CoordGeom>
        <Line><Start>1000 2000</Start><End>1060 2000</End></Line>
        <Line><Start>1080 2000</Start><End>1150 2000</End></Line>
      </CoordGeom>
      <Profile><ProfAlign><PVI>0 100</PVI><PVI>150 103</PVI></ProfAlign></Profile>
    </Alignment>
  </Alignments>
</LandXML>
)";

// From chainage 100: a straight of 100 m due east, a clothoid of 50 m into 200 m to the right, and 50 m of that curve
constexpr const char* SIDING_PLAN =
    "41....+00SIDING 42....+HZALIGNM 43....+STACOORD \r\n"
    "11....+01000000 71....+STRAIGHT 72....+00000000 73....+00000000 81..16+20000000 82..16+10000000 \r\n"
    "11....+02000000 71....+00SPIRIN 72....+01000000 73....+00000000 81..16+21000000 82..16+10000000 \r\n"
    "11....+02500000 71....+000CURVE 72....+02000000 73....+00000000 81..16+21499219 82..16+09979190 \r\n"
    "11....+03000000 71....+00000EOP 72....+00000000 73....+00000000 81..16+21982415 82..16+09855810 \r\n";

// Up by 1 % for 100 m, over a crest of 50 m, and level
constexpr const char* SIDING_PROFILE =
    "*41....+0000000000SIDING 42....+000000000VALIGNM 43....+00000000STACOORD \r\n"
    "*11....+0000000000100000 71....+00000000STRAIGHT 83..10+0000000000100000 \r\n"
    "*11....+0000000000200000 71....+00000000PARABOLA 72....-0000000005000000 83..10+0000000000101000 \r\n"
    "*11....+0000000000250000 71....+00000000STRAIGHT 83..10+0000000000101250 \r\n"
    "*11....+0000000000350000 71....+0000000000000EOP 83..10+0000000000101250 \r\n";

// In US survey feet, for a station of the sample "site": from chainage 480 m at E 1950 m, N 1000 m a straight of 60 m
// at 70 gon, a clothoid of 40 m into 50 m of a radius of 150 m to the left, a clothoid of 40 m out of it, and 60 m
// straight. The gradients of 2 % and -1.5 % meet at chainage 620 m, 102.8 m high. Behind chainage 600 m comes chainage
// 1000 m.
constexpr const char* RIVER_ROAD = R"(<?xml version="1.0" encoding="UTF-8"?>
<LandXML xmlns="http://www.landxml.org/schema/LandXML-1.2" version="1.2">
  <Units><Imperial linearUnit="USSurveyFoot"/></Units>
  <Project name="River Road"/>
  <Application name="Design Office"/>
  <Alignments>
    <Alignment name="River Road" length="820.20833333" staStart="1574.80000000">
      <CoordGeom>
        <Line><Start>3280.83333333 6397.62500000</Start><End>3370.20136321 6573.01963429</End></Line>
        <Spiral spiType="clothoid" rot="ccw" length="131.23333333" radiusStart="INF" radiusEnd="492.125">
          <Start>3370.20136321 6573.01963429</Start><End>3434.86450184 6687.09710531</End>
        </Spiral>
        <Curve rot="ccw" radius="492.125">
          <Start>3434.86450184 6687.09710531</Start><Center>3839.75804291 6407.36824369</Center>
          <End>3548.67687882 6804.17899397</End>
        </Curve>
        <Spiral spiType="clothoid" rot="ccw" length="131.23333333" radiusStart="492.125" radiusEnd="INF">
          <Start>3548.67687882 6804.17899397</Start><End>3660.87769097 6872.04628099</End>
        </Spiral>
        <Line><Start>3660.87769097 6872.04628099</Start><End>3833.67156898 6966.34473390</End></Line>
      </CoordGeom>
      <Profile><ProfAlign>
        <PVI>1574.80000000 328.08333333</PVI>
        <ParaCurve length="262.46666667">2034.11666667 337.26966667</ParaCurve>
        <PVI>2395.00833333 331.85629167</PVI>
      </ProfAlign></Profile>
      <StaEquation staBack="1968.5" staInternal="1968.5" staAhead="3280.83333333"/>
    </Alignment>
  </Alignments>
</LandXML>
)";

// What the editor cannot read of valid LandXML: intersection points in place of elements, and design cross sections
constexpr const char* POINTS_ONLY = R"(<?xml version="1.0"?>
<LandXML xmlns="http://www.landxml.org/schema/LandXML-1.2" version="1.2">
  <Units><Metric linearUnit="meter"/></Units>
  <Alignments>
    <Alignment name="Bypass" length="240" staStart="0">
      <AlignPIs>
        <AlignPI><PI>1000 2000</PI></AlignPI>
        <AlignPI><PI>1100 2050</PI></AlignPI>
        <AlignPI><PI>1180 2150</PI></AlignPI>
      </AlignPIs>
    </Alignment>
  </Alignments>
</LandXML>
)";
constexpr const char* DESIGN_SECTIONS = R"(<?xml version="1.0"?>
<LandXML xmlns="http://www.landxml.org/schema/LandXML-1.2" version="1.2">
  <Units><Metric linearUnit="meter"/></Units>
  <Alignments>
    <Alignment name="Widening" length="100" staStart="0">
      <CoordGeom><Line><Start>1000 2000</Start><End>1100 2000</End></Line></CoordGeom>
      <Profile name="Widening"><ProfAlign name="Widening"><PVI>0 100</PVI><PVI>100 102</PVI></ProfAlign></Profile>
      <CrossSects>
        <CrossSect name="A" sta="0">
          <DesignCrossSectSurf name="Top" side="right">
            <CrossSectPnt code="CL">0 100</CrossSectPnt><CrossSectPnt code="EP">3.5 99.9</CrossSectPnt>
          </DesignCrossSectSurf>
        </CrossSect>
      </CrossSects>
    </Alignment>
  </Alignments>
</LandXML>
)";

const SMP::SampleC s_oDrawings("drawings", [](SMP::CardC& card) {
    card.AddFile("Data/XML/Haul Road.xml", HAUL_ROAD);
    card.AddFile("QZF/Siding H.qzf", SIDING_PLAN);
    card.AddFile("QZF/Siding V.qzf", SIDING_PROFILE);
});

const SMP::SampleC s_oRiver("river", [](SMP::CardC& card) { card.AddFile("Data/XML/River Road.xml", RIVER_ROAD); });
const SMP::VariantC s_oUnreadable("unreadable-roads", [](SMP::CardC& card) {
    card.AddFile("Data/XML/Bypass.xml", POINTS_ONLY);
    card.AddFile("Data/XML/Widening.xml", DESIGN_SECTIONS);
});
} // namespace
} // namespace VKE
