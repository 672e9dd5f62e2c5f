#include "NimboCore/Ncf/SystemConfigs.h"

#include "Baselink/Registry.h"
#include "NimboCore/Sen/SensorLoader.h"
#include "Sensorik/Common/Converters.h"
#include "Sensorik/Common/SensorI.h"

#include <cmath>
#include <numbers>

namespace NCF {

namespace {
// Values that a record keeps behind accessors.
template <class Record, class Base, class T>
void Value(CCF::RecordStreamC& s, Record& oRecord, T (Base::*pfnGet)() const, void (Base::*pfnSet)(T))
{
    T oValue = (oRecord.*pfnGet)();
    s(oValue);
    if (s.IsReading())
        (oRecord.*pfnSet)(oValue);
}

void SetId(std::wstring& strTarget, const std::wstring& strId)
{
    if (strId.size() <= 16)
        strTarget = strId;
}

SEN::TmcConfigI& SensorConfig()
{
    return SEN::getSensor().getTmc().getConfig();
}
} // namespace

void CalibrationConfigC::Fields(CCF::RecordStreamC& s)
{
    using D = SDI::WMXCalibrationDataC;
    Value(s, *this, &D::GetCreationTime, &D::SetCreationTime);
    Value(s, *this, &D::GetCompensatorLongitudinalIndexError, &D::SetCompensatorLongitudinalIndexError);
    Value(s, *this, &D::GetCompensatorTransversalIndexError, &D::SetCompensatorTransversalIndexError);
    Value(s, *this, &D::GetVerticalIndexError, &D::SetVerticalIndexError);
    Value(s, *this, &D::GetHzCollimationError, &D::SetHzCollimationError);
    Value(s, *this, &D::GetTiltingAxisError, &D::SetTiltingAxisError);
    Value(s, *this, &D::GetHorizontalQTKError, &D::SetHorizontalQTKError);
    Value(s, *this, &D::GetVerticalQTKError, &D::SetVerticalQTKError);
    for (CalibrationInfoC* poInfo : {&m_CompensatorLongitudinal, &m_CompensatorTransversal, &m_VerticalIndex,
                                     &m_HzCollimation, &m_TiltingAxis, &m_HorizontalQTK, &m_VerticalQTK})
        s(poInfo->m_Date.m_dMjd, poInfo->m_dTemperature, poInfo->m_dStdDev);
    s(m_dQTKHz1, m_dQTKV1, m_dQTKHz2, m_dQTKV2);
}

void CorrectionConfigC::Fields(CCF::RecordStreamC& s)
{
    using D = SDI::WMXCorrectionDataC;
    Value(s, *this, &D::GetCreationTime, &D::SetCreationTime);
    Value(s, *this, &D::GetReferenceRadius, &D::SetReferenceRadius);
    Value(s, *this, &D::GetOffsetCentralMeridian, &D::SetOffsetCentralMeridian);
    Value(s, *this, &D::GetScaleFactorCentralMeridian, &D::SetScaleFactorCentralMeridian);
    Value(s, *this, &D::GetDryTemp, &D::SetDryTemp);
    Value(s, *this, &D::GetWetTemp, &D::SetWetTemp);
    Value(s, *this, &D::GetPressure, &D::SetPressure);
    Value(s, *this, &D::GetRefractionCoefficient, &D::SetRefractionCoefficient);
    Value(s, *this, &D::GetAtmosphericPPM, &D::SetAtmosphericPPM);
    Value(s, *this, &D::GetProjectionPPM, &D::SetProjectionPPM);
    Value(s, *this, &D::GetHeightReductionPPM, &D::SetHeightReductionPPM);
    Value(s, *this, &D::GetIndividualPPM, &D::SetIndividualPPM);
    unsigned long ulFlag = GetCorrectionFlag();
    s(ulFlag, m_eGeometricCalcMode, m_bRefraction, m_dRefractionCoefficientBackup);
    ModifyCorrectionFlag(ulFlag, ~ulFlag);
}

RetCodeT CorrectionConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    SEN::TmcConfigI& oConfig = SensorConfig();
    const bool bFromWeather = (GetCorrectionFlag() & CF_AtmosphereFromWeather) != 0;
    TMC_ATMOS_TEMPERATURE oAtmosphere{};
    RetCodeT lCode = bFromWeather ? oConfig.getAtmCorr(oAtmosphere) : RC_OK;
    if (lCode == RC_OK && bFromWeather)
        lCode = oConfig.setAtmCorr({oAtmosphere.dLambda, GetPressure(), GetDryTemp(), GetWetTemp()});
    TMC_PPM_CORR oPpm{};
    if (lCode == RC_OK)
        lCode = oConfig.getDistPpm(oPpm);
    if (lCode == RC_OK)
        lCode = oConfig.setDistPpm(
            {GetIndividualPPM(), bFromWeather ? oPpm.dPpmA : GetAtmosphericPPM(), GetHeightReductionPPM(), oPpm.dPpmP});
    if (lCode == RC_OK)
        lCode = oConfig.setGeomProjection(
            {GetOffsetCentralMeridian(), GetScaleFactorCentralMeridian(), GetReferenceRadius()});
    if (lCode == RC_OK)
        lCode = oConfig.setRefractiveCorr({m_bRefraction, GetReferenceRadius(), GetRefractionCoefficient()});
    if (lCode == RC_OK)
        SEN::getSensor().getTmc().updateCoordinate();
    return lCode;
}

