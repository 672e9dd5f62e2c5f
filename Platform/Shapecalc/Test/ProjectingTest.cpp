#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Point3D.h"
#include "Unitswap/Converter.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace GMP;

namespace {
constexpr double DEGREE = std::numbers::pi / 180;

// UTM zone 32 on WGS 84
class Projecting : public testing::Test {
protected:
    Projecting()
    {
        CVT::UtmPrjParamC utm;
        utm.SetZoneNumber(32);
        const CVT::ProjectionC projection(L"UTM32", utm);
        const CVT::EllipsoidC ellipsoid(L"WGS 84", 6378137, 1 / 298.257223563);
        const auto set = std::make_shared<CVT::TransformationSetC>();
        set->SetKind(CVT::TransformationSetC::TSK_CLASSIC_3D);
        set->SetName(L"Classic");
        set->SetProjection(&projection);
        set->SetReferenceEllipsoid(&ellipsoid);
        CVT::SetActiveTransformationSet(set);
    }
    ~Projecting() override { CVT::SetActiveTransformationSet(nullptr); }

    const SpatialReferencePtrT m_poWgs84 = new GeographicCoordinateSystemC;
};
} // namespace

TEST_F(Projecting, BringsPointsIntoTheActiveSystem)
{
    const auto active = GetActiveCoordSysDef();
    EXPECT_EQ(active->GetGeoTransformationSet().GetName(), L"Classic");
    Point3DC point(10 * DEGREE, 47 * DEGREE, 500);
    point.SetSpatialReference(m_poWgs84);
    ASSERT_EQ(point.Project(active->GetSpatialReference(), nullptr), 0);
    EXPECT_NEAR(point.GetX(), 576025.3121, 1e-4);
    EXPECT_NEAR(point.GetY(), 5205649.3477, 1e-4);
    EXPECT_NEAR(point.GetZ(), 500, 1e-4);
    ASSERT_EQ(point.Project(m_poWgs84, &active->GetGeoTransformationSet()), 0);
    EXPECT_NEAR(point.GetX(), 10 * DEGREE, 1e-12);
}

TEST_F(Projecting, KeepsArcsThroughGeographicCoordinates)
{
    const auto local = GetActiveCoordSysDef()->GetSpatialReference();
    CircularArcC arc(local);
    ASSERT_EQ(arc.Create(Point3DC(576000, 5205000, 10), Point3DC(576050, 5205030, 12), 40, true), 0);
    const double length = arc.GetLength();
    ASSERT_EQ(arc.Project(m_poWgs84, nullptr), 0);
    EXPECT_NEAR(arc.GetFromPoint().GetY(), 47 * DEGREE, 0.01 * DEGREE);
    ASSERT_EQ(arc.Project(local, nullptr), 0);
    EXPECT_NEAR(arc.GetLength(), length, 1e-5);
    EXPECT_NEAR(arc.GetRadius(), 40, 1e-5);
    EXPECT_NEAR(arc.GetToPoint().GetX(), 576050, 1e-5);
}

TEST_F(Projecting, HasMetresRoundAnyPlace)
{
    const auto metres = ProjectionHelperC::CreateProjectedCoordinateSystem(
        EnvelopeC(9 * DEGREE, 46 * DEGREE, 11 * DEGREE, 48 * DEGREE));
    LineC line(m_poWgs84);
    ASSERT_EQ(line.Create(Point3DC(10 * DEGREE, 47 * DEGREE), Point3DC(10 * DEGREE, 47.001 * DEGREE)), 0);
    ASSERT_EQ(line.Project(metres, nullptr), 0);
    EXPECT_NEAR(line.GetLength(), 111.1708, 0.0002); // radius of curvature there: 6369620 m
    EXPECT_NEAR(line.GetFromPoint().GetX(), 0, 1e-6);
}

TEST(ProjectingWithoutSet, IsRefusedAndChangesNothing)
{
    const SpatialReferencePtrT local = GetActiveCoordSysDef()->GetSpatialReference();
    EXPECT_EQ(GetActiveCoordSysDef()->GetGeoTransformationSet().GetName(), L"");
    LineC line(new GeographicCoordinateSystemC);
    ASSERT_EQ(line.Create(Point3DC(0.1, 0.8), Point3DC(0.2, 0.8)), 0);
    EXPECT_EQ(line.Project(local, nullptr), E_CONVERSION);
    EXPECT_DOUBLE_EQ(line.GetToPoint().GetX(), 0.2);
    EXPECT_EQ(line.GetSpatialReference()->GetSystemKind(), 2);

    Point3DC point(1, 2, 3); // without reference only that is set
    ASSERT_EQ(point.Project(local, nullptr), 0);
    EXPECT_EQ(point.GetX(), 1);
    EXPECT_EQ(point.GetSpatialReference(), local);
}
