#pragma once

#include "Common/MessageLink/ComProtocol.h"
#include "Registry/Commands.h"

// All messages between the instrument (0x1…) and the machine PC (0x2…); docs/machine-guidance.md tells what the items
// mean. Radians and metres; east comes before north.
namespace DVK {
inline constexpr std::uint16_t APPLICATION = CMD::MachineGuidance;

using MLK::BlockT;
using MLK::ComProtocolC;
using MLK::HeaderT;

enum class DravikStateT : std::uint8_t {
    None = 0,
    Ready = 1,
    Setup = 2,
    Screen = 3,
    TiepointCheck = 4,
    Tracking = 5,
    Searching = 6
};
enum class TiepointResultStatusT : std::uint8_t { None = 0, Within = 1, Outside = 2 };

namespace ITEM {
using U8 = std::uint8_t;
using I16 = std::int16_t;
using U16 = std::uint16_t;
using I32 = std::int32_t;
using U32 = std::uint32_t;
using F64 = double;
using Text = std::string;
using Wide = StringC;
} // namespace ITEM
using namespace ITEM;

// Commands of the instrument
MLK_MESSAGE(0x1101, MID_C_TestMPC);
MLK_MESSAGE(0x1102, MID_C_CtrlMeas, F64, F64, F64, F64, Wide, F64, F64, F64);
MLK_MESSAGE(0x1103, MID_C_PrismSelection, F64, F64, F64, Wide, F64, F64, F64);
MLK_MESSAGE(0x1104, MID_C_SlipfConfig, F64, F64, F64, F64, Wide, F64, F64, F64);
MLK_MESSAGE(0x1105, MID_C_SlipfConfigEnd);
MLK_MESSAGE(0x1106, MID_C_SlipfConfigStart);

// Its answers
MLK_MESSAGE(0x1201, MID_D_InitInfo, Wide, Wide, F64, F64, F64, F64);
MLK_MESSAGE(0x1202, MID_D_InstrumentInfo, F64, Wide, Text, U32, U32, F64, Wide, Wide, bool, bool, U8, U8, F64, F64, F64,
            F64, F64, F64, F64, F64, bool);
MLK_MESSAGE(0x1203, MID_D_SetupResults, U8, U8, Wide, Wide, F64, F64, F64, F64, F64, F64, F64, F64, F64);
MLK_MESSAGE(0x1204, MID_D_JobInfo, bool, bool, Text, F64);
MLK_MESSAGE(0x1205, MID_D_DownloadJob, U16, BlockT);
MLK_MESSAGE(0x1206, MID_D_DownloadCnfSet, U16, BlockT);
MLK_MESSAGE(0x1207, MID_D_DownloadTrfSet, U16, BlockT);
MLK_MESSAGE(0x1301, MID_A_DravikOk, HeaderT);

// Its events
MLK_MESSAGE(0x1401, MID_V_TrackingStarted);
MLK_MESSAGE(0x1402, MID_V_TrackingStopped);
MLK_MESSAGE(0x1403, MID_V_TrackingData, F64, F64, F64, F64, F64, F64);
MLK_MESSAGE(0x1404, MID_V_MaxDist);
MLK_MESSAGE(0x1405, MID_V_CompUpdated, F64, F64);
MLK_MESSAGE(0x1406, MID_V_CompNotUpdated);
MLK_MESSAGE(0x1407, MID_V_InstrumentMessage, U8, U32, Wide);
MLK_MESSAGE(0x1408, MID_V_PredictionSearch);
MLK_MESSAGE(0x1409, MID_V_QTKSearch);
MLK_MESSAGE(0x140A, MID_V_Zenscan);
MLK_MESSAGE(0x140B, MID_V_WrongPrism);
MLK_MESSAGE(0x140C, MID_V_PrismNotFound);
MLK_MESSAGE(0x140D, MID_V_PrismFound);
MLK_MESSAGE(0x1411, MID_V_DravikStartup);
MLK_MESSAGE(0x1412, MID_V_DravikShutdown);
MLK_MESSAGE(0x1413, MID_V_SetupResults, U8, U8, Wide, Wide, F64, F64, F64, F64, F64, F64, F64, F64, F64);
MLK_MESSAGE(0x1414, MID_V_TiepointResults, TiepointResultStatusT, Wide, Wide, F64, F64, F64, F64);
MLK_MESSAGE(0x1415, MID_V_CompUpdateTimeout);

// Its errors
MLK_MESSAGE(0x1501, MID_E_InstrumentNotReady, DravikStateT);
MLK_MESSAGE(0x1502, MID_E_InstrumentError);
MLK_MESSAGE(0x1503, MID_E_StopRefused);
MLK_MESSAGE(0x1504, MID_E_CnfSetRefused);
MLK_MESSAGE(0x1505, MID_E_AutoConfigDisabled);
MLK_MESSAGE(0x1506, MID_E_TrackingNotStarted);
MLK_MESSAGE(0x1507, MID_E_CmdFailed);
MLK_MESSAGE(0x1509, MID_E_ApplAlreadyRunning);
MLK_MESSAGE(0x150A, MID_E_ParameterInvalid);
MLK_MESSAGE(0x150B, MID_E_MessageUnknown);

// Commands of the machine PC
MLK_MESSAGE(0x2101, MID_C_TestDravik);
MLK_MESSAGE(0x2102, MID_C_InitInstrument);
MLK_MESSAGE(0x2103, MID_C_GetSetupResults);
MLK_MESSAGE(0x2104, MID_C_GetInstrumentInfo);
MLK_MESSAGE(0x2105, MID_C_SetConfiguration, Wide);
MLK_MESSAGE(0x2106, MID_C_TrackingStart);
MLK_MESSAGE(0x2107, MID_C_TrackingStartAtPos, F64, F64, F64);
MLK_MESSAGE(0x2108, MID_C_TrackingStop);
MLK_MESSAGE(0x2109, MID_C_SearchManual);
MLK_MESSAGE(0x210A, MID_C_SearchManualInWin, F64, F64, F64, F64, F64, F64);
MLK_MESSAGE(0x210B, MID_C_TiepointCheck);
MLK_MESSAGE(0x210D, MID_C_SetTimeAndDate, I32);
MLK_MESSAGE(0x210E, MID_C_StartDravik);
MLK_MESSAGE(0x210F, MID_C_StopDravik);
MLK_MESSAGE(0x2110, MID_C_GetJobInfo, Wide);
MLK_MESSAGE(0x2111, MID_C_UploadJob, Text, U16, U16, BlockT);
MLK_MESSAGE(0x2112, MID_C_DownloadJob, Text, U16);
MLK_MESSAGE(0x2113, MID_C_ShutdownInstrument);
MLK_MESSAGE(0x2114, MID_C_UploadCnfSet, U16, U16, BlockT);
MLK_MESSAGE(0x2115, MID_C_DownloadCnfSet, Wide, U16);
MLK_MESSAGE(0x2116, MID_C_UploadTrfSet, U16, U16, BlockT);
MLK_MESSAGE(0x2117, MID_C_DownloadTrfSet, U16);

// Its answers
MLK_MESSAGE(0x2201, MID_D_CtrlMeasResults, F64, F64, Wide, I16, F64, F64);
MLK_MESSAGE(0x2202, MID_D_CtrlMeasOutOfTol, F64);
MLK_MESSAGE(0x2203, MID_D_SlipfConfigRes, F64);
MLK_MESSAGE(0x2204, MID_D_SlipfOutOfTol);
MLK_MESSAGE(0x2301, MID_A_MPCOk, HeaderT);
} // namespace DVK
