#pragma once

#include <cstdint>

namespace SDI {
class VersionInfoC;
}

namespace SDI {
// 16 bytes: four 32-bit words
class VersionInfoC {
public:
    enum SpecialInfoT : std::uint32_t { SI_None = 0, SI_Release = 1, SI_S = 2, SI_B = 3, SI_D = 4, SI_A = 5 };

    // 0: empty
    VersionInfoC(unsigned long packed = 0);

    void buildVersionInfo(unsigned long version, unsigned long release, unsigned long build, unsigned long reserved,
                          unsigned long specialInfo);
    static VersionInfoC Build(unsigned long version, unsigned long release, unsigned long build = 0,
                              unsigned long reserved = 0, unsigned long specialInfo = 0);
    unsigned long getVersionNumber() const;
    unsigned long getRelease() const;
    unsigned long getBuildNumber() const;
    unsigned long getSpecialInfo() const;

    // All four 0
    bool isEmpty() const;

    unsigned long getVersionAsInt() const;
    void getVersionAsInt(unsigned long& out) const;
    bool operator==(const VersionInfoC&) const;
};
} // namespace SDI
