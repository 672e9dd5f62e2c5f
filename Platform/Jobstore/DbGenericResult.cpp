#include "Jobstore/DbGenericResult.h"

#include "Jobstore/DbApplication.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/Results.h"
#include "Jobstore/Row.h"

namespace ODM {
namespace {
constexpr std::size_t MAX_KEY = 32;

template <class T>
T* Check(T* host, const char* what)
{
    if (!host)
        throw DbErrorC(DbErrorC::EK_NullReference, std::string("There is no ") + what + " to attach to.");
    return host;
}
} // namespace

DbVariantC::DbVariantC() = default;

DbVariantC::DbVariantC(long type, const StringC& text) : m_lType(type), m_strText(text), m_strAscii(UTL::ToUtf8(text))
{}
DbVariantC::DbVariantC(long type, const std::string& text)
    : m_lType(type), m_strText(UTL::FromUtf8(text)), m_strAscii(text)
{}
DbVariantC::DbVariantC(long type, const wchar_t* text) : DbVariantC(type, StringC(text ? text : L"")) {}
DbVariantC::DbVariantC(long type, const char* text) : DbVariantC(type, std::string(text ? text : "")) {}
DbVariantC::DbVariantC(long type, const DbTechnicalPointRefC& point) : m_lType(type), m_oReference(point) {}
DbVariantC::DbVariantC(long type, const DbFeatureRefC& feature) : m_lType(type), m_oReference(feature) {}

void DbVariantC::SetReal(double value)
{
    m_dNumber = value;
    if (!IsReal())
        m_llNumber = DbVariantC(VT_Double, value).GetLongVal();
}

void DbVariantC::SetInteger(long long value)
{
    m_llNumber = value;
    m_dNumber = static_cast<double>(value);
}

DbTechnicalPointRefC DbVariantC::GetTechPointRefVal() const
{
    return m_oReference.IsInDB() ? DbTechnicalPointRefC(m_oReference) : DbTechnicalPointRefC();
}

DbFeatureRefC DbVariantC::GetFeatureRefVal() const
{
    return m_oReference.IsInDB() ? DbFeatureRefC(m_oReference) : DbFeatureRefC();
}

void DbVariantC::SetWStringVal(const StringC& text)
{
    *this = DbVariantC(VT_WString, text);
}

void DbVariantC::SetASCIIStringVal(const std::string& text)
{
    *this = DbVariantC(VT_ASCIIString, text);
}

DbGenericResultC::DbGenericResultC(const char* name, unsigned long) : m_strName(name ? name : "") {}

DbGenericResultC& DbGenericResultC::operator=(const DbGenericResultC& other)
{
    if (this == &other)
        return *this;
    BeginChange();
    m_strName = other.m_strName;
    m_aoValues = other.m_aoValues;
    if (m_poHost)
        for (auto& [key, value] : m_aoValues)
            value.m_oReference = m_poHost->FindLocal(value.m_oReference);
    return *this;
}

void DbGenericResultC::BeginChange()
{
    if (m_poHost)
        m_poHost->BeginChange();
    m_bChanged = true;
}

bool DbGenericResultC::GetVariant(const char* key, DbVariantC& value) const
{
    const auto found = m_aoValues.find(std::string_view(key));
    if (found == m_aoValues.end())
        return false;
    value = found->second;
    return true;
}

void DbGenericResultC::FW_setVariantIntern(const char* key, const DbVariantC& value)
{
    if (std::string_view(key).empty() || std::string_view(key).size() > MAX_KEY)
        throw DbErrorC(DbErrorC::EK_InvalidArgument, std::string("No key of a result: ") + key);
    BeginChange();
    DbVariantC stored = value;
    if (m_poHost)
        stored.m_oReference = m_poHost->CheckReference(value.m_oReference);
    m_aoValues[key] = std::move(stored);
}

void DbGenericResultC::Remove(const char* key)
{
    const auto found = m_aoValues.find(std::string_view(key));
    if (found == m_aoValues.end())
        return;
    BeginChange();
    m_aoValues.erase(found);
}

void DbGenericResultAccessorC::AttachApplSettings(DbApplicationC* application)
{
    Attach(Check(application, "application")->OpenResult(ResultsC::RS_Settings, GetAccessorName()));
}

void DbGenericResultAccessorC::AttachApplResult(DbApplicationC* application)
{
    Attach(Check(application, "application")->OpenResult(ResultsC::RS_Result, GetAccessorName()));
}

void DbGenericResultAccessorC::AttachPointResult(DbPointResultC* result)
{
    Attach(Check(result, "point result")->OpenResult(ResultsC::RS_Result, GetAccessorName()));
}

void DbGenericResultAccessorC::AttachWMXMeasResult(DbWMXMeasurementC* measurement)
{
    Attach(Check(measurement, "measurement")->OpenResult(ResultsC::RS_Result, nullptr));
}

void DbGenericResultAccessorC::AttachTechPointGenResult(DbTechnicalPointC* point)
{
    Attach(Check(point, "point")->OpenResult(ResultsC::RS_Result, nullptr));
}

bool DbGenericResultAccessorC::GetVariant(const char* key, DbVariantC& value) const
{
    return m_poResult && m_poResult->GetVariant(key, value);
}

void DbGenericResultAccessorC::AssertPointer(const char* text) const
{
    if (!m_poResult)
        throw DbErrorC(DbErrorC::EK_NullReference, text ? text : "");
}

StringC DbGenericResultAccessorC::GetText(const char* key) const
{
    DbVariantC value;
    return GetVariant(key, value) ? value.GetWStringVal() : StringC();
}

DbTechnicalPointRefC DbGenericResultAccessorC::GetPoint(const char* key) const
{
    DbVariantC value;
    return GetVariant(key, value) ? value.GetTechPointRefVal() : DbTechnicalPointRefC();
}

DbFeatureRefC DbGenericResultAccessorC::GetFeature(const char* key) const
{
    DbVariantC value;
    return GetVariant(key, value) ? value.GetFeatureRefVal() : DbFeatureRefC();
}

void DbGenericResultAccessorC::Set(const char* key, const DbVariantC& value)
{
    AssertPointer("A result was written that is not attached.");
    m_poResult->FW_setVariantIntern(key, value);
    if (m_poResult->m_strName.empty())
        m_poResult->m_strName = GetAccessorName();
}

DbTechnicalPointRefC DbSetupApplResultsAccessorC::GetCtrlPntN(int n) const
{
    return GetPoint(("_CtrlPnt" + std::to_string(n)).c_str());
}

void DbSetupApplResultsAccessorC::SetCtrlPntN(int n, const DbTechnicalPointRefC& point)
{
    Set(("_CtrlPnt" + std::to_string(n)).c_str(), {DbVariantC::VT_TechPointRef, point});
}

DbTechnicalPointRefC DbSetupApplResultsAccessorC::GetTargetPntN(int n) const
{
    return GetPoint(("_TargetPnt" + std::to_string(n)).c_str());
}

void DbSetupApplResultsAccessorC::SetTargetPntN(int n, const DbTechnicalPointRefC& point)
{
    Set(("_TargetPnt" + std::to_string(n)).c_str(), {DbVariantC::VT_TechPointRef, point});
}

long DbSetupApplResultsAccessorC::GetTargetNUsage(int n) const
{
    return Get(("_TargetUsage" + std::to_string(n)).c_str(), 0L);
}

void DbSetupApplResultsAccessorC::SetTargetNUsage(int n, long use)
{
    Set(("_TargetUsage" + std::to_string(n)).c_str(), {DbVariantC::VT_Long, use});
}

StringC DbTechnicalPointGenResultAccessorC::GetPointAnnotation(short index) const
{
    return GetText(("_an" + std::to_string(index)).c_str());
}

void DbTechnicalPointGenResultAccessorC::SetPointAnnotation(short index, const StringC& text)
{
    Set(("_an" + std::to_string(index)).c_str(), {DbVariantC::VT_WString, text});
}

ResultsC::ResultsC(const ResultsC& other)
{
    for (const EntryT& entry : other.m_aoEntries)
        if (!entry.result->IsEmpty())
            *Add(entry.slot, {}, nullptr).result = *entry.result;
}

ResultsC::EntryT& ResultsC::Add(int slot, const std::string& name, DbObjectC* host)
{
    EntryT& entry = m_aoEntries.emplace_back(EntryT{slot, std::make_unique<DbGenericResultC>(name.c_str()), {}, false});
    entry.result->m_poHost = host;
    return entry;
}

void ResultsC::Reload(ConnectionC& connection, DbObjectC& host)
{
    for (EntryT& entry : m_aoEntries) {
        entry.stored = entry.result->m_bChanged = false;
        entry.result->m_aoValues.clear();
    }
    StatementC statement(connection, "SELECT slot, name, data FROM generic_result WHERE host_id=? ORDER BY slot, name");
    statement.SetInteger(1, static_cast<long long>(host.GetUniqueId()));
    while (statement.Step()) {
        const auto slot = static_cast<int>(statement.GetInteger(0));
        const std::string name(statement.GetText(1));
        const auto found = std::find_if(m_aoEntries.begin(), m_aoEntries.end(), [&](const EntryT& entry) {
            return entry.slot == slot && entry.result->m_strName == name;
        });
        EntryT& entry = found == m_aoEntries.end() ? Add(slot, name, &host) : *found;
        entry.stored = true;
        entry.storedName = name;
        const DbFieldsC fields(host.GetLink(), statement.GetBlob(2));
        for (const DbFieldsC::FieldT& field : fields.GetFields())
            fields.ReadVariant(field, entry.result->m_aoValues[std::string(field.key)]);
    }
}

void ResultsC::Adopt(DbObjectC& host)
{
    for (EntryT& entry : m_aoEntries) {
        entry.result->m_poHost = &host;
        entry.result->m_bChanged = true;
        for (auto& [key, value] : entry.result->m_aoValues)
            value.m_oReference = host.FindLocal(value.m_oReference);
    }
}

void ResultsC::Write(ConnectionC& connection, const DbObjectC& host)
{
    const auto id = static_cast<long long>(host.GetUniqueId());
    for (EntryT& entry : m_aoEntries) {
        if (!std::exchange(entry.result->m_bChanged, false))
            continue;
        const std::string& name = entry.result->GetName();
        if (entry.stored && (entry.result->IsEmpty() || entry.storedName != name))
            StatementC(connection, "DELETE FROM generic_result WHERE host_id=? AND slot=? AND name=?")
                .Bind({id, static_cast<long long>(entry.slot), entry.storedName})
                .Run();
        entry.stored = !entry.result->IsEmpty();
        entry.storedName = name;
        if (!entry.stored)
            continue;
        DbFieldsC fields(host.GetLink());
        for (auto& [key, value] : entry.result->m_aoValues)
            fields.Value(key.c_str(), value);
        StatementC statement(connection, "INSERT INTO generic_result(host_id, slot, name, data) VALUES(?, ?, ?, ?) "
                                         "ON CONFLICT DO UPDATE SET data=excluded.data");
        statement.Bind({id, static_cast<long long>(entry.slot), name});
        statement.SetBlob(4, fields.GetBytes());
        statement.Run();
    }
}

DbGenericResultC* ResultsC::Find(int slot, const char* name) const
{
    DbGenericResultC* first = nullptr;
    for (const EntryT& entry : m_aoEntries) {
        if (entry.slot != slot)
            continue;
        if (!name || entry.result->m_strName == name)
            return entry.result.get();
        if (!entry.result->IsEmpty() && (!first || entry.result->m_strName < first->m_strName))
            first = entry.result.get();
    }
    return name && *name == '\0' ? first : nullptr;
}

DbGenericResultC* ResultsC::Open(int slot, const char* name, DbObjectC& host)
{
    DbGenericResultC* result = Find(slot, name);
    return result ? result : Add(slot, name ? name : "", &host).result.get();
}

DbGenericResultC* ResultsC::OpenNamed(int slot, const std::string& name, DbObjectC& host)
{
    for (const EntryT& entry : m_aoEntries)
        if (entry.slot == slot && entry.result->m_strName == name)
            return entry.result.get();
    return Add(slot, name, &host).result.get();
}

std::vector<DbGenericResultC*> ResultsC::FindAll(const DbObjectC& host)
{
    std::vector<DbGenericResultC*> all;
    for (const EntryT& entry : host.GetResults().m_aoEntries)
        all.push_back(entry.result.get());
    return all;
}

void ResultsC::Assign(const ResultsC& other, DbObjectC& host)
{
    for (EntryT& entry : m_aoEntries) {
        entry.result->m_aoValues.clear();
        entry.result->m_bChanged = true;
    }
    for (const EntryT& entry : other.m_aoEntries)
        if (!entry.result->IsEmpty())
            *OpenNamed(entry.slot, entry.result->m_strName, host) = *entry.result;
}

bool DbSetupApplResultsAccessorC::HasTaken(const DbApplicationRefC& setup, long parts)
{
    DbSetupApplResultsAccessorC results;
    results.AttachApplResult(setup.Ptr());
    return (results.GetResultInfo() & parts) != 0;
}
} // namespace ODM
