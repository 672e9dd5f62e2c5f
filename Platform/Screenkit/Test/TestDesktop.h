#pragma once

#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Screenkit/Test/QtEnvironment.h"

// A running screen without a window, and a main menu below what a test shows. Everything that touches screens runs by
// way of On().
class TestDesktopC : public testing::Test {
protected:
    TestDesktopC()
    {
        m_oTask.start(BSS::TSK::SM_NORMAL);
        On([] {
            auto poMenu = std::make_unique<GUI::SingleDialogAppC>();
            poMenu->SetCaptionStr(L"Main");
            poMenu->SetDialog(std::make_unique<GUI::BaseDialogC>())->SetTitleStr(L"Main Menu");
            GUI::AppMgntC::SetActiveApp(std::move(poMenu));
        });
    }

    ~TestDesktopC() override
    {
        m_oTask.stop(BSS::TSK::PM_NORMAL);
        m_oTask.waitForStop(BSS::TSK::PM_NORMAL);
    }

    // Runs in the screen thread, as a handler; answers when the screen has come to rest
    template <class F>
    void On(const F& fn)
    {
        m_oTask.Call([&] {
            fn();
            return 0;
        });
        GUI::HostC::WaitIdle();
    }

    // The same for what waits for the user inside
    void Start(std::function<void()> fn)
    {
        m_oTask.Post(std::move(fn));
        GUI::HostC::WaitIdle();
    }

    // Puts the dialog on the screen, in an application of its own
    template <class D>
    D* Show(std::unique_ptr<D> poDialog)
    {
        D* const po = poDialog.get();
        On([&] {
            auto poApplication = std::make_unique<GUI::SingleDialogAppC>();
            poApplication->SetDialog(std::move(poDialog));
            GUI::AppMgntC::SetActiveApp(std::move(poApplication));
        });
        return po;
    }

    static GUI::ScreenStateT Screen() { return GUI::HostC::GetScreen(); }

private:
    GUI::DesktopTaskC m_oTask;
};
