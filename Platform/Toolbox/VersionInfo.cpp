#include "Toolbox/VersionInfo.h"

namespace SDI {
VersionInfoC::VersionInfoC(unsigned long packed)
    : m_uiVersion(packed >> 24 & 0x1F),
      m_uiRelease(packed >> 14 & 0x3FF),
      m_uiBuild(packed & 0x3FFF),
      m_uiSpecialInfo(packed >> 29 & 7)
{}

void VersionInfoC::buildVersionInfo(unsigned long version, unsigned long release, unsigned long build,
                                    unsigned long reserved, unsigned long specialInfo)
{
    *this = Build(version, release, build, reserved, specialInfo);
}

VersionInfoC VersionInfoC::Build(unsigned long version, unsigned long release, unsigned long build,
                                 unsigned long /*reserved*/, unsigned long specialInfo)
{
    VersionInfoC oInfo;
    oInfo.m_uiVersion = static_cast<std::uint32_t>(version);
    oInfo.m_uiRelease = static_cast<std::uint32_t>(release);
    oInfo.m_uiBuild = static_cast<std::uint32_t>(build);
    oInfo.m_uiSpecialInfo = static_cast<std::uint32_t>(specialInfo);
    return oInfo;
}

unsigned long VersionInfoC::getVersionAsInt() const
{
    return (m_uiSpecialInfo & 7ul) << 29 | (m_uiVersion & 0x1Ful) << 24 | (m_uiRelease & 0x3FFul) << 14 |
           (m_uiBuild & 0x3FFFul);
}
} // namespace SDI
