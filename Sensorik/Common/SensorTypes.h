#pragma once

#include <array>
#include <cstdint>
#include <string>

// Plain records of the sensor interface. Names and order of the members equal those of the sensor board's types, so
// that its adapter copies member by member.
enum ON_OFF_TYPE : uint32_t { OFF = 0, ON = 1 };
enum TMC_FACE_DEF : uint32_t { TMC_FACE_I = 0, TMC_FACE_II = 1 };
enum TMC_OFFSET_MODE : uint32_t { TMC_OFFSET_ONCE = 1, TMC_OFFSET_PERMANENT = 2 };

namespace SEN {
// In place of a measurement's handle: the newest
inline constexpr uint16_t NEWEST = 0xFFFF;
} // namespace SEN

// Program of COV::ToEdmProgram: 1 2 3 5 6 7 prism, 11 13 15 reflectorless, 21 25 long range
enum EDM_MODE : uint32_t {};

// 0 user prism, 1 round prism, 2 mini prism, 3 360° prism, 4 tape, 5 reflectorless, 6 mini 360°, 7 scanner target,
// 8 user tape, 9 reflector kind 12, 10 reflector kind 13
enum TMC_AIM_TYPE : uint32_t {};

// 0 round prism, 1 tape, 2 360° prism, 3 none or undefined, 4 mini 360°, 5 mini prism, 6 reflector kinds 12, 13
enum ATA_PRISM : uint32_t {};

// 1, 2 or 10
enum MOT_GEAR : uint32_t {};

namespace TMC {
enum LightT : uint32_t {
    LIGHT_LASER_POINTER = 0,
    LIGHT_GUIDE = 1,
    LIGHT_LASER_GUIDE = 2,
    LIGHT_RETICLE = 3,
    LIGHT_LASER_PLUMMET = 4
};
enum LightModeT : uint32_t { LM_OFF = 0, LM_ON = 1, LM_NOT_AVAILABLE = 2 };
enum CalledByT : uint32_t {};
} // namespace TMC

namespace EDM {
// 0 off … 3 strong
enum QGLINTENSITY_TYPE : uint32_t {};

enum INTERFACE_MODE : uint32_t {};
enum LOAD_FW_KIND : uint32_t {};
enum MEASUREMENT_TYPE : uint32_t {};
enum ACCESSORIES_TYPE : uint32_t {};
} // namespace EDM

namespace ANG {
// 0 to 7, as NCF::SensorTypePropertiesC::getSensorAccuracy
enum AccuracyT : uint32_t {};
} // namespace ANG

namespace AUT {
enum DeviceIdT : uint32_t {};
}
// Passed through as numbers
enum ANG_COMMAND_TYPE : uint32_t {};
enum ANG_PARAM : uint32_t {};
enum ANG_PARAM_SET : uint32_t {};
enum ANG_SENSOR : uint32_t {};
enum ANG_HW_MODE : uint32_t {};
enum ANG_CCD_TAP : uint32_t {};
enum INIT_MODE : uint32_t {};
enum STOP_MODE : uint32_t {};
enum AUT_CALIBSCAN_TYPE : uint32_t {};
enum ATA_STATUS : uint32_t {};
enum ATA_MT_MODE : uint32_t {};
enum TMC_INCLINE_PRG : uint32_t {};
enum TMC_MEASURE_PRG : uint32_t {};
enum TMC_INCLINE_MODE : uint32_t {};
enum TMC_INCLINE_STATUS : uint32_t {};
enum TMC_STAB_CHK : uint32_t {};
enum MOT_MODE : uint32_t {};
enum MOT_STATUS : uint32_t {};
enum MOT_LOCK_STATUS : uint32_t {};
enum MOT_STOPMODE : uint32_t {};
enum MOT_VOLTAGE : uint32_t {};
enum MOT_TEMP_ID : uint32_t {};
enum CTRL_PHASE : uint32_t {};
enum AUT_POSMODE : uint32_t {};
enum AUT_QTKMODE : uint32_t {};
enum AUT_ADJMODE : uint32_t {};
enum AUT_DEVTYPE : uint32_t {};
enum AUT_CALIB_ID : uint32_t {};
enum AUT_RESULT_ID : uint32_t {};

