#include "NimboCore/Settings/SystemConfigs.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Hardware.h"
#include "NimboCore/Sensor/Conversions.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/CalibrationData.h"
#include "NimboCore/Settings/ConfigSets.h"
#include "NimboCore/Settings/Instrument.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Sensorik/Common/Converters.h"
#include "Sensorik/Common/NioController.h"
#include "Sensorik/Common/SensorI.h"
#include "Sensorik/Nimbo/Field/Scene.h"

#include <cmath>

namespace NCF {

namespace {
// Values that a record keeps behind accessors.
template <class Record, class Base, class T, class Taken>
void Value(CCF::RecordStreamC& s, Record& oRecord, T (Base::*pfnGet)() const, void (Base::*pfnSet)(Taken))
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

bool AreFinite(std::initializer_list<double> adValues)
{
    return std::ranges::all_of(adValues, [](double d) { return std::isfinite(d); });
}

RetCodeT UpdateCoordinate()
{
    SEN::getSensor().getTmc().updateCoordinate();
    return RC_OK;
}
} // namespace

// --- Calibration

namespace {
struct ErrorT {
    CalibrationInfoC CalibrationConfigC::*pInfo;
    double (SDI::WMXCalibrationDataC::*pfnGet)() const;
    void (SDI::WMXCalibrationDataC::*pfnSet)(double);
};

using Cal = CalibrationConfigC;
constexpr ErrorT ERRORS[] = {{&Cal::m_CompensatorLongitudinal, &Cal::GetCompensatorLongitudinalIndexError,
                              &Cal::SetCompensatorLongitudinalIndexError},
                             {&Cal::m_CompensatorTransversal, &Cal::GetCompensatorTransversalIndexError,
                              &Cal::SetCompensatorTransversalIndexError},
                             {&Cal::m_VerticalIndex, &Cal::GetVerticalIndexError, &Cal::SetVerticalIndexError},
                             {&Cal::m_HzCollimation, &Cal::GetHzCollimationError, &Cal::SetHzCollimationError},
                             {&Cal::m_TiltingAxis, &Cal::GetTiltingAxisError, &Cal::SetTiltingAxisError},
                             {&Cal::m_HorizontalQTK, &Cal::GetHorizontalQTKError, &Cal::SetHorizontalQTKError},
                             {&Cal::m_VerticalQTK, &Cal::GetVerticalQTKError, &Cal::SetVerticalQTKError}};
} // namespace

void CalibrationInfoC::init()
{
    *this = {};
    m_Date.setFromLocalTime();
    if (IsRunning())
        NIO::NioControllerC::getInstance().getBoardTemperature(m_dTemperature);
}

void CalibrationInfoC::Fields(CCF::RecordStreamC& s)
{
    std::uint8_t ucTimeBase = m_Date.m_eTimeBase;
    s(m_Date.m_dMjd, ucTimeBase, m_dTemperature, m_dStdDev);
    m_Date.m_eTimeBase = CAL::ToTimeBase(ucTimeBase);
}

CalibrationConfigC::CalibrationConfigC()
{
    for (const ErrorT& oError : ERRORS)
        (this->*oError.pInfo).init();
}

void CalibrationConfigC::Fields(CCF::RecordStreamC& s)
{
    Value(s, *this, &Cal::GetCreationTime, &Cal::SetCreationTime);
    for (const ErrorT& oError : ERRORS)
        Value(s, *this, oError.pfnGet, oError.pfnSet);
    for (const ErrorT& oError : ERRORS)
        s(this->*oError.pInfo);
    s(m_dQTKHz1, m_dQTKV1, m_dQTKHz2, m_dQTKV2);
}

RetCodeT CalibrationConfigC::deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer)
{
    const RetCodeT lCode = CommonConfigC::deserializeFromBuffer(unSize, pBuffer);
    return lCode == RC_OK && CAL::hasCalDataController() ? loadFromStore() : lCode;
}

RetCodeT CalibrationConfigC::loadFromStore()
{
    const std::lock_guard oGuard(CAL::getCalDataMutex());
    CAL::HistoryBlockC& oHistory = CAL::getCalHistoryObject();
    const RetCodeT lHistory = oHistory.loadCalHistory();
    SetCreationTime(oHistory.m_dCreationTime);
    for (const auto* poEntry = oHistory.m_aoErrors.data(); const ErrorT& oError : ERRORS) {
        this->*oError.pInfo = {poEntry->m_Date, poEntry->m_dTemperature, poEntry->m_dStdDev};
        (this->*oError.pfnSet)(poEntry++->m_dError);
    }
    std::tie(m_dQTKHz1, m_dQTKV1, m_dQTKHz2, m_dQTKV2) = std::tuple_cat(oHistory.m_adCollimation);

    const RetCodeT lCountry = CAL::getCalDataObject().loadCalData();
    BSS::HAL::CountryCodeC::setCode(CAL::getCalDataObject().m_ulCountryCode);
    return lHistory != RC_OK ? lHistory : lCountry;
}

