#pragma once

#include "Toolbox/RefCounter.h"

#include <memory>
#include <string>

namespace CVT {
class EllipsoidC;
class MapProjectionC;
class ProjectionC;
class TransformationSetC;
} // namespace CVT

namespace GMP {
class EnvelopeC;

// Immutable. The kinds are those of a position's reference system.
class SpatialReferenceC : public RefCountC {
public:
    virtual int GetSystemKind() const { return m_iSystemKind; }
    int GetDatumKind() const { return m_iDatumKind; }
    int GetHeightKind() const { return m_iHeightKind; }

    RefCountPtrC<SpatialReferenceC> WithHeightKind(int heightKind) const;
    bool IsEqual(const SpatialReferenceC&) const;

    // Null unless the reference has a projection of its own
    const CVT::MapProjectionC* GetMapProjection() const { return m_poProjection.get(); }

protected:
    SpatialReferenceC(int systemKind, int datumKind, int heightKind,
                      std::shared_ptr<const CVT::MapProjectionC> projection = nullptr);

private:
    int m_iSystemKind;
    int m_iDatumKind;
    int m_iHeightKind;
    std::shared_ptr<const CVT::MapProjectionC> m_poProjection;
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

// The way between WGS 84 and the local coordinates of a transformation set; copyable
class GeoTransformationSetC {
public:
    explicit GeoTransformationSetC(std::shared_ptr<const CVT::TransformationSetC> set = nullptr);
    const std::wstring& GetName() const;

    // The set's local grid
    const RefCountPtrC<SpatialReferenceC>& GetTargetSpatialReference() const { return m_poTarget; }

    const std::shared_ptr<const CVT::TransformationSetC>& GetTransformationSet() const { return m_poSet; }

private:
    std::shared_ptr<const CVT::TransformationSetC> m_poSet;
    RefCountPtrC<SpatialReferenceC> m_poTarget;
};

class CoordSysDefI : public RefCountC {
public:
    virtual const RefCountPtrC<SpatialReferenceC>& GetSpatialReference() const = 0;
    virtual const GeoTransformationSetC& GetGeoTransformationSet() const = 0;
};

// The active transformation set's local grid; never null
RefCountPtrC<CoordSysDefI> GetActiveCoordSysDef();

class ProjectionHelperC {
public:
    // A projection for calculations in metres round a place, given in longitude and latitude
    static RefCountPtrC<ProjectedCoordinateSystemC> CreateProjectedCoordinateSystem(const EnvelopeC& geographic);
};
} // namespace GMP
