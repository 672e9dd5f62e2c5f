#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbAbstractPointC;
class DbDatabaseC;
class DbGenericResultC;
class DbTechnicalPointC;
} // namespace ODM
namespace SDI {
class GPSMeasDataC;
class PositionC;
} // namespace SDI

namespace ODM {
// A point id with its codes; may carry several technical points
class DbAbstractPointC : public DbObjectC {
public:
    static DbAbstractPointC* CreateAbstractPoint(DbDatabaseC*, const DbAbstractPointC* prototype = nullptr);

    // At most 16 characters; longer: EK_InvalidArgument
    const StringC& GetPointId() const;
    void SetPointId(const StringC& id);

    // 1 deleted
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);

    const DbCodeInstanceSetC* GetCodeInstanceSet() const;
    const DbTechnicalPointSetC* GetTechnicalPointSet() const;
};

// One position of a point
class DbTechnicalPointC : public DbObjectC {
public:
    // Names chosen
    enum StatusT : unsigned long {
        TPS_Deleted = 1,
        TPS_ToStake = 4,
        TPS_Staked = 8,
        TPS_SetupPoint = 32,
        TPS_SetAzimuth = 512
    };

    static DbTechnicalPointC* CreateTechnicalPoint(DbDatabaseC*, const DbTechnicalPointC* prototype = nullptr);
    DbAbstractPointRefC GetAbstractPoint() const;
    void SetAbstractPoint(const DbAbstractPointRefC&);
    DbApplicationRefC GetCreatorApplication() const;
    void SetCreatorApplication(const DbApplicationRefC&);
    const SDI::PositionC& GetPosition() const;
    void SetPosition(const SDI::PositionC&);

    // The position's class
    long GetCoordinateClass() const;
    void SetCoordinateClass(long coordinateClass);

    double GetTimeStamp() const;
    void SetTimeStamp(double mjd);
    unsigned long GetStatus() const;
    void ModifyStatus(unsigned long set, unsigned long clear);

    // 1: not averaged
    unsigned long GetAveragingStatus() const;
    void ModifyAveragingStatus(unsigned long set, unsigned long clear);

    bool HasGPSMeasData() const;
    const SDI::GPSMeasDataC& GetGPSMeasData() const;
    void SetGPSMeasData(const SDI::GPSMeasDataC&);
    const DbWMXMeasurementSetC* GetWMXMeasurementSet() const;
    DbGenericResultC* GetGenericResult(const char* name = "");
};
} // namespace ODM
