#pragma once

#include "Applications/Common/Trellan/Files/Folder.h"
#include "Applications/Common/Trellan/Screens/ListPage.h"
#include "Applications/Common/Trellan/Shell/Config.h"
#include "Screenkit/Controls/ManagedComboBox.h"

namespace VKE {
// The road files or their backups, as the folder had them last
class FileListC : public RowsC {
public:
    explicit FileListC(const char* extension);

    // Stays on the same file.
    void Refresh() override;

    // Reads the folder again.
    void Select(const StringC& name);

    // Empty: none
    std::filesystem::path GetSelected() const
    {
        return IsEmpty() ? std::filesystem::path() : m_aFiles[GetCurrent()].file;
    }

private:
    const char* const m_szExtension;
    std::vector<FileRowDataC> m_aFiles;
};

// Chooses a road file. In its list they are made, renamed, deleted and restored.
class RoadFileComboBoxC : public GUI::ManagedComboBoxC {
public:
    explicit RoadFileComboBoxC(const SettingsT&);

    FileListC& GetFiles() { return m_oFiles; }

private:
    FileListC m_oFiles{ROAD_FILE};
};
} // namespace VKE
