#pragma once

namespace ODM {
// What DbApplicationC::GetApplType() tells of survey and setup; other applications have types of their own
enum ApplicationTypeT : unsigned long {
    AT_Survey = 10002,
    AT_FirstSetup = 10070,
    AT_KnownAzimuth = 10071,
    AT_KnownBacksight = 10072,
    AT_Resection = 10073,
    AT_HelmertResection = 10074,
    AT_OriHeightTransfer = 10075,
    AT_LocalResection = 10078
};

constexpr bool IsSetup(unsigned long type)
{
    return type >= AT_FirstSetup && type <= AT_LocalResection;
}
} // namespace ODM
