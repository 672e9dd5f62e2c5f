#pragma once

#include "Screenkit/Controls/ComboLine.h"

#include <filesystem>

namespace GTK {
// Below the root of the memory card; it is made when it is missing. Empty without a card
std::filesystem::path GetCardFolder(StringC relativePath);

// Which files of the memory card a line offers, and what their table says
struct FileChoiceT {
    // Below the card's root, with either kind of slash; it is made when it is missing.
    StringC relativePath{};

    // Both may hold * and ?; dots and slashes in them don't count.
    StringC extension = L"*";
    StringC pattern = L"*";

    bool showsExtensions = false;
    bool hasDeleteKey = false;

    // Empty: "Select File"
    StringC title{};
    StringC messageLine{};
    StringC help{};
};

// A line that chooses one of these files, or none. Its table shows date, time and size.
class GtkFileComboLineC : public GUI::ComboLineCtrlC {
public:
    explicit GtkFileComboLineC(const FileChoiceT&);

    // Empty: none
    std::filesystem::path GetSelectedFileName() const;

private:
    class BoxC;
    BoxC* m_poBox;
};
} // namespace GTK
