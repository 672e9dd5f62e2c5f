#pragma once

#include "Applications/Common/Trellan/Road/RoadFile.h"
#include "Baselink/Files/File.h"

// The road files on the card, and their backups. What fails is told to the user and changes nothing.
namespace VKE {
inline constexpr const char *ROAD_FILE = ".xml", *BACKUP = ".xmb";

// Empty without a card
std::filesystem::path GetRoadFolder();

StringC GetBaseName(const std::filesystem::path&);

struct FileRowDataC {
    StringC name;
    std::filesystem::path file;
    CPI::FileInfoC info;
};

// By name
std::vector<FileRowDataC> ListFiles(const char* extension);

// Whatever the case; empty: there is no such road file
std::filesystem::path FindRoadFile(const StringC& name);

// It names a file of the folder and nothing else.
bool IsFileName(const StringC&);

// To be edited: a file of another program is backed up first.
std::optional<RoadFileT> LoadRoad(const std::filesystem::path&);
bool StoreRoad(const RoadT&, const std::filesystem::path&);

// What a file holds beside the road that has been read from it: the next change writes it without.
void TellLeftOut(const RoadFileT&, const std::filesystem::path&);

// Over its road file, when the user agrees
bool RestoreBackup(const std::filesystem::path& backup);

// Says what is wrong, and where.
void ShowFault(const FileFaultC&, const std::filesystem::path&);
} // namespace VKE
