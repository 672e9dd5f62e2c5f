#include "Common/LineToolkit/Screens/FileLine.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Files/File.h"
#include "Baselink/Sensor.h"
#include "Common/LineToolkit/Screens/JobReferences.h"
#include "Registry/Messages.h"
#include "Registry/Messages10010.h"
#include "Registry/Texts.h"
#include "Registry/Texts10010.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/ManagedComboBox.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/TableDialog.h"

namespace GTK {
namespace {
using ABL::AppSystemInfoC;
using std::filesystem::path;

StringC Clean(const StringC& pattern)
{
    StringC cleaned = UTL::Trim(pattern);
    std::erase_if(cleaned, [](wchar_t c) { return c == L'.' || c == L'/' || c == L'\\'; });
    return cleaned.empty() ? L"*" : cleaned;
}

struct GtkFileRowDataC {
    StringC name;
    path file;
    CPI::FileInfoC info;
};

class GtkFileListIteratorC : public GUI::RowListIteratorC<GtkFileRowDataC> {
public:
    explicit GtkFileListIteratorC(const FileChoiceT& choice) : m_oChoice(choice) { Refresh(); }

    const FileChoiceT& GetChoice() const { return m_oChoice; }

    // Two files may show the same name.
    const StringC& GetUniqueStr() const override
    {
        return IsEmpty() ? GetElementStr() : const_cast<GtkFileListIteratorC*>(this)->GetRowData()->info.GetName();
    }

    bool SearchUnique(const StringC& fileName, bool) override
    {
        for (unsigned long i = 0; i < GetItemCount(); ++i)
            if (GetRowData(i)->info.GetName() == fileName)
                return SetPosition(i);
        return false;
    }

private:
    void Fill() override
    {
        const path folder = GetCardFolder(m_oChoice.relativePath);
        if (folder.empty())
            return;
        CPI::FileIteratorC files;
        CPI::FileInfoC info;
        const path pattern = folder / UTL::ToUtf8(Clean(m_oChoice.pattern) + L"." + Clean(m_oChoice.extension));
        for (auto code = files.FindFirst(pattern, info); code == RC_OK; code = files.FindNext(info)) {
            const StringC& name = info.GetName();
            const StringC shown = m_oChoice.showsExtensions ? name : name.substr(0, name.rfind(L'.'));
            if (!info.IsDirectory() && !shown.empty())
                AddRowData(std::make_unique<GtkFileRowDataC>(shown, folder / UTL::ToUtf8(name), info), false);
        }
    }

    const StringC& GetKey(const GtkFileRowDataC& row) const override { return row.name; }

    const FileChoiceT m_oChoice;
};

class GtkFileManagementControllerC : public GUI::ControllerC {
public:
    explicit GtkFileManagementControllerC(GtkFileListIteratorC& files) : m_oFiles(files)
    {
        enum ColumnT : short { CO_Name, CO_Date, CO_Time, CO_Size };
        constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
        const FileChoiceT& choice = files.GetChoice();
        choice.title.empty() ? SetTitleTok(TEXTS, TXT10010::SelectFile) : SetTitleStr(choice.title);
        auto* const page = AddDialog(0, std::make_unique<GUI::TableDialogC>(), true);
        page->SetHelpStr(choice.help);
        page->SetAcceptKey(F1);
        m_poTable = page->AddTable(std::make_unique<GUI::ListDynCtrlC>());
        m_poTable->SetCols({TXT::Name, TXT::Date, TXT::Time, TXT::SizeKB}, {{{CO_Name, 144}, {CO_Date, 117, RIGHT}},
                                                                            {{CO_Name, 144}, {CO_Time, 117, RIGHT}},
                                                                            {{CO_Name, 144}, {CO_Size, 117, RIGHT}}});
        m_poTable->SetRows(files, [](GtkFileListIteratorC& rows, GUI::RowC& row) {
            const CPI::FileInfoC& info = rows.GetRowData()->info;
            row.SetCellStr(CO_Name, rows.GetElementStr());
            row.SetCellStr(CO_Date, GUI::EditDateCtrlC::Date2String(info.GetModificationTime(), false));
            row.SetCellStr(CO_Time, GUI::EditTimeCtrlC::Time2String(info.GetModificationTime(), false));
            row.SetCellStr(CO_Size, UTL::Format(L"%d KB", info.GetSize() / 1000 + 1));
        });
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
        if (choice.hasDeleteKey)
            SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    }

    void OnControllerActivated() override
    {
        m_poTable->Refresh(true);
        ControllerC::OnControllerActivated();
        if (!m_oFiles.GetChoice().messageLine.empty())
            GUI::DesktopC::MessageShow(m_oFiles.GetChoice().messageLine, GUI::MessageDialogC::MT_Note, true);
    }

private:
    void Delete()
    {
        if (m_oFiles.IsEmpty())
            return;
        const GtkFileRowDataC row = *m_oFiles.GetRowData();
        if (ABL::ShowMessage(MSG::AskDelete, row.name) != GUI::MessageDialogC::MBR_Yes)
            return;
        if (CPI::SensorC::GetInstance()->RemoveFile(row.file) != RC_OK)
            ABL::ShowMessage(MSG10010::FileNotDeleted, row.name);
        else
            m_poTable->Refresh(true);
    }

    GtkFileListIteratorC& m_oFiles;
    GUI::ListDynCtrlC* m_poTable;
};
} // namespace

path GetCardFolder(StringC relativePath)
{
    if (!(AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::DEV_Card))
        return {};
    std::ranges::replace(relativePath, L'\\', L'/');
    const path root = path(AppSystemInfoC::GetDatabasePath(AppSystemInfoC::DEV_Card, 0)).parent_path().parent_path();
    const path folder = root / path(UTL::ToUtf8(UTL::Trim(relativePath))).relative_path();
    CPI::SensorC::GetInstance()->MakeDir(folder);
    return folder;
}

class GtkFileComboLineC::BoxC : public GUI::ManagedComboBoxC {
public:
    explicit BoxC(const FileChoiceT& choice)
        : ManagedComboBoxC(&m_oFiles, [this] { return std::make_unique<GtkFileManagementControllerC>(m_oFiles); }),
          m_oFiles(choice)
    {
        SetNoneOption(true);
        if (m_oFiles.IsEmpty())
            SelectNone();
    }

    // A chosen file that was deleted does not give its place to another.
    void OnActiveControllerClosed(long, long code) override
    {
        const bool isGone = code != EC_KEY_CONT && !m_oFiles.SearchUnique(m_strFormer, false);
        OnListClosed(isGone ? long(EC_KEY_CONT) : code, isGone || m_oFiles.IsEmpty());
    }

    GUI::TableDialogC* OpenTable() override
    {
        m_strFormer = m_oFiles.GetUniqueStr();
        return ManagedComboBoxC::OpenTable();
    }

    GtkFileListIteratorC m_oFiles;
    StringC m_strFormer;
};

GtkFileComboLineC::GtkFileComboLineC(const FileChoiceT& choice) : ComboLineCtrlC(IC_ComboBoxDyn)
{
    auto box = std::make_unique<BoxC>(choice);
    m_poBox = box.get();
    SetInputCtrl(std::move(box), IC_ComboBoxDyn);
}

path GtkFileComboLineC::GetSelectedFileName() const
{
    const auto* const row = m_poBox->IsNoneSelected() ? nullptr : m_poBox->m_oFiles.GetRowData();
    return row ? row->file : path();
}
} // namespace GTK
