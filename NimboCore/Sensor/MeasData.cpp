#include "NimboCore/Sensor/MeasData.h"

#include "Baselink/Time.h"
#include "NimboCore/Sensor/ConfStorage.h"
#include "NimboCore/Sensor/ReturnCodes.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "Sensorik/Common/SensorTypes.h"

#include <cmath>
#include <numbers>

namespace WPI {

namespace {
bool IsUsable(RetCodeT lCode)
{
    return lCode == RC_OK || lCode == RCW::NO_FULL_CORRECTION || lCode == RCW::ANGLE_NO_FULL_CORRECTION ||
           lCode == RC_ACCURACY_GUARANTEE;
}

double Oriented(const SDI::WMXMeasDataC& oMeas, double dCorrection)
{
    constexpr double FULL_CIRCLE = 2 * std::numbers::pi;
    const double dTurn = oMeas.GetFaceKind() == SDI::WMXMeasDataC::FK_Face2 ? std::numbers::pi : 0;
    const double dAngle = std::fmod(oMeas.GetHorizontalAngle() + dCorrection + dTurn, FULL_CIRCLE);
    return dAngle < 0 ? dAngle + FULL_CIRCLE : dAngle;
}
} // namespace

MeasDataC::MeasDataC(const TMC::TMC_INTERFACE_MEASURMENT_DATA& oData)
{
    TakeAngles(oData);
    TakeDistance(oData);
    setSensors(oData.Ang.bValid, !oData.Inc.bIsInclineOff, oData.Ata.bValid, oData.Dist.bNewDistance);
    SetReflectorKind(TMC::getConfStorage()->getReflectorKind());
    SetReflectorName(TMC::getConfStorage()->getReflectorName());
    SetReflectorHeight(oData.Edm.fReflectorHeight);
    SetReflectorConstant(oData.Edm.fReflectorConst);
    SetEDMKind(oData.Edm.eEdmKind);
    SetEDMMode(oData.Edm.eEDMMode);
    SetQTKMode(oData.Ata.eQtkMode);
    SetOffsetLength(oData.Offset.dLengthVal);
    SetOffsetRight(oData.Offset.dCrossVal);
    SetOffsetUp(oData.Offset.dHeightVal);
    BSS::TIM::ModJulC oNow;
    oNow.setFromLocalTime();
    SetTimeStamp(oNow.m_dMjd);
}

void MeasDataC::TakeAngles(const TMC::TMC_INTERFACE_MEASURMENT_DATA& oData)
{
    m_lRetCode = oData.Ang.RetCode;
    SetHorizontalAngle(oData.Ang.dHz);
    SetVerticalAngle(oData.Ang.dV);
    SetFaceKind(oData.Ang.eFace ? FK_Face2 : FK_Face1);
    SetInclinationLength(oData.Inc.dLength);
    SetInclinationCross(oData.Inc.dCross);
    if (oData.Ang.bValid)
        ModifyMeasurementStatus(MS_HorizontalAngle | MS_VerticalAngle, 0);
    if (oData.Inc.bIsInclineCalc)
        ModifyMeasurementStatus(MS_Compensator, 0);
    if (oData.Ang.bHzCorrected)
        ModifyMeasurementStatus(MS_HzCorrection, 0);
}

void MeasDataC::TakeDistance(const TMC::TMC_INTERFACE_MEASURMENT_DATA& oData)
{
    const auto& oDist = oData.Dist;
    m_bDistanceFailed = !IsUsable(oDist.RetCode);
    if (oDist.RetCode != RC_OK)
        m_lRetCode = oDist.RetCode;
    if (!oDist.bNewDistance || m_bDistanceFailed)
        return;
    SetSlopeDistance(oDist.dSD);
    SetHorizontalDistance(oDist.dHD);
    SetHeightDiff(oDist.dHDiff);
    SetSlopeDistanceSource(oDist.bHandSlopeDist ? DS_Calculated : DS_Measured);
    SetHorizontalDistanceSource(oDist.bHandSlopeDist ? DS_Entered : DS_Measured);
    ModifyMeasurementStatus(MS_SlopeDistance | MS_HorizontalDistance | MS_HeightDiff, 0);
    m_unAveragedCount = oDist.unAvgInfoCnt;
    m_dAveragedStdDev = std::sqrt(std::max(0.0, oDist.dAvgInfoVarianzDist));
}

void MeasDataC::setSensors(bool bAngle, bool bIncline, bool bQtk, bool bEdm)
{
    m_bAngle = bAngle;
    m_bIncline = bIncline;
    m_bQtk = bQtk;
    m_bEdm = bEdm;
}

double MeasDataC::GetAzimuth() const
{
    NCF::InstrumentSetupConfigC oSetup;
    return oSetup.get() == RC_OK ? Oriented(*this, oSetup.GetDeltaAzimuthCorrection()) : GetHorizontalAngle();
}

double MeasDataC::GetAngleRight() const
{
    NCF::InstrumentSetupConfigC oSetup;
    return oSetup.get() == RC_OK ? Oriented(*this, oSetup.GetDeltaAngleRightCorrection()) : GetHorizontalAngle();
}

} // namespace WPI
