#include "Applications/Common/Trellan/Files/Project.h"

#include "Applications/Common/Trellan/Files/Folder.h"
#include "Applications/Common/Trellan/Files/JobOfRoad.h"
#include "Applications/Common/Trellan/Screens/Editor.h"
#include "Baselink/Sensor.h"
#include "Registry/Messages.h"
#include "Screenkit/Lines.h"
#include "Screenkit/TabbedDialog.h"

namespace VKE {
namespace {
using std::filesystem::path;
using L = GUI::ComboLineCtrlC;

constexpr std::size_t LINE_CHARS = 16;

class ProjectControllerC : public EditorC<GUI::ControllerC> {
public:
    ProjectControllerC(const SettingsT& settings, path file, RoadT road, std::function<void(const path&)> onStored)
        : m_oSettings(settings),
          m_oFile(std::move(file)),
          m_oRoad(std::move(road)),
          m_fnOnStored(std::move(onStored)),
          m_oTabs(*AddDialog(0, std::make_unique<GUI::TabbedDialogC>(APPLICATION), true)),
          m_oPage(AddPage(T::General))
    {
        SetTitleTok(IsNew() ? T::NewFileTitle : T::EditFileTitle);
        const StringC& description = m_oRoad.header.description;
        AddText(ID_Name, T::Name, GetBaseName(m_oFile));
        AddText(ID_Description, T::Description, description.substr(0, LINE_CHARS));
        AddText(ID_SecondLine, {}, description.substr(std::min(description.size(), LINE_CHARS), LINE_CHARS));
        AddText(ID_Author, T::Creator, m_oRoad.header.author);
        AddLine(AddPage(T::Alignment),
                {.kind = L::IC_ComboBox,
                 .label = T::SpiralKind,
                 .value = &m_oRoad.spiralKind,
                 .state = IsNew() ? L::CS_ReadWrite : L::CS_Disabled,
                 .choices = {{T::Clothoid, GTK::ST_Clothoid}, {T::CubicParabola, GTK::ST_CubicParabola}}});
    }

private:
    enum : long { ID_Name = 1, ID_Description, ID_SecondLine, ID_Author };

    bool IsNew() const { return m_oFile.empty(); }
    bool IsChanged() const override { return m_oTabs.IsChangedByUser(); }
    L& Line(long id) const { return *GetLine(m_oPage, id); }

    GUI::StandardDialogC& AddPage(unsigned short tab)
    {
        auto& page = *m_oTabs.AddPage(std::make_unique<GUI::StandardDialogC>(APPLICATION), tab);
        page.SetHelpTok(IsNew() ? T::NewFileHelp : T::EditFileHelp);
        return page;
    }

    // What another program has written may be longer.
    void AddText(long id, const GUI::TextT& label, const StringC& text)
    {
        const auto room = static_cast<unsigned short>(std::max(LINE_CHARS, text.size()));
        AddLine(m_oPage, {.id = id, .label = label, .maxChars = room, .emptyAllowed = id != ID_Name})->SetString(text);
    }

    void TakeHeader(const StringC& name)
    {
        HeaderT& header = m_oRoad.header;
        header.projectName = name;
        if (Line(ID_Author).GetChangedByUser())
            header.author = Line(ID_Author).GetString();
        if (header.alignmentName.empty())
            header.alignmentName = name;
        if (!Line(ID_Description).GetChangedByUser() && !Line(ID_SecondLine).GetChangedByUser())
            return;
        const StringC first = Line(ID_Description).GetString(), second = Line(ID_SecondLine).GetString();
        const bool needsBlank = !second.empty() && first.size() < LINE_CHARS && !first.ends_with(L' ');
        header.description = first + (needsBlank ? L" " : L"") + second;
    }

    bool CheckName(const StringC& name) const
    {
        const path namesake = FindRoadFile(name);
        const bool isJob = m_oSettings.jobCreation == JobCreationT::Automatic && IsJobNameTaken(name, m_oSettings);
        if (!IsFileName(name))
            ABL::ShowMessage(M::BadName, name);
        else if (isJob || (!namesake.empty() && namesake != m_oFile))
            ABL::ShowMessage(MSG::NameTaken, name);
        else
            return true;
        return false;
    }

    // The file may have come back with the card in another version. One that is gone is written as a whole.
    bool ReadAnew()
    {
        std::error_code none;
        if (IsNew() || !std::filesystem::exists(m_oFile, none))
            return true;
        auto read = LoadRoad(m_oFile);
        if (read)
            m_oRoad = std::move(read->road);
        return read.has_value();
    }

    // Under its new name, or as it was
    bool Store(const path& target) const
    {
        if (IsNew() || target == m_oFile)
            return StoreRoad(m_oRoad, target);
        auto& files = *CPI::SensorC::GetInstance();
        if (GetRoadFolder().empty() || files.RenameFile(m_oFile, target) != RC_OK) {
            ABL::ShowMessage(M::NotRenamed, GetBaseName(m_oFile));
            return false;
        }
        if (StoreRoad(m_oRoad, target))
            return true;
        files.RenameFile(target, m_oFile);
        return false;
    }

    void OnF1Pressed() override
    {
        if (!m_oTabs.TakeInput())
            return;
        const StringC name = UTL::Trim(Line(ID_Name).GetString());
        const bool keepsName = !IsNew() && name == GetBaseName(m_oFile);
        if (!keepsName && !CheckName(name)) {
            m_oTabs.SelectPage(0);
            return void(m_oPage.SetFocus(ID_Name));
        }
        if (!ReadAnew())
            return;
        const HeaderT before = m_oRoad.header;
        TakeHeader(name);
        const path target = keepsName ? m_oFile : GetRoadFolder() / (UTL::ToUtf8(name) + ROAD_FILE);
        if (!Store(target))
            return void(m_oRoad.header = before);
        m_fnOnStored(target);
        Close(EC_KEY_CONT);
    }

    const SettingsT& m_oSettings;
    const path m_oFile;
    RoadT m_oRoad;
    const std::function<void(const path&)> m_fnOnStored;
    GUI::TabbedDialogC& m_oTabs;
    GUI::StandardDialogC& m_oPage;
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeProjectController(const SettingsT& settings, const path& file, RoadT road,
                                                        std::function<void(const path&)> onStored)
{
    return std::make_unique<ProjectControllerC>(settings, file, std::move(road), std::move(onStored));
}
} // namespace VKE
