#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/GPSMeasData.h"
#include "Obsrecords/InstrumentInfoData.h"
#include "Obsrecords/WMXCorrectionData.h"
#include "Obsrecords/WMXMeasData.h"
#include "Obsrecords/WMXSetupData.h"

namespace ODM {
class DbWMXMeasurementC : public DbObjectC {
public:
    enum MeasurementPurposeKindT : long { MP_Normal = 0, MP_Setup = 1 };
    static DbWMXMeasurementC* CreateWMXMeasurement(DbDatabaseC*, const DbWMXMeasurementC* prototype = nullptr);
    const SDI::WMXMeasDataC& GetWMXMeasData() const { return m_oWMXMeasData; }
    void SetWMXMeasData(const SDI::WMXMeasDataC& value) { Set(m_oWMXMeasData, value); }
    const DbTechnicalPointRefC& GetResultTechPoint() const { return m_oResultTechPoint; }
    void SetResultTechPoint(const DbTechnicalPointRefC& value) { Set(m_oResultTechPoint, value); }
    const DbApplicationRefC& GetApplication() const { return m_oApplication; }
    void SetApplication(const DbApplicationRefC& value) { Set(m_oApplication, value); }
    const DbWMXInstrumentSetupRefC& GetWMXInstrumentSetup() const { return m_oWMXInstrumentSetup; }
    void SetWMXInstrumentSetup(const DbWMXInstrumentSetupRefC& value) { Set(m_oWMXInstrumentSetup, value); }
    const DbWMXCorrectionRefC& GetWMXCorrection() const { return m_oWMXCorrection; }
    void SetWMXCorrection(const DbWMXCorrectionRefC& value) { Set(m_oWMXCorrection, value); }
    const DbWMXCalibrationRefC& GetWMXCalibration() const { return m_oWMXCalibration; }
    void SetWMXCalibration(const DbWMXCalibrationRefC& value) { Set(m_oWMXCalibration, value); }
    MeasurementPurposeKindT GetMeasurementPurpose() const { return m_eMeasurementPurpose; }
    void SetMeasurementPurpose(long value) { Set(m_eMeasurementPurpose, static_cast<MeasurementPurposeKindT>(value)); }

