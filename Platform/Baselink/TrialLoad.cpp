#include "Baselink/TrialLoad.h"

#include "Baselink/Files/File.h"
#include "Toolbox/Log.h"

#include <cerrno>
#include <dlfcn.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace LOD {
namespace {
using PathsT = std::vector<std::filesystem::path>;

bool IsLoaded(const std::filesystem::path& oLibrary)
{
    return dlopen(oLibrary.c_str(), RTLD_NOW | RTLD_NOLOAD) != nullptr;
}

// Writes to the descriptor. 0: not started
pid_t Start(const std::filesystem::path& oProgram, const PathsT& vecArguments, int iOutput)
{
    std::vector<char*> vszArguments{const_cast<char*>(oProgram.c_str())};
    for (const auto& oArgument : vecArguments)
        vszArguments.push_back(const_cast<char*>(oArgument.c_str()));
    vszArguments.push_back(nullptr);

    posix_spawn_file_actions_t oActions;
    posix_spawn_file_actions_init(&oActions);
    posix_spawn_file_actions_adddup2(&oActions, iOutput, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&oActions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t iProcess = 0;
    const int iError = posix_spawn(&iProcess, oProgram.c_str(), &oActions, nullptr, vszArguments.data(), environ);
    posix_spawn_file_actions_destroy(&oActions);
    return UTL_VERIFY(iError == 0) ? iProcess : 0;
}

std::string ReadAll(int iInput)
{
    std::string strText;
    char acBuffer[256];
    for (ssize_t lCount; (lCount = TEMP_FAILURE_RETRY(read(iInput, acBuffer, sizeof acBuffer))) > 0;)
        strText.append(acBuffer, static_cast<std::size_t>(lCount));
    return strText;
}

// Why they do not load together; nothing when they do
std::optional<std::string> Try(const std::filesystem::path& oProgram, const PathsT& vecLibraries)
{
    int aiPipe[2];
    if (!UTL_VERIFY(pipe2(aiPipe, O_CLOEXEC) == 0))
        return std::nullopt;
    const pid_t iProcess = Start(oProgram, vecLibraries, aiPipe[1]);
    close(aiPipe[1]);
    const std::string strReason = ReadAll(aiPipe[0]);
    close(aiPipe[0]);
    int iStatus = 0;
    if (iProcess != 0)
        TEMP_FAILURE_RETRY(waitpid(iProcess, &iStatus, 0));
    if (iStatus == 0)
        return std::nullopt;
    return strReason.empty() ? "it crashes or hangs while it is loaded" : strReason;
}

// Another text whenever one of the libraries has changed, or one of those beside this one, on which they stand.
std::string Describe(std::set<std::filesystem::path> oLibraries)
{
    Dl_info oOwn{};
    dladdr(reinterpret_cast<void*>(&Describe), &oOwn);
    std::error_code oError;
    const auto oFolder = std::filesystem::canonical(oOwn.dli_fname ? oOwn.dli_fname : "", oError).parent_path();
    for (const auto& oEntry : std::filesystem::directory_iterator(oFolder, oError)) {
        if (oEntry.path().extension() == ".so")
            oLibraries.insert(oEntry.path());
    }

    std::string strText;
    for (const auto& oLibrary : oLibraries) {
        const auto unSize = std::filesystem::file_size(oLibrary, oError);
        const auto oWritten = std::filesystem::last_write_time(oLibrary, oError).time_since_epoch();
        strText += oLibrary.string() + ' ' + std::to_string(unSize) + ' ' + std::to_string(oWritten.count()) + '\n';
    }
    return strText;
}
} // namespace

std::map<std::filesystem::path, std::string> FindFaultyLibraries(const std::filesystem::path& oTrialProgram,
                                                                 const std::set<std::filesystem::path>& oLibraries,
                                                                 const std::filesystem::path& oFoundSound)
{
    const std::string strLibraries = Describe(oLibraries);
    if (std::string strSound; BSS::BIO::LoadFile(oFoundSound, strSound) && strSound == strLibraries)
        return {};

    PathsT vecNew;
    std::ranges::remove_copy_if(oLibraries, std::back_inserter(vecNew), IsLoaded);
    std::map<std::filesystem::path, std::string> mapFaults;
    if (vecNew.empty())
        return mapFaults;
    if (!Try(oTrialProgram, vecNew)) {
        BSS::BIO::SaveFile(oFoundSound, strLibraries);
        return mapFaults;
    }
    for (const auto& oLibrary : vecNew) {
        if (const auto ostrReason = Try(oTrialProgram, {oLibrary}))
            mapFaults[oLibrary] = *ostrReason;
    }
    return mapFaults;
}
} // namespace LOD
