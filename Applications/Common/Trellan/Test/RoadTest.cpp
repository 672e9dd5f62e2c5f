#include "Applications/Common/Trellan/Road/Methods.h"

#include <gmock/gmock.h>

namespace VKE {
namespace {
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<double> Find(const StationEquationListC& equations, double chainage)
{
    std::vector<double> internals;
    for (const auto& zone : equations.FindZones(chainage))
        internals.push_back(zone.internal);
    return internals;
}

TEST(Equations, ChainagesCountOnFromTheLastEquation)
{
    StationEquationListC equations;
    equations.Add(1100, 1000);
    equations.Add(2600, 2000);
    EXPECT_EQ(equations.Get()[1].back, 2100);
    for (const auto& [internal, shown] : {std::pair(999, 999), {1000, 1100}, {1999, 2099}, {2050, 2650}, {2200, 2800}})
    {
        EXPECT_EQ(equations.GetChainageAhead(internal), shown);
        EXPECT_THAT(Find(equations, shown), ElementsAre(internal));
    }
    EXPECT_THAT(Find(equations, 1000), ElementsAre(1000));
    EXPECT_THAT(Find(equations, 1050), IsEmpty());
    EXPECT_THAT(Find(equations, 2599), IsEmpty());

    // The others keep their back chainages.
    ASSERT_TRUE(equations.Insert(1500, 1400));
    EXPECT_EQ(equations.Get()[1].internal, 1400);
    EXPECT_EQ(equations.Get()[2].internal, 2100);
    EXPECT_THAT(Find(equations, 1450), ElementsAre(1350, 1450));
    equations.Remove(0);
    EXPECT_EQ(equations.Get()[1].internal, 2200);
}

TEST(Equations, DoNotOverlap)
{
    StationEquationListC equations;
    ASSERT_TRUE(equations.Insert(1000, 1100) && equations.Insert(2000, 1900));
    for (const auto& [back, ahead] : {std::pair(1000, 900), {1050, 1200}, {1100, 1200}, {900, 1000}, {2000, 2500}})
        EXPECT_FALSE(equations.Insert(back, ahead)) << back;
    EXPECT_FALSE(equations.Replace(0, 1000, 2000));
    EXPECT_EQ(equations.Get()[0].ahead, 1100);
    EXPECT_TRUE(equations.Replace(0, 1000, 1200));
    EXPECT_FALSE(equations.RemoveOverlaps());

    equations.Add(5000, 1900); // back at 2000 once more
    EXPECT_TRUE(equations.RemoveOverlaps());
    EXPECT_EQ(equations.Get().size(), 2U);
}

StringC Show(const LayerDataC& layer)
{
    StringC text;
    for (const auto& [offset, height, name] : layer.vertices)
        text += UTL::Format(L"%s %.0f %.0f, ", name.substr(0, name.find(L':')), offset, height);
    return text;
}

LayerDataC MakeLayer()
{
    LayerDataC layer{L"Top", {{-7, 3}, {-3, 2}, {0, 1}, {3, 4}, {7, 5}}};
    layer.NameVertices();
    return layer;
}

TEST(Layer, MovesExactlyTheVerticesOutsideTheOneEdited)
{
    using EditT = bool (*)(LayerDataC&);
    const std::pair<EditT, const wchar_t*> cases[] = {
        {[](LayerDataC& l) {
             return l.Insert(3, {4, 6}, true) == 4U;
         },
         L"L2 -7 3, L1 -3 2, CL 0 1, R1 3 4, R2 4 6, R3 8 7, "},
        {[](LayerDataC& l) {
             return l.Insert(2, {1, 3}, true) == 3U;
         },
         L"L2 -7 3, L1 -3 2, CL 0 1, R1 1 3, R2 4 6, R3 8 7, "},
        {[](LayerDataC& l) {
             return l.Insert(2, {-1, 3}, true) == 2U;
         },
         L"L3 -8 5, L2 -4 4, L1 -1 3, CL 0 1, R1 3 4, R2 7 5, "},
        {[](LayerDataC& l) {
             return l.Insert(1, {-4, 9}, false) == 1U;
         },
         L"L3 -7 3, L2 -4 9, L1 -3 2, CL 0 1, R1 3 4, R2 7 5, "},
        {[](LayerDataC& l) {
             return l.Replace(1, {-5, 3}, true);
         },
         L"L2 -9 4, L1 -5 3, CL 0 1, R1 3 4, R2 7 5, "},
        {[](LayerDataC& l) {
             return l.Replace(2, {0, 2}, true);
         },
         L"L2 -7 4, L1 -3 3, CL 0 2, R1 3 5, R2 7 6, "},
        {[](LayerDataC& l) { return l.Delete(3, true); }, L"L2 -7 3, L1 -3 2, CL 0 1, R1 4 2, "},
        {[](LayerDataC& l) { return l.Delete(1, false); }, L"L1 -7 3, CL 0 1, R1 3 4, R2 7 5, "}};
    for (const auto& [edit, expected] : cases) {
        LayerDataC layer = MakeLayer();
        EXPECT_TRUE(edit(layer));
        EXPECT_EQ(Show(layer), expected);
    }
}

TEST(Layer, NoVertexCrossesTheCentreline)
{
    LayerDataC layer = MakeLayer();
    ASSERT_TRUE(layer.Replace(4, {1, 5}, false)); // an overhang
    const StringC before = Show(layer);
    EXPECT_FALSE(layer.Insert(3, {-1, 0}, false));
    EXPECT_FALSE(layer.Replace(1, {1, 0}, false));
    EXPECT_FALSE(layer.Replace(3, {2, 0}, true));
    EXPECT_FALSE(layer.Delete(3, true));
    EXPECT_FALSE(layer.Delete(2, false));
    EXPECT_EQ(Show(layer), before);
}

TEST(Layer, MirrorsItsOnlySide)
{
    for (const double side : {1, -1}) {
        LayerDataC layer{L"A name of many letters", {{side * 3, 1}, {side * 7, 2}}};
        std::ranges::sort(layer.vertices, {}, &VertexDataC::offset);
        layer.NameVertices();
        ASSERT_TRUE(layer.IsOneSided());
        EXPECT_EQ(layer.Mirror(), side > 0 ? 0U : 4U);
        EXPECT_EQ(Show(layer), L"L2 -7 2, L1 -3 1, CL 0 0, R1 3 1, R2 7 2, ");
        EXPECT_EQ(layer.vertices[0].name, L"L2:A name of ma");
        EXPECT_FALSE(layer.IsOneSided());
    }
}

TEST(Templates, CopiesGetTheFirstFreeNumber)
{
    const std::vector<StringC> taken{L"A", L"a (2)", L"A (3)"};
    for (const auto& [name, copy] : {std::pair(L"A", L"A (4)"),
                                     {L"A (3)", L"A (4)"},
                                     {L"X(3)", L"X(3) (2)"},
                                     {L"(123)", L"(123) (2)"},
                                     {L" (12)", L" (12) (2)"}})
        EXPECT_EQ(MakeCopyName(name, taken), copy);
}

TEST(Templates, FitWhenTheirLayersHaveTheSameSides)
{
    CrossSectionsDataC sections;
    LayerDataC other = MakeLayer();
    other.name = L"Other";
    other.Delete(0, false);
    sections.AddTemplate({L"A", {MakeLayer()}});
    sections.AddTemplate({L"B", {other}});
    sections.Assign({20, L"B"});
    sections.Assign({0, L"A"});
    sections.Assign({10, L"A"});
    EXPECT_FALSE(sections.FindEmpty());
    EXPECT_FALSE(sections.CheckAssignments(false)); // they have no layer in common
    EXPECT_EQ(sections.CheckAssignments(true), 2U);

    EXPECT_EQ(sections.ReplaceTemplate(0, {L"C", {other, MakeLayer()}}), 1U);
    EXPECT_EQ(sections.assignments[1].templateName, L"C");
    EXPECT_EQ(sections.CheckAssignments(false), 2U);
}

TEST(Sections, TwoAtOnePlaceKeepTheirOrderWhenOneIsChanged)
{
    CrossSectionsDataC sections;
    for (const auto& name : {L"A", L"B"})
        sections.Assign({10, name});
    EXPECT_EQ(sections.Assign({10, L"C"}, 0), 0U);
    EXPECT_EQ(sections.Assign({10, L"D"}, 1), 1U);
    EXPECT_EQ(sections.Assign({5, L"E"}, 1), 0U);
    EXPECT_EQ(sections.assignments.at(1).templateName, L"C");
}

TEST(Layer, ACentreVertexThatIsAddedLiesOnTheSurface)
{
    LayerDataC layer{L"Top", {{-4, 1, L"Kerb"}, {2, 4}}};
    layer.NameVertices();
    EXPECT_EQ(Show(layer), L"Kerb -4 1, CL 0 3, R1 2 4, ");
}

TEST(Road, CrossSectionsLieWithinPlanAndProfile)
{
    RoadT road;
    road.SetStartChainage(100);
    road.Insert(ChainT::Plan, 0, GMP::LineC({0, 0}, {0, 80}), true);
    road.Insert(ChainT::Profile, 0, GMP::LineC({-20, 5}, {70, 5}), true);
    for (const auto& [station, isInside] :
         {std::pair(100.0, true), {99.9998, false}, {170.00005, true}, {170.0002, false}}) {
        road.sections.assignments = {{150, L""}, {station, L""}};
        EXPECT_EQ(road.CheckXSectionsChainage(), isInside ? std::nullopt : std::optional(1U)) << station;
    }
    for (const auto& [typed, chainage] :
         {std::pair(170.0009, 170.0), {99.9991, 100.0}, {170.002, 170.002}, {169.9995, 169.9995}})
        EXPECT_EQ(road.FitIntoRange(typed), chainage);
}

TEST(Road, KeepsItsStartWithoutElementsAndItsProfileAtItsChainages)
{
    RoadT road;
    road.Insert(ChainT::Plan, 0, GMP::LineC({7, 8}, {7, 80}), true);
    road.Insert(ChainT::Profile, 0, GMP::LineC({10, 5}, {50, 9}), true);
    road.SetStartChainage(-30);
    EXPECT_NEAR(road.alignment.GetHeightAtChainage(20).value(), 6, 1e-9);
    road.Remove(ChainT::Plan, 0, true);
    EXPECT_EQ(Propose(road, ChainT::Plan, 0)[F_StartNorth], 8);
}
} // namespace
} // namespace VKE
