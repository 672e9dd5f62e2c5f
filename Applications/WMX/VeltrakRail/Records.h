#pragma once

#include "Applications/WMX/VeltrakRail/Track.h"
#include "Common/Veltrak/Records/HeaderRecords.h"
#include "Common/Veltrak/Records/PointRecords.h"
#include "Common/Veltrak/Records/ProjectRecords.h"
#include "Common/Veltrak/Records/TaskRecord.h"

// The keys of the rail's records. Header and point share their names with those of the road's cross slope.
namespace VKR {
struct RailDbJobInfoAccessorC : VK::DbJobInfoAccessorC {
    RailDbJobInfoAccessorC() : DbJobInfoAccessorC("_RailJobName", "_RailJobDevice") {}
    const char* GetAccessorName() const override { return "RailJobInfo"; }
};

struct TaskAccessorC : VK::DbRoadTaskAccessorC {
    using DbRoadTaskAccessorC::DbRoadTaskAccessorC;

    ByteT<RailT> SelectedRail{this, "_SelectedRail", RailT::Centre};
};

struct RailHeaderAccessorC : VK::DbHeaderAccessorC {
    using DbHeaderAccessorC::DbHeaderAccessorC;
    const char* GetAccessorName() const override { return "VKXSlopeHeader"; }

    TextT RailTask{this, "_XRailTask", {}, Initially(L"MyRailSlope")};
};

struct RailPointsAccessorC : VK::DbPointsAccessorC {
    using DbPointsAccessorC::DbPointsAccessorC;
    const char* GetAccessorName() const override { return "VKXSlopePoints"; }

    TextT RailTask{this, "_RailTask"};
    TextT SelectedRail{this, "_SelectedRail"};
    LengthT OffsetSelectedRail{this, "_OffsetSltdRail"};
    LengthT HeightDiffSelectedRail{this, "_HDiffSltdRail"};
    LengthT OffsetLeftRail{this, "_OffsetLRail"};
    LengthT HeightDiffLeftRail{this, "_HDiffLRail"};
    LengthT OffsetRightRail{this, "_OffsetRRail"};
    LengthT HeightDiffRightRail{this, "_HDiffRRail"};
    LengthT HeightDiffLowerRail{this, "_HtDiffLowerRail"};
    LengthT HeightLowerRail{this, "_DefHgtLowerRail"};
    LengthT ActualCant{this, "_ActCant"};
    LengthT DesignCant{this, "_ActCantDesign"};
    LengthT CantOffset{this, "_ActCantOffset"};
    LengthT CantHeightDiff{this, "_ActCantHgtDiff"};
    LengthT DefinedCant{this, "_DefCantDesign"};
    LengthT PendulumLength{this, "_DefPendLength"};
    LengthT DefinedPendulumOffset{this, "_DefPendHos"};
    LengthT PendulumOffset{this, "_ActPendHos"};
    AngleT DefinedPendulumAngle{this, "_DefPendAngle"};
    AngleT PendulumAngle{this, "_ActPendAngle"};
    LengthT NominalGauge{this, "_DefNominalGauge"};
    LengthT SuperElevationBase{this, "_DefSuperElvBase"};
    TextT ReflectorHeightType{this, "_ReflectHtType", L"Plumbline"};
};

// In the point result of a fix point
struct SelectFixPointAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "VKRSelectFixPts"; }

    KeyT<RailT, short> RefRailFixPoint{this, "_RefRailFixPoint", RailT::Centre};
};
} // namespace VKR
