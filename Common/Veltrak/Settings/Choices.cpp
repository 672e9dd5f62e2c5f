#include "Common/Veltrak/Settings/Choices.h"

#include "Common/Veltrak/Shell/Ids.h"

namespace VK {
namespace {
// In the order of the archive, behind a number that is not used
constexpr long METHODS[] = {ST_CheckStringline,      ST_StakeStringline,      ST_CheckSlope,       ST_StakeSlope,
                            ST_CheckXSlope,          ST_StakeXSlope,          ST_CheckManualSlope, ST_StakeManualSlope,
                            ST_CheckCrown,           ST_StakeCrown,           ST_CheckLayer,       ST_StakeLayer,
                            ST_CheckIndivStringline, ST_StakeIndivStringline, ST_CheckDtm};
} // namespace

bool IsArchiveVersionValid(CPI::ArchiveC& archive, unsigned long version)
{
    return archive.Load() && archive.GetVersionNumber() == version;
}

std::optional<long> LoadChoice(unsigned long applId, unsigned long key, unsigned long version)
{
    CPI::ConfigSetArchiveC archive(applId, key);
    long value = 0;
    return IsArchiveVersionValid(archive, version) && (archive >> value).IsGood() ? std::optional(value) : std::nullopt;
}

std::set<long> LoadSetoutMethodsConfig()
{
    std::set<long> available;
    CPI::ConfigSetArchiveC archive(APPL_Road, KEY_Methods);
    if (IsArchiveVersionValid(archive)) {
        long unused = 0;
        archive >> unused;
        for (const long type : METHODS) {
            bool isOn = true;
            archive >> isOn;
            if (isOn)
                available.insert(type);
        }
    }
    return available.empty() ? std::set(std::begin(METHODS), std::end(METHODS)) : available;
}

bool StoreSetoutMethodsConfig(const std::set<long>& available)
{
    CPI::ConfigSetArchiveC archive(APPL_Road, KEY_Methods, ARCHIVE_VERSION);
    archive << 0L;
    for (const long type : METHODS)
        archive << available.contains(type);
    return archive.Store();
}
} // namespace VK
