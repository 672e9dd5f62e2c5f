#pragma once

#include "Common/MessageLink/ComProtocol.h"
#include "Registry/Commands.h"

// All messages of the GNSS link. Each id names who answers or sends it: the rover (0x1…) or the station (0x2…).
// docs/gnss-link.md tells what the station's items mean. Radians and metres; east comes before north.
namespace BMR {
inline constexpr std::uint16_t APPLICATION = CMD::GnssLink, ROVER_APPLICATION = 13100;

using MLK::BlockT;
using MLK::ComProtocolC;
using MLK::HeaderT;

// Who has asked; answers go back there
enum class CommandOriginT : std::uint8_t { None = 0, Participant = 1, Rover = 2, Station = 3 };

enum class ApplStatusT : std::uint8_t { Initial = 0, Ready = 3, Tracking = 5, Searching = 6 };

// Others come from the rover.
enum class StationSetupStatusT : std::uint16_t { None = 0, Benching = 0x20, Resection = 0x2222 };

enum class ResectionResultT : std::uint8_t { HasHeight = 0, NoStation = 1, NewStation = 3, SamplesRejected = 4 };

namespace ITEM {
using U8 = std::uint8_t;
using U16 = std::uint16_t;
using U32 = std::uint32_t;
using F32 = float;
using F64 = double;
using Text = std::string;
} // namespace ITEM
using namespace ITEM;

// Commands to the station
MLK_MESSAGE(0x2101, MID_WMX_C_TestLink);
MLK_MESSAGE(0x2102, MID_WMX_C_StartApplication);
MLK_MESSAGE(0x2103, MID_WMX_C_StopApplication);
MLK_MESSAGE(0x2104, MID_WMX_C_Shutdown);
MLK_MESSAGE(0x2105, MID_WMX_C_GetApplStatus);
MLK_MESSAGE(0x2110, MID_WMX_C_StartTracking, bool);
MLK_MESSAGE(0x2111, MID_WMX_C_StopTracking);
MLK_MESSAGE(0x2120, MID_WMX_C_GetSoftwareVersion);
MLK_MESSAGE(0x2121, MID_WMX_C_GetSetupResults);
MLK_MESSAGE(0x2130, MID_WMX_C_SetReflectorHeight, F64);
MLK_MESSAGE(0x2131, MID_WMX_C_GetReflectorHeight);
MLK_MESSAGE(0x2132, MID_WMX_C_SetOperationRange, U16, U16);
MLK_MESSAGE(0x2133, MID_WMX_C_GetOperationRange);
MLK_MESSAGE(0x2140, MID_WMX_C_SetBenchingHeight, F64);
MLK_MESSAGE(0x2141, MID_WMX_C_TransferHeight, F64);
MLK_MESSAGE(0x2150, MID_WMX_C_CalcResection, bool, F64, F64, F64, F64, F64, F64);
MLK_MESSAGE(0x2160, MID_WMX_C_TurnTelescope, F64, F64);
MLK_MESSAGE(0x2161, MID_WMX_C_PositTelescope, F64, F64, F64);
MLK_MESSAGE(0x2162, MID_WMX_C_PositTelescopeAngles, F64, F64);
MLK_MESSAGE(0x2163, MID_WMX_C_SearchPrism, U8);
MLK_MESSAGE(0x2164, MID_WMX_C_SetSearchWindow, U8, F64, F64, F64, F64);
MLK_MESSAGE(0x2165, MID_WMX_C_SetSearchStrategy, U8);
MLK_MESSAGE(0x2166, MID_WMX_C_GetSearchStrategy);
MLK_MESSAGE(0x2170, MID_WMX_C_SetAtmPpm, F64);
MLK_MESSAGE(0x2171, MID_WMX_C_GetAtmPpm);
MLK_MESSAGE(0x2172, MID_WMX_C_SetGeoPpm, F64, F64, F64, F64);
MLK_MESSAGE(0x2173, MID_WMX_C_GetGeoPpm);
MLK_MESSAGE(0x2174, MID_WMX_C_SetRefractiveCorr, bool, F64, F64);
MLK_MESSAGE(0x2175, MID_WMX_C_GetRefractiveCorr);
MLK_MESSAGE(0x2180, MID_WMX_C_GetAngles);
MLK_MESSAGE(0x2181, MID_WMX_C_GetBatteryCapacity);
MLK_MESSAGE(0x2182, MID_WMX_C_SetInterfacePort, U8, U16, bool);
MLK_MESSAGE(0x2183, MID_WMX_C_GetInterfacePort, U8);
MLK_MESSAGE(0x2184, MID_WMX_C_SetLowVisMode, U8);
MLK_MESSAGE(0x2185, MID_WMX_C_GetLowVisMode);
MLK_MESSAGE(0x2186, MID_WMX_C_GetReflector);
MLK_MESSAGE(0x2187, MID_WMX_C_SetReflector, Text);
MLK_MESSAGE(0x2188, MID_WMX_C_GetReflectorList);
MLK_MESSAGE(0x2190, MID_WMX_C_ClockSync, F64);
MLK_MESSAGE(0x2191, MID_WMX_C_SetLogging, bool);
MLK_MESSAGE(0x2192, MID_WMX_C_DownloadLogFile, U16);
MLK_MESSAGE(0x2193, MID_WMX_C_DeleteLogFile);
MLK_MESSAGE(0x2194, MID_WMX_C_SetQGLIntensity, U8);
MLK_MESSAGE(0x2195, MID_WMX_C_GetQGLIntensity);

// Its answers
MLK_MESSAGE(0x2205, MID_WMX_D_ApplStatus, ApplStatusT);
MLK_MESSAGE(0x2220, MID_WMX_D_SoftwareVersion, U32, U32);
MLK_MESSAGE(0x2221, MID_WMX_D_SetupResults, StationSetupStatusT, U16, Text, F64, F64, F64, F64, F64, F32, F32);
MLK_MESSAGE(0x2231, MID_WMX_D_ReflectorHeight, F64);
MLK_MESSAGE(0x2233, MID_WMX_D_OperationRange, U16, U16);
MLK_MESSAGE(0x2265, MID_WMX_D_SearchStrategy, U8);
MLK_MESSAGE(0x2271, MID_WMX_D_AtmPpm, F64);
MLK_MESSAGE(0x2273, MID_WMX_D_GeoPpm, F64, F64, F64, F64);
MLK_MESSAGE(0x2275, MID_WMX_D_RefractiveCorr, bool, F64, F64);
MLK_MESSAGE(0x2280, MID_WMX_D_Angles, F64, F64);
MLK_MESSAGE(0x2281, MID_WMX_D_BatteryCapacity, U16);
MLK_MESSAGE(0x2283, MID_WMX_D_InterfacePort, U16, bool);
MLK_MESSAGE(0x2285, MID_WMX_D_LowVisMode, U8);
MLK_MESSAGE(0x2286, MID_WMX_D_Reflector, Text, F32);
MLK_MESSAGE(0x2288, MID_WMX_D_ReflectorList, U16); // then so many names and constants, as above
MLK_MESSAGE(0x2290, MID_WMX_D_ClockSync, F64, F64);
MLK_MESSAGE(0x2292, MID_WMX_D_DownloadLogFile, U16, BlockT);
MLK_MESSAGE(0x2295, MID_WMX_D_QGLIntensity, U8);
MLK_MESSAGE(0x2301, MID_WMX_A_Ok, HeaderT);

// Its events
MLK_MESSAGE(0x2401, MID_WMX_V_ApplicationStartup);
MLK_MESSAGE(0x2402, MID_WMX_V_ApplicationShutdown);
MLK_MESSAGE(0x2403, MID_WMX_V_StationChanged, StationSetupStatusT);
MLK_MESSAGE(0x2410, MID_WMX_V_TrackingData, F64, F64, F64, F64, U8, F32, F32, bool, F64, F64, F64);
MLK_MESSAGE(0x2411, MID_WMX_V_TrackingStarted);
MLK_MESSAGE(0x2412, MID_WMX_V_TrackingStopped);
MLK_MESSAGE(0x2413, MID_WMX_V_MinDist);
MLK_MESSAGE(0x2414, MID_WMX_V_MaxDist);
MLK_MESSAGE(0x2450, MID_WMX_V_ResectionResult, ResectionResultT);
MLK_MESSAGE(0x2461, MID_WMX_V_PredictionSearch);
MLK_MESSAGE(0x2462, MID_WMX_V_QTKSearch);
MLK_MESSAGE(0x2463, MID_WMX_V_Zenscan);
MLK_MESSAGE(0x2464, MID_WMX_V_PrismFound);
MLK_MESSAGE(0x2465, MID_WMX_V_PrismNotFound);
MLK_MESSAGE(0x2468, MID_WMX_V_PositDone);
MLK_MESSAGE(0x2471, MID_WMX_V_SensorError, U16, U16, U32);
MLK_MESSAGE(0x2472, MID_WMX_V_InstrumentMessage, F64, U8, U32, Text);

// Its errors
MLK_MESSAGE(0x2501, MID_WMX_E_CmdFailed);
MLK_MESSAGE(0x2502, MID_WMX_E_CmdNotPossible);
MLK_MESSAGE(0x2504, MID_WMX_E_ApplAlreadyRunning);
MLK_MESSAGE(0x2506, MID_WMX_E_InstrumentError);
MLK_MESSAGE(0x2507, MID_WMX_E_StateFailure, ApplStatusT);
MLK_MESSAGE(0x2508, MID_WMX_E_ParameterInvalid);
MLK_MESSAGE(0x2509, MID_WMX_E_MessageUnknown);

// Commands to the rover. The station sends two of them, and passes the others on.
MLK_MESSAGE(0x1104, MID_GPS_C_Shutdown, bool);
MLK_MESSAGE(0x1106, MID_GPS_C_GetSensorStatus, U8);
MLK_MESSAGE(0x1107, MID_GPS_C_SetActiveWmx, U8, F64, F64, F64);
MLK_MESSAGE(0x1110, MID_GPS_C_StartTracking, U8);
MLK_MESSAGE(0x1112, MID_GPS_C_SetTrackingMode, U8);
MLK_MESSAGE(0x1120, MID_GPS_C_GetGpsPosition);
MLK_MESSAGE(0x1121, MID_GPS_C_SwitchPendingDataSource, U16, F64, F64, F64);
MLK_MESSAGE(0x1130, MID_GPS_C_SetSwitchCrdDevLim, F64, F64);
MLK_MESSAGE(0x1132, MID_GPS_C_SetCorrelationTolerance, F64, F64);
MLK_MESSAGE(0x1134, MID_GPS_C_SetResectionTargetPointsAccuracy, F64, F64);
MLK_MESSAGE(0x1135, MID_GPS_C_GetResectionTargetPointAccuracy);
MLK_MESSAGE(0x1138, MID_GPS_C_SetGPSQualityLimit, F64, F64);
MLK_MESSAGE(0x1191, MID_GPS_C_SetLogging, bool);
MLK_MESSAGE(0x1192, MID_GPS_C_DownloadLogFile, U16);
MLK_MESSAGE(0x1194, MID_GPS_C_SetResectionAngle, F64);

// Its answers
MLK_MESSAGE(0x1205, MID_GPS_D_ApplStatus, ApplStatusT);
MLK_MESSAGE(0x1206, MID_GPS_D_SensorStatus, bool, U8);
MLK_MESSAGE(0x1213, MID_GPS_D_TrackingMode, U8);
MLK_MESSAGE(0x1220, MID_GPS_D_GPSPosition, bool, F64, F64, F64);
MLK_MESSAGE(0x1231, MID_GPS_D_SwitchCrdDevLim, F64, F64);
MLK_MESSAGE(0x1233, MID_GPS_D_CorrelationTolerance, F64, F64);
MLK_MESSAGE(0x1235, MID_GPS_D_ResectionTargetPointsAccuracy, F64, F64);
MLK_MESSAGE(0x1239, MID_GPS_D_GPSQualityLimit, F64, F64);
MLK_MESSAGE(0x1292, MID_GPS_D_DownloadLogFile, U16, BlockT);
MLK_MESSAGE(0x1295, MID_GPS_D_ResectionAngle, F64);
MLK_MESSAGE(0x1301, MID_GPS_A_Ok, HeaderT);

// Its events and error
MLK_MESSAGE(0x1403, MID_GPS_V_StationChanged, StationSetupStatusT);
MLK_MESSAGE(0x1410, MID_GPS_V_TrackingData, U8, U8, F64, U8, U8, F64, U8, U8, F64, U8, F32, F32, U8, U8, F32, F32, F32,
            F32, F32, F32, F64);
MLK_MESSAGE(0x1423, MID_GPS_V_DataSourceSwitchPending, U16, F64, F64, F64);
MLK_MESSAGE(0x1424, MID_GPS_V_LeapValues, F64, F64, F64);
MLK_MESSAGE(0x1472, MID_GPS_V_InstrumentMessage, F64, U8, U32, Text);
MLK_MESSAGE(0x1507, MID_GPS_E_StateFailure, ApplStatusT);
} // namespace BMR
