#include "Toolbox/Thrown.h"

#include "Toolbox/Log.h"

#include <exception>
#include <mutex>
#include <utility>

namespace UTL {
namespace {
std::mutex s_oMutex;
std::string s_strFirst;
} // namespace

void ReportThrown()
{
    std::string strText = "unknown";
    try {
        throw;
    } catch (const std::exception& oError) {
        strText = oError.what();
    } catch (...) {
    }
    UTL_LOG(LL_ASSERT, "A handler has thrown: %s\n", strText.c_str());
    const std::lock_guard oLock(s_oMutex);
    if (s_strFirst.empty())
        s_strFirst = strText;
}

std::string TakeThrown()
{
    const std::lock_guard oLock(s_oMutex);
    return std::exchange(s_strFirst, {});
}
} // namespace UTL
