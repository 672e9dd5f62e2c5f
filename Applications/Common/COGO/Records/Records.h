#pragma once

#include "Jobstore/DbRecord.h"
#include "Obsrecords/Position.h"

// What the calculations leave in the job. Those of the inverses are in Common/Inverses.
namespace COG {
struct DbCogoTraverseApplSettingsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoTraversePointResult"; }

    TextT Task{this, "_Task"};
};

struct DbCogoTraversePointResultAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoTraversePointResult"; }

    PointT PointFrom{this, "_PointFrom"};
    TimeT CreationTime{this, "_CreationTime"};
    AzimuthT Direction{this, "_Direction"};
    LengthT HorizDist{this, "_HorizDist"};
    LengthT Offset{this, "_Offset"};
    PointT PointCalc{this, "_PointCalc"};
    TextT Quadrant{this, "_Quadrant"};
};

struct DbCogoIntersectionApplSettingsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoIntersectionPointResult"; }

    AsciiT IntersectionMethod{this, "_IntersectionMethod"};
    TextT Task{this, "_Task"};
};

struct DbCogoIntersectionPointResultAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoIntersectionPointResult"; }

    // Points count from 1 to 4, lines from 1 to 2.
    IndexedT<PointT> Point{this, "_Point%d"};
    IndexedT<AzimuthT> DirectionLine{this, "_DirectionLine%d"};
    IndexedT<TextT> QuadrantLine{this, "_QuadrantLine%d"};
    IndexedT<LengthT> HorizDistLine{this, "_HorizDistLine%d"};
    IndexedT<LengthT> OffsetLine{this, "_OffsetLine%d"};
    PointT PointCalc{this, "_PointCalc"};
    TimeT CreationTime{this, "_CreationTime"};
};

// The five keys of a point in the records of lines and arcs
struct PointKeysT {
    ODM::DbRecordC::TextT Id;
    ODM::DbRecordC::PlainLengthT East, North, OrthoHeight, EllipsHeight;

    // In the local grid where it can be converted, with the heights that are known
    void Write(const SDI::PositionC&);

    void Write(const StringC& id, const SDI::PositionC&);
};

struct TaskKeysC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;

    TextT Task{this, "_Task"};
    TextT SubTask{this, "_SubTask"};
    TextT Method{this, "_Method"};
};

// What the records of lines and arcs have in common
struct CurveKeysC : TaskKeysC {
    using TaskKeysC::TaskKeysC;

    KeyT<double> NewPointDateTime{this, "_NewPtDateTime", ODM::ShownAsT::Time};
    KeyT<SDI::PositionC::CoordinateSourceEnumT, unsigned long> CoordSource{this, "_CoordSource"};
    KeyT<double> OffsetPtBearing{this, "_OffsetPtBrng", ODM::ShownAsT::Azimuth};
    PointKeysT BasePt{{this, "_BasePtID"},
                      {this, "_BasePtEast"},
                      {this, "_BasePtNorth"},
                      {this, "_BasePtOrtHt"},
                      {this, "_BasePtEllHt"}};
    PointKeysT OffsetPt{{this, "_OffsetPtID"},
                        {this, "_OffsetPtEast"},
                        {this, "_OffsetPtNorth"},
                        {this, "_OffsetPtOrtHt"},
                        {this, "_OffsetPtEllHt"}};
};

struct CogoLineCalcsApplResults : CurveKeysC {
    using CurveKeysC::CurveKeysC;
    const char* GetAccessorName() const override { return "CogoLineCalcsApplResults"; }

    LengthT LineLength{this, "_LineLength"};
    AzimuthT LineAzimuth{this, "_LineAzimuth"};
    PlainLengthT DeltaLine{this, "_DeltaLine"};
    LengthT DeltaOffset{this, "_DeltaOffset"};
    PointKeysT Start{{this, "_LineStartPtID"},
                     {this, "_LineStartEast"},
                     {this, "_LineStartNorth"},
                     {this, "_LineStartOrtHt"},
                     {this, "_LineStartEllHt"}};
    PointKeysT End{{this, "_LineEndPtID"},
                   {this, "_LineEndEast"},
                   {this, "_LineEndNorth"},
                   {this, "_LineEndOrtHt"},
                   {this, "_LineEndEllHt"}};
};

struct CogoArcCalcsApplResults : CurveKeysC {
    using CurveKeysC::CurveKeysC;
    const char* GetAccessorName() const override { return "CogoArcCalcsApplResults"; }

    PlainLengthT ArcLength{this, "_ArcLength"};
    PlainLengthT ArcRadius{this, "_ArcRadius"};
    PlainLengthT DeltaArc{this, "_DeltaArc"};
    PlainLengthT DeltaOffset{this, "_DeltaOffset"};
    PointKeysT Start{{this, "_ArcStartPtID"},
                     {this, "_ArcStartEast"},
                     {this, "_ArcStartNorth"},
                     {this, "_ArcStartOrtHt"},
                     {this, "_ArcStartEllHt"}};
    PointKeysT Second{{this, "_ArcSecondPtID"},
                      {this, "_ArcSecondEast"},
                      {this, "_ArcSecondNorth"},
                      {this, "_ArcSecondOrtHt"},
                      {this, "_ArcSecondEllHt"}};
    PointKeysT End{{this, "_ArcEndPtID"},
                   {this, "_ArcEndEast"},
                   {this, "_ArcEndNorth"},
                   {this, "_ArcEndOrtHt"},
                   {this, "_ArcEndEllHt"}};
    PointKeysT Centre{{this, "_CenterPtID"},
                      {this, "_CenterPtEast"},
                      {this, "_CenterPtNorth"},
                      {this, "_CenterPtOrtHt"},
                      {this, "_CenterPtEllHt"}};
};

struct CogoSegmentationApplResults : TaskKeysC {
    using TaskKeysC::TaskKeysC;
    const char* GetAccessorName() const override { return "CogoSegmentationApplResults"; }

    TextT SegmentationMethod{this, "_SegMethod"};
    PlainLengthT SegmentLength{this, "_SegmentLength"};
    KeyT<long> NumberOfSegments{this, "_NbOfSegments"};
    KeyT<long> NumberOfPointsCreated{this, "_NbOfPtsCreated"};
};
} // namespace COG
