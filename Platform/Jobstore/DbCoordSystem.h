#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Toolbox/Text.h"

#include <string>

namespace ODM {
class DbCSCSModelC;
class DbControlPointPairC;
class DbDatabaseC;
class DbEllipsoidC;
class DbGeoidModelC;
class DbPrjParamC;
class DbProjectionC;
class DbTransformationC;
class DbTransformationControlPointC;
class DbTransformationSetC;
class DbTrfParamC;
} // namespace ODM
namespace SDI {
class CoordinateQualityC;
}

namespace ODM {
// A coordinate system; the first set of a job is the job's own
class DbTransformationSetC : public DbObjectC {
public:
    enum KindT : long { TS_None = 0, TS_Classic3D = 1, TS_OneStep = 2, TS_TwoStep = 3 };
    static DbTransformationSetC* CreateTransformationSet(DbDatabaseC*, const DbTransformationSetC* prototype = nullptr);
    const StringC& GetName() const;
    void SetName(const StringC&);
    KindT GetKind() const;
    void SetKind(long);
    long GetResidualDistributionKind() const;
    void SetResidualDistributionKind(long);
    long GetTargetDatum() const;
    void SetTargetDatum(long);
    double GetModificationTime() const;
    void SetModificationTime(double);
    const DbEllipsoidRefC& GetReferenceEllipsoid() const;
    void SetReferenceEllipsoid(const DbEllipsoidRefC&);
    const DbProjectionRefC& GetProjection() const;
    void SetProjection(const DbProjectionRefC&);
    const DbGeoidModelRefC& GetGeoidModel() const;
    void SetGeoidModel(const DbGeoidModelRefC&);
    const DbCSCSModelRefC& GetCSCSModel() const;
    void SetCSCSModel(const DbCSCSModelRefC&);
    const DbTransformationRefC& GetDatumTransformation() const;
    void SetDatumTransformation(const DbTransformationRefC&);
    const DbTransformationRefC& GetProjectedTransformation() const;
    void SetProjectedTransformation(const DbTransformationRefC&);
    const DbTransformationRefC& GetLocalTransformation() const;
    void SetLocalTransformation(const DbTransformationRefC&);
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);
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
    long GetTransformationKind() const;

    // Copies
    const DbTrfParamC* GetTransformationParameters() const;
    void SetTransformationParameters(const DbTrfParamC&);

    const StringC& GetName() const;
    void SetName(const StringC&);
    double GetModificationTime() const;
    void SetModificationTime(double);

    // 1: part of another transformation, not offered by itself
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);

    const DbControlPointPairSetC* GetControlPointPairSet() const;
};
class DbProjectionC : public DbObjectC {
public:
    static DbProjectionC* CreateProjection(DbDatabaseC*, const DbProjectionC* prototype = nullptr);
    long GetProjectionKind() const;
    const DbPrjParamC* GetProjectionParameters() const;
    void SetProjectionParameters(const DbPrjParamC&);
    const StringC& GetName() const;
    void SetName(const StringC&);
    double GetModificationTime() const;
    void SetModificationTime(double);

    // 2: belongs to one coordinate system, not offered
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);
};
class DbEllipsoidC : public DbObjectC {
public:
    static DbEllipsoidC* CreateEllipsoid(DbDatabaseC*, const DbEllipsoidC* prototype = nullptr);
    const StringC& GetName() const;
    void SetName(const StringC&);
    double GetSemiMajorAxis() const;
    void SetSemiMajorAxis(double);
    double GetFlattening() const;
    void SetFlattening(double);
    double GetLastModifiedTime() const;
    void SetLastModifiedTime(double);
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);
};
class DbGeoidModelC : public DbObjectC {
public:
    static DbGeoidModelC* CreateGeoidModel(DbDatabaseC*, const DbGeoidModelC* prototype = nullptr);
    const StringC& GetName() const;
    void SetName(const StringC&);
    const std::string& GetFileName() const;
    void SetFileName(const std::string&);
    const std::string& GetOriginalFileName() const;
    void SetOriginalFileName(const std::string&);
    long GetSystemKind() const;
    void SetSystemKind(long);
    long GetDatumKind() const;
    void SetDatumKind(long);
};
class DbCSCSModelC : public DbObjectC {
public:
    static DbCSCSModelC* CreateCSCSModel(DbDatabaseC*, const DbCSCSModelC* prototype = nullptr);
    const StringC& GetName() const;
    void SetName(const StringC&);
    const std::string& GetFileName() const;
    void SetFileName(const std::string&);
    const std::string& GetOriginalFileName() const;
    void SetOriginalFileName(const std::string&);
    long GetModelKind() const;
    void SetModelKind(long);
};

// Value
class DbTransformationControlPointC {
public:
    const StringC& GetPointId() const;
    void SetPointId(const StringC&);
    long GetCoordinateClass() const;
    void SetCoordinateClass(long);
    const SDI::CrsC& GetCRS() const;
    void SetCRS(const SDI::CrsC&);
    const SDI::CoordinatePointC& GetCoords() const;
    void SetCoords(const SDI::CoordinatePointC&);
    const SDI::CoordinateQualityC& GetQuality() const;
    void SetQuality(const SDI::CoordinateQualityC&);
};
class DbControlPointPairC : public DbObjectC {
public:
    static DbControlPointPairC* CreateControlPointPair(DbDatabaseC*, const DbControlPointPairC* prototype = nullptr);
    const DbTransformationRefC& GetTransformation() const;
    void SetTransformation(const DbTransformationRefC&);
    const DbTransformationControlPointC& GetSourcePoint() const;
    void SetSourcePoint(const DbTransformationControlPointC&);
    const DbTransformationControlPointC& GetDestinationPoint() const;
    void SetDestinationPoint(const DbTransformationControlPointC&);
    const SDI::CoordinatePointC& GetDestinationResidual() const;
    void SetDestinationResidual(const SDI::CoordinatePointC&);

    // 1 used for position, 2 for height
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);
};
} // namespace ODM
