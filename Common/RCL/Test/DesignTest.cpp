// Roads as designs deliver them: at national grid coordinates, rounded, with kinks, chords and gaps.
#include "Common/RCL/Functions.h"
#include "Common/RCL/Section.h"
#include "Common/RCL/Test/Road.h"
#include "Shapecalc/MultipointCurve.h"

#include <gtest/gtest.h>
#include <random>

namespace RCL {
using GMP::LineC;
using GMP::MakeRef;
using GMP::Point3DC;
using GMP::RefCountPtrC;

namespace {
using ProjectionsT = CollectionC<RefCountPtrC<Project3DResultC>>;
using CrossingsT = CollectionC<RefCountPtrC<Intersect3DResultC>>;

RefCountPtrC<Compute3DResultC> SetOut(const StringlineC& line, double distance, double offset, double height = 0)
{
    RefCountPtrC<Polyline3DInfoI> info;
    RefCountPtrC<Compute3DResultC> place;
    line.ComputePointAlongCurve2D(distance, offset, height, info, place);
    return place;
}

class Design : public testing::Test {
protected:
    double Pick(double low, double high) { return std::uniform_real_distribution<double>(low, high)(m_oRandom); }

    static Point3DC Round(const GMP::VertexC& point)
    {
        return {std::round(point.GetX() * 1e4) / 1e4, std::round(point.GetY() * 1e4) / 1e4};
    }

    static Point3DC Go(const Point3DC& from, double direction, double distance)
    {
        GMP::VertexC to;
        RCL_Traverse(from, direction, distance, 0, to);
        return Round(to);
    }

    template <class Spiral>
    void AddSpiral(GMP::PathC& path, const Point3DC& from, double direction)
    {
        Spiral spiral;
        const double radius = Pick(80, 600), length = Pick(30, 120);
        const bool bRight = m_oRandom() % 2, bEntry = m_oRandom() % 2;
        const auto create = [&](const auto& end) {
            return bEntry ? spiral.CreateEntry(from, end, radius, length, bRight)
                          : spiral.CreateExit(from, end, radius, length, bRight);
        };
        create(direction);
        ASSERT_EQ(create(Round(spiral.GetToPoint())), 0);
        path.AddSegment(spiral);
    }

    void AddElement(GMP::PathC& path, const Point3DC& from, double direction)
    {
        switch (m_oRandom() % 6) {
        case 0:
            return AddSpiral<GMP::ClothoidC>(path, from, direction);
        case 1:
            return AddSpiral<GMP::BlossC>(path, from, direction);
        case 2: {
            const double turn = Pick(-2.2, 2.2), radius = Pick(60, 300);
            GMP::CircularArcC arc;
            arc.Create(from, Go(from, direction + turn / 2, 2 * radius * std::sin(std::abs(turn) / 2)), radius,
                       turn < 0);
            return (void)path.AddSegment(arc);
        }
        case 3: {
            GMP::Point3DCollectionC points{from};
            const double bend = Pick(-1, 1) * (m_oRandom() % 2 ? 0.02 : 0.0009);
            for (int i = 0; i < 70; ++i)
                points.push_back(Go(points.back(), direction += i < 37 ? bend : -bend, i % 20 == 9 ? 0 : 2));
            GMP::MultipointCurveC chords;
            chords.Create(points);
            return (void)path.AddSegment(chords);
        }
        default:
            path.AddSegment(LineC(from, Go(from, direction + (m_oRandom() % 3 ? 0 : Pick(-1, 1)), Pick(5, 150))));
        }
    }

    // Three paths that rise by 1 %; the first two touch each other.
    RefCountPtrC<StringlineC> MakeLine()
    {
        const auto polyline = MakeRef<GMP::Polyline3DC>();
        Point3DC from = Round({Pick(3e6, 4e6), Pick(5e6, 6e6)});
        double direction = Pick(0, 6), x = 0;
        for (const double gap : {0.0, 40.0, 0.0}) {
            GMP::PathC path;
            for (unsigned i = 0; i < 8; ++i) {
                AddElement(path, from, direction);
                from = path.GetToPoint();
                direction = path[i].GetToDir();
            }
            polyline->AddPath(path);
            const double end = x + path.GetLength();
            polyline->GetVerticalAlignment()->AddSegment(LineC(Point3DC(x, x / 100), Point3DC(end, end / 100)));
            const Point3DC next = Go(from, direction, gap);
            x = end + RCL_RectToPolar(next, from, nullptr);
            from = next;
        }
        return MakeStringline(polyline);
    }

