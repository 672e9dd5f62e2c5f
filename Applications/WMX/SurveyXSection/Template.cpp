#include "Applications/WMX/SurveyXSection/Template.h"

#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Applications/WMX/SurveyXSection/Config.h"
#include "Jobstore/DbJob.h"
#include "Screenkit/HourGlas.h"
#include "Toolbox/Ids.h"

#include <map>
#include <set>

namespace SXS {
namespace {
using ABL::DBCommonFunctionsC;
using CodesT = std::set<std::pair<StringC, CodeTypeT>>;
using AttachmentsT = std::map<StringC, ODM::DbJobAttachmentRefC>;

constexpr const wchar_t* COLLECTION = L"SxsTemplates";

StringC IdentifierOf(std::size_t place)
{
    return UTL::Format(L"SxsTemplate%02d", place);
}

// A record that is read or written: the values stand below once for both.
class TemplateAccessorC : public ODM::DbGenericResultAccessorC {
    using V = ODM::DbVariantC;

public:
    enum class DirectionT { Read, Write };
    TemplateAccessorC(ODM::DbGenericResultC& record, DirectionT direction)
        : DbGenericResultAccessorC(&record), m_eDirection(direction)
    {}

    // Numbers, flags and enumerations, which stay as they are when the record lacks them
    template <class T>
    void operator()(const std::string& key, T& value)
    {
        constexpr auto TYPE = std::is_same_v<T, bool> ? V::VT_Boolean : V::VT_UChar;
        if (m_eDirection == DirectionT::Write)
            Set(key.c_str(), {TYPE, static_cast<unsigned char>(value)});
        else
            value = static_cast<T>(Get(key.c_str(), static_cast<unsigned char>(value)));
    }

