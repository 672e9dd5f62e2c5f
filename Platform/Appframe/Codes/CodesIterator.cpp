#include "Appframe/Data/CommonDbListIterator.h"
#include "Appframe/Jobs/TransactionManager.h"

namespace ABL {
namespace {
using UseT = ODM::DbCodeDescriptorC::IntendedUseKindT;
constexpr wchar_t MARK = L'#';
constexpr long BY_CODE_ID = 1;

StringC UniqueString(unsigned long id)
{
    return MARK + std::to_wstring(id);
}

ODM::DbCodeDescriptorRefC FindByCodeId(const StringC& codeId, ODM::DbDatabaseC* job)
{
    ODM::DbCodeDescriptorC pattern;
    pattern.SetCodeId(codeId);
    ODM::DbCodeDescriptorIteratorC it;
    const bool isFound = ODM::DbCodeDescriptorExtentC(job).Find(it, pattern, {ODM::SO_Ascending, BY_CODE_ID});
    return isFound ? it.GetElement() : ODM::DbCodeDescriptorRefC();
}
} // namespace

CodesIteratorC::CodesIteratorC(ODM::DbDatabaseC* database, UseT use) : CommonDbListIteratorC(database), m_eUse(use) {}

void CodesIteratorC::Select(std::vector<unsigned long>& ids)
{
    for (const auto& code : ODM::DbCodeDescriptorExtentC(GetDatabase()).SetupIterator({ODM::SO_Ascending, BY_CODE_ID}))
    {
        const bool isThematic = code->GetIntendedUse() != UseT::IU_FreeCode;
        if (m_eUse == UseT::IU_None ? isThematic : code->GetIntendedUse() == m_eUse)
            ids.push_back(code.GetUniqueId());
    }
}

ODM::DbCodeDescriptorRefC CodesIteratorC::GetCurrentCodeRef() const
{
    return GetCurrentUniqueId() == 0 ? ODM::DbCodeDescriptorRefC()
                                     : CreateRefFromUniqueString(GetUniqueStr(), GetDatabase());
}

const StringC& CodesIteratorC::GetUniqueStr() const
{
    const auto id = GetPlaceId();
    m_strUniqueCode = id == 0 ? StringC() : UniqueString(id);
    return m_strUniqueCode;
}

bool CodesIteratorC::SearchUnique(const StringC& text, bool nearest)
{
    return CommonDbListIteratorC::SearchUnique(text.starts_with(MARK) ? text.substr(1) : StringC(), nearest);
}

StringC CodesIteratorC::CreateUniqueString(const ODM::DbCodeDescriptorRefC& code)
{
    return code.IsNull() ? StringC() : UniqueString(code.GetUniqueId());
}

ODM::DbCodeDescriptorRefC CodesIteratorC::CreateRefFromUniqueString(const StringC& text, ODM::DbDatabaseC* database)
{
    ODM::DbCodeDescriptorRefC code;
    if (!text.empty() && database)
        TransactionManagerC::RunRead([&] {
            if (text.front() == MARK)
                code = ODM::DbCodeDescriptorExtentC(database).CreateRefForUniqueId(
                    std::wcstoul(text.c_str() + 1, nullptr, 10));
            if (code.IsNull())
                code = FindByCodeId(text, database);
            return true;
        });
    return code;
}

const StringC& CodesIteratorC::GetElementStr() const
{
    return GetCachedText([](ODM::DbDatabaseC* job, unsigned long id) {
        const auto code = ODM::DbCodeDescriptorExtentC(job).CreateRefForUniqueId(id);
        return code.IsNull() ? StringC() : code->GetCodeId();
    });
}
} // namespace ABL
