#include "Common/RCL/Section.h"

#include <gtest/gtest.h>

namespace RCL {
using GMP::MakeRef;

namespace {
// A carriageway falling to both sides, a gap, and a berm beyond it
SectionC MakeSection()
{
    const std::pair<double, double> aPlaces[] = {{-5, 9.9}, {0, 10}, {5, 9.9}, {8, 9}, {12, 9}};
    SectionC section;
    for (const auto& [offset, height] : aPlaces)
        section.AddNode(MakeRef<SectionNodeC>(L"", 1, 0, offset, height, nullptr));
    for (const unsigned from : {0u, 1u, 3u}) {
        SectionC::NodeT a, b;
        section.GetNode(from, a);
        section.GetNode(from + 1, b);
        section.AddEdge(MakeRef<SectionEdgeC>(a, b));
    }
    return section;
}
} // namespace

TEST(Section, FindsTheEdgeNearAPoint)
{
    const SectionC section = MakeSection();
    const struct {
        double offset, height;
        BaseProjT base;
        unsigned edge;
    } aCases[] = {{-9, 0, BASE_PROJ_HZ, 0},    {-2, 0, BASE_PROJ_HZ, 0}, {3, 0, BASE_PROJ_HZ, 1},
                  {6, 0, BASE_PROJ_HZ, 1},     {7, 0, BASE_PROJ_HZ, 2},  {99, 0, BASE_PROJ_HZ, 2},
                  {-9, 9, BASE_PROJ_VT, 0},    {3, 11, BASE_PROJ_VT, 1}, {5.5, 9.8, BASE_PROJ_VT, 1},
                  {7.8, 9.1, BASE_PROJ_VT, 2}, {15, 9, BASE_PROJ_VT, 2}, {-0.01, 12, BASE_PROJ_VT, 0},
                  {0.01, 12, BASE_PROJ_VT, 1}};
    for (const auto& one : aCases) {
        SectionC::EdgeT edge;
        unsigned index = 99;
        ASSERT_TRUE(section.GetClosestEdge(one.offset, one.height, one.base, edge, index));
        EXPECT_EQ(index, one.edge) << one.offset << " " << one.height;
    }
    SectionC empty;
    SectionC::EdgeT edge;
    unsigned index = 0;
    EXPECT_FALSE(empty.GetClosestEdge(0, 0, BASE_PROJ_HZ, edge, index));
    EXPECT_FALSE(section.GetClosestEdge(DoubleC(), 0, BASE_PROJ_HZ, edge, index));
}

// A turning lane without width on either side, as lines are cut one by one
TEST(Section, PassesOverAnEdgeWithoutWidth)
{
    SectionC section;
    const double places[] = {-5, -5 + 1e-12, 5, 5 + 1e-12};
    for (int i = 0; i < 3; ++i)
        section.AddEdge(MakeRef<SectionEdgeC>(places[i], 10, places[i + 1], 10));
    for (const double offset : {-5.01, -5.0, 5.0, 5.01}) {
        SectionC::EdgeT edge;
        unsigned index = 99;
        ASSERT_TRUE(section.GetClosestEdge(offset, 10, BASE_PROJ_HZ, edge, index));
        EXPECT_EQ(index, 1U) << offset;
    }
}

TEST(Section, FindsTheNodeNearAPoint)
{
    SectionC section = MakeSection();
    section.AddNode(MakeRef<SectionNodeC>(nullptr, 0.0, 20.0)); // above the centre
    SectionC::NodeT node;
    unsigned index = 0;
    ASSERT_TRUE(section.GetClosestNode(0.4, 18, BASE_PROJ_HZ, node, index));
    EXPECT_EQ(index, 5u);
    ASSERT_TRUE(section.GetClosestNode(0.4, 11, BASE_PROJ_HZ, node, index));
    EXPECT_EQ(index, 1u);
    ASSERT_TRUE(section.GetClosestNode(4, 18, BASE_PROJ_VT, node, index));
    EXPECT_EQ(index, 5u);
    EXPECT_EQ(section.GetNodeCount(), 6u);
    EXPECT_EQ(section.GetNodeCount(true), 5u);
}

TEST(Section, SortsItsNodes)
{
    SectionC section;
    for (const double offset : {3.0, GMP::GetQuietNAN4Double(), -2.0})
        section.AddNode(MakeRef<SectionNodeC>(nullptr, offset, 1.0));
    EXPECT_FALSE(section.SortBySequenceNumber());
    ASSERT_TRUE(section.SortByOffset());
    SectionC::NodeT node;
    section.GetNode(0, node);
    EXPECT_EQ(node->GetOffset().GetDbl(), -2);
    section.GetNode(2, node);
    EXPECT_FALSE(node->GetOffset().IsValid());
    EXPECT_FALSE(section.GetNode(3, node));
    EXPECT_FALSE(node);
}

TEST(Section, KeepsItsGeometryUntilTheEdgesGo)
{
    SectionC section = MakeSection();
    EXPECT_EQ(section.GetGeometry()->GetPathCount(), 2u);
    section.AddEdge(MakeRef<SectionEdgeC>(12.0, 9.0, 14.0, 9.0));
    EXPECT_EQ(section.GetGeometry()->GetSegmentCount(), 3u);
    section.RemoveEdges();
    EXPECT_TRUE(section.GetGeometry()->IsEmpty());
    EXPECT_FALSE(section.IsEmpty());
}
} // namespace RCL