    // An empty text may be left out.
    void operator()(const std::string& key, StringC& text, bool isOptional = false)
    {
        V value;
        if (m_eDirection == DirectionT::Read)
            text = GetVariant(key.c_str(), value) ? ABL::CodesStoreC::ToText(value) : StringC();
        else if (!text.empty() || !isOptional)
            Set(key.c_str(), {V::VT_WString, text});
    }

private:
    const DirectionT m_eDirection;
};

// What an element is without its keys
TemplateElementC MakeUnread()
{
    TemplateElementC element;
    element.m_eCodeType = CodeTypeT::IU_None;
    element.m_eRecFreeCode = CodingRecCodeT::AfterPoint;
    element.m_bAttributeFixed = true;
    return element;
}

void Exchange(TemplateAccessorC& value, std::size_t place, TemplateC& t)
{
    const auto prefix = UTL::ToUtf8(UTL::Format(L"%02d", place));
    auto count = static_cast<unsigned char>(t.m_vecElements.size());
    unsigned char attribute = t.m_vecElements.empty() ? 0 : t.m_vecElements.front().m_ucAttribute; // of them all
    value(prefix + "_TemplateName", t.m_strName);
    value(prefix + "_NumOfElements", count);
    value(prefix + "_AttrNum", attribute);
    value(prefix + "_ShowAttr", t.m_bShowAttribute);
    t.m_vecElements.resize(std::min<std::size_t>(count, MAX_ELEMENTS), MakeUnread());
    for (unsigned char number = 0; auto& element : t.m_vecElements) {
        const auto key = prefix + UTL::ToUtf8(UTL::Format(L"%02d", number++));
        auto written = number;
        value(key + "_ElementNo", written);
        value(key + "_CodeType", element.m_eCodeType);
        value(key + "_RecFreeCode", element.m_eRecFreeCode);
        value(key + "_AttrValue", element.m_strAttribute, true);
        value(key + "_AttrFixed", element.m_bAttributeFixed);
        value(key + "_CodeName", element.m_strCodeName);
        element.m_ucAttribute = attribute;
    }
}

AttachmentsT FindAttachments(ODM::DbDatabaseC* job)
{
    AttachmentsT found;
    for (const auto& attachment : ODM::DbJobAttachmentExtentC(job).SetupIterator())
        found.emplace(attachment->GetIdentifier(), attachment);
    return found;
}

CodesT ReadCodes(ODM::DbDatabaseC* job)
{
    CodesT codes;
    for (const auto& code : ODM::DbCodeDescriptorExtentC(job).SetupIterator())
        codes.emplace(code->GetCodeId(), code->GetIntendedUse());
    return codes;
}

// Empty when the job has no such attachment
ODM::DbGenericResultC GetRecord(const AttachmentsT& attachments, const StringC& identifier)
{
    const auto attachment = attachments.find(identifier);
    const auto* const stored = attachment == attachments.end() ? nullptr : attachment->second->PeekGenericResult();
    return stored ? *stored : ODM::DbGenericResultC();
}

// What the job or a damaged record does not know becomes a point without code.
void CheckCode(TemplateElementC& element, const CodesT& codes)
{
    if (!codes.contains({element.m_strCodeName, element.m_eCodeType})) {
        element.m_strCodeName.clear();
        if (!element.IsFreeCode())
            element.m_eCodeType = CodeTypeT::IU_PointCode;
    }
    if (element.m_eRecFreeCode != CodingRecCodeT::BeforePoint)
        element.m_eRecFreeCode = CodingRecCodeT::AfterPoint;
}

TemplateCollectionC ReadAll(ODM::DbDatabaseC* job)
{
    using enum TemplateAccessorC::DirectionT;
    TemplateCollectionC templates;
    const auto attachments = FindAttachments(job);
    const auto codes = ReadCodes(job);
    unsigned char count = 0;
    auto record = GetRecord(attachments, COLLECTION);
    TemplateAccessorC(record, Read)("_NumOfTemplates", count);
    for (std::size_t place = 0; place < std::min<std::size_t>(count, MAX_TEMPLATES); ++place) {
        TemplateC read;
        record = GetRecord(attachments, IdentifierOf(place));
        TemplateAccessorC values(record, Read);
        Exchange(values, place, read);
        for (auto& element : read.m_vecElements)
            CheckCode(element, codes);
        if (!read.m_vecElements.empty())
            templates.push_back(std::move(read));
    }
    return templates;
}

void StoreRecord(ODM::DbDatabaseC* job, AttachmentsT& attachments, const StringC& identifier,
                 const ODM::DbGenericResultC& record)
{
    auto& attachment = attachments[identifier];
    if (attachment.IsNull()) {
        attachment = ODM::DbJobAttachmentC::CreateJobAttachment(job);
        attachment->SetIdentifier(identifier);
        attachment->SetKind(ODM::DbJobAttachmentC::JA_Application);
    }
    attachment->SetGenericResult(record);
}

void WriteAll(ODM::DbDatabaseC* job, TemplateCollectionC& templates)
{
    using enum TemplateAccessorC::DirectionT;
    auto attachments = FindAttachments(job);
    auto codes = ReadCodes(job);
    for (std::size_t place = 0; place < templates.size(); ++place) {
        for (const auto& element : templates[place].m_vecElements) {
            if (!element.m_strCodeName.empty() && codes.emplace(element.m_strCodeName, element.m_eCodeType).second)
                DBCommonFunctionsC::GetCode(element.m_strCodeName, element.m_eCodeType, true, job, false);
        }
        ODM::DbGenericResultC record;
        TemplateAccessorC values(record, Write);
        Exchange(values, place, templates[place]);
        StoreRecord(job, attachments, IdentifierOf(place), record);
    }
    for (auto place = templates.size(); place < MAX_TEMPLATES; ++place) {
        if (const auto surplus = attachments.find(IdentifierOf(place)); surplus != attachments.end())
            surplus->second.DeleteObject();
    }
    ODM::DbGenericResultC record;
    auto count = static_cast<unsigned char>(templates.size());
    TemplateAccessorC(record, Write)("_NumOfTemplates", count);
    StoreRecord(job, attachments, COLLECTION, record);
}
} // namespace

std::size_t InsertTemplate(TemplateCollectionC& templates, TemplateC added)
{
    const auto isBelow = [](const StringC& a, const TemplateC& b) { return UTL::CompareIds(a, b.m_strName) < 0; };
    const auto next = std::upper_bound(templates.begin(), templates.end(), added.m_strName, isBelow);
    const auto place = next - templates.begin();
    templates.insert(next, std::move(added));
    return static_cast<std::size_t>(place);
}

void SettleAttribute(TemplateC& t, const SettingsT& settings)
{
    auto& elements = t.m_vecElements;
    const auto hasValue = [](const TemplateElementC& element) { return !element.m_strAttribute.empty(); };
    const auto isChosen = [&](const TemplateElementC& element) {
        return hasValue(element) && element.m_ucAttribute == settings.m_ucAttribute;
    };
    const auto valued = std::ranges::find_if(elements, hasValue);
    const bool hasChosen = std::ranges::any_of(elements, isChosen);
    const bool staysWithOther = !hasChosen && valued != elements.end();
    const auto attribute = staysWithOther ? valued->m_ucAttribute : settings.m_ucAttribute;
    if (!staysWithOther)
        t.m_bShowAttribute = hasChosen || settings.m_bShowAttribute;
    for (auto& element : elements) {
        if (element.m_ucAttribute != attribute)
            element.m_strAttribute.clear();
        element.m_ucAttribute = attribute;
    }
}

std::optional<TemplateCollectionC> ReadTemplates(ODM::DbDatabaseC* job)
{
    TemplateCollectionC templates;
    const auto read = [&] {
        const GUI::HourGlasC busy;
        templates = ReadAll(job);
        return true;
    };
    if (!job || !ABL::TransactionManagerC::RunRead(read, true))
        return std::nullopt;
    return templates;
}

bool WriteTemplates(ODM::DbDatabaseC* job, TemplateCollectionC templates)
{
    return ABL::CheckJobIsThere(job) && ABL::WriteToJob([&] {
               const GUI::HourGlasC busy;
               WriteAll(job, templates);
               return true;
           });
}
} // namespace SXS