    std::mt19937 m_oRandom{21};
};
} // namespace

TEST_F(Design, WhatIsSetOutIsFoundAgain)
{
    for (int round = 0; round < 30; ++round) {
        const auto line = MakeLine();
        const GMP::Polyline3DC& plan = *line->GetPolyline();
        line->UseExtensions(round % 2);
        std::vector<double> distances{0, plan.GetLength(), plan.GetPath(0)->GetLength() + plan.GetPath(1)->GetLength()};
        while (distances.size() < 60)
            distances.push_back(Pick(0, plan.GetLength()));

        for (const double distance : distances) {
            const double offset = Pick(-15, 15);
            SCOPED_TRACE(testing::Message()
                         << round << ": " << distance << " of " << plan.GetLength() << ", " << offset);
            const auto place = SetOut(*line, distance, offset);
            ASSERT_TRUE(place);
            const auto isThere = [&](const DoubleC& along, const DoubleC& aside, double wanted, double height) {
                return std::abs(along.GetDbl() - distance) < 1e-4 && std::abs(aside.GetDbl() - wanted) < 1e-4 &&
                       std::abs(height - place->GetOffsetPt().GetZ()) < 1e-4;
            };

            InfosT infos;
            ProjectionsT feet;
            line->ProjectPointToCurve(Point3DC(place->GetOffsetPt()), infos, feet);
            ASSERT_TRUE(std::any_of(feet.begin(), feet.end(), [&](const auto& foot) {
                return isThere(foot->GetDistance2D(BASE_PROJ_HZ), foot->GetOffset(ALIGNMENT_HZ), offset,
                               foot->GetBasePt(BASE_PROJ_HZ).GetZ()) &&
                       foot->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) == EXT_ON_PATH &&
                       foot->GetExtStatus(ALIGNMENT_VT, BASE_PROJ_HZ) == EXT_ON_PATH;
            }));

            CrossingsT crossings;
            infos.RemoveAll();
            line->Intersect(LineC(Point3DC(place->GetOffsetPt()), Point3DC(place->GetBasePt(BASE_PROJ_HZ))), infos,
                            crossings);
            ASSERT_TRUE(std::any_of(crossings.begin(), crossings.end(), [&](const auto& crossing) {
                return isThere(crossing->GetDistance2D(), crossing->GetOffsetHz(), std::abs(offset),
                               crossing->GetBasePt().GetZ()) &&
                       crossing->GetExtStatus(ALIGNMENT_HZ) == EXT_ON_PATH &&
                       crossing->GetExtStatus(ALIGNMENT_VT) == EXT_ON_PATH;
            }));
        }
    }
}

TEST_F(Design, ARoverIsFollowedToFeetThatASearchFindsToo)
{
    for (int round = 0; round < 10; ++round) {
        const auto line = MakeLine();
        InfosT hints;
        for (double distance = -20; distance < line->GetPolyline()->GetLength() + 20; distance += Pick(-4, 12)) {
            SCOPED_TRACE(testing::Message() << round << ": " << distance);
            const GMP::VertexC base = SetOut(*line, distance, 0)->GetOffsetPt();
            const Point3DC rover(base.GetX() + Pick(-10, 10), base.GetY() + Pick(-10, 10), base.GetZ());
            InfosT none;
            ProjectionsT followed, searched;
            line->ProjectPointToCurve(rover, hints, followed);
            line->ProjectPointToCurve(rover, none, searched);
            for (const auto& foot : followed) {
                ASSERT_TRUE(std::any_of(
                    searched.begin(), searched.end(),
                    [&](const auto& other) {
                        return RCL_Abs(foot->GetDistance2D(BASE_PROJ_HZ) - other->GetDistance2D(BASE_PROJ_HZ)) < 1e-6 &&
                               RCL_Abs(foot->GetOffset(ALIGNMENT_HZ) - other->GetOffset(ALIGNMENT_HZ)) < 1e-6;
                    }))
                    << foot->GetDistance2D(BASE_PROJ_HZ).GetDbl() << " " << foot->GetOffset(ALIGNMENT_HZ).GetDbl();
            }
        }
    }
}

