#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/DisplayAttributes.h"
#include "Shapecalc/Geometry.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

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
    const StringC& GetFeatureId() const { return m_strFeatureId; }
    void SetFeatureId(const StringC& value) { Set(m_strFeatureId, value); }
    FeatureTypeT GetFeatureType() const { return m_eFeatureType; }
    void SetFeatureType(long value) { Set(m_eFeatureType, static_cast<FeatureTypeT>(value)); }
    double GetCreationTime() const { return m_dCreationTime; }
    void SetCreationTime(double value) { Set(m_dCreationTime, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }
    void SetStoredPointKind(long value) { Set(m_lStoredPointKind, value); }
    const SDI::DisplayAttributesC& GetDisplayAttributes() const { return m_oDisplayAttributes; }
    void SetDisplayAttributes(const SDI::DisplayAttributesC& value) { Set(m_oDisplayAttributes, value); }
    DbGenericResultC* GetGenericResult(const char* name);
    const DbGenericResultC* PeekGenericResult(const char* name = "") const;
    void SetGenericResult(const DbGenericResultC&);
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

    // Read from the file at the first call; null when there is none
    GMP::RefCountPtrC<GMP::GeometryBaseC> GetGeometry() const;

    void SetGeometry(const GMP::RefCountPtrC<GMP::GeometryBaseC>&);

    // Of the stored geometry; needs no geometry to be read
    long GetGeometryType() const { return m_lGeometryType; }

    const DbCodeInstanceSetC* GetCodeInstanceSet() const;
    const DbFeatureRelationSetC* GetParentFeatureRelationSet() const;
    const DbFeatureRelationSetC* GetChildFeatureRelationSet() const;

private:
    void Exchange(DbRowC& row) override;
    void Complete() const override;
    void WriteParts(ConnectionC& connection) override;
    void ForgetParts() override;
    StringC m_strFeatureId;
    FeatureTypeT m_eFeatureType = FT_Geometry;
    long m_lGeometryType = 0;
    mutable std::shared_ptr<const std::string> m_pstrGeometry; // as stored; null: not read yet
    mutable GMP::RefCountPtrC<GMP::GeometryBaseC> m_poGeometry;

    // What was copied from another feature has yet to be written.
    struct ChangedT {
        ChangedT() = default;
        ChangedT(const ChangedT&) : value(true) {}
        ChangedT& operator=(const ChangedT&)
        {
            value = true;
            return *this;
        }
        bool value = false;
    };
    ChangedT m_oGeometryChanged;
    double m_dCreationTime = 0;
    double m_dModificationTime = 0;
    long m_lStoredPointKind = 0;
    SDI::DisplayAttributesC m_oDisplayAttributes;
    unsigned long m_ulStatus = 0;
};

