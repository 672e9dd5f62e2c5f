#include "Simulator/Nimbosim/HostSettings.h"

#include "Baselink/Registry.h"

#include <cstdlib>
#include <cstring>

namespace {
constexpr const char* C = "Configuration";
constexpr const char* S = "Settings";
constexpr const char* SENSOR_BOARD = "Caldora";
using T = HostSettingT;

constexpr HostSettingT s_aSettings[] = {
    {C, "SensorType", T::Number, "60", "Instrument"},
    {C, "SerialNumber", T::Number, "0", "Serial number"},
    {C, "ColourDisplay", T::YesNo, "1", "Colour display"},
    {C, "TouchscreenAvail", T::YesNo, "1", "Touch screen"},
    {C, "Robotics", T::YesNo, "0", "Robotics"},
    {C, "HWOptionMotor", T::YesNo, "1", "Motors"},
    {C, "HWOptionQTK", T::YesNo, "1", "Target recognition"},
    {C, "HWOptionZenscan", T::YesNo, "1", "Wide prism search"},
    {C, "HWOptionQGL", T::YesNo, "1", "Guide light"},
    {C, "HWOptionRedLaser", T::YesNo, "1", "Red laser"},
    {C, "HWOptionGQR58", T::YesNo, "0", "Laser guide"},
    {C, "HWOptionReflectorless", T::Number, "4", "Reflectorless class"},
    {C, "HWOptionKBXBluetooth", T::YesNo, "0", "Side cover with Bluetooth"},
    {C, "HWOptionKBXHotshoe", T::YesNo, "0", "Side cover with hot shoe"},
    {C, "InternalMemory", T::YesNo, "1", "Internal memory"},
    {C, "MemoryCard", T::YesNo, "1", "Memory card inserted at the start"},
    {S, "SensorType", T::Text, ""},
    {S, "fHzAngle", T::Text, "0.000000"},
    {S, "fVAngle", T::Text, "1.570796326795"},
    {S, "fSlopeDist", T::Text, "10.000000"},
    {S, "bDistValid", T::Number, "1"},
    {S, "fSignal", T::Text, "65.000000"},
    {S, "fInclineLength", T::Text, "0.000010"},
    {S, "fInclineCross", T::Text, "-0.000010"},
    {S, "bConnected", T::Number, "1"},
    {S, "Field", T::Text, ""},
};
} // namespace

std::span<const HostSettingT> GetHostSettings()
{
    return s_aSettings;
}

void CompleteHostSettings()
{
    std::vector<BSS::UTI::RegistryC::ValueT> vecValues;
    for (const HostSettingT& oSetting : s_aSettings)
        vecValues.push_back({oSetting.szSection, oSetting.szName, oSetting.szDefault});
    BSS::UTI::RegistryC::Instance().SetMissing(vecValues);
}

unsigned long GetHostNumber(const char* szSection, const char* szName)
{
    for (const HostSettingT& oSetting : s_aSettings) {
        if (std::strcmp(oSetting.szSection, szSection) == 0 && std::strcmp(oSetting.szName, szName) == 0) {
            const unsigned long ulDefault = std::strtoul(oSetting.szDefault, nullptr, 10);
            return BSS::UTI::RegistryC::Instance().GetDword(szSection, szName, ulDefault);
        }
    }
    return 0;
}

bool IsSensorBoardChosen()
{
    return BSS::UTI::RegistryC::Instance().GetString(S, "SensorType") == SENSOR_BOARD;
}

void ChooseSensorBoard(bool bSensorBoard)
{
    BSS::UTI::RegistryC::Instance().SetString(S, "SensorType", bSensorBoard ? SENSOR_BOARD : "");
}
