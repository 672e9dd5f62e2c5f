#include "Applications/Common/Trellan/Files/FileList.h"

#include "Applications/Common/Trellan/Files/Project.h"
#include "Applications/Common/Trellan/Screens/Editor.h"
#include "Baselink/Sensor.h"
#include "Registry/Messages.h"

namespace VKE {
namespace {
using std::filesystem::path;

RowsC::CellsT GetFileCells(const FileRowDataC& row)
{
    return {row.name, GUI::EditDateCtrlC::Date2String(row.info.GetModificationTime(), false),
            GUI::EditTimeCtrlC::Time2String(row.info.GetModificationTime(), false),
            UTL::Format(L"%d KB", row.info.GetSize() / 1000 + 1)};
}

ListPageC* AddFileTable(GUI::ControllerC& screen, FileListC& files, unsigned short title, unsigned short help)
{
    screen.SetTitleStr(LoadText(title) + L" (" + LoadText(T::Card) + L")");
    auto list =
        ListPageC::Make(help, files, {T::Name, T::Date, T::Time, T::Size},
                        {{{0, 180}, {1, 117, RIGHT}}, {{0, 180}, {2, 117, RIGHT}}, {{0, 180}, {3, 117, RIGHT}}});
    list->SetAcceptKey(screen.F1);
    return screen.AddDialog(0, std::move(list), true);
}

// It closes with CONT when the selected one has been restored.
class BackupsControllerC : public EditorC<GUI::ControllerC> {
public:
    BackupsControllerC()
    {
        AddFileTable(*this, m_oBackups, T::BackupsTitle, T::BackupsHelp)->SetRowKey(F1, TXT::CONT, [this](std::size_t) {
            if (RestoreBackup(m_oBackups.GetSelected()))
                Close(EC_KEY_CONT);
        });
    }

    FileListC m_oBackups{BACKUP};
};

class RoadFileManagementControllerC : public EditorC<GUI::ControllerC> {
public:
    RoadFileManagementControllerC(const SettingsT& settings, FileListC& files)
        : m_oSettings(settings), m_oFiles(files), m_oList(*AddFileTable(*this, files, T::FilesTitle, T::FilesHelp))
    {
        files.Refresh();
        SetFunctionKey(F2, TXT::NEW, [this] { EditProject({}, {}); });
        m_oList.SetRowKey(F3, TXT::EDIT, [this](std::size_t) { Edit(m_oFiles.GetSelected()); });
        m_oList.SetRowKey(F4, TXT::DEL, [this](std::size_t) { Delete(m_oFiles.GetSelected()); });
        SetFunctionKey(SHF5, T::BACKP, [this] { ShowBackups(); });
    }

private:
    void Show(const StringC& name)
    {
        m_oFiles.Select(name);
        m_oList.Select(m_oFiles.GetCurrent());
    }

    void EditProject(const path& file, const RoadT& road)
    {
        Open(MakeProjectController(m_oSettings, file, road, [this](const path& stored) { Show(GetBaseName(stored)); }));
    }

    void Edit(const path& file)
    {
        const auto read = LoadRoad(file);
        if (!read)
            return;
        TellLeftOut(*read, file);
        EditProject(file, read->road);
    }

    void Delete(const path& file)
    {
        const StringC name = GetBaseName(file);
        if (!IsYes(ABL::ShowMessage(MSG::AskDelete, name)))
            return;
        if (GetRoadFolder().empty() || CPI::SensorC::GetInstance()->RemoveFile(file) != RC_OK)
            ABL::ShowMessage(M::NotDeleted, name);
        else
            Show(name);
    }

    void ShowBackups()
    {
        Open(std::make_unique<BackupsControllerC>(), [this](auto& list, long code) {
            if (code == EC_KEY_CONT)
                Show(list.m_oBackups.GetElementStr());
        });
    }

    const SettingsT& m_oSettings;
    FileListC& m_oFiles;
    ListPageC& m_oList;
};
} // namespace

FileListC::FileListC(const char* extension)
    : RowsC([this] { return m_aFiles.size(); }, [this](std::size_t i) { return GetFileCells(m_aFiles[i]); }),
      m_szExtension(extension),
      m_aFiles(ListFiles(extension))
{}

void FileListC::Refresh()
{
    Select(StringC(GetElementStr()));
}

void FileListC::Select(const StringC& name)
{
    m_aFiles = ListFiles(m_szExtension);
    const auto same = std::ranges::find(m_aFiles, name, &FileRowDataC::name);
    if (same != m_aFiles.end())
        SetIndex(static_cast<unsigned long>(same - m_aFiles.begin()));
}

RoadFileComboBoxC::RoadFileComboBoxC(const SettingsT& settings)
    : ManagedComboBoxC(
          &m_oFiles, [this, &settings] { return std::make_unique<RoadFileManagementControllerC>(settings, m_oFiles); })
{}
} // namespace VKE
