#include "Sensorik/Nimbo/Field/Scene.h"

#include "Baselink/Registry.h"
#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Toolbox/Angles.h"

#include <cmath>
#include <mutex>

namespace SEN {

namespace {
using BSS::UTI::RegistryC;
using UTL::GON;
constexpr const char *SETTINGS = "Settings", *HZ = "fHzAngle", *V = "fVAngle", *SLOPE = "fSlopeDist", *FIELD = "Field",
                     *IN_SIGHT = "bDistValid", *SIGNAL = "fSignal", *INCLINE_LONG = "fInclineLength",
                     *INCLINE_CROSS = "fInclineCross", *CONNECTED = "bConnected";

constexpr std::string_view FIELD_WORD = "field";

std::recursive_mutex s_oMutex; // held from reading the scene to writing it

double ReadAngle(const char* szName, double dDefault)
{
    const double dAngle = RegistryC::Instance().GetDouble(SETTINGS, szName, dDefault);
    return std::isfinite(dAngle) ? WrapAngle(dAngle) : dDefault;
}

// Every cycle of the sensor reads the field, and it seldom changes.
FieldT ReadField()
{
    static std::string s_strText;
    static FieldT s_oField;
    if (std::string strText = RegistryC::Instance().GetString(SETTINGS, FIELD); strText != s_strText) {
        s_oField = FieldFromText(strText);
        s_strText = std::move(strText);
    }
    return s_oField;
}

struct SettingT {
    SettingT(const char* szKey, double dValue) : szName(szKey), strValue(RegistryC::ToText(dValue)) {}
    SettingT(const char* szKey, bool bValue) : szName(szKey), strValue(bValue ? "1" : "0") {}
    SettingT(const FieldT& oField) : szName(FIELD), strValue(ToText(oField)) {}