struct ANG_RESULT_ST {
    double dHzR, dVR, dAngleAcc, dInclLenR, dInclCrossR, dInclAcc;
    uint32_t ulErrorInfo;
};
struct ANG_PAR_VAL_UN {
    char uc;
    int16_t n;
    uint16_t un;
    int32_t l;
    double d;
};
struct ANG_LONG_DATA {
    uint16_t unStart, unLength;
    int32_t alLong[75];
};
struct GENERIC_DATA {
    uint16_t unLength;
    std::string aucData;
};
struct ANG_PASS_STR {
    std::string szPass;
};
struct ANG_PAR_VAL_ST {
    uint32_t eDataType;
    ANG_PAR_VAL_UN ANG_PAR_VAL_ST_u;
};
struct ATA_PASS_STR {
    std::string szPass;
};
struct ATA_COORD {
    int16_t nImageCoordHz, nImageCoordV;
};
struct ATA_ANGLE {
    double dDiffAngleHz, dDiffAngleV;
    uint32_t Time;
};
struct ATA_MT_ANGLE {
    int16_t nNumOfTargets;
    double dDiffAngleHz1, dDiffAngleV1, dSize1, dDiffAngleHz2, dDiffAngleV2, dSize2, dDiffAngleHz3, dDiffAngleV3,
        dSize3;
    uint32_t Time;
};
struct ATA_CALIB {
    double dAHz, dBHz, dAV, dBV, dRegErrHz, dRegErrV;
};
struct ATA_ZERO_COORD {
    double dZeroCoordHz, dZeroCoordV;
};
struct ATA_TEMP_GRAD {
    double dGradCoordHz, dGradCoordV;
};
struct ATA_PARAM {
    uint16_t unStartCoordV, unLengthCoordV, unStartCoordHz, unLengthCoordHz, unClipp, unThresh, unShutter, unIntens,
        unMaxFrames;
};
struct ATA_ZS_DISTSIG_ST {
    uint16_t unBuffer[4], unNumber;
};
struct ATA_ZS_DIST_ST {
    uint16_t unBuffer[20], unNumber;
};
struct ATA_ZS_DATA_TY {
    double dHzOffset, dDistiortion;
};
struct Device_TypeT {
    uint32_t eSensorType;
    bool bIsQglAvailable, bIsDLAvailable, bIsLPAvailable;
    uint32_t ulSWVersion, ulHWVersion;
    double dLamdaIR, dLamdaSR;
    uint32_t ulSNumber, ulTolvikIdentity, ulTolvikSWVersion;
};
struct IDENTIFY_TYPE {
    bool bDataValid;
    uint32_t ulHWIdentify, ulSWIdentify;
    bool bTolvikDataValid;
    uint32_t ulTolvikIdentify, ulTolvikSWIdentify, ulTolvik_SW_DRP, ulTolvik_SW_DR, ulTolvik_SW_DRL;
    bool bTolvikWithAutomation;
};
struct MOT_COM_PAIR {
    double adValue[2];
};
struct MOT_MOTIONPAR {
    double adSpeedLimit[2], adAccel[2];
};
struct MOT_POSTOL {
    double adPosTol[2];
};
struct MOT_KNOBPAR {
    int32_t alGainLevel3[2], alGainLevel2[2], alGainLevel1[2], alSector2[2], alSector1[2], alKickDown[2];
};
struct AUT_SEARCH_SPIRAL {
    double dRangeHz, dRangeV;
};
struct AUT_SEARCH_AREA {
    double dCenterHz, dCenterV, dRangeHz, dRangeV;
    uint32_t bEnabled;
};
struct AUT_GEAR_TEST_DATA {
    char GearData[450];
};
struct AUT_POSTOL {
    double adPosTol[2];
};
struct AUT_TIMEOUT {
    double adPosTimeout[2];
};
struct AUT_DETENT {
    double dPositiveDetent, dNegativeDetent;
    uint32_t bActive;
};
struct AUT_CALPAR {
    double dCalA, dCalB, dCalC, dCalD, dRegErrHz, dRegErrV;
};
struct TMC_STATION {
    double dE0, dN0, dH0, dHi;
};
struct TMC_ATMOS_TEMPERATURE {
    double dLambda, dPressure, dDryTemperature, dWetTemperature;
};
struct TMC_GEOM_PROJECTION {
    double dProjectionSpace, dProjectionScale, dEarthRadius;
};
struct TMC_REFRACTION {
    uint32_t eRefOn;
    double dEarthRadius, dRefractiveScale;
};
struct TMC_PPM_CORR {
    double dPpmI, dPpmA, dPpmR, dPpmP;
};
struct TMC_HEIGHT {
    double dHr;
};
struct TMC_ANG_SWITCH {
    uint32_t eInclineCorr, eStandAxisCorr, eCollimationCorr, eTiltAxisCorr;
};
struct TMC_OFFSETDIST {
    double dLengthVal, dCrossVal, dHeightVal;
};
struct TMC_DIST_AVERAGE {
    uint16_t unAvgCnt;
    double dMaxAvgDiff, dAvgDist, dAvgQtk_Hz, dAvgQtk_V, dAvgCircle_Hz, dAvgCircle_V, dVarianzDist, dVarianzQtk_Hz,
        dVarianzQtk_V, dVarianzCircle_Hz, dVarianzCircle_V;
};
struct TMC_INCLINE {
    double dCrossIncline, dLengthIncline, dAccuracyIncline;
    uint32_t InclineTime;
};
struct TMC_QTK {
    double dHz, dV, dQtkAccuracy;
    uint32_t QtkTime;
};
struct TMC_ANGLE {
    double dHz, dV, dAngleAccuracy;
    uint32_t AngleTime;
    TMC_INCLINE Incline;
    uint32_t eFace;
};
struct TMC_RAW_INCLINE {
    uint32_t bInclineValid;
    double dInclineHz, dCrossInclineRaw, dLengthInclineRaw, dAccuracyInclineRaw;
    uint32_t InclineTime;
};
struct TMC_RAW_ANGLE {
    uint32_t bAngleValid;
    double dHzRaw, dVRaw, dAngleAccuracyRaw;
    uint32_t AngleTime;
};
struct TMC_RAW_DISTANCE {
    uint32_t bDistValid;
    double dSlopeDistRaw, dSlopeDistAccuracyRaw;
    uint32_t SlopeDistTime;
};
struct TMC_RAW_MEASURE {
    TMC_RAW_INCLINE IncRaw;
    TMC_RAW_ANGLE AngRaw;
    TMC_RAW_DISTANCE DistRaw;
};
struct TMC_DISTANCE {
    TMC_ANGLE Angle;
    double dSlopeDist, dSlopeDistAccuracy, dHorizDist, dHeightDiff;
    TMC_ANGLE AngleCont;
    double dSlopeDistCont, dHeightDiffCont;
};
struct TMC_COORDINATE {
    double dE, dN, dH;
    uint32_t CoordTime;
    double dE_Cont, dN_Cont, dH_Cont;
    uint32_t CoordContTime;
};
struct TMC_ACCURACY {
    double dSystem, dIncline, dAngle, dAzeMeasure, dAzeFinePosit, dMotorPosit;
};
struct TMC_EDM_SIGNAL {
    double dSignalIntensity;
    uint32_t Time;
};
struct TMC_HZ_V_ANG {
    double dHz, dV;
};
struct TMC_INCLINE_INDEX {
    double dL_Index, dQ_Index;
};
struct TMC_INCLINE_RAW_INDEX {
    double dL_RawIndex, dQ_RawIndex;
};
struct TMC_INCLINE_CROSS {
    double dL_On_Q, dQ_On_L;
};
struct TMC_INCLINE_INDEX_TEMP {
    double dL_IndexTemp, dQ_IndexTemp;
};
struct TMC_INCLINE_FACT_TEMP {
    double dL_FactTemp, dQ_FactTemp;
};
struct TMC_INCLINE_DRIFT {
    double dQ_TempDriftFact, dL_TempDriftFact, dIndexDeltaTemp;
};
struct TMC_INCLINE_TIME {
    uint32_t Tx, Ty, Tz;
};
struct TMC_ANGLE_SRV {
    double dV_RawIndex, dV_VI_Temp, dColTemp, dVminCorr;
};
namespace ATA {
struct CollimationT {
    double dHz, dV;
};
} // namespace ATA
namespace LOB {
struct TransferDataT {
    uint32_t ulAddress;
    uint16_t unSize;
    char auiData[10240];
};
} // namespace LOB
using MotEnCoderT = std::array<int32_t, 2>;