    // Null when there is none; the setter stores a copy
    const DbGenericResultC* GetMeasurementResult() const;
    void SetMeasurementResult(const DbGenericResultC& result);

private:
    void Exchange(DbRowC& row) override;
    SDI::WMXMeasDataC m_oWMXMeasData;
    DbTechnicalPointRefC m_oResultTechPoint;
    DbApplicationRefC m_oApplication;
    DbWMXInstrumentSetupRefC m_oWMXInstrumentSetup;
    DbWMXCorrectionRefC m_oWMXCorrection;
    DbWMXCalibrationRefC m_oWMXCalibration;
    MeasurementPurposeKindT m_eMeasurementPurpose{};
};
class DbWMXInstrumentSetupC : public DbObjectC {
public:
    static DbWMXInstrumentSetupC* CreateWMXInstrumentSetup(DbDatabaseC*,
                                                           const DbWMXInstrumentSetupC* prototype = nullptr);
    const SDI::WMXSetupDataC& GetWMXSetupData() const { return m_oWMXSetupData; }
    void SetWMXSetupData(const SDI::WMXSetupDataC& value) { Set(m_oWMXSetupData, value); }
    const DbTechnicalPointRefC& GetStationTechPoint() const { return m_oStationTechPoint; }
    void SetStationTechPoint(const DbTechnicalPointRefC& value) { Set(m_oStationTechPoint, value); }
    const DbTechnicalPointRefC& GetSourceStationTechPoint() const { return m_oSourceStationTechPoint; }
    void SetSourceStationTechPoint(const DbTechnicalPointRefC& value) { Set(m_oSourceStationTechPoint, value); }
    const DbTechnicalPointRefC& GetBackSideTechPoint() const { return m_oBackSideTechPoint; }
    void SetBackSideTechPoint(const DbTechnicalPointRefC& value) { Set(m_oBackSideTechPoint, value); }
    const DbInstrumentInfoRefC& GetInstrumentInfo() const { return m_oInstrumentInfo; }
    void SetInstrumentInfo(const DbInstrumentInfoRefC& value) { Set(m_oInstrumentInfo, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }

private:
    void Exchange(DbRowC& row) override;
    SDI::WMXSetupDataC m_oWMXSetupData;
    DbTechnicalPointRefC m_oStationTechPoint;
    DbTechnicalPointRefC m_oSourceStationTechPoint;
    DbTechnicalPointRefC m_oBackSideTechPoint;
    DbInstrumentInfoRefC m_oInstrumentInfo;
    double m_dModificationTime = 0;
};
class DbWMXCorrectionC : public DbObjectC {
public:
    static DbWMXCorrectionC* CreateWMXCorrection(DbDatabaseC*, const DbWMXCorrectionC* prototype = nullptr);
    const SDI::WMXCorrectionDataC& GetWMXCorrectionData() const { return m_oWMXCorrectionData; }
    void SetWMXCorrectionData(const SDI::WMXCorrectionDataC& value) { Set(m_oWMXCorrectionData, value); }
    double GetModificationTime() const { return m_dModificationTime; }
    void SetModificationTime(double value) { Set(m_dModificationTime, value); }

private:
    void Exchange(DbRowC& row) override;
    SDI::WMXCorrectionDataC m_oWMXCorrectionData;
    double m_dModificationTime = 0;
};
class DbWMXCalibrationC : public DbObjectC {
public:
    static DbWMXCalibrationC* CreateWMXCalibration(DbDatabaseC*, const DbWMXCalibrationC* prototype = nullptr);
    const SDI::WMXCalibrationDataC& GetWMXCalibrationData() const { return m_oWMXCalibrationData; }
    void SetWMXCalibrationData(const SDI::WMXCalibrationDataC& value) { Set(m_oWMXCalibrationData, value); }
    const DbInstrumentInfoRefC& GetInstrumentInfo() const { return m_oInstrumentInfo; }
    void SetInstrumentInfo(const DbInstrumentInfoRefC& value) { Set(m_oInstrumentInfo, value); }

private:
    void Exchange(DbRowC& row) override;
    SDI::WMXCalibrationDataC m_oWMXCalibrationData;
    DbInstrumentInfoRefC m_oInstrumentInfo;
};
class DbInstrumentInfoC : public DbObjectC {
public:
    static DbInstrumentInfoC* CreateInstrumentInfo(DbDatabaseC*, const DbInstrumentInfoC* prototype = nullptr);
    const SDI::InstrumentInfoDataC& GetInstrumentInfoData() const { return m_oInstrumentInfoData; }
    void SetInstrumentInfoData(const SDI::InstrumentInfoDataC& value) { Set(m_oInstrumentInfoData, value); }
    long GetInstrumentGroup() const { return m_lInstrumentGroup; }
    void SetInstrumentGroup(long value) { Set(m_lInstrumentGroup, value); }

private:
    void Exchange(DbRowC& row) override;
    SDI::InstrumentInfoDataC m_oInstrumentInfoData;
    long m_lInstrumentGroup = 0;
};
class DbGpsReferenceStationC : public DbObjectC {
public:
    static DbGpsReferenceStationC* CreateGpsReferenceStation(DbDatabaseC*,
                                                             const DbGpsReferenceStationC* prototype = nullptr);

    // Null: not in the job
    static DbGpsReferenceStationRefC CreateRefForGPSMeasData(const DbDatabaseC*, const SDI::GPSMeasDataC&);

    const DbTechnicalPointRefC& GetStationPoint() const { return m_oStationPoint; }
    void SetStationPoint(const DbTechnicalPointRefC& value) { Set(m_oStationPoint, value); }
    const SDI::GPSAntHeightC& GetAntennaHeight() const { return m_oAntennaHeight; }
    void SetAntennaHeight(const SDI::GPSAntHeightC& value) { Set(m_oAntennaHeight, value); }

private:
    void Exchange(DbRowC& row) override;
    DbTechnicalPointRefC m_oStationPoint;
    SDI::GPSAntHeightC m_oAntennaHeight;
};
} // namespace ODM
