#pragma once

#include "Applications/WMX/RefLine/RefLineModel.h"
#include "Common/StationBase/MeasCtrl/ApplicationRun.h"
#include "Jobstore/DbRecord.h"

// What is stored with the points of lines and arcs. A value that could not be computed is absent.
namespace REF {
using NumberKeyT = ODM::DbRecordC::PlainLengthT; // unless said otherwise

// Writes the values that there are; a missing one leaves no key.
void Put(std::initializer_list<std::pair<NumberKeyT&, ValueC>>);

// How the reference was defined; with the application record
struct DbApplSettingsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "RefLineApplSettings"; }

    struct PointKeysT {
        TextT Id;
        NumberKeyT East, North, OrthoHt, EllHt;
    };

    AsciiT Method{this, "_Method"};
    AsciiT RefType{this, "_RefLineType"};
    TextT RefId{this, "_RefLineID"};
    NumberKeyT RefOffset{this, "_RefOffset"};
    NumberKeyT RefShift{this, "_RefShift"};
    NumberKeyT RefRotate{this, "_RefRotate", ODM::ShownAsT::Angle};
    NumberKeyT RefHtOffset{this, "_RefHtOffset"};
    NumberKeyT RefChainage{this, "_RefChainage"};

    // Without the offsets, but for the arc's second point; the grade as zenith angle
    PointKeysT LineStart{{this, "_LineStartPtID"},
                         {this, "_LineStartEast"},
                         {this, "_LineStartNorth"},
                         {this, "_LineStartOrtHt"},
                         {this, "_LineStartEllHt"}};
    PointKeysT LineEnd{{this, "_LineEndPtID"},
                       {this, "_LineEndEast"},
                       {this, "_LineEndNorth"},
                       {this, "_LineEndOrtHt"},
                       {this, "_LineEndEllHt"}};
    NumberKeyT LineLength{this, "_LineLength"};
    NumberKeyT LineAzimuth{this, "_LineAzimuth", ODM::ShownAsT::Azimuth};
    NumberKeyT LineGrade{this, "_LineGrade", ODM::ShownAsT::ZenithGrade};
    PointKeysT ArcPt1{{this, "_ArcPt1ID"},
                      {this, "_ArcPt1East"},
                      {this, "_ArcPt1North"},
                      {this, "_ArcPt1OrtHt"},
                      {this, "_ArcPt1EllHt"}};
    PointKeysT ArcPt2{{this, "_ArcPt2ID"},
                      {this, "_ArcPt2East"},
                      {this, "_ArcPt2North"},
                      {this, "_ArcPt2OrtHt"},
                      {this, "_ArcPt2EllHt"}};
    PointKeysT ArcPt3{{this, "_ArcPt3ID"},
                      {this, "_ArcPt3East"},
                      {this, "_ArcPt3North"},
                      {this, "_ArcPt3OrtHt"},
                      {this, "_ArcPt3EllHt"}};
    NumberKeyT ArcRadius{this, "_ArcRadius"};
    NumberKeyT ArcLength{this, "_ArcLength"};

    // Of a polyline; null once that has got another geometry
    FeatureT Feature{this, "_FeatureRef"};
};

// What survey and stake-out both say of a point
struct DbMeasuredAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;

    NumberKeyT StakedOffset{this, "_StakedOffset"};
    NumberKeyT StakedDistStart{this, "_StakedDistStart"};
    NumberKeyT StakedDistEnd{this, "_StakedDistEnd"};
    NumberKeyT StakedHtOffset{this, "_StakedHtOffset"};
    NumberKeyT StakedChainage{this, "_StakedChainage"};
    NumberKeyT DeltaHtStart{this, "_DeltaHtStart"};

    NumberKeyT DesignSlope{this, "_DesginSlp", ODM::ShownAsT::Grade};
    NumberKeyT DesignHingeH{this, "_DesignHingeH"};
    NumberKeyT DesignHingeV{this, "_DesignHingeV"};
    NumberKeyT MeasuredHDHinge{this, "_MeasuredHDHing"};
    NumberKeyT MeasHtDiffHinge{this, "_MeasHtDiffHing"};

    // Only with a slope
    AsciiT MeasuredCutFill{this, "_MeasuredCutFil"};
    NumberKeyT MeasuredSlope{this, "_MeasuredSlope", ODM::ShownAsT::Grade};
    NumberKeyT MeasuredSDHinge{this, "_MeasuredSDHing"};
    NumberKeyT DeltaHtSlope{this, "_DeltaHtSlope"};
    AsciiT SlopeCutFill{this, "_SlopeCutFill"};

    void Write(const RefLineModelC&, const MeasuredT&, ValueC heightOffset);
};

struct DbSurveyResultAccessorC : DbMeasuredAccessorC {
    using DbMeasuredAccessorC::DbMeasuredAccessorC;
    const char* GetAccessorName() const override { return "RefLineSurveyResult"; }

    NumberKeyT DeltaPerpDist{this, "_DeltaPerpDist"};
    NumberKeyT DeltaSpatDist{this, "_DeltaSpatDist"};
    NumberKeyT DeltaPerpHtLine{this, "_DeltaPerpHtLine"};
};

struct DbStakeoutResultAccessorC : DbMeasuredAccessorC {
    using DbMeasuredAccessorC::DbMeasuredAccessorC;
    const char* GetAccessorName() const override { return "RefLineStakeoutResult"; }

    // Of a grid: across
    NumberKeyT DesignOffset{this, "_DesignOffset"};
    NumberKeyT DesignDistStart{this, "_DesignDistStart"};
    NumberKeyT DesignDistEnd{this, "_DesignDistEnd"};
    NumberKeyT DesignHtOffset{this, "_DesignHtOffset"};
    NumberKeyT DesignChainage{this, "_DesignChainage"};
};

// The types of the application records
enum RunTypeT : unsigned long { RT_Survey = 10011, RT_Stake = 10012, RT_Grid = 10013, RT_Polyline = 10015 };

WBL::ApplicationRunC MakeRun(RunTypeT, std::function<void(DbApplSettingsAccessorC&)> fill);

// With the reference that is in force when the first point is stored
WBL::ApplicationRunC MakeRun(RunTypeT, RefLineModelC&);

// Keeps the log file up to date with what a screen stores, when the settings ask for it; outside a transaction
class RunLogC {
public:
    // After each point
    void Add(ConfigModelC&, const ODM::DbApplicationRefC& run);

    // After the last point
    void Complete(ConfigModelC&);

private:
    ODM::DbApplicationRefC m_oRun;
};

// Empty for null, and for one that has been deleted
StringC GetPointId(const ODM::DbTechnicalPointRefC&);
} // namespace REF
