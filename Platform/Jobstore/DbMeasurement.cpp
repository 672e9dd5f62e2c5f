#include "Jobstore/DbMeasurement.h"

#include "Jobstore/Records.h"
#include "Jobstore/Results.h"

namespace ODM {
namespace {
void ExchangeVersion(DbFieldsC& fields, const char* key, SDI::InstrumentInfoDataC& data,
                     const SDI::VersionInfoC& (SDI::InstrumentInfoDataC::*get)() const,
                     void (SDI::InstrumentInfoDataC::*set)(const SDI::VersionInfoC&))
{
    const SDI::VersionInfoC& version = (data.*get)();
    // The four words in one text, for none of them has a limit
    StringC text = UTL::Format(L"%u.%u.%u.%u", version.getVersionNumber(), version.getRelease(),
                               version.getBuildNumber(), version.getSpecialInfo());
    fields(key, text);
    if (!fields.IsReading())
        return;
    unsigned long parts[4] = {};
    std::swscanf(text.c_str(), L"%lu.%lu.%lu.%lu", &parts[0], &parts[1], &parts[2], &parts[3]);
    (data.*set)(SDI::VersionInfoC::Build(parts[0], parts[1], parts[2], 0, parts[3]));
}
} // namespace

void Exchange(DbFieldsC& fields, SDI::WMXMeasDataC& data)
{
    using M = SDI::WMXMeasDataC;
    fields("status", data, &M::GetMeasurementStatus, [](M& m, unsigned long v) { m.ModifyMeasurementStatus(v, ~v); });
    fields("hz", data, &M::GetHorizontalAngle, &M::SetHorizontalAngle);
    fields("v", data, &M::GetVerticalAngle, &M::SetVerticalAngle);
    fields("sd", data, &M::GetSlopeDistance, &M::SetSlopeDistance);
    fields("hd", data, &M::GetHorizontalDistance, &M::SetHorizontalDistance);
    fields("dh", data, &M::GetHeightDiff, &M::SetHeightDiff);
    fields("time", data, &M::GetTimeStamp, &M::SetTimeStamp);
    fields("il", data, &M::GetInclinationLength, &M::SetInclinationLength);
    fields("ic", data, &M::GetInclinationCross, &M::SetInclinationCross);
    fields("ol", data, &M::GetOffsetLength, &M::SetOffsetLength);
    fields("or", data, &M::GetOffsetRight, &M::SetOffsetRight);
    fields("ou", data, &M::GetOffsetUp, &M::SetOffsetUp);
    fields("rc", data, &M::GetReflectorConstant, &M::SetReflectorConstant);
    fields("edm", data, &M::GetEDMKind, &M::SetEDMKind);
    fields("mode", data, &M::GetEDMMode, &M::SetEDMMode);
    fields("refl", data, &M::GetReflectorKind, &M::SetReflectorKind);
    fields("qtk", data, &M::GetQTKMode, &M::SetQTKMode);
    fields("face", data, &M::GetFaceKind, &M::SetFaceKind);
    fields("sds", data, &M::GetSlopeDistanceSource, &M::SetSlopeDistanceSource);
    fields("hds", data, &M::GetHorizontalDistanceSource, &M::SetHorizontalDistanceSource);
    float height = data.GetReflectorHeight();
    M::DataSourceKindT source = data.GetReflectorHeightSource();
    fields("rh", height)("rhs", source);
    data.SetReflectorHeight(height, source);
    fields("name", data, &M::GetReflectorName, &M::SetReflectorName);
}

void Exchange(DbFieldsC& fields, SDI::WMXSetupDataC& data)
{
    using S = SDI::WMXSetupDataC;
    fields("time", data, &S::GetCreationTime, &S::SetCreationTime);
    fields("orientation", data, &S::GetHorizOrientationCorrection, &S::SetHorizOrientationCorrection);
    fields("orientation deviation", data, &S::GetHorizOrientationStdDev, &S::SetHorizOrientationStdDev);
    fields("delta azimuth", data, &S::GetDeltaAzimuthCorrection, &S::SetDeltaAzimuthCorrection);
    fields("delta right", data, &S::GetDeltaAngleRightCorrection, &S::SetDeltaAngleRightCorrection);
    fields("height", data, &S::GetInstrumentHeight, &S::SetInstrumentHeight);
    fields("centring position", data, &S::GetStationCenteringPositionAccuracy, &S::SetStationCenteringPositionAccuracy);
    fields("centring height", data, &S::GetStationCenteringHeightAccuracy, &S::SetStationCenteringHeightAccuracy);
    fields("height source", data, &S::GetInstrHeightSource, &S::SetInstrHeightSource);
    fields("orientation source", data, &S::GetHorizOrientationSource, &S::SetHorizOrientationSource);
    fields("delta azimuth source", data, &S::GetDeltaAzimuthSource, &S::SetDeltaAzimuthSource);
    fields("method", data, &S::GetSetupMethod, &S::SetSetupMethod);
    fields("status", data, &S::GetSetupStatus, [](S& s, unsigned long v) { s.ModifySetupStatus(v, ~v); });
}

void Exchange(DbFieldsC& fields, SDI::WMXCorrectionDataC& data)
{
    using C = SDI::WMXCorrectionDataC;
    fields("time", data, &C::GetCreationTime, &C::SetCreationTime);
    fields("radius", data, &C::GetReferenceRadius, &C::SetReferenceRadius);
    fields("meridian offset", data, &C::GetOffsetCentralMeridian, &C::SetOffsetCentralMeridian);
    fields("meridian scale", data, &C::GetScaleFactorCentralMeridian, &C::SetScaleFactorCentralMeridian);
    fields("dry", data, &C::GetDryTemp, &C::SetDryTemp);
    fields("wet", data, &C::GetWetTemp, &C::SetWetTemp);
    fields("pressure", data, &C::GetPressure, &C::SetPressure);
    fields("refraction", data, &C::GetRefractionCoefficient, &C::SetRefractionCoefficient);
    fields("atmospheric", data, &C::GetAtmosphericPPM, &C::SetAtmosphericPPM);
    fields("projection", data, &C::GetProjectionPPM, &C::SetProjectionPPM);
    fields("height", data, &C::GetHeightReductionPPM, &C::SetHeightReductionPPM);
    fields("individual", data, &C::GetIndividualPPM, &C::SetIndividualPPM);
    fields("flags", data, &C::GetCorrectionFlag, [](C& c, unsigned long v) { c.ModifyCorrectionFlag(v, ~v); });
}

void Exchange(DbFieldsC& fields, SDI::WMXCalibrationDataC& data)
{
    using C = SDI::WMXCalibrationDataC;
    fields("time", data, &C::GetCreationTime, &C::SetCreationTime);
    fields("l", data, &C::GetCompensatorLongitudinalIndexError, &C::SetCompensatorLongitudinalIndexError);
    fields("t", data, &C::GetCompensatorTransversalIndexError, &C::SetCompensatorTransversalIndexError);
    fields("i", data, &C::GetVerticalIndexError, &C::SetVerticalIndexError);
    fields("c", data, &C::GetHzCollimationError, &C::SetHzCollimationError);
    fields("a", data, &C::GetTiltingAxisError, &C::SetTiltingAxisError);
    fields("qtk hz", data, &C::GetHorizontalQTKError, &C::SetHorizontalQTKError);
    fields("qtk v", data, &C::GetVerticalQTKError, &C::SetVerticalQTKError);
}

void Exchange(DbFieldsC& fields, SDI::InstrumentInfoDataC& data)
{
    using I = SDI::InstrumentInfoDataC;
    fields("type", data, &I::GetInstrumentType, &I::SetInstrumentType);
    fields("name", data, &I::GetInstrumentName, &I::SetInstrumentName);
    fields("family", data, &I::GetInstrumentFamily, &I::SetInstrumentFamily);
    fields("serial", data, &I::GetInstrumentSerialNum, &I::SetInstrumentSerialNum);
    fields("edm serial", data, &I::GetEDMSerialNum, &I::SetEDMSerialNum);
    fields("accuracy", data, &I::GetAngleAccuracy, &I::SetAngleAccuracy);
    ExchangeVersion(fields, "firmware", data, &I::GetInstrumentFwVersion, &I::SetInstrumentFwVersion);
    ExchangeVersion(fields, "qtk firmware", data, &I::GetQTKFwVersion, &I::SetQTKFwVersion);
    ExchangeVersion(fields, "edm firmware", data, &I::GetEDMFwVersion, &I::SetEDMFwVersion);
    ExchangeVersion(fields, "search firmware", data, &I::GetFastSearchFwVersion, &I::SetFastSearchFwVersion);
    fields("config", data, &I::GetDeviceConfig, &I::SetDeviceConfig);
}

void Exchange(DbFieldsC& fields, SDI::GPSAntHeightC& data)
{
    bool slope = false;
    double height = data.GetHeight(slope);
    fields("antenna", height)("slope", slope);
    data.SetHeight(height, slope);
}

void Exchange(DbFieldsC& fields, SDI::GPSMeasDataC& data)
{
    using G = SDI::GPSMeasDataC;
    long long time = data.GetTime().getAsMilliseconds();
    long long occupation = data.GetOccupationTime().getAsMilliseconds();
    SDI::GPSAntHeightC antenna = data.GetAntHeight();
    fields("time", time)("occupation", occupation);
    Exchange(fields, antenna);
    data.SetTime(SDI::GPSTimeC(time));
    data.SetOccupationTime(SDI::GPSTimeC(occupation));
    data.SetAntHeight(antenna);
    fields("reference", data, &G::GetReferenceStationId, &G::SetReferenceStationId);
}

DbWMXMeasurementC* DbWMXMeasurementC::CreateWMXMeasurement(DbDatabaseC* database, const DbWMXMeasurementC* prototype)
{
    return Create(database, prototype);
}

const DbGenericResultC* DbWMXMeasurementC::GetMeasurementResult() const
{
    return PeekResult(ResultsC::RS_Result, nullptr);
}

void DbWMXMeasurementC::SetMeasurementResult(const DbGenericResultC& result)
{
    StoreResult(ResultsC::RS_Result, result, true);
}

void DbWMXMeasurementC::Exchange(DbRowC& row)
{
    row("result_point_id", m_oResultTechPoint)("application_id", m_oApplication)("setup_id", m_oWMXInstrumentSetup);
    row("correction_id", m_oWMXCorrection)("calibration_id", m_oWMXCalibration)("purpose", m_eMeasurementPurpose);
    row.Data("data", m_oWMXMeasData);
}

DbWMXInstrumentSetupC* DbWMXInstrumentSetupC::CreateWMXInstrumentSetup(DbDatabaseC* database,
                                                                       const DbWMXInstrumentSetupC* prototype)
{
    return Create(database, prototype);
}

void DbWMXInstrumentSetupC::Exchange(DbRowC& row)
{
    row("station_id", m_oStationTechPoint)("source_station_id", m_oSourceStationTechPoint);
    row("backside_id", m_oBackSideTechPoint)("instrument_info_id", m_oInstrumentInfo);
    row.Time("modification_time", m_dModificationTime).Data("data", m_oWMXSetupData);
}

DbWMXCorrectionC* DbWMXCorrectionC::CreateWMXCorrection(DbDatabaseC* database, const DbWMXCorrectionC* prototype)
{
    return Create(database, prototype);
}

void DbWMXCorrectionC::Exchange(DbRowC& row)
{
    row.Time("modification_time", m_dModificationTime).Data("data", m_oWMXCorrectionData);
}

DbWMXCalibrationC* DbWMXCalibrationC::CreateWMXCalibration(DbDatabaseC* database, const DbWMXCalibrationC* prototype)
{
    return Create(database, prototype);
}

void DbWMXCalibrationC::Exchange(DbRowC& row)
{
    row("instrument_info_id", m_oInstrumentInfo).Data("data", m_oWMXCalibrationData);
}

DbInstrumentInfoC* DbInstrumentInfoC::CreateInstrumentInfo(DbDatabaseC* database, const DbInstrumentInfoC* prototype)
{
    return Create(database, prototype);
}

void DbInstrumentInfoC::Exchange(DbRowC& row)
{
    row("instrument_group", m_lInstrumentGroup).Data("data", m_oInstrumentInfoData);
}

DbGpsReferenceStationC* DbGpsReferenceStationC::CreateGpsReferenceStation(DbDatabaseC* database,
                                                                          const DbGpsReferenceStationC* prototype)
{
    return Create(database, prototype);
}

DbGpsReferenceStationRefC DbGpsReferenceStationC::CreateRefForGPSMeasData(const DbDatabaseC* database,
                                                                          const SDI::GPSMeasDataC& data)
{
    return DbGpsReferenceStationExtentC(database).CreateRefForUniqueId(data.GetReferenceStationId());
}

void DbGpsReferenceStationC::Exchange(DbRowC& row)
{
    row("station_id", m_oStationPoint).Data("data", m_oAntennaHeight);
}
} // namespace ODM