// One measurement record
namespace TMC {
struct TMC_INTERFACE_MEASURMENT_DATA {
    uint16_t eCaller;
    struct AngleT {
        bool bValid;
        int32_t RetCode;
        double dHz, dV;
        bool bHzCorrected, bIsLeftRotating;
        uint16_t eFace;
    } Ang;
    struct InclineT {
        uint16_t IncState;
        double dLength, dCross;
        bool bIsInclineCalc, bIsInclineOff;
    } Inc;
    struct CoordT {
        bool bValid;
        double dE, dN, dH;
    } Coord;
    struct EdmT {
        float fReflectorHeight, fReflectorConst;
        uint16_t eEdmKind, eEDMMode;
    } Edm;
    struct DistT {
        bool bNewDistance, bHandSlopeDist;
        int32_t RetCode;
        double dSD, dHDiff, dHD;
        uint16_t eDistBeep, unAvgInfoCnt;
        double dAvgInfoVarianzDist;
    } Dist;
    struct AtaT {
        uint16_t eQtkMode;
        bool bValid;
    } Ata;
    struct OffsetT {
        bool bValid;
        double dLengthVal, dCrossVal, dHeightVal;
    } Offset;
    struct AccT {
        double dAbsDistAcc, dRelDistAcc;
    } Acc;
};
} // namespace TMC