// A stringline in a layer
class DbFeatureRelationC : public DbObjectC {
public:
    enum RoleT : unsigned long { FR_Centreline = 4, FR_OutsideSurface = 8 };
    static DbFeatureRelationC* CreateFeatureRelation(DbDatabaseC*, const DbFeatureRelationC* prototype = nullptr);
    const DbFeatureRefC& GetParentFeature() const { return m_oParentFeature; }
    void SetParentFeature(const DbFeatureRefC& value) { Set(m_oParentFeature, value); }
    const DbFeatureRefC& GetChildFeature() const { return m_oChildFeature; }
    void SetChildFeature(const DbFeatureRefC& value) { Set(m_oChildFeature, value); }
    long GetChildSequenceNumber() const { return m_lChildSequenceNumber; }
    void SetChildSequenceNumber(long value) { Set(m_lChildSequenceNumber, value); }
    unsigned long GetRolesOfChildFlag() const { return m_ulRolesOfChildFlag; }
    void ModifyRolesOfChildFlag(unsigned long set, unsigned long clear) { Modify(m_ulRolesOfChildFlag, set, clear); }

private:
    void Exchange(DbRowC& row) override;
    DbFeatureRefC m_oParentFeature;
    DbFeatureRefC m_oChildFeature;
    long m_lChildSequenceNumber = 0;
    unsigned long m_ulRolesOfChildFlag = 0;
};
class DbRoadPathStationC : public DbObjectC {
public:
    static DbRoadPathStationC* CreateRoadPathStation(DbDatabaseC*, const DbRoadPathStationC* prototype = nullptr);
    const DbFeatureRefC& GetFeature() const { return m_oFeature; }
    void SetFeature(const DbFeatureRefC& value) { Set(m_oFeature, value); }
    unsigned long GetPathIndex() const { return m_ulPathIndex; }
    void SetPathIndex(unsigned long value) { Set(m_ulPathIndex, value); }
    double GetStartStation() const { return m_dStartStation; }
    void SetStartStation(double value) { Set(m_dStartStation, value); }
    double GetEndStation() const { return m_dEndStation; }
    void SetEndStation(double value) { Set(m_dEndStation, value); }

private:
    void Exchange(DbRowC& row) override;
    DbFeatureRefC m_oFeature;
    unsigned long m_ulPathIndex = 0;
    double m_dStartStation = 0;
    double m_dEndStation = 0;
};
class DbRoadStationEquationC : public DbObjectC {
public:
    static DbRoadStationEquationC* CreateRoadStationEquation(DbDatabaseC*,
                                                             const DbRoadStationEquationC* prototype = nullptr);
    const DbFeatureRefC& GetCentreline() const { return m_oCentreline; }
    void SetCentreline(const DbFeatureRefC& value) { Set(m_oCentreline, value); }
    long GetStationScopeId() const { return m_lStationScopeId; }
    void SetStationScopeId(long value) { Set(m_lStationScopeId, value); }
    long GetStationBack() const { return m_lStationBack; }
    void SetStationBack(long value) { Set(m_lStationBack, value); }
    long GetStationAhead() const { return m_lStationAhead; }
    void SetStationAhead(long value) { Set(m_lStationAhead, value); }

private:
    void Exchange(DbRowC& row) override;
    DbFeatureRefC m_oCentreline;
    long m_lStationScopeId = 0;
    long m_lStationBack = 0;
    long m_lStationAhead = 0;
};
class DbRoadStationingC : public DbObjectC {
public:
    static DbRoadStationingC* CreateRoadStationing(DbDatabaseC*, const DbRoadStationingC* prototype = nullptr);
    const DbFeatureRefC& GetPolyline() const { return m_oPolyline; }
    void SetPolyline(const DbFeatureRefC& value) { Set(m_oPolyline, value); }
    void SetSegmentNumber(long value) { Set(m_lSegmentNumber, value); }
    long GetStationFrom() const { return m_lStationFrom; }
    void SetStationFrom(long value) { Set(m_lStationFrom, value); }
    long GetStationTo() const { return m_lStationTo; }
    void SetStationTo(long value) { Set(m_lStationTo, value); }

private:
    void Exchange(DbRowC& row) override;
    DbFeatureRefC m_oPolyline;
    long m_lSegmentNumber = 0;
    long m_lStationFrom = 0;
    long m_lStationTo = 0;
};
class DbRoadSuperElevationC : public DbObjectC {
public:
    static DbRoadSuperElevationC* CreateRoadSuperElevation(DbDatabaseC*,
                                                           const DbRoadSuperElevationC* prototype = nullptr);
    const DbFeatureRefC& GetFeature() const { return m_oFeature; }
    void SetFeature(const DbFeatureRefC& value) { Set(m_oFeature, value); }
    double GetStation() const { return m_dStation; }
    void SetStation(double value) { Set(m_dStation, value); }
    double GetSuperElevation() const { return m_dSuperElevation; }
    void SetSuperElevation(double value) { Set(m_dSuperElevation, value); }
    double GetShiftRight() const { return m_dShiftRight; }
    void SetShiftRight(double value) { Set(m_dShiftRight, value); }
    double GetShiftHeight() const { return m_dShiftHeight; }
    void SetShiftHeight(double value) { Set(m_dShiftHeight, value); }

private:
    void Exchange(DbRowC& row) override;
    DbFeatureRefC m_oFeature;
    double m_dStation = 0;
    double m_dSuperElevation = 0;
    double m_dShiftRight = 0;
    double m_dShiftHeight = 0;
};
} // namespace ODM
