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

const SMP::SampleC s_oDrawings("drawings", [](SMP::CardC& card) {
    card.AddFile("Data/XML/Haul Road.xml", HAUL_ROAD);
    card.AddFile("QZF/Siding H.qzf", SIDING_PLAN);
    card.AddFile("QZF/Siding V.qzf", SIDING_PROFILE);
});
} // namespace
} // namespace VKE
