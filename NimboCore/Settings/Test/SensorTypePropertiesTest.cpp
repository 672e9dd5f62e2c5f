#include "NimboCore/Settings/SensorTypeProperties.h"

#include "Baselink/Registry.h"

#include <gtest/gtest.h>

namespace {
TEST(SensorTypeProperties, FollowFromTheCode)
{
    BSS::UTI::RegistryC::Instance().SetDword("Configuration", "HWOptionKBXHotshoe", 0);
    struct CaseT {
        unsigned short unCode;
        unsigned uiClass, uiAccuracy, uiDefaultConfig;
        bool bEdm;
    };
    for (const CaseT& o : {CaseT{60, 8, 0, 6, true}, CaseT{64, 2, 5, 0, true}, CaseT{67, 2, 2, 0, true},
                           CaseT{119, 7, 2, 5, true}, CaseT{320, 2, 5, 0, true}, CaseT{371, 7, 2, 5, true},
                           CaseT{162, 1, 0, 20, true}, CaseT{167, 16, 0, 24, false}, CaseT{28, 14, 7, 19, true},
                           CaseT{3902, 15, 3, 23, true}, CaseT{4095, 0, 7, 0, true}})
    {
        NCF::SensorTypePropertiesC oProperties;
        oProperties.setSensorType(o.unCode);
        EXPECT_EQ(oProperties.getSensorClass(), o.uiClass) << o.unCode;
        EXPECT_EQ(oProperties.getSensorAccuracy(), o.uiAccuracy) << o.unCode;
        EXPECT_EQ(oProperties.getDefConfigId(), o.uiDefaultConfig) << o.unCode;
        EXPECT_EQ(oProperties.hasEDM(), o.bEdm) << o.unCode;
    }
}
} // namespace
