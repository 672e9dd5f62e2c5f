#include "Jobstore/Latest.h"

#include "Jobstore/File.h"

namespace ODM {
long long FindLatest(const std::filesystem::path& job)
{
    long long latest = 0;
    FileC::Peek(job, [&](ConnectionC& connection) {
        latest = connection.GetNumber("SELECT max("
                                      "ifnull((SELECT max(id) FROM technical_point WHERE status & 1 = 0), 0), "
                                      "ifnull((SELECT max(id) FROM feature), 0), "
                                      "ifnull((SELECT max(id) FROM free_code), 0))");
    });
    return latest;
}
} // namespace ODM
