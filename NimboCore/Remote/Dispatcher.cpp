#include "NimboCore/Remote/Dispatcher.h"

#include "NimboCore/Remote/Procedures.h"
#include "Sensorik/Common/RetCode.h"
#include "Toolbox/Text.h"

#include <charconv>
#include <cmath>

namespace COM {

namespace {
constexpr std::string_view SPACES = " \t";

template <class T>
bool Parse(std::string_view strWord, T& oValue)
{
    T oRead{};
    const char* pEnd = strWord.data() + strWord.size();
    const auto oResult = std::from_chars(strWord.data(), pEnd, oRead);
    if (strWord.empty() || oResult.ec != std::errc() || oResult.ptr != pEnd)
        return false;
    oValue = oRead;
    return true;
}
} // namespace

std::string_view ParamReaderC::NextWord()
{
    m_strRest.remove_prefix(std::min(m_strRest.find_first_not_of(SPACES), m_strRest.size()));
    const std::string_view strWord = m_strRest.substr(0, m_strRest.find_first_of(SPACES));
    m_strRest.remove_prefix(strWord.size());
    return strWord;
}

bool ParamReaderC::read(std::int32_t& lValue)
{
    return Parse(NextWord(), lValue);
}

bool ParamReaderC::read(double& dValue)
{
    double dRead;
    if (!Parse(NextWord(), dRead) || !std::isfinite(dRead))
        return false;
    dValue = dRead;
    return true;
}

bool ParamReaderC::read(bool& bValue)
{
    const std::string_view strWord = NextWord();
    if (strWord != "0" && strWord != "1")
        return false;
    bValue = strWord == "1";
    return true;
}

bool ParamReaderC::read(std::wstring& strValue, std::size_t nMaxLength)
{
    m_strRest.remove_prefix(std::min(m_strRest.find_first_not_of(SPACES), m_strRest.size()));
    if (!m_strRest.starts_with('"'))
        return false;
    std::string strText;
    std::size_t n = 1;
    for (; n < m_strRest.size() && m_strRest[n] != '"'; ++n) {
        if (m_strRest[n] == '\\' && ++n == m_strRest.size())
            return false;
        strText += m_strRest[n];
    }
    if (n == m_strRest.size())
        return false;
    m_strRest.remove_prefix(n + 1);
    const std::wstring strRead = UTL::FromUtf8(strText);
    if (strRead.size() > nMaxLength)
        return false;
    strValue = strRead;
    return true;
}

bool ParamReaderC::atEnd() const
{
    return m_strRest.find_first_not_of(SPACES) == std::string_view::npos;
}

void ParamWriterC::write(std::int32_t lValue)
{
    m_strText += ' ' + std::to_string(lValue);
}

void ParamWriterC::write(double dValue)
{
    char szValue[32];
    const auto oResult = std::to_chars(szValue, std::end(szValue), dValue);
    m_strText += ' ';
    m_strText.append(szValue, oResult.ptr);
}

void ParamWriterC::write(bool bValue)
{
    m_strText += bValue ? " 1" : " 0";
}

void ParamWriterC::write(const std::wstring& strValue)
{
    m_strText += " \"";
    for (const char c : UTL::ToUtf8(strValue)) {
        if (c == '"' || c == '\\')
            m_strText += '\\';
        m_strText += c;
    }
    m_strText += '"';
}

std::string Reply(std::uint16_t unCode, std::string_view strValues)
{
    return std::to_string(unCode).append(strValues) + "\r\n";
}

std::uint16_t ProcedureNumber(std::string_view strRequest)
{
    std::uint16_t unNumber = 0;
    Parse(strRequest.substr(0, strRequest.find_first_of(SPACES)), unNumber);
    return unNumber;
}

std::string Dispatch(std::string_view strRequest)
{
    const ProcedureT pfnProcedure = FindProcedure(ProcedureNumber(strRequest));
    if (!pfnProcedure)
        return Reply(PROTOCOL_UNKNOWN_PROCEDURE);
    ParamReaderC oParams(strRequest.substr(std::min(strRequest.find_first_of(SPACES), strRequest.size())));
    ParamWriterC oValues;
    const std::uint16_t unCode = ::COV::ToProtocolRc(pfnProcedure(oParams, oValues));
    return Reply(unCode, unCode == 0 ? oValues.text() : std::string());
}

} // namespace COM
