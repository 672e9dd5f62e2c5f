#include "Simulator/Nimbosim/Surroundings.h"

#include "Baselink/GnssAntenna.h"
#include "Baselink/Hardware.h"
#include "Baselink/Registry.h"
#include "Screenkit/Host.h"
#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/HostSettings.h"

#include <map>

using BSS::HAL::GnssAntennaC;
using BSS::HAL::SimulationC;

namespace {
// The menus' entries with a tick
const std::map<std::string_view, void (*)(bool)> SWITCHES{
    {"antenna", GnssAntennaC::Attach},
    {"remote-control", [](bool bAttached) { SimulationC::Instance().AttachRemoteControl(bAttached); }},
    {"card", [](bool bInserted) { SimulationC::Instance().InsertCard(bInserted); }},
    {"sensor-board", ChooseSensorBoard}};

std::string SetPosition(const std::string& strLine, bool bNone)
{
    const auto strFields = strLine.substr(strLine.find("gnss") + std::string_view("gnss").size());
    if (bNone ? GnssAntennaC::SetFix({}) : GnssAntennaC::SetFixText(strFields))
        return {};
    return "a GNSS position needs latitude and longitude (degrees), height (up to 20000 m) and quality (0.001 to 100 "
           "m); the reference station's id, of one word, may follow";
}

// One of the settings dialog
std::string ChangeSetting(const SEN::WordsC& oWords)
{
    const auto oSettings = GetHostSettings();
    const auto itSetting = std::ranges::find_if(
        oSettings, [&](const HostSettingT& o) { return o.szLabel != nullptr && o.szName == oWords[1]; });
    const std::string strValue(oWords[2]);
    const bool bNumber = !strValue.empty() && strValue.find_first_not_of("0123456789") == strValue.npos;
    if (oWords.size() != 3 || itSetting == oSettings.end() || !bNumber)
        return "there is no such setting";
    if (!BSS::UTI::RegistryC::Instance().SetString(itSetting->szSection, itSetting->szName, strValue))
        return "the settings cannot be written";
    if (oWords[1].starts_with("HWOptionKBX")) // a side cover brings its ports at once
        SimulationC::Instance().FitSideCover(GetHostNumber("Configuration", "HWOptionKBXBluetooth") != 0,
                                             GetHostNumber("Configuration", "HWOptionKBXHotshoe") != 0);
    return {};
}
} // namespace

std::string ChangeSurroundings(const std::string& strLine)
{
    const SEN::WordsC oWords(strLine);
    if (const auto it = SWITCHES.find(oWords[0]); it != SWITCHES.end()) {
        const auto obOn = oWords.GetSwitch();
        if (!obOn)
            return strLine + ": it is on or off";
        it->second(*obOn);
        return {};
    }
    if (oWords[0] == "gnss")
        return SetPosition(strLine, oWords.size() == 2 && oWords[1] == "off");
    return oWords[0] == "setting" ? ChangeSetting(oWords) : SEN::ChangeScene(strLine);
}

std::string ChangeByUser(const std::string& strLine)
{
    std::string strRefusal = ChangeSurroundings(strLine);
    if (strRefusal.empty())
        GUI::HostC::Record(strLine);
    return strRefusal;
}

std::vector<std::string> DescribeSurroundings()
{
    std::vector<std::string> vecLines = SEN::DescribeScene();
    vecLines.push_back(GnssAntennaC::IsAttached() ? "antenna on" : "antenna off");
    vecLines.push_back(SimulationC::IsRemoteControlAttached() ? "remote-control on" : "remote-control off");
    const auto ooFix = GnssAntennaC::GetFix();
    vecLines.push_back("gnss " + (ooFix ? GnssAntennaC::ToText(*ooFix) : "off"));
    return vecLines;
}
