#pragma once

#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/Controls/ManagedComboBox.h"

#include <filesystem>

namespace DXF {
struct FileT {
    StringC name; // without ".dxf"
    std::filesystem::path path;
    std::uintmax_t size;
};

// The DXF files in the card's folder Data, by name
class FilesC : public GUI::RowListIteratorC<FileT> {
public:
    FilesC() { Refresh(); }

private:
    void Fill() override;
    const StringC& GetKey(const FileT& file) const override { return file.name; }
};

// Chooses one of them. Its list shows their sizes and deletes them.
class FileBoxC : public GUI::ManagedComboBoxC {
public:
    FileBoxC();

    // Null: there is none
    const FileT* GetSelectedFile() { return m_oFiles.GetRowData(); }

private:
    FilesC m_oFiles;
};
} // namespace DXF
