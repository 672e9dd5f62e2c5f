#include "Baselink/Registry.h"

#include "Baselink/Files/File.h"
#include "Baselink/Files/UserFolders.h"

#include <charconv>
#include <utility>

namespace BSS::UTI {
namespace {
constexpr std::string_view KEY = "Software\\Korvel Vantaro\\WMX6271 Simulator\\";

std::string ToHeading(std::string_view strSection)
{
    return std::string(KEY) + std::string(strSection);
}

std::string ToFixed(double dValue, int iDecimals)
{
    char szText[400]; // the largest double has 309 digits before its point
    return {szText, std::to_chars(szText, std::end(szText), dValue, std::chars_format::fixed, iDecimals).ptr};
}
} // namespace

std::string RegistryC::ToText(double dValue)
{
    const std::string strShort = ToFixed(dValue, 6);
    return ToDouble(strShort) == dValue ? strShort : ToFixed(dValue, 12);
}

RegistryC::RegistryC() : m_oFile(GetConfigFolder() / "wmx6271-simulator.ini") {}

RegistryC& RegistryC::Instance()
{
    static RegistryC& oInstance = *new RegistryC;
    return oInstance;
}

void RegistryC::SetFile(const std::filesystem::path& oFile)
{
    const std::lock_guard oGuard(m_oMutex);
    m_oFile = oFile;
    m_oStamp = {};
    m_oValues = {};
}

bool RegistryC::StampT::operator==(const StampT& o) const
{
    return ulFile == o.ulFile && lSize == o.lSize && oTime.tv_sec == o.oTime.tv_sec && oTime.tv_nsec == o.oTime.tv_nsec;
}

RegistryC::StampT RegistryC::GetStamp() const
{
    struct stat oStat;
    if (::stat(m_oFile.c_str(), &oStat) != 0)
        return {};
    return {oStat.st_ino, oStat.st_mtim, oStat.st_size};
}

void RegistryC::Refresh() const
{
    if (GetStamp() == m_oStamp)
        return;
    const BIO::FolderLockC oLock(m_oFile);
    Read();
}

// Under the folder's lock.
void RegistryC::Read() const
{
    m_oStamp = GetStamp();
    m_oValues = {};
    std::string strText;
    if (m_oStamp == StampT() || (BIO::LoadFile(m_oFile, strText) && !strText.empty() && m_oValues.Parse(strText)))
        return;
    BIO::SetAside(m_oFile, "The settings file");
    m_oStamp = GetStamp();
}

bool RegistryC::Has(std::string_view strSection, std::string_view strName) const
{
    const std::lock_guard oGuard(m_oMutex);
    Refresh();
    return m_oValues.Find(ToHeading(strSection), strName) != nullptr;
}

std::string RegistryC::GetString(std::string_view strSection, std::string_view strName,
                                 std::string_view strDefault) const
{
    const std::lock_guard oGuard(m_oMutex);
    Refresh();
    const std::string* pstrValue = m_oValues.Find(ToHeading(strSection), strName);
    return pstrValue ? *pstrValue : std::string(strDefault);
}

unsigned long RegistryC::GetDword(std::string_view strSection, std::string_view strName, unsigned long ulDefault) const
{
    return ToUnsigned(GetString(strSection, strName)).value_or(ulDefault);
}

double RegistryC::GetDouble(std::string_view strSection, std::string_view strName, double dDefault) const
{
    return ToDouble(GetString(strSection, strName)).value_or(dDefault);
}

bool RegistryC::SetString(std::string_view strSection, std::string_view strName, std::string_view strValue)
{
    const ValueT oValue{strSection, strName, strValue};
    return Change({&oValue, 1}, false);
}

bool RegistryC::SetAll(std::span<const ValueT> vecValues)
{
    return Change(vecValues, false);
}

bool RegistryC::SetMissing(std::span<const ValueT> vecValues)
{
    return Change(vecValues, true);
}

bool RegistryC::Change(std::span<const ValueT> vecValues, bool bOnlyMissing)
{
    const auto IsValid = [](const ValueT& o) {
        return IniFileC::IsName(o.strSection) && IniFileC::IsName(o.strName) && IniFileC::IsValue(o.strValue);
    };
    if (!std::all_of(vecValues.begin(), vecValues.end(), IsValid))
        return false;
    const std::lock_guard oGuard(m_oMutex);
    std::error_code oError;
    std::filesystem::create_directories(m_oFile.parent_path(), oError);
    const BIO::FolderLockC oLock(m_oFile);
    if (!(GetStamp() == m_oStamp))
        Read();
    IniFileC oValues = m_oValues;
    bool bChanged = false;
    for (const ValueT& o : vecValues) {
        const std::string* pstrOld = oValues.Find(ToHeading(o.strSection), o.strName);
        if (pstrOld && (bOnlyMissing || *pstrOld == o.strValue))
            continue;
        oValues.Set(ToHeading(o.strSection), o.strName, o.strValue);
        bChanged = true;
    }
    if (!bChanged)
        return true;
    if (!BIO::SaveFile(m_oFile, oValues.ToText()))
        return false;
    m_oValues = std::move(oValues);
    m_oStamp = GetStamp();
    return true;
}

bool RegistryC::SetDword(std::string_view strSection, std::string_view strName, unsigned long ulValue)
{
    return SetString(strSection, strName, std::to_string(ulValue));
}

bool RegistryC::SetDouble(std::string_view strSection, std::string_view strName, double dValue)
{
    return std::isfinite(dValue) && SetString(strSection, strName, ToText(dValue));
}
} // namespace BSS::UTI
