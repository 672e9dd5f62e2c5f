#pragma once

#include "Jobstore/DbCoordParams.h"
#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/CoordinateQuality.h"
#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Toolbox/Text.h"

#include <string>

namespace ODM {
// A coordinate system; the first set of a job is the job's own
class DbTransformationSetC : public DbObjectC {
public:
    enum KindT : long { TS_None = 0, TS_Classic3D = 1, TS_OneStep = 2, TS_TwoStep = 3 };
    static DbTransformationSetC* CreateTransformationSet(DbDatabaseC*, const DbTransformationSetC* prototype = nullptr);
    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    KindT GetKind() const { return m_eKind; }
    void SetKind(long value) { Set(m_eKind, static_cast<KindT>(value)); }
    long GetResidualDistributionKind() const { return m_lResidualDistributionKind; }
    void SetResidualDistributionKind(long value) { Set(m_lResidualDistributionKind, value); }
    void SetTargetDatum(long value) { Set(m_lTargetDatum, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }
    const DbEllipsoidRefC& GetReferenceEllipsoid() const { return m_oReferenceEllipsoid; }
    void SetReferenceEllipsoid(const DbEllipsoidRefC& value) { Set(m_oReferenceEllipsoid, value); }
    const DbProjectionRefC& GetProjection() const { return m_oProjection; }
    void SetProjection(const DbProjectionRefC& value) { Set(m_oProjection, value); }
    const DbGeoidModelRefC& GetGeoidModel() const { return m_oGeoidModel; }
    void SetGeoidModel(const DbGeoidModelRefC& value) { Set(m_oGeoidModel, value); }
    const DbCSCSModelRefC& GetCSCSModel() const { return m_oCSCSModel; }
    void SetCSCSModel(const DbCSCSModelRefC& value) { Set(m_oCSCSModel, value); }
    const DbTransformationRefC& GetDatumTransformation() const { return m_oDatumTransformation; }
    void SetDatumTransformation(const DbTransformationRefC& value) { Set(m_oDatumTransformation, value); }
    const DbTransformationRefC& GetProjectedTransformation() const { return m_oProjectedTransformation; }
    void SetProjectedTransformation(const DbTransformationRefC& value) { Set(m_oProjectedTransformation, value); }
    const DbTransformationRefC& GetLocalTransformation() const { return m_oLocalTransformation; }
    void SetLocalTransformation(const DbTransformationRefC& value) { Set(m_oLocalTransformation, value); }
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

private:
    void Exchange(DbRowC& row) override;
    StringC m_strName;
    KindT m_eKind{};
    long m_lResidualDistributionKind = 0;
    long m_lTargetDatum = 0;
    double m_dModificationTime = 0;
    DbEllipsoidRefC m_oReferenceEllipsoid;
    DbProjectionRefC m_oProjection;
    DbGeoidModelRefC m_oGeoidModel;
    DbCSCSModelRefC m_oCSCSModel;
    DbTransformationRefC m_oDatumTransformation;
    DbTransformationRefC m_oProjectedTransformation;
    DbTransformationRefC m_oLocalTransformation;
    unsigned long m_ulStatus = 0;
};
class DbTransformationC : public DbObjectC {
public:
    enum KindT : long {
        TK_None = 0,
        TK_Helmert3D = 1,
        TK_Helmert2D = 2,
        TK_Affine2D = 3,
        TK_Approx1D = 4,
        TK_Hybrid3D = 5,
        TK_AffineCol3D = 6
    };
    static DbTransformationC* CreateTransformation(DbDatabaseC*, const DbTransformationC* prototype = nullptr);

    // Follows from the parameters
    long GetTransformationKind() const { return m_oParameters.GetKind(); }

    // Null when there are none; the setter copies
    const DbTrfParamC* GetTransformationParameters() const { return m_oParameters.Get(); }
    void SetTransformationParameters(const DbTrfParamC& parameters);

    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }

    // 1: part of another transformation, not offered by itself
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

    const DbControlPointPairSetC* GetControlPointPairSet() const;

private:
    void Exchange(DbRowC& row) override;
    DbParametersT<DbTrfParamC> m_oParameters;
    StringC m_strName;
    double m_dModificationTime = 0;
    unsigned long m_ulStatus = 0;
};
class DbProjectionC : public DbObjectC {
public:
    static DbProjectionC* CreateProjection(DbDatabaseC*, const DbProjectionC* prototype = nullptr);
    long GetProjectionKind() const { return m_oParameters.GetKind(); }

    // Null when there are none; the setter copies
    const DbPrjParamC* GetProjectionParameters() const { return m_oParameters.Get(); }
    void SetProjectionParameters(const DbPrjParamC& parameters) { Set(m_oParameters, parameters); }
    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }

