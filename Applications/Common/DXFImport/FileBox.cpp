#include "Applications/Common/DXFImport/FileBox.h"

#include "Applications/Common/DXFImport/DxfConfig.h"
#include "Baselink/Sensor.h"
#include "Common/Converters/RunController.h"
#include "Common/Converters/Text.h"
#include "Registry/Messages.h"
#include "Registry/Messages14000.h"
#include "Registry/Texts.h"
#include "Registry/Texts14000.h"
#include "Screenkit/TableDialog.h"

namespace DXF {
namespace {
class SelectDxfTableDlgC : public GUI::TableDialogC {
public:
    explicit SelectDxfTableDlgC(FilesC& files)
        : TableDialogC(APPLICATION), m_oFiles(files), m_poTable(AddTable(std::make_unique<GUI::ListDynCtrlC>()))
    {
        enum ColumnT : short { CO_Name, CO_Size };
        SetTitleTok(TXT14000::FilesTitle);
        m_poTable->SetCols({TXT::FileName, TXT::SizeKB},
                           {{{CO_Name, 216}, {CO_Size, 72, GUI::ListConfigColsC::AL_RIGHT}}});
        m_poTable->SetRows(files, [](FilesC& rows, GUI::RowC& row) {
            row.SetCellStr(CO_Name, rows.GetElementStr());
            row.SetCellStr(CO_Size, std::to_wstring(rows.GetRowData()->size / 1024));
        });
        SetAcceptKey(F1);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        HideFunctionKey(F2);
        SetFunctionKey(F4, TXT::DEL, [this] { Delete(); });
    }

private:
    void RefreshTable() override
    {
        m_poTable->Refresh(true);
        EnableFunctionKey(F4, !m_oFiles.IsEmpty());
    }

    void Delete()
    {
        const auto path = m_oFiles.GetRowData()->path;
        const StringC name = EXP::DecodeText(path.filename().string());
        if (ABL::ShowMessage(MSG::AskDelete, name) != ABL::AnswerT::MBR_Yes)
            return;
        if (CPI::Sensor()->RemoveFile(path) != RC_OK)
            ABL::ShowMessage(MSG14000::NotDeleted, name);
        RefreshTable();
    }

    FilesC& m_oFiles;
    GUI::ListDynCtrlC* m_poTable;
};
} // namespace

// By the bytes of their names, so that those in Latin-1 can be opened too. Of two that differ only in case, the second
// shows its extension.
void FilesC::Fill()
{
    namespace fs = std::filesystem;
    std::error_code error;
    for (fs::directory_iterator it(EXP::GetDataFolder(), error); !error && it != end(it); it.increment(error)) {
        const fs::path& path = it->path();
        std::error_code noFile;
        const auto size = it->file_size(noFile);
        if (noFile || path.filename().string().starts_with('.') ||
            UTL::Compare(EXP::DecodeText(path.extension().string()), L".dxf", true) != 0)
            continue;
        if (!AddRowData(std::make_unique<FileT>(EXP::DecodeText(path.stem().string()), path, size)))
            AddRowData(std::make_unique<FileT>(EXP::DecodeText(path.filename().string()), path, size), false);
    }
}

FileBoxC::FileBoxC()
    : ManagedComboBoxC(&m_oFiles, [this] {
          auto list = std::make_unique<GUI::ControllerC>();
          list->AddDialog(0, std::make_unique<SelectDxfTableDlgC>(m_oFiles), true);
          return list;
      })
{}
} // namespace DXF
