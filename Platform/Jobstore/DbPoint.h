#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/GPSMeasData.h"
#include "Obsrecords/Position.h"
#include "Toolbox/Text.h"

namespace ODM {
// A point id with its codes; may carry several technical points
class DbAbstractPointC : public DbObjectC {
public:
    static DbAbstractPointC* CreateAbstractPoint(DbDatabaseC*, const DbAbstractPointC* prototype = nullptr);

    // At most 16 characters; longer: EK_InvalidArgument
    const StringC& GetPointId() const { return m_strPointId; }
    void SetPointId(const StringC& value);

    // 1 deleted
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

    const DbCodeInstanceSetC* GetCodeInstanceSet() const;
    const DbTechnicalPointSetC* GetTechnicalPointSet() const;

private:
    void Exchange(DbRowC& row) override;
    StringC m_strPointId;
    unsigned long m_ulStatus = 0;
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
    DbAbstractPointRefC GetAbstractPoint() const { return m_oAbstractPoint; }
    void SetAbstractPoint(const DbAbstractPointRefC& value) { Set(m_oAbstractPoint, value); }
    DbApplicationRefC GetCreatorApplication() const { return m_oCreatorApplication; }
    void SetCreatorApplication(const DbApplicationRefC& value) { Set(m_oCreatorApplication, value); }
    const SDI::PositionC& GetPosition() const { return m_oPosition; }
    void SetPosition(const SDI::PositionC& value) { Set(m_oPosition, value); }

    // The position's class
    long GetCoordinateClass() const { return m_oPosition.GetCoordinateClass(); }
    void SetCoordinateClass(long coordinateClass)
    {
        BeginChange();
        m_oPosition.SetCoordinateClass(coordinateClass);
    }

    double GetTimeStamp() const { return m_dTimeStamp; }
    void SetTimeStamp(double value) { Set(m_dTimeStamp, value); }
    unsigned long GetStatus() const { return m_ulStatus; }
    void ModifyStatus(unsigned long set, unsigned long clear) { Modify(m_ulStatus, set, clear); }

    // 1: not averaged
    unsigned long GetAveragingStatus() const { return m_ulAveragingStatus; }
    void ModifyAveragingStatus(unsigned long set, unsigned long clear) { Modify(m_ulAveragingStatus, set, clear); }

    bool HasGPSMeasData() const { return m_bGPSMeasData; }
    const SDI::GPSMeasDataC& GetGPSMeasData() const { return m_oGPSMeasData; }
    void SetGPSMeasData(const SDI::GPSMeasDataC& value)
    {
        Set(m_oGPSMeasData, value);
        m_bGPSMeasData = true;
    }
    const DbWMXMeasurementSetC* GetWMXMeasurementSet() const;
    DbGenericResultC* GetGenericResult(const char* name = ""); // the one that it has, whatever the name

private:
    void Exchange(DbRowC& row) override;
    DbAbstractPointRefC m_oAbstractPoint;
    DbApplicationRefC m_oCreatorApplication;
    SDI::PositionC m_oPosition;
    double m_dTimeStamp = 0;
    unsigned long m_ulStatus = 0;
    unsigned long m_ulAveragingStatus = 0;
    SDI::GPSMeasDataC m_oGPSMeasData;
    bool m_bGPSMeasData = false;
};
} // namespace ODM