    const char* szName;
    std::string strValue;
};

bool Write(std::initializer_list<SettingT> aSettings)
{
    std::vector<RegistryC::ValueT> vecValues;
    for (const SettingT& oSetting : aSettings)
        vecValues.push_back({SETTINGS, oSetting.szName, oSetting.strValue});
    const std::lock_guard oGuard(s_oMutex);
    return RegistryC::Instance().SetAll(vecValues);
}

std::string Answer(bool bWritten)
{
    return bWritten ? "" : RegistryC::Instance().GetFile().string() + " cannot be written";
}

std::string Aim(const std::vector<double>& vecNumbers)
{
    const bool bTyped = vecNumbers.size() == 3 && vecNumbers[2] >= 0 && vecNumbers[2] <= MAX_DISTANCE;
    const bool bInField = vecNumbers.size() == 2 && !ReadField().IsEmpty();
    const auto ooAim = bTyped || bInField ? DirectionFromGon(vecNumbers[0], vecNumbers[1]) : std::nullopt;
    if (!ooAim)
        return "the target cannot be set: it needs Hz, V (0 to 400 gon) and, unless a prism or a surface is placed, "
               "the slope distance (0 to 20000 m)";
    return Answer(bTyped ? Write({{HZ, ooAim->dHz}, {V, ooAim->dV}, {SLOPE, vecNumbers[2]}}) : WriteDirection(*ooAim));
}

std::string Tilt(const std::vector<double>& vecGon)
{
    if (vecGon.size() != 2 || std::abs(vecGon[0]) > 1 || std::abs(vecGon[1]) > 1)
        return "the tilt needs its angles along and across (-1 to 1 gon)";
    return Answer(Write({{INCLINE_LONG, vecGon[0] * GON}, {INCLINE_CROSS, vecGon[1] * GON}}));
}

std::string SetSignal(const std::vector<double>& vecPercent)
{
    if (vecPercent.size() != 1 || vecPercent[0] < 0 || vecPercent[0] > 200)
        return "the signal needs its strength (0 to 200 %)";
    return Answer(Write({{SIGNAL, vecPercent[0]}}));
}

std::string Switch(const char* szSetting, const WordsC& oWords)
{
    const auto obOn = oWords.GetSwitch();
    return obOn ? Answer(Write({{szSetting, *obOn}})) : "\"" + std::string(oWords[0]) + "\" needs on or off";
}

std::string SetDistance(const WordsC& oWords)
{
    const auto vecMetres = oWords.GetNumbers(1);
    if (vecMetres.empty())
        return Switch(IN_SIGHT, oWords);
    if (vecMetres.size() != 1 || vecMetres[0] < 0 || vecMetres[0] > MAX_DISTANCE)
        return "the distance needs its metres (0 to 20000), on or off";
    return Answer(Write({{SLOPE, vecMetres[0]}}));
}

// When the last thing is taken away nothing is left, and no target at the distance that was typed before.
std::string Place(const FieldT& oField, const std::string& strFault)
{
    if (!strFault.empty())
        return strFault;
    return Answer(oField.IsEmpty() ? Write({oField, {SLOPE, 0.0}}) : WriteField(oField));
}

std::string PlaceOne(std::string_view strLine)
{
    FieldT oField = ReadField();
    const std::string strFault = ChangeField(oField, strLine);
    return Place(oField, strFault);
}

std::string PlaceAll(std::string_view strLine)
{
    const std::string_view strField = strLine.substr(strLine.find(FIELD_WORD) + FIELD_WORD.size());
    std::string strFault;
    const FieldT oField = WordsC(strField)[0] == "off" ? FieldT() : FieldFromText(strField, &strFault);
    return Place(oField, strFault);
}
} // namespace

SceneT ReadScene()
{
    const std::lock_guard oGuard(s_oMutex);
    return {{ReadAngle(HZ, 0), ReadAngle(V, std::numbers::pi / 2)}, ReadField()};
}

ConditionsT ReadConditions()
{
    const auto& oSettings = RegistryC::Instance();
    const ConditionsT o;
    return {.dTyped = oSettings.GetDouble(SETTINGS, SLOPE, o.dTyped),
            .bInSight = oSettings.GetDword(SETTINGS, IN_SIGHT, o.bInSight) != 0,
            .dSignal = oSettings.GetDouble(SETTINGS, SIGNAL, o.dSignal),
            .dInclineLong = oSettings.GetDouble(SETTINGS, INCLINE_LONG, o.dInclineLong),
            .dInclineCross = oSettings.GetDouble(SETTINGS, INCLINE_CROSS, o.dInclineCross),
            .bConnected = oSettings.GetDword(SETTINGS, CONNECTED, o.bConnected) != 0};
}

std::string FindFaultInField()
{
    std::string strFault;
    FieldFromText(RegistryC::Instance().GetString(SETTINGS, FIELD), &strFault);
    return strFault;
}

bool WriteDirection(DirectionT oDirection)
{
    return std::isfinite(oDirection.dHz + oDirection.dV) && Write({{HZ, oDirection.dHz}, {V, oDirection.dV}});
}

bool WriteField(const FieldT& oField)
{
    return Write({oField});
}

bool CentreOn(std::string_view strPrism)
{
    const std::lock_guard oGuard(s_oMutex);
    const SceneT oScene = ReadScene();
    const PrismT* poPrism = FindPrism(oScene.oField, strPrism);
    return poPrism && WriteDirection(InFaceOf(poPrism->oDirection, oScene.oTelescope));
}

bool TurnCircle(double dAngle)
{
    if (!std::isfinite(dAngle))
        return false;
    const std::lock_guard oGuard(s_oMutex);
    const SceneT oScene = ReadScene();
    return Write({{HZ, WrapAngle(oScene.oTelescope.dHz + dAngle)}, Turned(oScene.oField, dAngle)});
}

std::string ChangeScene(std::string_view strLine)
{
    const WordsC oWords(strLine);
    const std::lock_guard oGuard(s_oMutex);
    if (oWords[0] == "target")
        return Aim(oWords.GetNumbers(1));
    if (oWords[0] == "tilt")
        return Tilt(oWords.GetNumbers(1));
    if (oWords[0] == "signal")
        return SetSignal(oWords.GetNumbers(1));
    if (oWords[0] == "distance")
        return SetDistance(oWords);
    if (oWords[0] == "sensor")
        return Switch(CONNECTED, oWords);
    return oWords[0] == FIELD_WORD ? PlaceAll(strLine) : PlaceOne(strLine);
}

std::vector<std::string> DescribeScene()
{
    const std::lock_guard oGuard(s_oMutex);
    const auto [oSight, oField] = ReadScene();
    const ConditionsT oConditions = ReadConditions();
    const auto OnOff = [](bool bOn) { return bOn ? "on" : "off"; };
    const std::string strAim = "target " + ToText(oSight.dHz / GON) + ' ' + ToText(oSight.dV / GON);
    return {"field " + (oField.IsEmpty() ? "off" : ToText(oField)),
            oField.IsEmpty() ? strAim + ' ' + ToText(oConditions.dTyped) : strAim,
            std::string("distance ") + OnOff(oConditions.bInSight),
            "signal " + ToText(oConditions.dSignal),
            "tilt " + ToText(oConditions.dInclineLong / GON) + ' ' + ToText(oConditions.dInclineCross / GON),
            std::string("sensor ") + OnOff(oConditions.bConnected)};
}

} // namespace SEN
