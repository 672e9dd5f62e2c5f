#include "Baselink/Files/Archive.h"

#include "Baselink/Configurator.h"
#include "Baselink/Files/ArchiveFile.h"
#include "Baselink/Files/ConfigFiles.h"
#include "Baselink/Lender.h"
#include "Toolbox/Text.h"

#include <cstring>
#include <filesystem>

namespace CPI {
namespace {
// Kinds of values.
enum TagT : unsigned char {
    TAG_TEXT = 2,
    TAG_BYTE = 4,
    TAG_BOOL = 5,
    TAG_INT16 = 6,
    TAG_UINT16 = 7,
    TAG_INT32 = 8,
    TAG_UINT32 = 9,
    TAG_FLOAT = 10,
    TAG_DOUBLE = 11
};

std::mutex s_oTemporaryMutex;
ArchiveRecordsT& GetTemporary()
{
    static ArchiveRecordsT& mapRecords = *new ArchiveRecordsT;
    return mapRecords;
}

std::size_t GetFieldSize(std::string_view strValues)
{
    std::uint16_t unBytes = 0;
    switch (strValues.front()) {
    case TAG_TEXT:
        strValues.copy(reinterpret_cast<char*>(&unBytes), sizeof unBytes, 1);
        return 1 + sizeof unBytes + unBytes;
    case TAG_BYTE:
    case TAG_BOOL:
        return 2;
    case TAG_INT16:
    case TAG_UINT16:
        return 3;
    case TAG_INT32:
    case TAG_UINT32:
    case TAG_FLOAT:
        return 5;
    case TAG_DOUBLE:
        return 9;
    }
    return strValues.size();
}
} // namespace

std::vector<std::string> SplitFields(std::string_view strValues)
{
    std::vector<std::string> vecFields;
    while (!strValues.empty()) {
        vecFields.emplace_back(strValues.substr(0, GetFieldSize(strValues)));
        strValues.remove_prefix(vecFields.back().size());
    }
    return vecFields;
}

ArchiveC::ArchiveC(unsigned long ulApplication, unsigned long ulKey, unsigned long ulVersion)
    : m_ulApplication(ulApplication), m_ulKey(ulKey), m_ulVersion(ulVersion)
{}

ArchiveC::~ArchiveC() = default;

bool ArchiveC::Load()
{
    Clear();
    std::string strFile;
    if (!GetFile(strFile))
        return false;
    std::optional<ArchiveRecordT> ooRecord;
    if (!strFile.empty()) {
        ooRecord = LoadRecord(strFile, {m_ulApplication, m_ulKey});
        if (ooRecord)
            CCF::LND::Overlay(strFile, {m_ulApplication, m_ulKey}, *ooRecord);
    } else {
        const std::lock_guard oGuard(s_oTemporaryMutex);
        const auto it = GetTemporary().find({m_ulApplication, m_ulKey});
        if (it != GetTemporary().end())
            ooRecord = it->second;
    }
    if (!ooRecord)
        return false;
    m_ulVersion = ooRecord->ulVersion;
    m_strValues = std::move(ooRecord->strValues);
    return true;
}

bool ArchiveC::Store()
{
    std::string strFile;
    if (!m_bComplete || m_strValues.size() > MAX_VALUES || !GetFile(strFile))
        return false;
    ArchiveRecordT oRecord{m_ulVersion, m_strValues};
    if (!strFile.empty()) {
        CCF::LND::KeepOutOfFile(strFile, {m_ulApplication, m_ulKey}, oRecord);
        if (!StoreRecord(strFile, {m_ulApplication, m_ulKey}, std::move(oRecord)))
            return false;
    } else {
        const std::lock_guard oGuard(s_oTemporaryMutex);
        GetTemporary()[{m_ulApplication, m_ulKey}] = std::move(oRecord);
    }
    OnStored();
    return true;
}

void ArchiveC::Clear()
{
    m_strValues.clear();
    m_unRead = 0;
    m_bGood = m_bComplete = true;
}

bool ArchiveC::SetVersionNumber(unsigned long ulVersion)
{
    if (ulVersion > 0xFFFFFFFF)
        return false;
    m_ulVersion = ulVersion;
    return true;
}

template <class T>
void ArchiveC::Put(unsigned char ucTag, T value)
{
    m_strValues += static_cast<char>(ucTag);
    m_strValues.append(reinterpret_cast<const char*>(&value), sizeof value);
}

void ArchiveC::PutBool(bool b)
{
    Put<std::uint8_t>(TAG_BOOL, b);
}

void ArchiveC::PutFloating(double d, bool bSingle)
{
    if (bSingle)
        Put(TAG_FLOAT, static_cast<float>(d));
    else
        Put(TAG_DOUBLE, d);
}

void ArchiveC::PutInteger(long long ll, std::size_t unSize, bool bSigned)
{
    if (unSize == 1 && ll >= 0)
        Put(TAG_BYTE, static_cast<std::uint8_t>(ll));
    else if (unSize <= 2 && bSigned)
        Put(TAG_INT16, static_cast<std::int16_t>(ll));
    else if (unSize == 2)
        Put(TAG_UINT16, static_cast<std::uint16_t>(ll));
    else if (bSigned && std::in_range<std::int32_t>(ll))
        Put(TAG_INT32, static_cast<std::int32_t>(ll));
    else if (std::in_range<std::uint32_t>(ll))
        Put(TAG_UINT32, static_cast<std::uint32_t>(ll));
    else
        m_bComplete = false;
}

ArchiveC& ArchiveC::operator<<(const std::wstring& strText)
{
    const std::u16string strUnits = UTL::ToUtf16(strText);
    const std::size_t unBytes = (strUnits.size() + 1) * sizeof(char16_t);
    if (unBytes > MAX_VALUES) {
        m_bComplete = false;
        return *this;
    }
    Put(TAG_TEXT, static_cast<std::uint16_t>(unBytes));
    m_strValues.append(reinterpret_cast<const char*>(strUnits.c_str()), unBytes);
    return *this;
}

// The field is left for a reader of another kind.
bool ArchiveC::Reject(std::size_t unField)
{
    m_unRead = unField;
    m_bGood = false;
    return false;
}

template <class T>
bool ArchiveC::Take(T& value)
{
    if (m_strValues.size() - m_unRead < sizeof value)
        return false;
    std::memcpy(&value, m_strValues.data() + m_unRead, sizeof value);
    m_unRead += sizeof value;
    return true;
}

bool ArchiveC::GetInteger(long long& ll)
{
    const std::size_t unField = m_unRead;
    const auto TakeAs = [&](auto value) {
        if (!Take(value))
            return Reject(unField);
        ll = value;
        return true;
    };
    unsigned char ucTag = 0;
    Take(ucTag);
    switch (ucTag) {
    case TAG_BYTE:
    case TAG_BOOL:
        return TakeAs(std::uint8_t());
    case TAG_INT16:
        return TakeAs(std::int16_t());
    case TAG_UINT16:
        return TakeAs(std::uint16_t());
    case TAG_INT32:
        return TakeAs(std::int32_t());
    case TAG_UINT32:
        return TakeAs(std::uint32_t());
    }
    return Reject(unField);
}

bool ArchiveC::GetFloating(double& d)
{
    const std::size_t unField = m_unRead;
    unsigned char ucTag = 0;
    Take(ucTag);
    float f = 0;
    if (ucTag == TAG_DOUBLE && Take(d))
        return true;
    if (ucTag != TAG_FLOAT || !Take(f))
        return Reject(unField);
    d = f;
    return true;
}

ArchiveC& ArchiveC::operator>>(std::wstring& strText)
{
    const std::size_t unField = m_unRead;
    unsigned char ucTag = 0;
    std::uint16_t unBytes = 0;
    if (!Take(ucTag) || ucTag != TAG_TEXT || !Take(unBytes) || m_strValues.size() - m_unRead < unBytes) {
        Reject(unField);
        return *this;
    }
    std::u16string strUnits(unBytes / sizeof(char16_t), u'\0');
    std::memcpy(strUnits.data(), m_strValues.data() + m_unRead, strUnits.size() * sizeof(char16_t));
    m_unRead += unBytes;
    strText = UTL::FromUtf16(strUnits.substr(0, strUnits.find(u'\0')));
    return *this;
}

bool ArchiveC::ReadText(wchar_t* szBuffer, std::size_t unSize)
{
    const bool bGood = std::exchange(m_bGood, true);
    std::wstring strText;
    *this >> strText;
    const bool bRead = m_bGood && unSize > 0;
    m_bGood = m_bGood && bGood;
    if (bRead)
        szBuffer[strText.copy(szBuffer, unSize - 1)] = L'\0';
    return bRead;
}

bool ConfigSetArchiveC::SetConfigSetName(const std::wstring& strSet)
{
    CCF::CommonConfiguratorC* poConfigurator = CCF::CommonConfiguratorC::c_poInstance;
    const bool bActive = poConfigurator && UTL::Compare(strSet, poConfigurator->getActiveUserConfigSet(), true) == 0;
    const std::string strFile = CCF::FIL::GetUserFile(CCF::FIL::GetUserStem(strSet), ".ffg");
    if (!strSet.empty() && !bActive && (strFile.empty() || !std::filesystem::exists(strFile)))
        return false;
    m_strSet = strSet;
    return true;
}

bool ConfigSetArchiveC::SetConfigSetProxy(const CCF::ConfigSetPtrT& poSets)
{
    CCF::USR::CommonUserConfigSetC* poSet = nullptr;
    if (poSets && !poSets->isActive()) {
        poSets->getConfigSet(poSet);
        if (!poSet || poSet->getName().empty())
            return false;
    }
    m_strSet = poSet ? poSet->getName() : std::wstring();
    return true;
}

bool ConfigSetArchiveC::GetFile(std::string& strFile) const
{
    std::wstring strSet = m_strSet;
    if (strSet.empty() && CCF::CommonConfiguratorC::c_poInstance)
        strSet = CCF::CommonConfiguratorC::c_poInstance->getActiveUserConfigSet();
    strFile = CCF::FIL::GetArchiveFile(CCF::FIL::GetUserStem(strSet));
    return !strFile.empty() || !CCF::CommonConfiguratorC::c_poInstance;
}

void ConfigSetArchiveC::OnStored() const
{
    if (CCF::CommonConfiguratorC* poConfigurator = CCF::CommonConfiguratorC::c_poInstance)
        poConfigurator->getConfigSetArchiveSubject()->Notify(static_cast<unsigned short>(GetKey()));
}

bool SystemArchiveC::GetFile(std::string& strFile) const
{
    strFile = CCF::FIL::GetSystemFolder();
    if (strFile.empty())
        return false;
    strFile += "system.afg";
    return true;
}

bool TemporaryArchiveC::GetFile(std::string& strFile) const
{
    strFile.clear();
    return true;
}

void TemporaryArchiveC::ClearAll()
{
    const std::lock_guard oGuard(s_oTemporaryMutex);
    GetTemporary().clear();
}
} // namespace CPI
