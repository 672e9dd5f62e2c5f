#pragma once

#include "Sensorik/Common/SensorTypes.h"

#include <tuple>

// FOR_EACH(F, a, b) is F(a), F(b); for up to 64 names.
#define FOR_EACH(F, ...) SCAN16(SCAN16(SCAN16(SCAN16(FOR_FIRST(F, __VA_ARGS__)))))
#define FOR_FIRST(F, first, ...) F(first) __VA_OPT__(, FOR_REST PARENTHESES(F, __VA_ARGS__))
#define FOR_REST() FOR_FIRST
#define PARENTHESES ()
#define SCAN16(...) SCAN4(SCAN4(SCAN4(SCAN4(__VA_ARGS__))))
#define SCAN4(...) SCAN1(SCAN1(SCAN1(SCAN1(__VA_ARGS__))))
#define SCAN1(...) __VA_ARGS__

namespace CMH {
// Members<Record>::Of(o): references to all members of a record of the sensor interface, or of the board's record of
// the same name. It does not compile when either has a member more or less than the list below.
template <class Record>
struct Members;

#define MEMBER(name) o.name
#define RECORD(Record, ...)                                                                                            \
    template <>                                                                                                        \
    struct Members<Record> {                                                                                           \
        static auto Of(auto& o)                                                                                        \
        {                                                                                                              \
            {                                                                                                          \
                [[maybe_unused]] auto& [__VA_ARGS__] = o;                                                              \
            }                                                                                                          \
            return std::tie(FOR_EACH(MEMBER, __VA_ARGS__));                                                            \
        }                                                                                                              \
    }

using MeasurementT = TMC::TMC_INTERFACE_MEASURMENT_DATA;

RECORD(ANG_RESULT_ST, dHzR, dVR, dAngleAcc, dInclLenR, dInclCrossR, dInclAcc, ulErrorInfo);
RECORD(ANG_PAR_VAL_UN, uc, n, un, l, d);
RECORD(ANG_LONG_DATA, unStart, unLength, alLong);
RECORD(GENERIC_DATA, unLength, aucData);
RECORD(ANG_PASS_STR, szPass);
RECORD(ANG_PAR_VAL_ST, eDataType, ANG_PAR_VAL_ST_u);
RECORD(ATA::CollimationT, dHz, dV);
RECORD(ATA_PASS_STR, szPass);
RECORD(ATA_COORD, nImageCoordHz, nImageCoordV);
RECORD(ATA_ANGLE, dDiffAngleHz, dDiffAngleV, Time);
RECORD(ATA_MT_ANGLE, nNumOfTargets, dDiffAngleHz1, dDiffAngleV1, dSize1, dDiffAngleHz2, dDiffAngleV2, dSize2,
       dDiffAngleHz3, dDiffAngleV3, dSize3, Time);
RECORD(ATA_CALIB, dAHz, dBHz, dAV, dBV, dRegErrHz, dRegErrV);
RECORD(ATA_ZERO_COORD, dZeroCoordHz, dZeroCoordV);
RECORD(ATA_TEMP_GRAD, dGradCoordHz, dGradCoordV);
RECORD(ATA_PARAM, unStartCoordV, unLengthCoordV, unStartCoordHz, unLengthCoordHz, unClipp, unThresh, unShutter,
       unIntens, unMaxFrames);
RECORD(ATA_ZS_DISTSIG_ST, unBuffer, unNumber);
RECORD(ATA_ZS_DIST_ST, unBuffer, unNumber);
RECORD(ATA_ZS_DATA_TY, dHzOffset, dDistiortion);
RECORD(Device_TypeT, eSensorType, bIsQglAvailable, bIsDLAvailable, bIsLPAvailable, ulSWVersion, ulHWVersion, dLamdaIR,
       dLamdaSR, ulSNumber, ulTolvikIdentity, ulTolvikSWVersion);
RECORD(IDENTIFY_TYPE, bDataValid, ulHWIdentify, ulSWIdentify, bTolvikDataValid, ulTolvikIdentify, ulTolvikSWIdentify,
       ulTolvik_SW_DRP, ulTolvik_SW_DR, ulTolvik_SW_DRL, bTolvikWithAutomation);
RECORD(MOT_COM_PAIR, adValue);
RECORD(MOT_MOTIONPAR, adSpeedLimit, adAccel);
RECORD(MOT_POSTOL, adPosTol);
RECORD(MOT_KNOBPAR, alGainLevel3, alGainLevel2, alGainLevel1, alSector2, alSector1, alKickDown);
RECORD(AUT_SEARCH_SPIRAL, dRangeHz, dRangeV);
RECORD(AUT_SEARCH_AREA, dCenterHz, dCenterV, dRangeHz, dRangeV, bEnabled);
RECORD(AUT_GEAR_TEST_DATA, GearData);
RECORD(AUT_POSTOL, adPosTol);
RECORD(AUT_TIMEOUT, adPosTimeout);
RECORD(AUT_DETENT, dPositiveDetent, dNegativeDetent, bActive);
RECORD(AUT_CALPAR, dCalA, dCalB, dCalC, dCalD, dRegErrHz, dRegErrV);
RECORD(LOB::TransferDataT, ulAddress, unSize, auiData);
RECORD(TMC_STATION, dE0, dN0, dH0, dHi);
RECORD(TMC_ATMOS_TEMPERATURE, dLambda, dPressure, dDryTemperature, dWetTemperature);
RECORD(TMC_GEOM_PROJECTION, dProjectionSpace, dProjectionScale, dEarthRadius);
RECORD(TMC_REFRACTION, eRefOn, dEarthRadius, dRefractiveScale);
RECORD(TMC_PPM_CORR, dPpmI, dPpmA, dPpmR, dPpmP);
RECORD(TMC_HEIGHT, dHr);
RECORD(TMC_ANG_SWITCH, eInclineCorr, eStandAxisCorr, eCollimationCorr, eTiltAxisCorr);
RECORD(TMC_OFFSETDIST, dLengthVal, dCrossVal, dHeightVal);
RECORD(TMC_DIST_AVERAGE, unAvgCnt, dMaxAvgDiff, dAvgDist, dAvgQtk_Hz, dAvgQtk_V, dAvgCircle_Hz, dAvgCircle_V,
       dVarianzDist, dVarianzQtk_Hz, dVarianzQtk_V, dVarianzCircle_Hz, dVarianzCircle_V);
RECORD(TMC_INCLINE, dCrossIncline, dLengthIncline, dAccuracyIncline, InclineTime);
RECORD(TMC_QTK, dHz, dV, dQtkAccuracy, QtkTime);
RECORD(TMC_ANGLE, dHz, dV, dAngleAccuracy, AngleTime, Incline, eFace);
RECORD(TMC_RAW_INCLINE, bInclineValid, dInclineHz, dCrossInclineRaw, dLengthInclineRaw, dAccuracyInclineRaw,
       InclineTime);
RECORD(TMC_RAW_ANGLE, bAngleValid, dHzRaw, dVRaw, dAngleAccuracyRaw, AngleTime);
RECORD(TMC_RAW_DISTANCE, bDistValid, dSlopeDistRaw, dSlopeDistAccuracyRaw, SlopeDistTime);
RECORD(TMC_RAW_MEASURE, IncRaw, AngRaw, DistRaw);
RECORD(TMC_DISTANCE, Angle, dSlopeDist, dSlopeDistAccuracy, dHorizDist, dHeightDiff, AngleCont, dSlopeDistCont,
       dHeightDiffCont);
RECORD(TMC_COORDINATE, dE, dN, dH, CoordTime, dE_Cont, dN_Cont, dH_Cont, CoordContTime);
RECORD(TMC_ACCURACY, dSystem, dIncline, dAngle, dAzeMeasure, dAzeFinePosit, dMotorPosit);
RECORD(TMC_EDM_SIGNAL, dSignalIntensity, Time);
RECORD(TMC_HZ_V_ANG, dHz, dV);
RECORD(TMC_INCLINE_INDEX, dL_Index, dQ_Index);
RECORD(TMC_INCLINE_RAW_INDEX, dL_RawIndex, dQ_RawIndex);
RECORD(TMC_INCLINE_CROSS, dL_On_Q, dQ_On_L);
RECORD(TMC_INCLINE_INDEX_TEMP, dL_IndexTemp, dQ_IndexTemp);
RECORD(TMC_INCLINE_FACT_TEMP, dL_FactTemp, dQ_FactTemp);
RECORD(TMC_INCLINE_DRIFT, dQ_TempDriftFact, dL_TempDriftFact, dIndexDeltaTemp);
RECORD(TMC_INCLINE_TIME, Tx, Ty, Tz);
RECORD(TMC_ANGLE_SRV, dV_RawIndex, dV_VI_Temp, dColTemp, dVminCorr);
RECORD(MeasurementT::AngleT, bValid, RetCode, dHz, dV, bHzCorrected, bIsLeftRotating, eFace);
RECORD(MeasurementT::InclineT, IncState, dLength, dCross, bIsInclineCalc, bIsInclineOff);
RECORD(MeasurementT::CoordT, bValid, dE, dN, dH);
RECORD(MeasurementT::EdmT, fReflectorHeight, fReflectorConst, eEdmKind, eEDMMode);
RECORD(MeasurementT::DistT, bNewDistance, bHandSlopeDist, RetCode, dSD, dHDiff, dHD, eDistBeep, unAvgInfoCnt,
       dAvgInfoVarianzDist);
RECORD(MeasurementT::AtaT, eQtkMode, bValid);
RECORD(MeasurementT::OffsetT, bValid, dLengthVal, dCrossVal, dHeightVal);
RECORD(MeasurementT::AccT, dAbsDistAcc, dRelDistAcc);
RECORD(MeasurementT, eCaller, Ang, Inc, Coord, Edm, Dist, Ata, Offset, Acc);

#undef RECORD
#undef MEMBER
} // namespace CMH
