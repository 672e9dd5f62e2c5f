#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"

namespace ODM {
class DbDatabaseC;
class DbGenericResultC;
class DbGpsReferenceStationC;
class DbInstrumentInfoC;
class DbWMXCalibrationC;
class DbWMXCorrectionC;
class DbWMXInstrumentSetupC;
class DbWMXMeasurementC;
} // namespace ODM
namespace SDI {
class GPSAntHeightC;
class GPSMeasDataC;
class InstrumentInfoDataC;
class WMXCalibrationDataC;
class WMXCorrectionDataC;
class WMXMeasDataC;
class WMXSetupDataC;
} // namespace SDI

namespace ODM {
class DbWMXMeasurementC : public DbObjectC {
public:
    enum MeasurementPurposeKindT : long { MP_Normal = 0, MP_Setup = 1 };
    static DbWMXMeasurementC* CreateWMXMeasurement(DbDatabaseC*, const DbWMXMeasurementC* prototype = nullptr);
    const SDI::WMXMeasDataC& GetWMXMeasData() const;
    void SetWMXMeasData(const SDI::WMXMeasDataC&);
    const DbTechnicalPointRefC& GetResultTechPoint() const;
    void SetResultTechPoint(const DbTechnicalPointRefC&);
    const DbApplicationRefC& GetApplication() const;
    void SetApplication(const DbApplicationRefC&);
    const DbWMXInstrumentSetupRefC& GetWMXInstrumentSetup() const;
    void SetWMXInstrumentSetup(const DbWMXInstrumentSetupRefC&);
    const DbWMXCorrectionRefC& GetWMXCorrection() const;
    void SetWMXCorrection(const DbWMXCorrectionRefC&);
    const DbWMXCalibrationRefC& GetWMXCalibration() const;
    void SetWMXCalibration(const DbWMXCalibrationRefC&);
    MeasurementPurposeKindT GetMeasurementPurpose() const;
    void SetMeasurementPurpose(long);

    // Stores a copy
    const DbGenericResultC* GetMeasurementResult() const;
    void SetMeasurementResult(const DbGenericResultC& result);
};
class DbWMXInstrumentSetupC : public DbObjectC {
public:
    static DbWMXInstrumentSetupC* CreateWMXInstrumentSetup(DbDatabaseC*,
                                                           const DbWMXInstrumentSetupC* prototype = nullptr);
    const SDI::WMXSetupDataC& GetWMXSetupData() const;
    void SetWMXSetupData(const SDI::WMXSetupDataC&);
    const DbTechnicalPointRefC& GetStationTechPoint() const;
    void SetStationTechPoint(const DbTechnicalPointRefC&);
    const DbTechnicalPointRefC& GetSourceStationTechPoint() const;
    void SetSourceStationTechPoint(const DbTechnicalPointRefC&);
    const DbTechnicalPointRefC& GetBackSideTechPoint() const;
    void SetBackSideTechPoint(const DbTechnicalPointRefC&);
    const DbInstrumentInfoRefC& GetInstrumentInfo() const;
    void SetInstrumentInfo(const DbInstrumentInfoRefC&);
    double GetModificationTime() const;
    void SetModificationTime(double);
};
class DbWMXCorrectionC : public DbObjectC {
public:
    static DbWMXCorrectionC* CreateWMXCorrection(DbDatabaseC*, const DbWMXCorrectionC* prototype = nullptr);
    const SDI::WMXCorrectionDataC& GetWMXCorrectionData() const;
    void SetWMXCorrectionData(const SDI::WMXCorrectionDataC&);
    double GetModificationTime() const;
    void SetModificationTime(double);
};
class DbWMXCalibrationC : public DbObjectC {
public:
    static DbWMXCalibrationC* CreateWMXCalibration(DbDatabaseC*, const DbWMXCalibrationC* prototype = nullptr);
    const SDI::WMXCalibrationDataC& GetWMXCalibrationData() const;
    void SetWMXCalibrationData(const SDI::WMXCalibrationDataC&);
    const DbInstrumentInfoRefC& GetInstrumentInfo() const;
    void SetInstrumentInfo(const DbInstrumentInfoRefC&);
};
class DbInstrumentInfoC : public DbObjectC {
public:
    static DbInstrumentInfoC* CreateInstrumentInfo(DbDatabaseC*, const DbInstrumentInfoC* prototype = nullptr);
    const SDI::InstrumentInfoDataC& GetInstrumentInfoData() const;
    void SetInstrumentInfoData(const SDI::InstrumentInfoDataC&);
    long GetInstrumentGroup() const;
    void SetInstrumentGroup(long);
};
class DbGpsReferenceStationC : public DbObjectC {
public:
    static DbGpsReferenceStationC* CreateGpsReferenceStation(DbDatabaseC*,
                                                             const DbGpsReferenceStationC* prototype = nullptr);

    // Null: not in the job
    static DbGpsReferenceStationRefC CreateRefForGPSMeasData(const DbDatabaseC*, const SDI::GPSMeasDataC&);

    const DbTechnicalPointRefC& GetStationPoint() const;
    void SetStationPoint(const DbTechnicalPointRefC&);
    const SDI::GPSAntHeightC& GetAntennaHeight() const;
    void SetAntennaHeight(const SDI::GPSAntHeightC&);
};
} // namespace ODM
