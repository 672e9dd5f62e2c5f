#pragma once

#include "Jobstore/DbRecord.h"

namespace GTK {
// What a line or area of a job keeps as a reference
struct GtkFeatureAccessorC : ODM::DbRecordC {
    static constexpr const char* NAME = "GtkAccessor";
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return NAME; }

    PlainLengthT StartChainage{this, "_GTK_StartChain"};
    PlainLengthT EndChainage{this, "_GTK_EndChain"};
    PlainLengthT Length{this, "_GTK_Length"};

    // The 3D polyline is a closed area.
    KeyT<bool> Area3D{this, "_GTK_Area3D"};

    // The line of measured points that it is a 3D copy of
    FeatureT MeasuredLine{this, "_GTK_MeasuredLine", {}, NotInitially};

    // Where the stake-out left it
    PlainLengthT LastChainage{this, "_GTK_LastChain", 0, NotInitially};
    PlainLengthT LastOffset{this, "_GTK_LastOffset", 0, NotInitially};
    PlainLengthT LastChainageIncrement{this, "_GTK_LastChgeInc", 0, NotInitially};
};

// Of a line of a road job
struct StationShiftAccessorC : ODM::DbRecordC {
    static constexpr const char* NAME = "StationShiftAccessor";
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return NAME; }

    // Added to its first station
    PlainLengthT StaShift{this, "_StaShift"};
};
} // namespace GTK
