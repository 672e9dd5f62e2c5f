#pragma once

#include "Jobstore/DbRecord.h"

namespace COG {
// One store of transformed points, in the job that has received them
struct CogoShiftRotateScaleApplResultsC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "CogoShiftRotateScaleApplResultsC"; }

    struct PairPointKeysT {
        IndexedT<TextT> Id;
        IndexedT<PlainLengthT> East, North, Height;
    };

    TextT Task{this, "_Task"};
    KeyT<long> NoPointsCreated{this, "_NoOfPtsCreated"};
    KeyT<long> NoPointsSkipped{this, "_NoOfPtsSkipped"};
    PlainLengthT EastingShift{this, "_EastingShift"};
    PlainLengthT NorthingShift{this, "_NorthingShift"};
    PlainLengthT HeightShift{this, "_HeightShift"};
    KeyT<double> Rotation{this, "_Rotation", ODM::ShownAsT::Angle};
    KeyT<double> Scale{this, "_Scale"};

    // Only from matched points; the pairs count from 0.
    KeyT<long> NoCppStored{this, "_NoOfCppStored"};
    IndexedT<TextT> MatchKind{this, "_MatchK_%d"};
    PairPointKeysT Source{{this, "_SrcPtID_%d"}, {this, "_SrcPtE_%d"}, {this, "_SrcPtN_%d"}, {this, "_SrcPtH_%d"}};
    PairPointKeysT Target{{this, "_TgtPtID_%d"}, {this, "_TgtPtE_%d"}, {this, "_TgtPtN_%d"}, {this, "_TgtPtH_%d"}};
    IndexedT<PlainLengthT> EastResidual{this, "_ResidE_%d"};
    IndexedT<PlainLengthT> NorthResidual{this, "_ResidN_%d"};
    IndexedT<PlainLengthT> HeightResidual{this, "_ResidH_%d"};
};

// The points to transform, kept between runs in an attachment of their job
struct CogoSRSJobAttachmentAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    static constexpr const wchar_t* ATTACHMENT = L"COGOPointList";
    static constexpr int MAX_POINTS = 1001;
    const char* GetAccessorName() const override { return "CogoSRSJobAttachmentAccessorC"; }

    KeyT<long> NoPointsStored{this, "_NoOfPtsStored"};
    IndexedT<PointT> Point{this, "_%d"};
};
} // namespace COG
