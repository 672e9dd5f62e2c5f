#pragma once

#include "Jobstore/DbRecord.h"

// The application's records in the job. A surface and a volume are application records; the points of a surface are its
// point results. A key is there once it has been written.
namespace SUV {
inline constexpr unsigned long SURFACE_TYPE = 16003;
inline constexpr unsigned long VOLUME_TYPE = 16004;
inline constexpr const wchar_t* RECORD_NAME = L"Surfaces&Volumes";
inline constexpr const wchar_t* ENGINE_VERSION = L"0.8.9";
inline constexpr const char* ROLE_SURFACE = "Surface";
inline constexpr const char* ROLE_BOUNDARY = "Boundary";

using CountKeyT = ODM::DbRecordC::KeyT<unsigned long>;
using NumberKeyT = ODM::DbRecordC::PlainLengthT; // unless said otherwise

// Of a surface and of a volume
struct SurfaceAppSettingsAccessorC : ODM::DbRecordC {
    const char* GetAccessorName() const override { return "SurfaceAppSettingsAccessorC"; }

    TextT DTMJobName{this, "_S_V_DTMJobName"};
    KeyT<long> DTMJobDevice{this, "_S_V_DTMJobDev"};
};

struct SurfaceAppResultsAccessorC : ODM::DbRecordC {
    explicit SurfaceAppResultsAccessorC(ODM::DbApplicationC& surface) { AttachApplResult(&surface); }
    const char* GetAccessorName() const override { return "SurfaceAppResultsAccessorC"; }

    TextT DTMEngineVersion{this, "_S_V_EngineVer"};
    TextT SurfaceName{this, "_S_V_SurfaceName"};
    CountKeyT NoTotalPoints{this, "_S_V_TotalPts"};
    CountKeyT NoSurfacePoints{this, "_S_V_SurfacePts"};
    CountKeyT NoBoundaryPoints{this, "_S_V_BoundaryPts"};
    TextT LastAddedPointID{this, "_S_V_LastPtID"};
    NumberKeyT LastAddedPointDateTime{this, "_S_V_LastPtTime", ODM::ShownAsT::Time};
    KeyT<bool> TriangulationIsValid{this, "_S_V_DTMIsValid"};
    CountKeyT NoTriangles{this, "_S_V_NoTriangles"};
    NumberKeyT Area2D{this, "_S_V_Area2D", ODM::ShownAsT::Area};
    NumberKeyT Area3D{this, "_S_V_Area3D", ODM::ShownAsT::Area};
    NumberKeyT Perimeter2D{this, "_S_V_Perimeter2D"};
    NumberKeyT Perimeter3D{this, "_S_V_Perimeter3D"};
    NumberKeyT LongestTriangleSide2D{this, "_S_V_LongSide2D"};
    NumberKeyT LongestTriangleSide3D{this, "_S_V_LongSide3D"};
    NumberKeyT EastMin{this, "_S_V_MinEast"};
    NumberKeyT EastMax{this, "_S_V_MaxEast"};
    NumberKeyT NorthMin{this, "_S_V_MinNorth"};
    NumberKeyT NorthMax{this, "_S_V_MaxNorth"};
    NumberKeyT ElevationMin{this, "_S_V_MinElev"};
    NumberKeyT ElevationMax{this, "_S_V_MaxElev"};
    NumberKeyT VolumeToZeroHeight{this, "_S_V_VolToZeroHt", ODM::ShownAsT::Volume};
    PointT FirstBoundaryPoint{this, "_S_V_FirstBndPt"};
    PointT LastBoundaryPoint{this, "_S_V_LastBndPt"};

    // Proposed while such points are surveyed
    TextT SurfacePointCode{this, "_S_V_SurfPtCode", {}, NotInitially};
    TextT BoundaryPointCode{this, "_S_V_BndPtCode", {}, NotInitially};
};

// The boundary's order is in the unique ids of the neighbours' point results; 0 at its ends.
struct BoundaryPointResultsAccessorC : ODM::DbRecordC {
    explicit BoundaryPointResultsAccessorC(ODM::DbPointResultC& point) { AttachPointResult(&point); }
    const char* GetAccessorName() const override { return "BoundaryPointResultsAccessorC"; }

    CountKeyT NextPointResultUniqueId{this, "_S_V_NextPtRes"};
    CountKeyT PreviousPointResultUniqueId{this, "_S_V_PrevPtRes"};
};

struct VolumeAppResultsAccessorC : ODM::DbRecordC {
    explicit VolumeAppResultsAccessorC(ODM::DbApplicationC& volume) { AttachApplResult(&volume); }
    const char* GetAccessorName() const override { return "VolumeAppResultsAccessorC"; }

    TextT DTMEngineVersion{this, "_S_V_EngineVer"};
    TextT Method{this, "_S_V_Method"};
    TextT SurfaceName1{this, "_S_V_Surface1"};
    TextT RefPointID{this, "_S_V_RefPointID"};
    NumberKeyT ReferenceHeight{this, "_S_V_RefHeight"};
    NumberKeyT VolumeCut{this, "_S_V_VolumeCut", ODM::ShownAsT::Volume};
    NumberKeyT VolumeFill{this, "_S_V_VolumeFill", ODM::ShownAsT::Volume};
    NumberKeyT VolumeTotal{this, "_S_V_VolumeTotal", ODM::ShownAsT::Volume};
    NumberKeyT Area2DTotal{this, "_S_V_Area2DTotal", ODM::ShownAsT::Area};
    NumberKeyT Area3DTotal{this, "_S_V_Area3DTotal", ODM::ShownAsT::Area};
    NumberKeyT Perimeter2D{this, "_S_V_Perimeter2D"};
    NumberKeyT Perimeter3D{this, "_S_V_Perimeter3D"};
    NumberKeyT AverageThickness{this, "_S_V_AvgThicknes"};
};
} // namespace SUV