RetCodeT CalibrationConfigC::SaveHistory() const
{
    const std::lock_guard oGuard(CAL::getCalDataMutex());
    CAL::HistoryBlockC& oHistory = CAL::getCalHistoryObject();
    oHistory.m_dCreationTime = GetCreationTime();
    for (auto* poEntry = oHistory.m_aoErrors.data(); const ErrorT& oError : ERRORS) {
        const CalibrationInfoC& oInfo = this->*oError.pInfo;
        poEntry->m_Date = oInfo.m_Date;
        poEntry->m_dTemperature = oInfo.m_dTemperature;
        poEntry->m_dStdDev = oInfo.m_dStdDev;
        poEntry++->m_dError = (this->*oError.pfnGet)();
    }
    oHistory.m_adCollimation = {m_dQTKHz1, m_dQTKV1, m_dQTKHz2, m_dQTKV2};
    return oHistory.saveCalHistory();
}

RetCodeT CalibrationConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    SEN::SensorI& oSensor = SEN::getSensor();
    RetCodeT lCode = RC_OK;
    if (IsFitted(DEV_TARGET_RECOGNITION))
        lCode = oSensor.getAta().getSensorAdjust().setCollimation({m_dQTKHz1, m_dQTKV1}, {m_dQTKHz2, m_dQTKV2});
    if (lCode == RC_OK)
        lCode = oSensor.getTmc().getSensorAdjust().adjSet(
            GetHzCollimationError(), GetTiltingAxisError(), GetVerticalIndexError(),
            GetCompensatorLongitudinalIndexError(), GetCompensatorTransversalIndexError());
    if (lCode != RC_OK)
        return lCode;
    if (GetCreationTime() < 0.1) {
        BSS::TIM::ModJulC oNow;
        oNow.setFromLocalTime();
        SetCreationTime(oNow.m_dMjd);
    }
    SaveHistory(); // the sensor has the values; a failure has been told
    return RC_OK;
}

// --- Corrections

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
    s(ulFlag, m_bRefraction, m_dRefractionCoefficientBackup);
    ModifyCorrectionFlag(ulFlag, ~ulFlag);
    if (s.GetMajor() != 0 || s.GetMinor() != 1)
        s.As<std::uint8_t>(m_eGeometricCalcMode);
    else if (s.IsReading())
        m_eGeometricCalcMode = GCM_Manual;
}

RetCodeT CorrectionConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    if (!AreFinite({GetAtmosphericPPM(), GetHeightReductionPPM(), GetIndividualPPM(), GetRefractionCoefficient()}))
        return CPI::RC_INVALID_VALUE;
    // The sensor reduces distances by scale, offset and radius, all else by the ppm, which follow from them.
    double dProjectionPpm = 0;
    if (NUT::geomProjection(GetOffsetCentralMeridian(), GetScaleFactorCentralMeridian(), GetReferenceRadius(),
                            dProjectionPpm))
        SetProjectionPPM(static_cast<float>(dProjectionPpm));
    SEN::TmcConfigI& o = SensorConfig();
    const bool bFromWeather = (GetCorrectionFlag() & CF_AtmosphereFromWeather) != 0;
    const auto SendWeather = [&] {
        TMC_ATMOS_TEMPERATURE oOld{};
        const RetCodeT lCode = o.getAtmCorr(oOld);
        return lCode != RC_OK ? lCode : o.setAtmCorr({oOld.dLambda, GetPressure(), GetDryTemp(), GetWetTemp()});
    };
    const auto SendPpm = [&] {
        TMC_PPM_CORR oOld{};
        o.getDistPpm(oOld);
        return o.setDistPpm(
            {GetIndividualPPM(), bFromWeather ? oOld.dPpmA : GetAtmosphericPPM(), GetHeightReductionPPM(), oOld.dPpmP});
    };
    const TMC_GEOM_PROJECTION oProjection{GetOffsetCentralMeridian(), GetScaleFactorCentralMeridian(),
                                          GetReferenceRadius()};
    const TMC_REFRACTION oRefraction{m_bRefraction, GetReferenceRadius(), GetRefractionCoefficient()};
    return RunSteps({[&] { return bFromWeather ? SendWeather() : RC_OK; },
                     [&] { return Synchronise(&SEN::SyncI::syncCorrectionConfig, *this); }, SendPpm,
                     [&] { return o.setGeomProjection(oProjection); }, [&] { return o.setRefractiveCorr(oRefraction); },
                     UpdateCoordinate});
}

// --- Instrument setup

