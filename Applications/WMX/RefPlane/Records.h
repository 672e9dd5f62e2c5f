#pragma once

#include "Jobstore/DbRecord.h"

// The application's records in the job. X, Y and Z are plane coordinates.
namespace REP {
enum class CoordTypeT : long { Plane = 0, Grid = 1 };
enum class OffsetDefKindT : long { None = 0, ByPoint = 1, ByValue = 2 };

// With the feature of a plane
struct PlaneSettingsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "REPPlaneSettings"; }

    // In spite of its key, the point lies on the negative side.
    PointT SidePoint{this, "_+SidePointRef"};
    KeyT<CoordTypeT, long> CoordType{this, "_CoordType", CoordTypeT::Grid};
    PointT OriginPoint{this, "_OriginPointRef", {}, NotInitially};
    LengthT OriginLocalX{this, "_OriginLocalX"};
    LengthT OriginLocalZ{this, "_OriginLocalZ"};
    KeyT<OffsetDefKindT, long> OffsetDefKind{this, "_OffsetDefKind"};
    PointT OffsetPoint{this, "_OffsetPointRef"};
    LengthT OffsetVal{this, "_OffsetVal", 0, NotInitially};
};

// With the record of a task: the plane as it was used
struct ApplSettingsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "REPApplSettings"; }

    AsciiT TaskName{this, "_TaskName"};
    LengthT StationX{this, "_StationX"};
    LengthT StationY{this, "_StationY"};
    LengthT StationZ{this, "_StationZ"};
    TextT PlaneId{this, "_PlaneID"};
    LengthT DeltaDLimit{this, "_DeltaDLimit"};
    LengthT DeltaDMax{this, "_DeltaDMax"};
    LengthT StdDev{this, "_StdDev"};
    KeyT<unsigned long> NoOfPoints{this, "_NoOfPnts"};
    TextT OriginPntId{this, "_OriginPntID"};
    LengthT OriginX{this, "_OriginPntX"};
    LengthT OriginY{this, "_OriginPntY"};
    LengthT OriginZ{this, "_OriginPntZ"};
    PointT OffsetPoint{this, "_OffsetPntRef"};
    LengthT OffsetValue{this, "_OffsetValue"};
};

// With the record of a scan
struct ScanningInfoAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "REPScanningInfo"; }

    LengthT GridHzX{this, "_HzXGrid"};
    LengthT GridUpZ{this, "_UpZGrid"};
    KeyT<unsigned long> ScannedCount{this, "_NoPntsScanned", 0, NotInitially};
    KeyT<unsigned long> SkippedCount{this, "_NoPntsSkipped", 0, NotInitially};

    // Corners 1 and 2
    IndexedT<LengthT> PerimeterX{this, "_Perimeter%dX"};
    IndexedT<LengthT> PerimeterY{this, "_Perimeter%dY"};
    IndexedT<LengthT> PerimeterZ{this, "_Perimeter%dZ"};
    IndexedT<LengthT> PerimeterE{this, "_Perimeter%dE"};
    IndexedT<LengthT> PerimeterN{this, "_Perimeter%dN"};
    IndexedT<LengthT> PerimeterH{this, "_Perimeter%dH"};
};

struct PlaneCoordsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;

    LengthT X{this, "_XCoordinate"};
    LengthT Y{this, "_YCoordinate"};
    LengthT Z{this, "_ZCoordinate"};
};

// A point that defines the plane. Yes and no are in the instrument's language.
struct PlaneDefPntsAccessorC : PlaneCoordsAccessorC {
    using PlaneCoordsAccessorC::PlaneCoordsAccessorC;
    const char* GetAccessorName() const override { return "REPPlaneDefPnts"; }

    TextT UseFlag{this, "_UseFlag", {}, Initially(L"Yes")};
    TextT OutOfLimit{this, "_OutOfLimit", {}, Initially(L"No")};
    LengthT DeltaD{this, "_DeltaDFromPlane"};
};

// A measured or compared point. On a vertical plane it has no height difference.
struct MeasurePntsResultAccessorC : PlaneCoordsAccessorC {
    using PlaneCoordsAccessorC::PlaneCoordsAccessorC;
    const char* GetAccessorName() const override { return "REPMeasurePnts"; }

    LengthT DeltaD{this, "_DeltaD"};
    LengthT DeltaHt{this, "_DeltaHt"};
};

struct ScanningPntsResultAccessorC : MeasurePntsResultAccessorC {
    using MeasurePntsResultAccessorC::MeasurePntsResultAccessorC;
    const char* GetAccessorName() const override { return "REPScanningRes"; }

    // The place in the order of the scan, from 1; skipped points count
    KeyT<unsigned long> Counter{this, "_Counter"};
};
} // namespace REP
