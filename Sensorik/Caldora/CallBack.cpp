#include "Sensorik/Caldora/CallBack.h"

#include "Baselink/Debug.h"

#include <algorithm>

namespace SEN {

namespace {
constexpr CORBA::Char LOG_LINE = 1;
constexpr std::size_t MAX_NAME = 40, MAX_TEXT = 255, MAX_CHANNELS = 32;

bool IsPlainName(std::string_view strName)
{
    constexpr std::string_view PLAIN = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_- ";
    return !strName.empty() && strName.find_first_not_of(PLAIN) == std::string_view::npos;
}

// Takes a text and its zero from the front.
std::optional<std::string> TakeText(std::string_view& strBytes, std::size_t nMaxLength)
{
    const std::size_t nLength = strBytes.find('\0');
    if (nLength > nMaxLength)
        return std::nullopt;
    const std::string strText(strBytes.substr(0, nLength));
    strBytes.remove_prefix(nLength + 1);
    return strText;
}
} // namespace

RetCodeT SensorLogC::write(const std::string& strChannel, std::string strText)
{
    if (!IsPlainName(strChannel))
        return CPI::RC_INVALID_VALUE;
    const std::lock_guard oGuard(m_oMutex);
    if (m_setChannels.size() == MAX_CHANNELS && !m_setChannels.contains(strChannel))
        return CPI::RC_TOO_MANY;
    m_setChannels.insert(strChannel);
    strText.erase(strText.find_last_not_of("\r\n") + 1);
    std::ranges::replace_if(
        strText, [](unsigned char uc) { return uc < ' '; }, ' ');
    BSS::DBG::DbgLogFileC(strChannel.c_str()).logPrintf("%s", strText.c_str());
    return RC_OK;
}

// Most values are return codes: they are widened as the firmware widens its own.
void CallBackCaldoraC_i::notify(CORBA::ULong ulCookie, CORBA::UShort unEvent, CORBA::ULong ulValue)
{
    if (RemoteSubjectC* poSubject = m_oSubjects.find(ulCookie))
        poSubject->Notify(unEvent, static_cast<unsigned long>(static_cast<RetCodeT>(ulValue)));
}

CORBA::Long CallBackCaldoraC_i::sendData(CORBA::Char ucKind, const NIMBO::SEN::UNBOUND_BUFFER& oBuffer,
                                         CORBA::ULong ulLength)
{
    std::string_view strBytes(reinterpret_cast<const char*>(oBuffer.get_buffer()),
                              std::min(oBuffer.length(), ulLength));
    const auto oChannel = TakeText(strBytes, MAX_NAME);
    const auto oText = TakeText(strBytes, MAX_TEXT);
    return ucKind == LOG_LINE && oChannel && oText ? m_oLog.write(*oChannel, *oText) : CPI::RC_INVALID_VALUE;
}

} // namespace SEN
