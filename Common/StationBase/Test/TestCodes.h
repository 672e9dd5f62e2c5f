#pragma once

#include "Appframe/Codes/Codes.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbCode.h"

#include <gtest/gtest.h>

// In the screen thread: adds a code of two digits to the measurement job, and switches quick codes on.
inline void UseQuickCode(const StringC& digits, const StringC& id, ODM::DbCodeDescriptorC::IntendedUseKindT use,
                         long linework = 0)
{
    ABL::TransactionManagerC::RunWrite([&] {
        const ODM::DbCodeDescriptorRefC code(
            ODM::DbCodeDescriptorC::CreateCodeDescriptor(ABL::AppSystemInfoC::GetMeasJobDatabase(false)));
        code->SetCodeId(id);
        code->SetShortcut(digits);
        code->SetIntendedUse(use);
        return true;
    });
    ABL::ConfigCodingModelC coding;
    coding.SetQuickCodes(true);
    coding.SetQuickCodeDigits(2);
    coding.SetLinework(linework);
    EXPECT_TRUE(coding.SaveData());
}