namespace {
void QualityFields(CCF::RecordStreamC& s, SDI::PositionC& oPosition)
{
    const SDI::CoordinateQualityC& oQuality = oPosition.GetQuality();
    const SDI::QMatrixC& q = oQuality.GetQMatrix();
    float fMeanError = oQuality.GetMeanError();
    float afQ[] = {q.GetQ11(), q.GetQ12(), q.GetQ13(), q.GetQ22(), q.GetQ23(), q.GetQ33()};
    unsigned long ulStatus = oQuality.GetStatus();
    s(fMeanError, afQ, ulStatus);
    oPosition.SetQuality({ulStatus, {afQ[0], afQ[1], afQ[2], afQ[3], afQ[4], afQ[5]}, fMeanError});
}

void UndulationFields(CCF::RecordStreamC& s, SDI::PositionC& oPosition)
{
    float fUndulation = oPosition.GetUndulationMemento().GetUndulation();
    SDI::CrsC::DatumKindT eDatum = oPosition.GetUndulationMemento().GetDatumKind();
    bool bValid = oPosition.GetUndulationMemento().IsValid();
    s(fUndulation, eDatum, bValid);
    oPosition.SetUndulationMemento({fUndulation, eDatum, bValid});
}

void PositionFields(CCF::RecordStreamC& s, SDI::PositionC& o)
{
    using P = SDI::PositionC;
    Value(s, o.GetCRS(), &SDI::CrsC::GetSystemKind, &SDI::CrsC::SetSystemKind);
    Value(s, o.GetCRS(), &SDI::CrsC::GetDatumKind, &SDI::CrsC::SetDatumKind);
    Value(s, o.GetCRS(), &SDI::CrsC::GetHeightKind, &SDI::CrsC::SetHeightKind);
    double dEast = o.GetEast(), dNorth = o.GetNorth(), dHeight = o.GetHeight();
    s(dEast, dNorth, dHeight);
    o.SetCoords({dNorth, dEast, dHeight});
    QualityFields(s, o);
    UndulationFields(s, o);
    Value(s, o, &P::GetCoordinateClass, &P::SetCoordinateClass);
    Value(s, o, &P::GetCoordinateSubClass, &P::SetCoordinateSubClass);
    Value(s, o, &P::GetInstrumentGroup, &P::SetInstrumentGroup);
    Value(s, o, &P::GetCoordinateSourcePos, &P::SetCoordinateSourcePos);
    Value(s, o, &P::GetCoordinateSourceHgt, &P::SetCoordinateSourceHgt);
}

// The antenna on the instrument is one of those made for it.
RetCodeT ChooseStationAntenna()
{
    constexpr std::size_t HARVANE_ANTENNA = 5;
    NimboConfiguratorC* poConfigurator = NMN::NimboSystemAccessorC::getNimboConfigurator();
    CCF::ZephStnAntennaConfigC oAntenna;
    if (!poConfigurator || oAntenna.get() != RC_OK)
        return RC_OK;
    poConfigurator->getAntennaCollection()->addDefaultAntennas();
    if (!IsForeignAntenna(oAntenna.m_strName))
        return RC_OK;
    const bool bHarvane = poConfigurator->getSensorTypeProperties()->hasHarvaneFeatures();
    oAntenna.m_strName = CCF::c_aszZephStationAntennas[bHarvane ? HARVANE_ANTENNA : 0];
    oAntenna.activate();
    return RC_OK;
}
} // namespace

InstrumentSetupConfigC::InstrumentSetupConfigC() : m_oStation(SDI::LOCAL_GRID, {})
{
    m_oStation.SetCoordinateClass(SDI::PositionC::CC_Reference);
    m_oStation.SetCoordinateSubClass(SDI::PositionC::CSC_TotalStation);
    m_oStation.SetInstrumentGroup(SDI::PositionC::IG_TotalStation);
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
    if (const RetCodeT lCode = CommonConfigC::get(oSet); lCode != RC_OK || IsBoardOutOfStep())
        return lCode;
    double dOffset = 0;
    const RetCodeT lCode = SensorConfig().getAngleHzOffset(dOffset);
    if (lCode == RC_OK)
        SetHorizOrientationCorrection(dOffset);
    return lCode;
}

void InstrumentSetupConfigC::updateHzAngleInRegistry() const
{
    double dOldOffset = 0;
    if (SensorConfig().getAngleHzOffset(dOldOffset) == RC_OK)
        SEN::TurnCircle(GetHorizOrientationCorrection() - dOldOffset);
}

