#pragma once

namespace ABL {
class GridConverterC;
}
namespace GMP {
class GeoTransformationSetC;
class Point3DC;
} // namespace GMP
namespace SDI {
class PositionC;
}

namespace ABL {
// Value type
class GridConverterC {
public:
    // Plane grid about the point; for instruments without a local grid
    bool Initialize(const GMP::Point3DC& origin);

    bool IsInitialized() const;

    // Into the active local grid; uninitialised: local positions pass unchanged
    bool Convert(SDI::PositionC& position) const;

    // For GMP::GeometryC::Project into its target reference
    const GMP::GeoTransformationSetC& GetGeoTransformationSet() const;
};
} // namespace ABL
