#include "Applications/Common/Trellan/Files/Folder.h"

#include "Applications/Common/Trellan/Shell/Model.h"
#include "Common/LineToolkit/Screens/FileLine.h"
#include "Screenkit/HourGlas.h"
#include "Toolbox/Ids.h"

namespace VKE {
using std::filesystem::path;

namespace {
// A card that is out may still have its folder.
bool HasCard()
{
    return !GetRoadFolder().empty();
}
} // namespace

path GetRoadFolder()
{
    return GTK::GetCardFolder(L"Data/XML");
}

StringC GetBaseName(const path& file)
{
    return UTL::FromUtf8(file.stem().string());
}

std::vector<FileRowDataC> ListFiles(const char* extension)
{
    const path folder = GetRoadFolder();
    std::vector<FileRowDataC> rows;
    if (folder.empty())
        return rows;
    CPI::FileIteratorC files;
    CPI::FileInfoC info;
    for (auto code = files.FindFirst(folder / "*" += extension, info); code == RC_OK; code = files.FindNext(info))
        if (const path file = folder / UTL::ToUtf8(info.GetName()); !info.IsDirectory())
            rows.push_back({GetBaseName(file), file, info});
    std::ranges::stable_sort(rows, [](auto& a, auto& b) { return UTL::CompareIds(a.name, b.name) < 0; });
    return rows;
}

path FindRoadFile(const StringC& name)
{
    path found;
    for (const FileRowDataC& row : ListFiles(ROAD_FILE))
        if (UTL::Compare(row.name, name, found.empty()) == 0)
            found = row.file;
    return found;
}

bool IsFileName(const StringC& name)
{
    return !name.empty() && !name.starts_with(L'.') && name.find_first_of(L"/\\:*?\"<>|") == name.npos;
}

std::optional<RoadFileT> LoadRoad(const path& file)
try {
    const GUI::HourGlasC busy;
    if (!HasCard())
        throw FileFaultC(FileFaultC::Unreadable, "no memory card");
    RoadFileT read = ReadRoadFile(file);
    if (!read.isForeign || BSS::BIO::CopyWhole(file, path(file).replace_extension(BACKUP)))
        return read;
    ABL::ShowMessage(M::NoBackup, GetBaseName(file));
    return std::nullopt;
} catch (const FileFaultC& fault) {
    ShowFault(fault, file);
    return std::nullopt;
}

bool StoreRoad(const RoadT& road, const path& file)
try {
    const GUI::HourGlasC busy;
    if (HasCard() && WriteRoadFile(road, file))
        return true;
    ABL::ShowMessage(M::FileNotWritten, GetBaseName(file));
    return false;
} catch (const FileFaultC& fault) {
    ShowFault(fault, file);
    return false;
}

bool RestoreBackup(const path& backup)
{
    const path existing = FindRoadFile(GetBaseName(backup));
    if (!existing.empty() && !IsYes(ABL::ShowMessage(M::AskRestore)))
        return false;
    if (HasCard() &&
        BSS::BIO::CopyWhole(backup, existing.empty() ? path(backup).replace_extension(ROAD_FILE) : existing))
        return true;
    ABL::ShowMessage(M::NotRestored, GetBaseName(backup));
    return false;
}

void TellLeftOut(const RoadFileT& read, const path& file)
{
    const StringC& name = read.road.header.alignmentName;
    if (!read.leftOut.empty())
        ABL::ShowMessage(M::LeftOut, name.empty() ? GetBaseName(file) : name, read.leftOut);
}

void ShowFault(const FileFaultC& fault, const path& file)
{
    // In the order of the kinds
    static constexpr ABL::MessageIdT MESSAGES[] = {
        M::FileNotRead,        M::BadNumber,         M::EmptyLine,     M::CurveRotation,      M::InvalidCurve,
        M::SpiralRotation,     M::UnsupportedSpiral, M::InvalidSpiral, M::EmptyIrregularLine, M::InvalidParabola,
        M::UnsupportedElement, M::ProfileBackwards,  M::NotKept,       M::NoGeometry,         M::PointReference};
    const std::string place = fault.place.empty() ? "" : ", " + fault.place;
    ABL::ShowMessage(MESSAGES[fault.kind], UTL::FromUtf8("\n" + file.filename().string() + place));
}
} // namespace VKE