// The edges lie 4 m beside the centreline. Along the clothoid the outer one comes up from −2.5 % to +6 %.
TEST_F(Design, ACrossSectionShowsTheSuperElevation)
{
    const AlignmentC alignment = MakeAlignment();
    AddProfile(*alignment.plan, alignment.GetLength());
    const auto centreline = MakeRef<StringlineC>();
    centreline->GetStationing().SetStations({{1000, 1650}}, {{1, 1120, 1100}, {2, 1150, 1200}});
    centreline->SetPolyline(alignment.plan);
    const auto getCrossFall = [](double distance, double side) {
        const double part = std::clamp((distance - 100) / 60, 0.0, 1.0);
        return -0.025 + part * (side < 0 ? 0.085 : -0.035);
    };

    std::vector<RefCountPtrC<StringlineC>> lines{centreline};
    for (const double side : {4.0, -4.0}) {
        const auto edge = MakeRef<GMP::Polyline3DC>();
        Point3DC last, lastHeight;
        for (double distance = 80; distance <= 200; distance += 0.25) {
            Point3DC next;
            RCL_Traverse(alignment.GetPointAt(distance), alignment.GetDirectionAt(distance), 0, side, next);
            edge->AddSegment(LineC(last, next));
            const Point3DC height(edge->GetLength(), GetProfileHeight(distance) + 4 * getCrossFall(distance, side));
            edge->GetVerticalAlignment()->AddSegment(LineC(lastHeight, height));
            last = next, lastHeight = height;
        }
        lines.push_back(MakeStringline(edge));
    }

    const struct {
        double station;
        std::uint16_t scope;
        double distance;
    } aCases[] = {{1090.1, 0, 90.1}, {1110.1, 0, 110.1}, {1110.1, 1, 130.1}, {1215.1, 2, 185.1}};
    for (const auto& [station, scope, distance] : aCases) {
        SCOPED_TRACE(distance);
        ChainageC chainage(station);
        chainage.SetScopeId(scope);
        DoubleC along;
        ASSERT_TRUE(centreline->GetDistance(chainage, along));
        const auto place = SetOut(*centreline, along.GetDbl(), 1);
        const LineC cut(Point3DC(place->GetBasePt(BASE_PROJ_HZ)), Point3DC(place->GetOffsetPt()));

        SectionC section;
        for (const auto& line : lines) {
            InfosT infos;
            CrossingsT crossings;
            line->Intersect(cut, infos, crossings);
            for (const auto& crossing : crossings)
                if (RCL_Abs(crossing->GetOffsetHz()) < 10)
                    section.AddNode(MakeRef<SectionNodeC>(line, crossing));
        }
        section.SortByOffset();
        ASSERT_EQ(section.GetNodeCount(true), 3u);
        for (unsigned i = 0; i < 3; ++i) {
            SectionC::NodeT node;
            section.GetNode(i, node);
            const double side = 4.0 * i - 4;
            EXPECT_NEAR(node->GetOffset().GetDbl(), side, 1e-4);
            EXPECT_NEAR(node->GetHeight().GetDbl(),
                        GetProfileHeight(distance) + std::abs(side) * getCrossFall(distance, side), 1e-4);
        }
    }
}

TEST_F(Design, OutsideASharpCornerTheSideStaysTheSame)
{
    for (const double left : {1.0, -1.0}) {
        const auto polyline = MakeRef<GMP::Polyline3DC>();
        polyline->AddSegment(LineC(Point3DC(-50, 0), Point3DC(0, 0)));
        polyline->AddSegment(LineC(Point3DC(0, 0), Point3DC(-50, 10 * left)));
        const auto line = MakeStringline(polyline);
        for (const Point3DC& point : {Point3DC(3, -4 * left), Point3DC(5, 0), Point3DC(3, 4 * left)}) {
            InfosT infos;
            ProjectionsT feet;
            for (const char* how : {"searched", "followed"}) {
                ASSERT_EQ(line->ProjectPointToCurve(point, infos, feet), 1u) << how;
                EXPECT_NEAR(feet[0]->GetOffset(ALIGNMENT_HZ).GetDbl(), 5 * left, 1e-9) << how << point.GetY();
            }
        }
    }
}

TEST_F(Design, AboveACrestWithoutCurveIsAbove)
{
    for (const double rise : {5.0, -5.0}) { // a crest, a sag
        const auto polyline = MakeRef<GMP::Polyline3DC>();
        polyline->AddSegment(LineC(Point3DC(0, 0), Point3DC(100, 0)));
        polyline->GetVerticalAlignment()->AddSegment(LineC(Point3DC(0, 100), Point3DC(50, 100 + rise)));
        polyline->GetVerticalAlignment()->AddSegment(LineC(Point3DC(50, 100 + rise), Point3DC(100, 100)));
        for (const double x : {49.9, 50.1}) {
            InfosT infos;
            ProjectionsT feet;
            ASSERT_EQ(MakeStringline(polyline)->ProjectPointToCurve(Point3DC(x, 1, 100 + 2 * rise), infos, feet), 1u);
            EXPECT_EQ(feet[0]->GetSegmentType(ALIGNMENT_VT, BASE_PROJ_VT), SEG_CORNER);
            EXPECT_NEAR(feet[0]->GetOffset(ALIGNMENT_VT).GetDbl(), std::copysign(std::hypot(5, 0.1), rise), 1e-9);
            EXPECT_NEAR(feet[0]->GetDistance2D(BASE_PROJ_VT).GetDbl(), 50, 1e-9);
        }
    }
}

// Without stations of the paths a profile goes on after a gap where it stopped, from whichever side one comes.
TEST_F(Design, AGapWithoutStationsHasNoWidthInTheProfile)
{
    const auto polyline = MakeRef<GMP::Polyline2DC>();
    polyline->AddSegment(LineC(Point3DC(0, 10), Point3DC(100, 11)));
    polyline->AddSegment(LineC(Point3DC(150, 20), Point3DC(300, 21.5)));
    for (const bool bFromEnd : {false, true}) {
        PolylineInfoC profile(false);
        ASSERT_TRUE(profile.SetPolyline(RefCountPtrC<const GMP::PolycurveC>(polyline)) && profile.MoveFirst(bFromEnd));
        ComputeResultPtrT result;
        profile.ComputeAtX(110, 0, result);
        ASSERT_TRUE(result);
        EXPECT_NEAR(result->GetBasePt().GetY(), 20.1, 1e-9) << bFromEnd;
        EXPECT_NEAR(result->GetBasePt().GetX() - profile.GetSkippedX(), 110, 1e-9) << bFromEnd;
    }
}
} // namespace RCL
