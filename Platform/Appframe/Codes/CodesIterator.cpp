#include "Appframe/Codes/CodesIterator.h"

#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Appframe/Jobs/TransactionManager.h"

namespace ABL {
namespace {
using UseT = ODM::DbCodeDescriptorC::IntendedUseKindT;
constexpr wchar_t MARK = L'#';
constexpr long BY_CODE_ID = 1;
} // namespace

CodesIteratorC::CodesIteratorC(ODM::DbDatabaseC* database, UseT use, bool withFree)
    : CommonDbListIteratorC(database), m_eUse(use), m_bWithFree(withFree)
{}

void CodesIteratorC::Select(std::vector<unsigned long>& ids)
{
    for (const auto& code : ODM::DbCodeDescriptorExtentC(GetDatabase()).SetupIterator({ODM::SO_Ascending, BY_CODE_ID}))
    {
        const bool isThematic = m_bWithFree || code->GetIntendedUse() != UseT::IU_FreeCode;
        if (m_eUse == UseT::IU_None ? isThematic : code->GetIntendedUse() == m_eUse)
            ids.push_back(code.GetUniqueId());
    }
}

ODM::DbCodeDescriptorRefC CodesIteratorC::GetCurrentCodeRef() const
{
    return GetCurrentUniqueId() == 0 ? ODM::DbCodeDescriptorRefC() : GetCodeOfRow();
}

ODM::DbCodeDescriptorRefC CodesIteratorC::GetCodeOfRow() const
{
    ODM::DbCodeDescriptorRefC code;
    if (const auto id = GetPlaceId(); id != 0)
        TransactionManagerC::RunRead([&] {
            code = ODM::DbCodeDescriptorExtentC(GetDatabase()).CreateRefForUniqueId(id);
            return true;
        });
    return code;
}

const StringC& CodesIteratorC::GetUniqueStr() const
{
    const auto id = GetPlaceId();
    m_strUniqueCode = id == 0 ? StringC() : MARK + std::to_wstring(id);
    return m_strUniqueCode;
}

bool CodesIteratorC::SearchUnique(const StringC& text, bool nearest)
{
    return CommonDbListIteratorC::SearchUnique(text.starts_with(MARK) ? text.substr(1) : StringC(), nearest);
}

const StringC& CodesIteratorC::GetElementStr() const
{
    return GetCachedText([](ODM::DbDatabaseC* job, unsigned long id) {
        const auto code = ODM::DbCodeDescriptorExtentC(job).CreateRefForUniqueId(id);
        return code.IsNull() ? StringC() : code->GetCodeId();
    });
}
} // namespace ABL
