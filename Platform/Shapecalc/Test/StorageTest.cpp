#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/Spiral.h"
#include "Shapecalc/TerrainModel.h"

#include <gtest/gtest.h>
#include <random>

using namespace GMP;

// A damaged job must be refused or answer something, whatever its bytes are.
TEST(Storage, SurvivesDamagedData)
{
    Polyline3DC road;
    ClothoidC clothoid;
    CircularArcC arc;
    MultipointCurveC chain;
    Parabola2C parabola;
    clothoid.CreateEntry(Point3DC(0, 0), 0.3, 100, 50, true);
    arc.Create(clothoid.GetToPoint(), Point3DC(60, -20), 100, true);
    chain.Create({Point3DC(60, -20), Point3DC(70, 0), Point3DC(90, 5)});
    parabola.Create(Point3DC(0, 100), Point3DC(50, 101), Point3DC(100, 100));
    for (const SegmentC* segment : {static_cast<const SegmentC*>(&clothoid), static_cast<const SegmentC*>(&arc),
                                    static_cast<const SegmentC*>(&chain)})
        ASSERT_EQ(road.AddSegment(*segment), 0);
    road.GetVerticalAlignment()->AddSegment(parabola);
    TerrainModelC terrain;
    ASSERT_EQ(terrain.SetTriangles({{0, 0, 1}, {9, 0, 1}, {0, 9, 1}, {9, 9, 2}}, {{0, 1, 2}, {1, 3, 2}}), 0);
    ASSERT_EQ(terrain.BuildTriangleTopology(), 0);

    std::mt19937 random(17);
    for (const GeometryC* geometry : {static_cast<const GeometryC*>(&road), static_cast<const GeometryC*>(&terrain)}) {
        const auto data = SaveGeometry(*geometry);
        ASSERT_TRUE(LoadGeometry(data));
        for (int i = 0; i < 5000; ++i) {
            auto damaged = data;
            for (unsigned k = 0; k <= random() % 3; ++k)
                damaged[random() % damaged.size()] = std::byte(random() % 4 == 0 ? 0x7F : random());
            const auto loaded = LoadGeometry(damaged).Cast<GeometryC>();
            if (!loaded)
                continue;
            EnvelopeC envelope;
            double distance = 0;
            Point3DC foot;
            loaded->GetEnvelope(envelope);
            loaded->GetClosestDistance(Point3DC(5, 5, 5), distance, GeometryC::DIM_PLAN);
            if (const auto line = loaded.Cast<Polyline3DC>()) {
                line->ProjectPointToCurve(Point3DC(30, 5), PT_CURVE, foot, SE_CURVE_BOTH);
                line->GetVerticalAlignment()->ComputePointAlongCurve(20, 0, foot, PT_X_AXIS, SE_TANGENT_BOTH);
            }
        }
    }
}
