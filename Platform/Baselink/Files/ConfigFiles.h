#pragma once

#include "Baselink/Files/IndexedFile.h"

#include <string>
#include <vector>

// The files of the configuration sets: "<name>.ffg" with the records, "<name>.afg" with the archives.
namespace CCF::FIL {
inline constexpr unsigned short SLOTS = 300;

// Folder of the user sets and of the system set, with a slash at the end; empty when it cannot be had.
std::string GetUserFolder();
std::string GetSystemFolder();

// File name, without extension, of a user set: that of the existing one whose name is equal but for case, else the name
// with `_` for characters that a file name cannot hold. Empty for an empty name.
std::string GetUserStem(const std::wstring& strName);

// Of all user sets, sorted.
std::vector<std::string> GetUserStems();

// Whole path of a user set's file; empty when the folder or the stem is.
std::string GetUserFile(const std::string& strStem, const char* szExtension);

// The name in a set's file; empty when it has none.
std::wstring GetStoredName(const CDT::IndexedContentT&);

// The set's name: the stored one, if the file name belongs to it, else the file name.
std::wstring GetSetName(const std::string& strStem);

// It can be read and has the version of this system.
bool IsSetFile(const std::string& strFile);
bool IsSet(const CDT::IndexedContentT&);

// A file that exists and is no set file is kept under another name, so that a new one takes its place; true
// when it was.
bool SetAsideDamaged(const std::string& strFile);

// While a set's archives are edited on a copy, everybody uses the copy.
std::string GetArchiveFile(const std::string& strStem);
std::string GetArchiveCopy(const std::string& strStem);
} // namespace CCF::FIL
