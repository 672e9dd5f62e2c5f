#include "Appframe/CommonDbListIterator.h"
#include "Appframe/TransactionManager.h"

namespace ABL {
namespace {
using UseT = ODM::DbCodeDescriptorC::IntendedUseKindT;
}

CodesIteratorC::CodesIteratorC(ODM::DbDatabaseC* database, UseT use) : CommonDbListIteratorC(database), m_eUse(use) {}

void CodesIteratorC::Select(std::vector<unsigned long>& ids)
{
    constexpr long CodeId = 1;
    for (const auto& code : ODM::DbCodeDescriptorExtentC(GetDatabase()).SetupIterator({ODM::SO_Ascending, CodeId})) {
        const bool isThematic = code->GetIntendedUse() != UseT::IU_FreeCode;
        if (m_eUse == UseT::IU_None ? isThematic : code->GetIntendedUse() == m_eUse)
            ids.push_back(code.GetUniqueId());
    }
}

ODM::DbCodeDescriptorRefC CodesIteratorC::GetCurrentCodeRef() const
{
    return CreateRefFromUniqueString(GetUniqueStr(), GetDatabase());
}

StringC CodesIteratorC::CreateUniqueString(const ODM::DbCodeDescriptorRefC& code)
{
    return code.IsNull() ? StringC() : std::to_wstring(code.GetUniqueId());
}

ODM::DbCodeDescriptorRefC CodesIteratorC::CreateRefFromUniqueString(const StringC& text, ODM::DbDatabaseC* database)
{
    ODM::DbCodeDescriptorRefC code;
    const auto id = std::wcstoul(text.c_str(), nullptr, 10);
    if (id != 0 && database)
        TransactionManagerC::RunRead([&] {
            code = ODM::DbCodeDescriptorExtentC(database).CreateRefForUniqueId(id);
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
