#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Shell/PlugIn.h"
#include "Appframe/Shell/SystemState.h"
#include "Applications/Common/SurfacesVolumes/Screens/Screens.h"
#include "Screenkit/MenuDialog.h"

namespace SUV {
namespace {
// Surfaces of measured points, and their volumes. The menu lies below all other screens.
class SurVolApplicationC : public GUI::OpenerC<GUI::ApplicationC> {
public:
    SurVolApplicationC() : OpenerC(APPLICATION) {}

private:
    enum MenuItemT : unsigned short { MI_Survey = 1, MI_Triangulate, MI_Compute, MI_Exit };
    static constexpr long CTL_Begin = 1;
    static constexpr long DLG_Menu = 3;

    void OnInitApplication() override
    {
        SetCaptionTok(T::Caption);
        SetFunctionKey(SHF2, TXT::CONF, [this] { Open(MakeConfigScreen(m_oModel)); });
        SetFunctionKey(SHF6, {TXT::QUIT});
        m_oModel.LoadApplConfig();
        AddMenu();
        using B = ABL::BeginPanelControllerC;
        AddController(CTL_Begin, B::Create(this, APPLICATION, T::BeginTitle, B::CI_Setup, MakeConfigScreen(m_oModel)));
        if (!SetActiveController(CTL_Begin))
            ShowMenu();
    }

    void AddMenu()
    {
        m_poMenu = AddDialog(DLG_Menu, std::make_unique<GUI::MenuDialogC>(APPLICATION));
        m_poMenu->SetTitleTok(T::MenuTitle);
        m_poMenu->SetHelpTok(T::MenuHelp);
        for (unsigned short item = MI_Survey;
             const auto text : {T::SurveyItem, T::TriangulateItem, T::ComputeItem, T::ExitItem})
            m_poMenu->AddItemTok(text, APPLICATION, item++);
        m_oMenuObserver.Attach(m_poMenu->GetSubject());
        m_oFollower.Attach(m_oResumed);
    }

    void RefreshMenu()
    {
        const auto enable = [this](MenuItemT item, bool isEnabled) {
            isEnabled ? m_poMenu->EnableMenuItem(item) : m_poMenu->DisableMenuItem(item);
        };
        enable(MI_Triangulate, !m_oModel.m_oSurfaces.GetSurfaces().empty());
        enable(MI_Compute, m_oModel.m_oSurfaces.HasTriangulatedSurface());
        m_poMenu->SetSelected(MI_Survey);
        ABL::MenuStateC(m_poMenu, APPLICATION, 0).LoadLastSelected();
    }

    void Resume() override
    {
        ApplicationC::Resume();
        m_oResumed.Notify();
    }

    // A task goes on with its surface as it is now.
    void Follow()
    {
        if (m_lTask == 0)
            return;
        const auto followed = m_oModel.ReadAnew();
        if (followed != SurVolModelC::FollowedT::Gone)
            return m_oModel.m_oRead.Notify(static_cast<unsigned short>(followed), 0);
        DestroyController(std::exchange(m_lTask, 0));
        ShowMenu();
    }

    void ShowMenu()
    try {
        m_oModel.m_oSurfaces.LoadSurfaces();
        RefreshMenu();
        SetActiveDialog(DLG_Menu);
    } catch (const std::bad_alloc&) {
        ABL::ShowMessage(M::OutOfMemory);
    }

    // A task reads the points anew: they may have been changed in the job meanwhile.
    void OnTaskSelected(unsigned short event, unsigned long item)
    {
        if (event != GUI::NC_ON_SELECTION_DONE)
            return;
        if (item == MI_Exit)
            return void(Close(EC_KEY_QUIT));
        ABL::MenuStateC(m_poMenu, APPLICATION, 0).StoreLastSelected();
        m_oModel.m_oSurfaces.LoadSurfaces();
        RefreshMenu();
        if (!m_poMenu->IsMenuItemEnabled(item))
            return;
        const auto make = item == MI_Survey        ? MakeSurveyPointsTask
                          : item == MI_Triangulate ? MakeTriangulateTask
                                                   : MakeComputeVolumeTask;
        Open(make(m_oModel), [this](auto&, long) {
            m_lTask = 0;
            m_oModel.StoreApplConfig();
            RefreshMenu();
        });
        m_lTask = GetActiveControllerID();
    }

    // The begin panel may have chosen another configuration set.
    void OnActiveControllerClosed(long id, long code) override
    {
        if (id != CTL_Begin)
            return OpenerC::OnActiveControllerClosed(id, code);
        if (code != EC_KEY_CONT)
            return void(Close(code));
        m_oModel.LoadApplConfig();
        ShowMenu();
    }

    void OnActiveDialogClosed(long, long code) override
    {
        if (code == EC_KEY_ESC)
            SetActiveController(CTL_Begin);
    }

    void OnApplicationClosed(long) override { m_oModel.StoreApplConfig(); }

    SurVolModelC m_oModel;
    GUI::MenuDialogC* m_poMenu = nullptr;
    long m_lTask = 0; // the open one
    OBS::SubjectC m_oResumed;
    OBS::ObserverC m_oFollower{&SurVolApplicationC::Follow, this}; // later: it may have to tell something
    OBS::ObserverC m_oMenuObserver{&SurVolApplicationC::OnTaskSelected, this, OBS::UM_IMMEDIATE};
};

ABL::PlugInC<SurVolApplicationC, APPLICATION> s_oPlugIn(GetVersion());
} // namespace
} // namespace SUV

extern "C" unsigned long Start16002(int a, int b)
{
    return SUV::s_oPlugIn.Start(a, b);
}
