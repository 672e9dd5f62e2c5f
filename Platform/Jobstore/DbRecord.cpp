#include "Jobstore/DbRecord.h"

#include <mutex>

namespace ODM {
namespace {
struct DeclaredT {
    std::mutex mutex;
    std::map<std::string, ShownAsT, std::less<>> kinds;
};

DeclaredT& GetDeclared()
{
    static DeclaredT declared;
    return declared;
}

// "_Area1Size" is one of "_Area%dSize".
std::string GetPattern(const std::string& key)
{
    constexpr auto DIGITS = "0123456789";
    const auto begin = key.find_first_of(DIGITS);
    if (begin == key.npos)
        return key;
    const auto end = std::min(key.find_first_not_of(DIGITS, begin), key.size());
    return key.substr(0, begin) + "%d" + key.substr(end);
}
} // namespace

ShownAsT GetShownAs(const std::string& key)
{
    auto& declared = GetDeclared();
    const std::scoped_lock lock(declared.mutex);
    for (const auto& name : {key, GetPattern(key)}) {
        if (const auto found = declared.kinds.find(name); found != declared.kinds.end())
            return found->second;
    }
    return ShownAsT::Stored;
}

void DbRecordC::KeyBaseC::Declare(const char* name, ShownAsT shown)
{
    auto& declared = GetDeclared();
    const std::scoped_lock lock(declared.mutex);
    declared.kinds.insert_or_assign(name, shown);
}

std::string DbRecordC::KeyBaseC::GetName() const
{
    std::string name = m_szName;
    if (m_iIndex)
        name.replace(name.find("%d"), 2, std::to_string(*m_iIndex));
    return name;
}

void DbRecordC::KeyBaseC::Remove()
{
    if (auto* const result = m_poRecord->GetGenericResult())
        result->Remove(GetName().c_str());
}

std::optional<DbVariantC> DbRecordC::KeyBaseC::Read() const
{
    DbVariantC value;
    if (!m_poRecord->GetVariant(GetName().c_str(), value))
        return std::nullopt;
    return value;
}

void DbRecordC::KeyBaseC::Write(const DbVariantC& value)
{
    m_poRecord->Set(GetName().c_str(), value);
}

void DbRecordC::InitDefaults()
{
    for (auto* const key : m_apoInitialised)
        key->WriteInitial();
}
} // namespace ODM
