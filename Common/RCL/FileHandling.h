#pragma once

#include <string>
#include <vector>

namespace RCL {
// How the library lists, makes and empties its temporary folder. An application may bring its own, which must live as
// long as it is installed.
class FileI {
public:
    // Lists the plain files that match a pattern; after FindFirst or FindNext answered true there is a name.
    virtual bool FindFirst(const char* pattern) = 0;
    virtual bool FindNext() = 0;
    virtual void FindClose() = 0;

    // Without the folder; empty when there is none
    virtual const char* GetFileName() const = 0;

    virtual bool CreateDirectory(const char* path) = 0;
    virtual bool RemoveDirectory(const char* path) = 0;
    virtual bool DeleteFile(const char* path) = 0;

protected:
    ~FileI() = default;
};

// Null: the library makes no files.
void RCL_SetFileHandling(FileI* handler);
FileI* RCL_GetFileHandling();
} // namespace RCL

// The library's own handler. It installs itself, and one does so when the library is loaded.
class FileC : public RCL::FileI {
public:
    FileC();
    bool FindFirst(const char* pattern) override;
    bool FindNext() override;
    void FindClose() override;
    const char* GetFileName() const override { return m_aFound.empty() ? "" : m_aFound.back().c_str(); }
    bool CreateDirectory(const char* path) override;
    bool RemoveDirectory(const char* path) override;
    bool DeleteFile(const char* path) override;

private:
    // Those still to come; the last is the current one.
    std::vector<std::string> m_aFound;
};
