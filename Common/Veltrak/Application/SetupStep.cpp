#include "Common/Veltrak/Application/SetupStep.h"

#include "Common/Veltrak/Projects/JobList.h"
#include "Common/Veltrak/Projects/ProjectScreens.h"
#include "Common/Veltrak/RoadData/ViewEditData.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Settings/ConfigMenu.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Common/Veltrak/Shell/Texts.h"

namespace VK {
namespace {
enum KindT : short { KIND_Check = 1, KIND_Stake = 2 };

ConfigI& GetVariant()
{
    return *Configs().GetActiveConfig();
}

// Only the road's methods can be switched off.
MenuConfigC GetMethods(long kind)
{
    auto methods = kind == KIND_Stake ? GetVariant().GetStakeMenuConfig() : GetVariant().GetCheckMenuConfig();
    const auto available = LoadSetoutMethodsConfig();
    if (GetVariant().GetApplId() == APPL_Road)
        std::erase_if(methods, [&](const MenuItemT& method) { return !available.contains(method.id); });
    return methods;
}

// Selects what was chosen last, else the first entry.
void Offer(L& line, const MenuConfigC& entries, std::optional<long> last)
{
    auto& choice = *line.GetComboBoxInputCtrl();
    choice.SetEmpty();
    for (const MenuItemT& entry : entries)
        choice.AddItemTok(entry.token, entry.applId, entry.id);
    if (last)
        choice.SetSelectedId(*last);
    EnableIfChoice(line);
}

void ShowJob(L& line, const JobT& job)
{
    line.SetString(job.name.empty() ? Text(TXT::NoneChosen) : job.name);
}
} // namespace

class SetupDialogC : public GUI::StandardDialogC {
public:
    SetupDialogC(std::function<void()> onChanged, std::function<void()> showProjects)
        : StandardDialogC(APPL_Road), m_fnOnChanged(std::move(onChanged)), m_fnShowProjects(std::move(showProjects))
    {
        SetTitleTok(remapToken2SensorType(T::SetupTitle));
        SetHelpTok(T::SetupHelp);
        const bool hasVariants = Configs().GetConfigs().size() > 1;
        m_poVariant = AddChoice(ID_Variant, T::Application);
        m_poVariant->SetInvisible(!hasVariants);
        m_poKind = AddChoice(ID_Kind, T::StakeOrCheck);
        m_poMethod = AddChoice(ID_Method, T::Method);
        m_poMode = AddChoice(ID_Mode, T::Mode);
        if (!hasVariants)
            InsertEmptyLineHalf();
        m_poProject = AddChoice(ID_Project, T::Project);
        m_poProject->GetComboBoxInputCtrl()->SetAutoOpen(false);
        m_poDataJob = AddDisplayLine(*this, L::IC_String, TXT::FixpointJob);
        m_poMeasJob = AddDisplayLine(*this, L::IC_String, T::MeasJob);
        m_poDesignJob = AddDisplayLine(*this, L::IC_String, T::RoadJob);
        m_poDtmJob = AddDisplayLine(*this, L::IC_String, T::DtmJob);
    }

    void RefreshControls() override
    {
        MenuConfigC variants;
        for (const auto& config : Configs().GetConfigs())
            variants.push_back({long(config->GetApplId()), config->GetApplInfo().nameTok, config->GetApplId()});
        Offer(*m_poVariant, variants, LoadChoice(APPL_Road, KEY_Variant));
        Configs().SetActiveConfig(m_poVariant->GetSelectedId());
        ShowMethods();
        ShowProject();
    }

private:
    enum LineIdT : long { ID_Variant = 1, ID_Kind, ID_Method, ID_Mode, ID_Project };

    L* AddChoice(LineIdT id, unsigned short label)
    {
        L* const line = AddLine(*this, {.id = id, .kind = L::IC_ComboBox, .label = label});
        m_oObserver.Attach(line->GetSubject());
        return line;
    }

    unsigned long GetMethodKey() const
    {
        return m_poKind->GetSelectedId() == KIND_Stake ? KEY_StakeMethod : KEY_CheckMethod;
    }

    void ShowMethods()
    {
        ConfigI& variant = GetVariant();
        MenuConfigC kinds{{KIND_Check, T::Check, APPL_Road}, {KIND_Stake, T::Stake, APPL_Road}};
        std::erase_if(kinds, [](const MenuItemT& kind) { return GetMethods(kind.id).empty(); });
        Offer(*m_poKind, kinds, LoadChoice(variant.GetApplId(), KEY_SetoutKind));
        Offer(*m_poMethod, GetMethods(m_poKind->GetSelectedId()), LoadChoice(variant.GetApplId(), GetMethodKey()));
        variant.GetSetoutMethodContainer().SetActiveSetoutMethod(m_poMethod->GetSelectedId());

        MenuConfigC modes{{long(ModeT::Tasks), T::ModeTasks, APPL_Road}};
        if (variant.IsStandardModeAvailable())
            modes.push_back({long(ModeT::Standard), T::ModeStandard, APPL_Road});
        Offer(*m_poMode, modes, long(variant.GetMode()));
    }

