#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

namespace GMP {
class GeometryBaseC;
}
namespace ODM {
class DbDatabaseC;
class DbFeatureC;
class DbFeatureRelationC;
class DbGenericResultC;
class DbRoadPathStationC;
class DbRoadStationEquationC;
class DbRoadStationingC;
class DbRoadSuperElevationC;
} // namespace ODM
namespace SDI {
class DisplayAttributesC;
}

namespace ODM {
// Line, area, layer, plane or terrain model
class DbFeatureC : public DbObjectC {
public:
    enum FeatureTypeT : long { FT_None = 0, FT_Geometry = 1, FT_Layer = 2, FT_Plane = 6 };

    // Names chosen
    enum StatusT : unsigned long {
        FS_VertexPoints = 4 /*vertices are job points*/,
        FS_Auxiliary = 128 /*not among lines and areas*/
    };

    static DbFeatureC* CreateFeature(DbDatabaseC*, const DbFeatureC* prototype = nullptr);
    const StringC& GetFeatureId() const;
    void SetFeatureId(const StringC&);
    FeatureTypeT GetFeatureType() const;
    void SetFeatureType(long);
    double GetCreationTime() const;
    void SetCreationTime(double);
    double GetModificationTime() const;
    void SetModificationTime(double);
    long GetStoredPointKind() const;
    void SetStoredPointKind(long);
    const SDI::DisplayAttributesC& GetDisplayAttributes() const;
    void SetDisplayAttributes(const SDI::DisplayAttributesC&);
    DbGenericResultC* GetGenericResult(const char* name);
    const DbGenericResultC* PeekGenericResult(const char* name = "") const;
    void SetGenericResult(const DbGenericResultC&);
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);

    // Read from the file at the first call; null when there is none
    GMP::RefCountPtrC<GMP::GeometryBaseC> GetGeometry() const;

    void SetGeometry(const GMP::RefCountPtrC<GMP::GeometryBaseC>&);

    // Of the stored geometry; needs no geometry to be read
    long GetGeometryType() const;

    const DbCodeInstanceSetC* GetCodeInstanceSet() const;
    const DbFeatureRelationSetC* GetParentFeatureRelationSet() const;
    const DbFeatureRelationSetC* GetChildFeatureRelationSet() const;
};

// A stringline in a layer
class DbFeatureRelationC : public DbObjectC {
public:
    enum RoleT : unsigned long { FR_Centreline = 4, FR_OutsideSurface = 8 };
    static DbFeatureRelationC* CreateFeatureRelation(DbDatabaseC*, const DbFeatureRelationC* prototype = nullptr);
    const DbFeatureRefC& GetParentFeature() const;
    void SetParentFeature(const DbFeatureRefC&);
    const DbFeatureRefC& GetChildFeature() const;
    void SetChildFeature(const DbFeatureRefC&);
    long GetChildSequenceNumber() const;
    void SetChildSequenceNumber(long);
    unsigned long GetRolesOfChildFlag() const;
    void ModifyRolesOfChildFlag(unsigned long set, unsigned long clear);
};
class DbRoadPathStationC : public DbObjectC {
public:
    static DbRoadPathStationC* CreateRoadPathStation(DbDatabaseC*, const DbRoadPathStationC* prototype = nullptr);
    const DbFeatureRefC& GetFeature() const;
    void SetFeature(const DbFeatureRefC&);
    unsigned long GetPathIndex() const;
    void SetPathIndex(unsigned long);
    double GetStartStation() const;
    void SetStartStation(double);
    double GetEndStation() const;
    void SetEndStation(double);
};
class DbRoadStationEquationC : public DbObjectC {
public:
    static DbRoadStationEquationC* CreateRoadStationEquation(DbDatabaseC*,
                                                             const DbRoadStationEquationC* prototype = nullptr);
    const DbFeatureRefC& GetCentreline() const;
    void SetCentreline(const DbFeatureRefC&);
    long GetStationScopeId() const;
    void SetStationScopeId(long);
    long GetStationBack() const;
    void SetStationBack(long);
    long GetStationAhead() const;
    void SetStationAhead(long);
};
class DbRoadStationingC : public DbObjectC {
public:
    static DbRoadStationingC* CreateRoadStationing(DbDatabaseC*, const DbRoadStationingC* prototype = nullptr);
    const DbFeatureRefC& GetPolyline() const;
    void SetPolyline(const DbFeatureRefC&);
    long GetSegmentNumber() const;
    void SetSegmentNumber(long);
    long GetStationFrom() const;
    void SetStationFrom(long);
    long GetStationTo() const;
    void SetStationTo(long);
};
class DbRoadSuperElevationC : public DbObjectC {
public:
    static DbRoadSuperElevationC* CreateRoadSuperElevation(DbDatabaseC*,
                                                           const DbRoadSuperElevationC* prototype = nullptr);
    const DbFeatureRefC& GetFeature() const;
    void SetFeature(const DbFeatureRefC&);
    double GetStation() const;
    void SetStation(double);
    double GetSuperElevation() const;
    void SetSuperElevation(double);
    double GetShiftRight() const;
    void SetShiftRight(double);
    double GetShiftHeight() const;
    void SetShiftHeight(double);
};
} // namespace ODM