    // 2: belongs to one coordinate system, not offered
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

private:
    void Exchange(DbRowC& row) override;
    DbParametersT<DbPrjParamC> m_oParameters;
    StringC m_strName;
    double m_dModificationTime = 0;
    unsigned long m_ulStatus = 0;
};
class DbEllipsoidC : public DbObjectC {
public:
    static DbEllipsoidC* CreateEllipsoid(DbDatabaseC*, const DbEllipsoidC* prototype = nullptr);
    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    double GetSemiMajorAxis() const { return m_dSemiMajorAxis; }
    void SetSemiMajorAxis(double value) { Set(m_dSemiMajorAxis, value); }
    double GetFlattening() const { return m_dFlattening; }
    void SetFlattening(double value) { Set(m_dFlattening, value); }
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

private:
    void Exchange(DbRowC& row) override;
    StringC m_strName;
    double m_dSemiMajorAxis = 0;
    double m_dFlattening = 0;
    double m_dLastModifiedTime = 0;
    unsigned long m_ulStatus = 0;
};
class DbGeoidModelC : public DbObjectC {
public:
    static DbGeoidModelC* CreateGeoidModel(DbDatabaseC*, const DbGeoidModelC* prototype = nullptr);
    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    const std::string& GetFileName() const { return m_strFileName; }
    void SetFileName(const std::string& value) { Set(m_strFileName, value); }
    const std::string& GetOriginalFileName() const { return m_strOriginalFileName; }
    void SetOriginalFileName(const std::string& value) { Set(m_strOriginalFileName, value); }
    long GetSystemKind() const { return m_lSystemKind; }
    void SetSystemKind(long value) { Set(m_lSystemKind, value); }
    long GetDatumKind() const { return m_lDatumKind; }
    void SetDatumKind(long value) { Set(m_lDatumKind, value); }

private:
    void Exchange(DbRowC& row) override;
    StringC m_strName;
    std::string m_strFileName;
    std::string m_strOriginalFileName;
    long m_lSystemKind = 0;
    long m_lDatumKind = 0;
};
class DbCSCSModelC : public DbObjectC {
public:
    static DbCSCSModelC* CreateCSCSModel(DbDatabaseC*, const DbCSCSModelC* prototype = nullptr);
    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    const std::string& GetFileName() const { return m_strFileName; }
    void SetFileName(const std::string& value) { Set(m_strFileName, value); }
    const std::string& GetOriginalFileName() const { return m_strOriginalFileName; }
    void SetOriginalFileName(const std::string& value) { Set(m_strOriginalFileName, value); }
    long GetModelKind() const { return m_lModelKind; }
    void SetModelKind(long value) { Set(m_lModelKind, value); }

private:
    void Exchange(DbRowC& row) override;
    StringC m_strName;
    std::string m_strFileName;
    std::string m_strOriginalFileName;
    long m_lModelKind = 0;
};

// Value
class DbTransformationControlPointC {
public:
    const StringC& GetPointId() const { return m_strPointId; }
    void SetPointId(const StringC& value) { m_strPointId = value; }
    long GetCoordinateClass() const { return m_lCoordinateClass; }
    void SetCoordinateClass(long value) { m_lCoordinateClass = value; }
    const SDI::CrsC& GetCRS() const { return m_oCRS; }
    void SetCRS(const SDI::CrsC& value) { m_oCRS = value; }
    const SDI::CoordinatePointC& GetCoords() const { return m_oCoords; }
    void SetCoords(const SDI::CoordinatePointC& value) { m_oCoords = value; }
    const SDI::CoordinateQualityC& GetQuality() const { return m_oQuality; }
    void SetQuality(const SDI::CoordinateQualityC& value) { m_oQuality = value; }

private:
    StringC m_strPointId;
    long m_lCoordinateClass = 0;
    SDI::CrsC m_oCRS;
    SDI::CoordinatePointC m_oCoords;
    SDI::CoordinateQualityC m_oQuality;
};
class DbControlPointPairC : public DbObjectC {
public:
    static DbControlPointPairC* CreateControlPointPair(DbDatabaseC*, const DbControlPointPairC* prototype = nullptr);
    const DbTransformationRefC& GetTransformation() const { return m_oTransformation; }
    void SetTransformation(const DbTransformationRefC& value) { Set(m_oTransformation, value); }
    const DbTransformationControlPointC& GetSourcePoint() const { return m_oSourcePoint; }
    void SetSourcePoint(const DbTransformationControlPointC& value) { Set(m_oSourcePoint, value); }
    const DbTransformationControlPointC& GetDestinationPoint() const { return m_oDestinationPoint; }
    void SetDestinationPoint(const DbTransformationControlPointC& value) { Set(m_oDestinationPoint, value); }
    const SDI::CoordinatePointC& GetDestinationResidual() const { return m_oDestinationResidual; }
    void SetDestinationResidual(const SDI::CoordinatePointC& value) { Set(m_oDestinationResidual, value); }

    // 1 used for position, 2 for height
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

private:
    void Exchange(DbRowC& row) override;
    DbTransformationRefC m_oTransformation;
    DbTransformationControlPointC m_oSourcePoint;
    DbTransformationControlPointC m_oDestinationPoint;
    SDI::CoordinatePointC m_oDestinationResidual;
    unsigned long m_ulStatus = 0;
};
} // namespace ODM
