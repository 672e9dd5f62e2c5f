// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Common/RCL/Functions.h"
#include "Common/RCL/IndexPointFile.h"
#include "Common/RCL/Layer.h"
#include "Common/RCL/Section.h"
#include "Common/RCL/TestCases.h"

namespace Offers {
using namespace RCL;

void Use(CollectionC<double>& items)
{
    items.InsertAt(0, 1);
    items.RemoveAt(0);
}

void UseFunctions(const GMP::RefCountPtrC<GMP::SegmentC>& element)
{
    RCL_ZenithAngleFromGrade(0);
    RCL_GradeFromZenithAngle(0);
    RCL_GetSmallestRadius(element);
}

void Use(IndexPointHelperC& helper, ODM::DbDatabaseC* job)
{
    helper.SetCreationParams(1);
    helper.IsIndexPointListCreated(job, "");
}

void Use(const LayerC& layer)
{
    layer.GetStringlineBySequenceNumber(1);
}

void Use(const Polyline3DInfoI& place)
{
    constexpr auto PLAN = ALIGNMENT_HZ;
    constexpr auto BASE = BASE_PROJ_HZ;
    place.GetStartRadius(PLAN, 0, BASE);
    place.GetEndRadius(PLAN, 0, BASE);
    place.GetElementType(PLAN, 0, BASE);
    place.GetSegmentType(PLAN, BASE);
    place.GetSubSegmentType(PLAN, BASE);
    place.GetExtStatus(PLAN, BASE);
    place.GetIndex(PLAN, 0, BASE);
    place.IsFirst(PLAN, 0, BASE);
    place.IsLast(PLAN, 0, BASE);
}

void Use(Intersect3DResultC& crossing)
{
    crossing.SetDirection(0, ALIGNMENT_HZ);
    crossing.SetRadius(1, ALIGNMENT_HZ);
    crossing.SetSegmentType(SEG_ARC, ALIGNMENT_HZ);
    crossing.SetSubSegmentType(SEG_ARC, ALIGNMENT_HZ);
}

void Use(const SectionNodeC& node)
{
    node.GetSubSegmentType(ALIGNMENT_HZ);
}

void Use(SectionEdgeC& edge)
{
    edge.SetFromNode(edge.GetToNode());
    edge.SetToNode(edge.GetFromNode());
}

void Use(SectionC& section, CollectionC<SectionC::NodeT>& nodes)
{
    section.CreateEdges();
    section.GetNode(1UL, nodes);
    section.GetGeometry();
}

void Use(const ScopeC& scope)
{
    scope.GetChainageAhead();
}

void Use(StringlineC& line)
{
    line.GetDisplayAttributes();
    line.GetDatabase();
    line.GetDatabasePath();
    line.KeepIndexPtsInMemory(line.AreIndexPtsKeptInMemory());
    line.SetDeltaChainageShift(0);
    line.StoreChainageShift();
}

void Use(const StringlineC& line, ChainageC& chainage, DoubleC& distance)
{
    line.Convert(METRIC_HZ_DISTANCE, distance, chainage);
    line.Convert(chainage, METRIC_HZ_DISTANCE, distance);
}

void Use(const StringlineC& line, CollectionC<GMP::RefCountPtrC<ChordedPointC>>& points)
{
    line.GetChordedLine(points, 0.01, 1, 0.01);
    points[0]->GetEasting();
    points[0]->GetNorthing();
    points[0]->GetHeight();
    points[0]->GetChainage();
    points[0]->GetPathIndex();
}

void UseTestCases()
{
    RCL_SetDatabasePath("");
    RCL_GetTestCaseFirst(TR_ALIGNMENTS);
    RCL_GetTestCaseLast(TR_ALIGNMENTS);
    RCL_RunTest(TC_NONE);
}
} // namespace Offers
