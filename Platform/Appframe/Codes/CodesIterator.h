#pragma once

#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Jobstore/DbCode.h"

namespace ABL {
// Code descriptors, element text = code id
class CodesIteratorC : public CommonDbListIteratorC {
public:
    // Use 0: thematic codes of every use, and free ones if wanted
    CodesIteratorC(ODM::DbDatabaseC*, ODM::DbCodeDescriptorC::IntendedUseKindT, bool withFree = false);

    ODM::DbCodeDescriptorRefC GetCurrentCodeRef() const;

    // Also while "<None>" is chosen
    ODM::DbCodeDescriptorRefC GetCodeOfRow() const;

    const StringC& GetElementStr() const override;
    const StringC& GetUniqueStr() const override;
    bool SearchUnique(const StringC& text, bool nearest) override;

protected:
    void Select(std::vector<unsigned long>& ids) override;

private:
    ODM::DbCodeDescriptorC::IntendedUseKindT m_eUse;
    const bool m_bWithFree;
    mutable StringC m_strUniqueCode;
};
} // namespace ABL
