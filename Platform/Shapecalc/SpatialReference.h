#pragma once

#include "Toolbox/RefCounter.h"

#include <string>

namespace CVT {
class EllipsoidC;
class ProjectionC;
} // namespace CVT
namespace GMP {
class CoordSysDefI;
class EnvelopeC;
class GeoTransformationSetC;
class GeographicCoordinateSystemC;
class ProjectedCoordinateSystemC;
class ProjectionHelperC;
class SpatialReferenceC;
class UnknownCoordinateSystemC;
} // namespace GMP

namespace GMP {
// Immutable
class SpatialReferenceC : public RefCountC {
    // Values as in a position's reference system
public:
    virtual int GetSystemKind() const;
    int GetDatumKind() const;
    int GetHeightKind() const;

    RefCountPtrC<SpatialReferenceC> WithHeightKind(int heightKind) const;
    bool IsEqual(const SpatialReferenceC&) const;
};
class UnknownCoordinateSystemC : public SpatialReferenceC {
public:
    explicit UnknownCoordinateSystemC(int systemKind, int datumKind = 1, int heightKind = 0);
};
class GeographicCoordinateSystemC : public SpatialReferenceC {
public:
    explicit GeographicCoordinateSystemC(int datumKind = 0, int heightKind = 1);
};
class ProjectedCoordinateSystemC : public SpatialReferenceC {
public:
    ProjectedCoordinateSystemC(const CVT::ProjectionC&, const CVT::EllipsoidC&, int datumKind, int heightKind);
};

// Copyable
class GeoTransformationSetC {
public:
    const std::wstring& GetName() const;
    const RefCountPtrC<SpatialReferenceC>& GetTargetSpatialReference() const;
};

class CoordSysDefI : public RefCountC {
public:
    virtual const RefCountPtrC<SpatialReferenceC>& GetSpatialReference() const = 0;
    virtual const GeoTransformationSetC& GetGeoTransformationSet() const = 0;
};

// Never null
RefCountPtrC<CoordSysDefI> GetActiveCoordSysDef();

class ProjectionHelperC {
public:
    static RefCountPtrC<ProjectedCoordinateSystemC> CreateProjectedCoordinateSystem(const EnvelopeC& geographic);
};
} // namespace GMP
