#pragma once

#include "Shapecalc/SpatialReference.h"

namespace GMP {
class Point3DC;
}
namespace SDI {
class PositionC;
}

namespace ABL {
// Takes positions into the local grid
class GridConverterC {
public:
    // Plane grid about the point; for instruments without a local grid
    bool Initialize(const GMP::Point3DC& origin);

    // Into the active local grid; uninitialised: local positions pass unchanged
    bool Convert(SDI::PositionC& position) const;

    // For GMP::GeometryC::Project into its target reference
    const GMP::GeoTransformationSetC& GetGeoTransformationSet() const;

private:
    GMP::GeoTransformationSetC m_oSet;
};
} // namespace ABL
