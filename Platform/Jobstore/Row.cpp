#include "Jobstore/Row.h"

#include "Jobstore/DbGenericResult.h"

#include <bit>
#include <cstring>
#include <limits>

namespace ODM {
namespace {
// Bytes of a value of this type; 0: a text, which has its length before it. -1: no such type.
int GetSize(unsigned char type)
{
    switch (type) {
    case DbVariantC::VT_Char:
    case DbVariantC::VT_UChar:
    case DbVariantC::VT_Boolean:
        return 1;
    case DbVariantC::VT_Short:
    case DbVariantC::VT_UShort:
        return 2;
    case DbVariantC::VT_Float:
    case DbVariantC::VT_TechPointRef:
    case DbVariantC::VT_FeatureRef:
        return 4;
    case DbVariantC::VT_Long:
    case DbVariantC::VT_ULong:
    case DbVariantC::VT_Double:
        return 8;
    case DbVariantC::VT_WString:
    case DbVariantC::VT_ASCIIString:
        return 0;
    default:
        return -1;
    }
}

std::uint64_t ToNumber(std::string_view bytes)
{
    std::uint64_t number = 0;
    for (std::size_t i = bytes.size(); i-- > 0;)
        number = number << 8 | static_cast<unsigned char>(bytes[i]);
    return number;
}

long long ToInteger(const DbFieldsC::FieldT& field)
{
    const std::uint64_t number = ToNumber(field.value);
    switch (field.type) {
    case DbVariantC::VT_Char:
        return static_cast<std::int8_t>(number);
    case DbVariantC::VT_Short:
        return static_cast<std::int16_t>(number);
    default:
        return static_cast<long long>(number);
    }
}

double ToReal(const DbFieldsC::FieldT& field)
{
    if (field.type == DbVariantC::VT_Float)
        return std::bit_cast<float>(static_cast<std::uint32_t>(ToNumber(field.value)));
    if (field.type == DbVariantC::VT_Double)
        return std::bit_cast<double>(ToNumber(field.value));
    return static_cast<double>(ToInteger(field));
}

bool IsText(unsigned char type)
{
    return type == DbVariantC::VT_WString || type == DbVariantC::VT_ASCIIString;
}
} // namespace

DbFieldsC::DbFieldsC(std::shared_ptr<const LinkC> link, std::string_view blob)
    : m_poLink(std::move(link)), m_bReading(true)
{
    const auto take = [&blob](std::size_t size) {
        if (size > blob.size())
            throw DbErrorC(DbErrorC::EK_Damaged, "The job is damaged: a record is shorter than it says.");
        const std::string_view taken = blob.substr(0, size);
        blob.remove_prefix(size);
        return taken;
    };
    while (!blob.empty()) {
        const char* start = blob.data();
        const std::string_view key = take(ToNumber(take(1)));
        const auto type = static_cast<unsigned char>(take(1)[0]);
        const auto quantity = static_cast<unsigned char>(take(1)[0]);
        const int size = type == DbVariantC::VT_Empty ? 0 : GetSize(type);
        if (size < 0)
            throw DbErrorC(DbErrorC::EK_Damaged, "The job is damaged: a record has a value of unknown type.");
        const std::string_view value = take(IsText(type) ? ToNumber(take(4)) : static_cast<std::size_t>(size));
        m_aoFields.push_back({key, value, {start, blob.data()}, type, quantity, false});
    }
}

const DbFieldsC::FieldT* DbFieldsC::Find(std::string_view key)
{
    // Mostly they are asked for in the order of writing.
    for (std::size_t i = 0; i < m_aoFields.size(); ++i) {
        FieldT& field = m_aoFields[(m_uiNext + i) % m_aoFields.size()];
        if (field.key == key) {
            m_uiNext += i + 1;
            field.asked = true;
            return &field;
        }
    }
    return nullptr;
}

void DbFieldsC::Begin(std::string_view key, long type, long quantity)
{
    m_strBytes += static_cast<char>(key.size());
    m_strBytes += key;
    m_strBytes += static_cast<char>(type);
    m_strBytes += static_cast<char>(quantity);
}

void DbFieldsC::Number(std::uint64_t value, int bytes)
{
    for (; bytes > 0; --bytes, value >>= 8)
        m_strBytes += static_cast<char>(value);
}

void DbFieldsC::Text(std::string_view text)
{
    Number(text.size(), 4);
    m_strBytes += text;
}

void DbFieldsC::Integer(const char* key, long long& value)
{
    if (!m_bReading) {
        Begin(key, DbVariantC::VT_Long);
        Number(static_cast<std::uint64_t>(value), 8);
    } else if (const FieldT* field = Find(key); field && !IsText(field->type)) {
        DbVariantC variant;
        ReadVariant(*field, variant);
        value = variant.GetLongVal();
    }
}

void DbFieldsC::Real(const char* key, double& value, bool isFloat)
{
    if (!m_bReading) {
        Begin(key, isFloat ? DbVariantC::VT_Float : DbVariantC::VT_Double);
        if (isFloat)
            Number(std::bit_cast<std::uint32_t>(static_cast<float>(value)), 4);
        else
            Number(std::bit_cast<std::uint64_t>(value), 8);
    } else if (const FieldT* field = Find(key); field && !IsText(field->type)) {
        value = ToReal(*field);
    }
}

void DbFieldsC::Value(const char* key, StringC& value)
{
    if (!m_bReading) {
        Begin(key, DbVariantC::VT_WString);
        Text(UTL::ToUtf8(value));
    } else if (const FieldT* field = Find(key); field && IsText(field->type)) {
        value = UTL::FromUtf8(field->value);
    }
}

void DbFieldsC::Value(const char* key, std::string& value)
{
    if (!m_bReading) {
        Begin(key, DbVariantC::VT_ASCIIString);
        Text(value);
    } else if (const FieldT* field = Find(key); field && IsText(field->type)) {
        value = field->value;
    }
}

void DbFieldsC::Value(const char* key, DbVariantC& value)
{
    if (m_bReading) {
        value = DbVariantC();
        if (const FieldT* field = Find(key))
            ReadVariant(*field, value);
        return;
    }
    const long type = value.GetValueType();
    Begin(key, type, value.GetPhysicalQuantityKind());
    switch (type) {
    case DbVariantC::VT_Empty:
        break;
    case DbVariantC::VT_Float:
        Number(std::bit_cast<std::uint32_t>(value.GetFloatVal()), 4);
        break;
    case DbVariantC::VT_Double:
        Number(std::bit_cast<std::uint64_t>(value.GetDoubleVal()), 8);
        break;
    case DbVariantC::VT_WString:
    case DbVariantC::VT_ASCIIString:
        Text(UTL::ToUtf8(value.GetWStringVal()));
        break;
    case DbVariantC::VT_TechPointRef:
    case DbVariantC::VT_FeatureRef:
        Number(value.m_oReference.GetUniqueId(), 4);
        break;
    default:
        Number(static_cast<std::uint64_t>(value.GetLongVal()), GetSize(static_cast<unsigned char>(type)));
    }
}

void DbFieldsC::ReadVariant(const FieldT& field, DbVariantC& value) const
{
    switch (field.type) {
    case DbVariantC::VT_Empty:
        value = DbVariantC();
        break;
    case DbVariantC::VT_WString:
    case DbVariantC::VT_ASCIIString:
        value = DbVariantC(field.type, UTL::FromUtf8(field.value));
        break;
    case DbVariantC::VT_TechPointRef:
    case DbVariantC::VT_FeatureRef: {
        const auto id = static_cast<std::uint32_t>(ToNumber(field.value));
        value = DbVariantC(field.type, DbTechnicalPointRefC());
        if (id != 0)
            value.m_oReference =
                DbRefAnyC(m_poLink, field.type == DbVariantC::VT_FeatureRef ? DK_Feature : DK_TechnicalPoint, id);
        break;
    }
    case DbVariantC::VT_Float:
    case DbVariantC::VT_Double:
        value = DbVariantC(field.type, ToReal(field), field.quantity);
        break;
    default:
        value = DbVariantC(field.type, ToInteger(field), field.quantity);
    }
}

std::string DbFieldsC::GetUnread() const
{
    std::string unread;
    for (const FieldT& field : m_aoFields)
        if (!field.asked)
            unread += field.all;
    return unread;
}

DbRowC::DbRowC(ModeT mode, DbObjectC& record, StatementC* statement, const char* wanted)
    : m_eMode(mode), m_oRecord(record), m_poStatement(statement), m_szWanted(wanted)
{
    record.Exchange(*this);
}

const std::shared_ptr<const LinkC>& DbRowC::GetLink() const
{
    return m_oRecord.GetLink();
}

bool DbRowC::Name(const char* column)
{
    if (m_eMode == RM_Name)
        m_astrNames.emplace_back(column);
    return m_eMode == RM_Name || m_eMode == RM_Localise;
}

bool DbRowC::IsWanted(const char* name) const
{
    return std::strcmp(name, m_szWanted) == 0;
}

void DbRowC::Found(DbValueT value)
{
    m_oFound = std::move(value);
    m_bFound = true;
}

DbRowC& DbRowC::Time(const char* column, double& value)
{
    if (std::isnan(value) && m_eMode != RM_Read)
        value = 0;
    return (*this)(column, value);
}

void DbRowC::Reference(const char* column, DbRefAnyC& value, DbKindT kind)
{
    if (m_eMode == RM_Localise)
        value = m_oRecord.FindLocal(value);
    if (Name(column))
        return;
    if (m_eMode == RM_Search)
        return (void)Key(column,
                         [&] { return value.IsNull() ? DbValueT() : DbValueT(static_cast<long long>(value.m_uiId)); });
    const int index = m_iColumn++;
    if (m_eMode == RM_Write) {
        if (value.IsNull())
            m_poStatement->SetNull(index + 1);
        else
            m_poStatement->SetInteger(index + 1, value.m_uiId);
    } else if (const auto id = static_cast<std::uint32_t>(m_poStatement->GetInteger(index))) {
        value = DbRefAnyC(GetLink(), kind, id);
    } else {
        value.Clear();
    }
}

void DbRowC::Real(const char* column, double& value)
{
    if (Name(column))
        return;
    if (m_eMode == RM_Search)
        return (void)Key(column, [&] { return std::isnan(value) ? DbValueT() : DbValueT(value); });
    const int index = m_iColumn++;
    if (m_eMode == RM_Write)
        m_poStatement->SetReal(index + 1, value);
    else
        value = m_poStatement->GetReal(index);
}

void DbRowC::Integer(const char* column, long long& value)
{
    if (Name(column))
        return;
    if (m_eMode == RM_Search)
        return (void)Key(column, [&] { return DbValueT(value); });
    const int index = m_iColumn++;
    if (m_eMode == RM_Write)
        m_poStatement->SetInteger(index + 1, value);
    else
        value = m_poStatement->GetInteger(index);
}

void DbRowC::Text(const char* column, StringC& value)
{
    std::string text;
    if (m_eMode == RM_Write || m_eMode == RM_Search)
        text = UTL::ToUtf8(value);
    Text(column, text);
    if (m_eMode == RM_Read)
        value = UTL::FromUtf8(text);
}

void DbRowC::Text(const char* column, std::string& value)
{
    if (Name(column))
        return;
    if (m_eMode == RM_Search)
        return (void)Key(column, [&] { return DbValueT(value); });
    const int index = m_iColumn++;
    if (m_eMode == RM_Write)
        m_poStatement->SetText(index + 1, value);
    else
        value = m_poStatement->GetText(index);
}

std::string_view DbRowC::NextBlob()
{
    return m_poStatement->GetBlob(m_iColumn++);
}

void DbRowC::WriteBlob(std::size_t blob, const DbFieldsC& fields)
{
    const std::vector<std::string>& unknown = m_oRecord.m_astrUnknown;
    const int index = ++m_iColumn;
    if (blob < unknown.size())
        m_poStatement->SetBlob(index, fields.GetBytes() + unknown[blob]);
    else
        m_poStatement->SetBlob(index, fields.GetBytes());
}

void DbRowC::KeepUnread(std::size_t blob, const DbFieldsC& fields)
{
    std::string unread = fields.GetUnread();
    std::vector<std::string>& unknown = m_oRecord.m_astrUnknown;
    if (unread.empty() && blob >= unknown.size())
        return;
    unknown.resize(std::max(unknown.size(), blob + 1));
    unknown[blob] = std::move(unread);
}
} // namespace ODM
