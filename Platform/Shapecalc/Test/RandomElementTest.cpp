// Elements of every kind, thrown at random, against a chain of short chords along each.
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/MultipointCurve.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/Spiral.h"

#include <cmath>
#include <complex>
#include <gtest/gtest.h>
#include <random>

using namespace GMP;

namespace {
using PlaceT = std::complex<double>;

class RandomElement : public testing::Test {
protected:
    double Pick(double low, double high) { return std::uniform_real_distribution<double>(low, high)(m_oRandom); }
    Point3DC PickPoint() { return {500'000 + Pick(-50, 50), 5'000'000 + Pick(-50, 50)}; }

    template <class Spiral>
    RefCountPtrC<SegmentC> PickSpiral()
    {
        const auto spiral = MakeRef<Spiral>();
        const double radius = Pick(40, 300);
        const bool bClockwise = m_oRandom() % 2;
        EXPECT_EQ(m_oRandom() % 2
                      ? spiral->CreateEntry(PickPoint(), Pick(0, 6.28), radius, Pick(40, 120), bClockwise)
                      : spiral->CreateExit(PickPoint(), Pick(0, 6.28), radius, 3 * radius, Pick(40, 120), bClockwise),
                  0);
        return spiral;
    }

    RefCountPtrC<SegmentC> PickElement()
    {
        switch (m_oRandom() % 6) {
        case 0:
            return MakeRef<LineC>(PickPoint(), PickPoint());
        case 1: {
            const auto arc = MakeRef<CircularArcC>();
            EXPECT_EQ(arc->Create(PickPoint(), PickPoint(), Pick(71, 200), m_oRandom() % 2 == 0), 0);
            return arc;
        }
        case 2: {
            const auto chain = MakeRef<MultipointCurveC>();
            EXPECT_EQ(chain->Create({PickPoint(), PickPoint(), PickPoint()}), 0);
            return chain;
        }
        case 3:
            return PickSpiral<ClothoidC>();
        case 4:
            return PickSpiral<BlossC>();
        default:
            return PickSpiral<Parabola3C>();
        }
    }

    static PlaceT ToPlace(const VertexC& point) { return {point.GetX() - 500'000, point.GetY() - 5'000'000}; }

    static std::vector<PlaceT> GetChain(const SegmentC& element)
    {
        std::vector<PlaceT> chain;
        Point3DC point;
        if (const auto* corners = dynamic_cast<const MultipointCurveC*>(&element);
            corners && corners->GetPoint(0, point) == 0)
            return {ToPlace(element.GetFromPoint()), ToPlace(point), ToPlace(element.GetToPoint())};
        for (int i = 0; i <= 100; ++i) {
            element.ComputePointAlongCurve(element.GetLength() * i / 100, 0, point);
            chain.push_back(ToPlace(point));
        }
        return chain;
    }

    static double GetDistance(const std::vector<PlaceT>& chain, PlaceT place)
    {
        double best = HUGE_VAL;
        for (std::size_t i = 1; i < chain.size(); ++i) {
            const PlaceT way = chain[i] - chain[i - 1];
            const double part = std::clamp(((place - chain[i - 1]) / way).real(), 0.0, 1.0);
            best = std::min(best, std::abs(chain[i - 1] + part * way - place));
        }
        return best;
    }

    static std::size_t CountCrossings(const std::vector<PlaceT>& a, const std::vector<PlaceT>& b)
    {
        const auto parts = [](const PlaceT* line, const PlaceT* ends) {
            const PlaceT back = std::conj(line[1] - line[0]);
            return (((ends[0] - line[0]) * back).imag() > 0) != (((ends[1] - line[0]) * back).imag() > 0);
        };
        std::size_t count = 0;
        for (std::size_t i = 0; i + 1 < a.size(); ++i)
            for (std::size_t k = 0; k + 1 < b.size(); ++k)
                count += parts(&a[i], &b[k]) && parts(&b[k], &a[i]);
        return count;
    }

    static constexpr double SAGITTA = 0.005;
    std::mt19937 m_oRandom{11};
};
} // namespace

TEST_F(RandomElement, IntersectsWhereTheChainsCross)
{
    for (int round = 0; round < 500; ++round) {
        const auto a = PickElement(), b = PickElement();
        SCOPED_TRACE(testing::Message() << round << ": " << a->GetGeometryType() << " " << b->GetGeometryType());
        const auto chainA = GetChain(*a), chainB = GetChain(*b);
        Point3DCollectionC points;
        a->Intersect(*b, points);
        EXPECT_EQ(points.size(), CountCrossings(chainA, chainB));
        for (const Point3DC& point : points)
            EXPECT_LT(std::max(GetDistance(chainA, ToPlace(point)), GetDistance(chainB, ToPlace(point))), SAGITTA);
    }
}

TEST_F(RandomElement, IsAsNearAsItsChainAndLiesInItsEnvelope)
{
    for (int round = 0; round < 500; ++round) {
        const auto element = PickElement();
        SCOPED_TRACE(testing::Message() << round << ": " << element->GetGeometryType());
        const auto chain = GetChain(*element);
        const Point3DC point = PickPoint();
        double distance = 0;
        ASSERT_EQ(element->GetClosestDistance(point, distance, GeometryC::DIM_PLAN), 0);
        EXPECT_NEAR(distance, GetDistance(chain, ToPlace(point)), SAGITTA);

        EnvelopeC envelope;
        ASSERT_EQ(element->GetEnvelope(envelope), 0);
        const auto [left, right] = std::ranges::minmax(chain, {}, [](PlaceT place) { return place.real(); });
        EXPECT_NEAR(envelope.GetWidth(), right.real() - left.real(), SAGITTA);
    }
}

TEST_F(RandomElement, InAPolylineLeadsBackToTheProjectedPoint)
{
    for (int round = 0; round < 1000; ++round) {
        Polyline2DC line;
        line.AddSegment(*PickElement());
        line.AddSegment(*PickElement());
        const int extension = round % 7;
        const Point3DC point(500'000 + Pick(-200, 200), 5'000'000 + Pick(-200, 200));
        Point3DC foot, back;
        double along = 0, offset = 0;
        if (line.ProjectPointToCurve(point, PT_CURVE, foot, extension, &along, &offset) != 0)
            continue;
        SCOPED_TRACE(testing::Message() << round << ": extension " << extension);
        EXPECT_NEAR(std::abs(offset), std::abs(ToPlace(foot) - ToPlace(point)), 1e-7);
        ASSERT_EQ(line.ComputePointAlongCurve(along, 0, back, PT_CURVE, extension), 0);
        EXPECT_LT(std::abs(ToPlace(back) - ToPlace(foot)), 1e-7);
    }
}