RetCodeT InstrumentSetupConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    if (!AreFinite({GetHorizOrientationCorrection(), GetDeltaAzimuthCorrection()}))
        return CPI::RC_INVALID_VALUE;
    SEN::TmcConfigI& o = SensorConfig();
    TMC_STATION oStation{};
    const auto MakeStation = [&] {
        return COV::ToTmcStation(m_oStation.GetEast(), m_oStation.GetNorth(), m_oStation.GetHeight(),
                                 GetInstrumentHeight(), oStation);
    };
    return RunSteps({[&] { return Synchronise(&SEN::SyncI::syncInstrumentSetupConfig, *this); }, MakeStation,
                     [&] { return o.setAngleHzOffset(GetHorizOrientationCorrection()); },
                     [&] { return o.setDeltaAzimut(GetDeltaAzimuthCorrection()); },
                     [&] { return o.setStation(oStation); }, ChooseStationAntenna,
                     [&] { return o.setOrientationFace(m_eOrientationFace == OF_Face2 ? TMC_FACE_II : TMC_FACE_I); },
                     UpdateCoordinate});
}

void InstrumentSetupConfigC::Fields(CCF::RecordStreamC& s)
{
    using D = SDI::WMXSetupDataC;
    Value(s, *this, &D::GetCreationTime, &D::SetCreationTime);
    Value(s, *this, &D::GetSetupMethod, &D::SetSetupMethod);
    unsigned long ulStatus = GetSetupStatus();
    s(ulStatus);
    ModifySetupStatus(ulStatus, ~ulStatus);
    Value(s, *this, &D::GetHorizOrientationCorrection, &D::SetHorizOrientationCorrection);
    Value(s, *this, &D::GetDeltaAzimuthCorrection, &D::SetDeltaAzimuthCorrection);
    Value(s, *this, &D::GetHorizOrientationStdDev, &D::SetHorizOrientationStdDev);
    Value(s, *this, &D::GetDeltaAngleRightCorrection, &D::SetDeltaAngleRightCorrection);
    Value(s, *this, &D::GetInstrumentHeight, &D::SetInstrumentHeight);
    Value(s, *this, &D::GetStationCenteringPositionAccuracy, &D::SetStationCenteringPositionAccuracy);
    Value(s, *this, &D::GetStationCenteringHeightAccuracy, &D::SetStationCenteringHeightAccuracy);
    Value(s, *this, &D::GetInstrHeightSource, &D::SetInstrHeightSource);
    Value(s, *this, &D::GetHorizOrientationSource, &D::SetHorizOrientationSource);
    Value(s, *this, &D::GetDeltaAzimuthSource, &D::SetDeltaAzimuthSource);
    PositionFields(s, m_oStation);
    s(m_strStationId, m_strBacksightId, m_eOrientationFace);
}

// --- Lights and accessories

// Every call is made, also after one that failed.
RetCodeT LightsConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    SEN::EdmI& oEdm = SEN::getSensor().getEdm();
    const RetCodeT alCodes[] = {
        oEdm.isAvailableQGL() ? oEdm.setIntensQGL(static_cast<EDM::QGLINTENSITY_TYPE>(m_ulGuideLight)) : RC_OK,
        oEdm.isAvailableGQR58() ? oEdm.setIntensGQR58(static_cast<std::uint8_t>(m_unLaserGuide)) : RC_OK,
        oEdm.setIntensReticleIll(static_cast<std::uint8_t>(m_unReticle)),
        SEN::getSensor().getTmc().setLaserPlummetIntensity(m_unLaserPlummet)};
    return std::ranges::count(alCodes, RC_OK) == std::ssize(alCodes) ? RC_OK : CPI::RC_FAILED;
}

RetCodeT AccessoriesConfigC::activateInSystem(CCF::SYS::CommonSystemConfigSetC&)
{
    constexpr double HIGHEST = 0.863937979737193, LOWEST = 5.403539364174444; // 55 gon, 344 gon
    constexpr unsigned long EYEPIECE = 1, LENS = 2, BOTH = 3;
    const bool bLimited = CCF::HasProperty(PROP_LIMITED_VERTICAL);
    if (bLimited) {
        const bool bInUse = m_ulVUse >= EYEPIECE && m_ulVUse <= BOTH;
        m_dEyepieceBegin = bInUse ? std::max(m_dEyepieceBegin, HIGHEST) : HIGHEST;
        m_dEyepieceEnd = bInUse ? std::min(m_dEyepieceEnd, LOWEST) : LOWEST;
    }
    const AUT_DETENT oNone{}, oHz{m_dHzEnd, m_dHzBegin, true}, oEyepiece{m_dEyepieceEnd, m_dEyepieceBegin, true},
        oLens{m_dLensEnd, m_dLensBegin, true};
    const bool bEyepiece = bLimited || m_ulVUse == EYEPIECE || m_ulVUse == BOTH;
    const AUT_DETENT& oFirst = bEyepiece ? oEyepiece : m_ulVUse == LENS ? oLens : oNone;
    return SEN::getSensor().getAut().setDetents(m_bHzUse ? oHz : oNone, oNone, oFirst,
                                                m_ulVUse == BOTH ? oLens : oNone);
}

} // namespace NCF