    void ShowProject()
    {
        const ProjectManagerC& projects = *ProjectManagerC::Instance();
        auto& choice = *m_poProject->GetComboBoxInputCtrl();
        choice.SetEmpty();
        for (const ProjectItemC& project : projects.GetItems())
            choice.AddItemStr(project.name);
        choice.SetSelectedId(static_cast<long>(projects.GetSelectedIndex()));

        const JobConfigI& design = GetVariant().GetJobConfig();
        ShowJob(*m_poDataJob, projects.GetProjectInfo().dataJob);
        ShowJob(*m_poMeasJob, projects.GetProjectInfo().measJob);
        ShowJob(*m_poDesignJob, design.GetJob());
        ShowJob(*m_poDtmJob, projects.GetProjectInfo().dtmJob);
        m_poDesignJob->GetTextCtrl()->SetTextStr(design.GetJobLabel());
        m_fnOnChanged();
    }

    bool StoreLine(long id)
    {
        const unsigned long variant = GetVariant().GetApplId();
        const long value = GetLine(*this, id)->GetSelectedId();
        if (id == ID_Variant)
            return StoreChoice(APPL_Road, KEY_Variant, static_cast<unsigned long>(value));
        if (id == ID_Mode)
            return StoreChoice(variant, KEY_Mode, value);
        return StoreChoice(variant, id == ID_Kind ? KEY_SetoutKind : GetMethodKey(), static_cast<short>(value));
    }

    void OnLine(unsigned short event, unsigned long id)
    {
        if (event == GUI::NC_ON_LIST_REQUESTED)
            return m_fnShowProjects();
        if (event != GUI::NC_ON_SELECTION_CHANGED)
            return;
        if (id == ID_Project) {
            ProjectManagerC::Instance()->SetSelectedIndex(m_poProject->GetSelectedId());
            ProjectManagerC::Instance()->ReadProjectInfo();
            return ShowProject();
        }
        ABL::TellIfNotStored(StoreLine(id));
        id == ID_Variant ? RefreshControls() : ShowMethods();
    }

    const std::function<void()> m_fnOnChanged, m_fnShowProjects;
    L *m_poVariant, *m_poKind, *m_poMethod, *m_poMode, *m_poProject;
    L *m_poDataJob, *m_poMeasJob, *m_poDesignJob, *m_poDtmJob;
    OBS::MultipleObserverC m_oObserver{&SetupDialogC::OnLine, this, OBS::UM_IMMEDIATE};
};

SetupControllerC::SetupControllerC()
{
    SetTxtApplicationId(APPL_Road);
    SetFunctionKey(F1, TXT::CONT, [this] { Continue(); });
    SetFunctionKey(F2, TXT::CONF,
                   [this] { GUI::Open(*this, CTL_ConfigMenu, std::make_unique<ConfigMenuControllerC>()); });
    SetFunctionKey(F4, T::ProjectKey, [this] { EditProject(false); });
    SetFunctionKey(F5, T::DataKey, [this] { ShowDesign(); });
}

void SetupControllerC::OnInitController()
{
    ProjectManagerC::Instance()->ReadProjectInfo();
    const auto showProjects = [this] { GUI::Open(*this, CTL_ProjectList, std::make_unique<ProjectMgmtControllerC>()); };
    m_poDialog = AddDialog(0, std::make_unique<SetupDialogC>([this] { ShowKeys(); }, showProjects), true);
}

void SetupControllerC::Resume()
{
    if (GetActiveControllerID() < 0) {
        ProjectManagerC::Instance()->ReadJobNames();
        m_poDialog->RefreshControls();
    }
    ControllerC::Resume();
}

void SetupControllerC::ShowKeys()
{
    const JobConfigI& design = GetVariant().GetJobConfig();
    EnableFunctionKey(F5, FindJob(design.GetJob(), design.GetJobSubKind()).has_value());
    if (GetVariant().GetApplId() != APPL_Road)
        return HideFunctionKey(SHF2);
    SetFunctionKey(SHF2, T::MethodsKey,
                   [this] { GUI::Open(*this, CTL_Methods, std::make_unique<MethodsConfigControllerC>()); });
}

void SetupControllerC::Continue()
{
    ProjectManagerC& projects = *ProjectManagerC::Instance();
    bool wantsToEdit = false;
    if (projects.ActivateProject(&wantsToEdit)) {
        const bool needsDtm = Configs().GetActiveSetoutType() == ST_CheckDtm;
        const JobConfigI& design = GetVariant().GetJobConfig();
        if (needsDtm ? projects.GetProjectInfo().GetDTMJobDatabase() : design.GetJobDatabase()) {
            projects.UpdateLastUsedTime();
            return void(Close(EC_KEY_CONT));
        }
        wantsToEdit =
            ABL::ShowMessage(needsDtm ? M::NoDtmJob : M::NoRoadJob,
                             needsDtm ? Text(T::ADtmJob) : design.GetJobNoun()) == GUI::MessageDialogC::MBR_Yes;
    }
    if (wantsToEdit)
        EditProject(true);
}

void SetupControllerC::EditProject(bool choosesJob)
{
    GUI::Open(*this, CTL_EditProject, CreateEditProjectController(choosesJob));
}

void SetupControllerC::ShowDesign()
{
    GUI::Open(*this, CTL_RoadData,
              std::make_unique<ViewEditDataControllerC>(GetVariant(), GetVariant().GetJobConfig().GetJob()));
}

void SetupControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    if (code == EC_KEY_QUIT)
        Close(code);
    else
        m_poDialog->RefreshControls();
}

void SetupControllerC::OnControllerClosed(long code)
{
    if (code != EC_KEY_CONT && Configs().GetActiveConfig())
        GetVariant().GetSetoutMethodContainer().SetActiveSetoutMethod(ST_None);
}
} // namespace VK
