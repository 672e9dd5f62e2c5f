#include "Jobstore/DbRecord.h"

namespace ODM {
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
