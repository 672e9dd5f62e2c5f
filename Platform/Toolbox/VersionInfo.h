#pragma once

#include <cstdint>

namespace SDI {
// Version of a part of the system: four 32-bit words.
class VersionInfoC {
public:
    enum SpecialInfoT : std::uint32_t { SI_None = 0, SI_Release = 1, SI_S = 2, SI_B = 3, SI_D = 4, SI_A = 5 };

    // Packed: special info in bits 31 to 29, version 28 to 24, release 23 to 14, build 13 to 0.
    VersionInfoC(unsigned long packed = 0);

    // The reserved number is not kept.
    void buildVersionInfo(unsigned long version, unsigned long release, unsigned long build, unsigned long reserved,
                          unsigned long specialInfo);
    static VersionInfoC Build(unsigned long version, unsigned long release, unsigned long build = 0,
                              unsigned long reserved = 0, unsigned long specialInfo = 0);

    unsigned long getVersionNumber() const { return m_uiVersion; }
    unsigned long getRelease() const { return m_uiRelease; }
    unsigned long getBuildNumber() const { return m_uiBuild; }
    unsigned long getSpecialInfo() const { return m_uiSpecialInfo; }
    bool isEmpty() const { return *this == VersionInfoC(); }

    // Packed as above; larger parts are cut to their field.
    unsigned long getVersionAsInt() const;
    void getVersionAsInt(unsigned long& out) const { out = getVersionAsInt(); }

    bool operator==(const VersionInfoC&) const = default;

private:
    std::uint32_t m_uiVersion = 0;
    std::uint32_t m_uiRelease = 0;
    std::uint32_t m_uiBuild = 0;
    std::uint32_t m_uiSpecialInfo = 0;
};
} // namespace SDI
