#pragma once

#include "Applications/Common/COGO/Geometry/Points.h"

#include <complex>
#include <vector>

namespace COG {
// Easting and northing
using PlaceT = std::complex<double>;

// Positive when the second points to the left of the first
inline double Cross(PlaceT a, PlaceT b)
{
    return a.real() * b.imag() - a.imag() * b.real();
}

// The part of the way from a to b at which it comes nearest to the place
double FindNearest(PlaceT a, PlaceT b, PlaceT place);

struct VertexT {
    PlaceT place;
    double height = NAN;

    // False: it only follows a curve
    bool isCorner = true;

    // Two without height are the same.
    bool operator==(const VertexT& other) const
    {
        return place == other.place && isCorner == other.isCorner &&
               (height == other.height || (std::isnan(height) && std::isnan(other.height)));
    }
};

// Round a parcel in either sense; the first vertex is not repeated.
struct BoundaryT {
    std::vector<VertexT> vertices;
    SDI::CrsC::HeightKindT heightKind = SDI::CrsC::HK_Orthometric;

    PositionC ToPosition(const VertexT&) const;
};

double CalcArea(const std::vector<VertexT>& ring);

// Throws unless it encloses an area and nowhere crosses or touches itself.
void CheckBoundaryCrossing(const BoundaryT&);

// Length in the grid / length of the kind, at the centroid and the height of the first corner
double CalcScaleFactor(const BoundaryT&, KindT);
} // namespace COG
