#include "Appframe/Jobs/AppSystemInfo.h"
#include "Applications/Common/SurfacesVolumes/Screens/Screens.h"
#include "Baselink/Files/File.h"
#include "Common/Converters/Text.h"
#include "Jobstore/DbDatabase.h"
#include "Registry/Messages.h"
#include "Screenkit/Controls/EditCtrl.h"
#include "Screenkit/HourGlas.h"
#include "Screenkit/Units.h"

namespace SUV {
namespace {
using SystemT = ABL::AppSystemInfoC;

// On the card, beside or above the folder of the jobs
std::filesystem::path GetFolder(DxfFolderT folder)
{
    const auto root = std::filesystem::path(SystemT::GetDatabasePath(SystemT::DEV_Card, 0)).parent_path().parent_path();
    return folder == DxfFolderT::Data ? root / "Data" : root;
}

class StoreDxfDialogC : public GUI::StandardDialogC {
public:
    explicit StoreDxfDialogC(SurVolModelC& model)
        : StandardDialogC(APPLICATION), m_oModel(model), m_strName(model.GetSurface().GetName().substr(0, MAX_NAME))
    {
        SetTitleTok(T::DxfTitle);
        SetHelpTok(T::DxfHelp);
        const auto* const job = SystemT::GetMeasJobDbInfo();
        AddValue(*this, L::IC_String, T::Job, job ? job->GetJobName() : StringC());
        InsertEmptyLine();
        AddValue(*this, L::IC_String, T::SurfaceName, model.GetSurface().GetName());
        InsertEmptyLine();
        InsertEmptyLine();
        AddLine(*this, {.id = ID_Folder,
                        .kind = L::IC_ComboBox,
                        .label = T::Folder,
                        .value = &model.m_eDxfFolder,
                        .choices = {{T::DataFolder, long(DxfFolderT::Data)}, {T::RootFolder, long(DxfFolderT::Root)}}});
        AddLine(*this,
                {.id = ID_Name, .label = T::FileName, .value = &m_strName, .maxChars = MAX_NAME, .emptyAllowed = true})
            ->GetStringInputCtrl()
            ->SetAllowedCharsDef(GUI::EditCtrlC::AC_RecordName);
        SetFunctionKey(F1, {TXT::CONT});
        HideFunctionKey(SHF2);
    }

private:
    enum LineIdT : long { ID_Folder = 1, ID_Name };
    static constexpr unsigned short MAX_NAME = 12;

    bool Write(const std::filesystem::path& path) const
    {
        const GUI::HourGlasC busy;
        std::error_code ignored;
        std::filesystem::create_directory(path.parent_path(), ignored);
        return BSS::BIO::SaveStream(path, [this](std::ostream& file) {
            TRI::WriteDxf(m_oModel.m_oTriangulation.value(), file, GUI::UnitDistanceC::ConvertToStd(1));
        });
    }

    void OnF1Pressed() override
    {
        UpdateData();
        if (m_strName.empty()) {
            ABL::ShowMessage(MSG::InputMissing, Text(T::FileName));
            return void(SetFocus(ID_Name));
        }
        const auto name = EXP::WithEnding(m_strName, L".dxf");
        if (name.find_first_of(L"/\\") != name.npos || !(SystemT::GetAvailableDevices() & SystemT::DEV_Card))
            return void(ABL::ShowMessage(M::NotWritten, name));
        const auto path = GetFolder(m_oModel.m_eDxfFolder) / UTL::ToUtf8(name);
        std::error_code ignored;
        if (std::filesystem::exists(path, ignored) && ABL::ShowMessage(M::AskOverwrite, name) != ABL::AnswerT::MBR_Yes)
            return;
        if (!Write(path))
            return void(ABL::ShowMessage(M::NotWritten, name));
        ABL::ShowMessage(M::Written, m_oModel.GetSurface().GetName(), name);
        Close(EC_KEY_CONT);
    }

    SurVolModelC& m_oModel;
    StringC m_strName;
};
} // namespace

ScreenT MakeStoreDxfScreen(SurVolModelC& model)
{
    return GUI::MakeScreenOf(std::make_unique<StoreDxfDialogC>(model));
}
} // namespace SUV
