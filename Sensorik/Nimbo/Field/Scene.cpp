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
constexpr const char *SETTINGS = "Settings", *HZ = "fHzAngle", *V = "fVAngle", *SLOPE = "fSlopeDist", *FIELD = "Field";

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
    return Answer(Write({{"fInclineLength", vecGon[0] * GON}, {"fInclineCross", vecGon[1] * GON}}));
}

std::string SetSignal(const std::vector<double>& vecPercent)
{
    if (vecPercent.size() != 1 || vecPercent[0] < 0 || vecPercent[0] > 200)
        return "the signal needs its strength (0 to 200 %)";
    return Answer(Write({{"fSignal", vecPercent[0]}}));
}

// When the last thing is taken away nothing is left, and no target at the distance that was typed before.
std::string Place(std::string_view strLine)
{
    FieldT oField = ReadField();
    if (std::string strFault = ChangeField(oField, strLine); !strFault.empty())
        return strFault;
    return Answer(oField.IsEmpty() ? Write({oField, {SLOPE, 0}}) : WriteField(oField));
}
} // namespace

SceneT ReadScene()
{
    const std::lock_guard oGuard(s_oMutex);
    return {{ReadAngle(HZ, 0), ReadAngle(V, std::numbers::pi / 2)}, ReadField()};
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
    return Place(strLine);
}

} // namespace SEN
