// tryload LIBRARY ...: loads the libraries and ends with 0, or says why one does not load. A damaged library may also
// crash this program; that is what it is for.
#include <cstdio>
#include <dlfcn.h>
#include <exception>
#include <unistd.h>

namespace {
// Nothing that was loaded, wholly or in part, is cleaned up.
[[noreturn]] void End(int iCode, const char* szReason)
{
    std::fputs(szReason, stdout);
    std::fflush(stdout);
    _exit(iCode);
}

// What a library throws while it is loaded cannot be caught around dlopen.
[[noreturn]] void OnTerminate()
{
    try {
        if (const auto poError = std::current_exception())
            std::rethrow_exception(poError);
    } catch (const std::exception& oError) {
        End(1, oError.what());
    } catch (...) {
    }
    End(1, "it throws while it is loaded");
}
} // namespace

int main(int iCount, char** aszArguments)
{
    constexpr unsigned MAX_SECONDS = 60;
    alarm(MAX_SECONDS);
    std::set_terminate(OnTerminate);
    for (int i = 1; i < iCount; ++i) {
        if (!dlopen(aszArguments[i], RTLD_NOW | RTLD_LOCAL))
            End(1, dlerror());
    }
    End(0, "");
}