// --- Instrument setup

InstrumentSetupConfigC::InstrumentSetupConfigC() : m_oStation(SDI::CrsC(3, 1, 2), {})
{
    m_oStation.SetCoordinateClass(SDI::PositionC::CC_Reference);
}

void InstrumentSetupConfigC::SetStationId(const std::wstring& strId)
{
    SetId(m_strStationId, strId);
}
void InstrumentSetupConfigC::SetBacksightId(const std::wstring& strId)
{
    SetId(m_strBacksightId, strId);
}

RetCodeT InstrumentSetupConfigC::get(CCF::ConfigSetPtrT oSet)
{
    if (const RetCodeT lCode = CommonConfigC::get(oSet); lCode != RC_OK)
        return lCode;
    double dOffset = 0;
    const RetCodeT lCode = SensorConfig().getAngleHzOffset(dOffset);
    if (lCode == RC_OK)
        SetHorizOrientationCorrection(dOffset);
    return lCode;
}

void InstrumentSetupConfigC::updateHzAngleInRegistry() const
{
    constexpr double FULL_CIRCLE = 2 * std::numbers::pi;
    constexpr const char *SETTINGS = "Settings", *HZ_ANGLE = "fHzAngle";
    double dOldOffset = 0;
    if (SensorConfig().getAngleHzOffset(dOldOffset) != RC_OK)
        return;
    auto& oRegistry = BSS::UTI::RegistryC::Instance();
    const double dHz = oRegistry.GetDouble(SETTINGS, HZ_ANGLE) + GetHorizOrientationCorrection() - dOldOffset;
    oRegistry.SetDouble(SETTINGS, HZ_ANGLE, std::fmod(std::fmod(dHz, FULL_CIRCLE) + FULL_CIRCLE, FULL_CIRCLE));
}

RetCodeT InstrumentSetupConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    TMC_STATION oStation;
    RetCodeT lCode = COV::ToTmcStation(m_oStation.GetEast(), m_oStation.GetNorth(), m_oStation.GetHeight(),
                                       GetInstrumentHeight(), oStation);
    if (lCode == RC_OK)
        lCode = SensorConfig().setAngleHzOffset(GetHorizOrientationCorrection());
    if (lCode == RC_OK)
        lCode = SensorConfig().setDeltaAzimut(GetDeltaAzimuthCorrection());
    if (lCode == RC_OK)
        lCode = SensorConfig().setStation(oStation);
    if (lCode == RC_OK)
        lCode = SensorConfig().setOrientationFace(m_eOrientationFace == OF_Face2 ? TMC_FACE_II : TMC_FACE_I);
    if (lCode == RC_OK)
        SEN::getSensor().getTmc().updateCoordinate();
    return lCode;
}

void InstrumentSetupConfigC::Fields(CCF::RecordStreamC& s)
{
    using D = SDI::WMXSetupDataC;
    Value(s, *this, &D::GetCreationTime, &D::SetCreationTime);
    Value(s, *this, &D::GetHorizOrientationCorrection, &D::SetHorizOrientationCorrection);
    Value(s, *this, &D::GetHorizOrientationStdDev, &D::SetHorizOrientationStdDev);
    Value(s, *this, &D::GetDeltaAzimuthCorrection, &D::SetDeltaAzimuthCorrection);
    Value(s, *this, &D::GetDeltaAngleRightCorrection, &D::SetDeltaAngleRightCorrection);
    Value(s, *this, &D::GetInstrumentHeight, &D::SetInstrumentHeight);
    SDI::CoordinatePointC oCoords = m_oStation.GetCoords();
    double dNorth = oCoords.GetOrd1(), dEast = oCoords.GetOrd2(), dHeight = oCoords.GetOrd3();
    s(dNorth, dEast, dHeight, m_strStationId, m_strBacksightId, m_eOrientationFace);
    m_oStation.SetCoords({dNorth, dEast, dHeight});
}

} // namespace NCF
