#pragma once

#include "Toolbox/Text.h"
#include "Toolbox/VersionInfo.h"

namespace WBL {
// "V 2.010", or "V 2.010.S7" for a test version
inline StringC GnssVersionText(const SDI::VersionInfoC& version)
{
    constexpr const wchar_t* Kinds[] = {L"", L"", L"S", L"B", L"D", L"A"};
    const auto text = UTL::Format(L"V %d.%03d", version.getVersionNumber(), version.getRelease());
    const auto kind = version.getSpecialInfo();
    return kind < 2 || kind >= std::size(Kinds) ? text
                                                : text + L'.' + Kinds[kind] + std::to_wstring(version.getBuildNumber());
}
} // namespace WBL
