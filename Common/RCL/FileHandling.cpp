#include "Common/RCL/FileHandling.h"

#include <filesystem>
#include <fnmatch.h>

namespace fs = std::filesystem;

namespace RCL {
namespace {
FileI* s_poHandler = nullptr;
FileC s_oDefault;
} // namespace

void RCL_SetFileHandling(FileI* handler)
{
    s_poHandler = handler;
}
FileI* RCL_GetFileHandling()
{
    return s_poHandler;
}
} // namespace RCL

FileC::FileC()
{
    RCL::RCL_SetFileHandling(this);
}

bool FileC::FindFirst(const char* pattern)
{
    FindClose();
    const fs::path path(pattern);
    const std::string name = path.filename() == "*.*" ? "*" : path.filename().string();
    std::error_code error;
    for (fs::directory_iterator it(path.parent_path(), error), end; !error && it != end; it.increment(error)) {
        const std::string found = it->path().filename().string();
        if (it->symlink_status(error).type() == fs::file_type::regular &&
            fnmatch(name.c_str(), found.c_str(), FNM_PERIOD) == 0)
            m_aFound.push_back(found);
    }
    return !m_aFound.empty();
}

bool FileC::FindNext()
{
    if (!m_aFound.empty())
        m_aFound.pop_back();
    return !m_aFound.empty();
}

void FileC::FindClose()
{
    m_aFound.clear();
}

bool FileC::CreateDirectory(const char* path)
{
    std::error_code error;
    return fs::create_directory(path, error);
}

bool FileC::RemoveDirectory(const char* path)
{
    std::error_code error;
    return fs::is_directory(path, error) && fs::remove(path, error);
}

bool FileC::DeleteFile(const char* path)
{
    std::error_code error;
    return !fs::is_directory(path, error) && fs::remove(path, error);
}
