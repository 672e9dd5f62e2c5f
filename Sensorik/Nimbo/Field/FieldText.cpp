#include "Sensorik/Nimbo/Field/FieldText.h"

#include "Baselink/Files/IniFile.h"
#include "Toolbox/Angles.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace SEN {

namespace {
using UTL::GON;

// The pieces that are not empty.
std::vector<std::string_view> Split(std::string_view strText, std::string_view strSeparators)
{
    std::vector<std::string_view> vecPieces;
    for (std::size_t unEnd = 0;;) {
        const std::size_t unBegin = strText.find_first_not_of(strSeparators, unEnd);
        if (unBegin == strText.npos)
            return vecPieces;
        unEnd = strText.find_first_of(strSeparators, unBegin);
        vecPieces.push_back(strText.substr(unBegin, unEnd - unBegin));
    }
}

bool IsDistance(double d)
{
    return d >= 0.001 && d <= MAX_DISTANCE;
}

bool IsOffset(double d)
{
    return std::abs(d) <= MAX_DISTANCE;
}

// The first two of exactly so many numbers, in face I.
std::optional<DirectionT> ReadDirection(const std::vector<double>& vecNumbers, std::size_t unCount)
{
    const auto ooDirection =
        vecNumbers.size() == unCount ? DirectionFromGon(vecNumbers[0], vecNumbers[1]) : std::nullopt;
    return ooDirection ? std::optional(InFace1(*ooDirection)) : std::nullopt;
}

std::string ChangePrism(std::vector<PrismT>& vecPrisms, const WordsC& oWords)
{
    const std::string strName(oWords[1]);
    const auto oPlaced = std::ranges::find(vecPrisms, strName, &PrismT::strName);
    if (oWords.size() == 3 && oWords[2] == "off") {
        if (oPlaced == vecPrisms.end())
            return "there is no prism " + strName;
        vecPrisms.erase(oPlaced);
        return {};
    }
    const auto vecNumbers = oWords.GetNumbers(2);
    const auto ooDirection = ReadDirection(vecNumbers, 3);
    if (!ooDirection || !IsDistance(vecNumbers[2]) || !BSS::UTI::IniFileC::IsValue(strName) ||
        strName.find(';') != strName.npos)
        return "a prism needs a name of one word, Hz, V (0 to 400 gon) and its slope distance (0.001 to 20000 m)";
    (oPlaced == vecPrisms.end() ? vecPrisms.emplace_back() : *oPlaced) = {strName, *ooDirection, vecNumbers[2]};
    return {};
}

bool IsOff(const WordsC& oWords)
{
    return oWords.size() == 2 && oWords[1] == "off";
}

template <class SurfaceT>
std::string Remove(std::optional<SurfaceT>& ooSurface, const WordsC& oWords)
{
    if (!ooSurface)
        return "there is no " + std::string(oWords[0]);
    ooSurface.reset();
    return {};
}

std::string PlaceWall(std::optional<WallT>& ooWall, const std::vector<double>& vecNumbers)
{
    const auto ooDirection = ReadDirection(vecNumbers, 3);
    if (!ooDirection || !IsDistance(vecNumbers[2]))
        return "a wall needs Hz, V (0 to 400 gon) and the distance (0.001 to 20000 m) of its nearest point";
    ooWall = {*ooDirection, vecNumbers[2]};
    return {};
}

std::string PlaceTube(std::optional<TubeT>& ooTube, const std::vector<double>& vecNumbers)
{
    const auto ooAxis = ReadDirection(vecNumbers, 6);
    if (!ooAxis || !IsDistance(vecNumbers[4]) || !std::all_of(vecNumbers.begin() + 2, vecNumbers.end(), IsOffset))
        return "a tube needs Hz and V (0 to 400 gon) of its axis, how far that lies to the right and up, its radius "
               "(from 0.001 m) and the distance of its face (all up to 20000 m)";
    ooTube = {*ooAxis, vecNumbers[2], vecNumbers[3], vecNumbers[4], vecNumbers[5]};
    return {};
}

void AddLine(std::string& strText, const std::string& strWhat, DirectionT oDirection,
             std::initializer_list<double> adLengths)
{
    strText += (strText.empty() ? "" : "; ") + strWhat;
    strText += ' ' + ToText(oDirection.dHz / GON) + ' ' + ToText(oDirection.dV / GON);
    for (const double dLength : adLengths)
        strText += ' ' + ToText(dLength);
}
} // namespace

std::string ToText(double dValue)
{
    char szText[32];
    std::string strText(szText, std::to_chars(szText, std::end(szText), dValue, std::chars_format::fixed, 10).ptr);
    strText.erase(strText.find_last_not_of('0') + 1);
    if (strText.ends_with('.'))
        strText.pop_back();
    return strText;
}

WordsC::WordsC(std::string_view strLine) : m_vecWords(Split(strLine, " \t")) {}

std::string_view WordsC::operator[](std::size_t unIndex) const
{
    return unIndex < size() ? m_vecWords[unIndex] : std::string_view();
}

std::vector<double> WordsC::GetNumbers(std::size_t unFirst) const
{
    std::vector<double> vecNumbers;
    for (std::size_t un = unFirst; un < size(); ++un) {
        const auto odNumber = BSS::UTI::ToDouble(m_vecWords[un]);
        if (!odNumber || !std::isfinite(*odNumber))
            return {};
        vecNumbers.push_back(*odNumber);
    }
    return vecNumbers;
}

std::optional<bool> WordsC::GetSwitch() const
{
    const bool bOn = (*this)[1] == "on";
    return size() == 2 && (bOn || (*this)[1] == "off") ? std::optional(bOn) : std::nullopt;
}

std::optional<DirectionT> DirectionFromGon(double dHz, double dV)
{
    if (!std::isfinite(dHz) || !(dV >= 0 && dV <= 400))
        return std::nullopt;
    // Divided first: 200 gon must not come out beyond π, in the other face.
    return DirectionT{WrapAngle(dHz / 200 * std::numbers::pi), dV / 200 * std::numbers::pi};
}

std::string ChangeField(FieldT& oField, std::string_view strLine)
{
    const WordsC oWords(strLine);
    if (oWords[0] == "prism")
        return ChangePrism(oField.vecPrisms, oWords);
    if (oWords[0] == "wall")
        return IsOff(oWords) ? Remove(oField.ooWall, oWords) : PlaceWall(oField.ooWall, oWords.GetNumbers(1));
    if (oWords[0] == "tube")
        return IsOff(oWords) ? Remove(oField.ooTube, oWords) : PlaceTube(oField.ooTube, oWords.GetNumbers(1));
    return "unknown word \"" + std::string(oWords[0]) + '"';
}

std::string ToText(const FieldT& oField)
{
    std::string strText;
    for (const PrismT& oPrism : oField.vecPrisms)
        AddLine(strText, "prism " + oPrism.strName, oPrism.oDirection, {oPrism.dSlope});
    if (const auto& oo = oField.ooWall)
        AddLine(strText, "wall", oo->oDirection, {oo->dDistance});
    if (const auto& oo = oField.ooTube)
        AddLine(strText, "tube", oo->oAxis, {oo->dRight, oo->dUp, oo->dRadius, oo->dFace});
    return strText;
}

FieldT FieldFromText(std::string_view strText, std::string* pstrFault)
{
    FieldT oField;
    for (const std::string_view strLine : Split(strText, ";")) {
        const std::string strFault = ChangeField(oField, strLine);
        if (pstrFault && pstrFault->empty())
            *pstrFault = strFault;
    }
    return oField;
}

} // namespace SEN
