#pragma once

#include "Appframe/Start/Component.h"
#include "Baselink/Loader.h"
#include "Baselink/Test/FreshFolders.h"
#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"
#include "Screenkit/Test/QtEnvironment.h"

// The framework's task with its main menu, without firmware and window. What touches screens runs by way of On().
class TestInstrumentC : public testing::Test {
protected:
    TestInstrumentC() { BeginAsNew(); }

    void SetUp() override
    {
        LOD::APP::AppLoadManagerC::getInstance()->setSensorFamily(0); // the plug-ins need a firmware
        m_oTask.start(BSS::TSK::SM_NORMAL);
        GUI::HostC::WaitIdle();
    }

    void TearDown() override
    {
        m_oTask.stop(BSS::TSK::PM_NORMAL);
        m_oTask.waitForStop(BSS::TSK::PM_NORMAL);
    }

    // As a handler; answers when the screen has come to rest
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

    static GUI::ScreenStateT Screen() { return GUI::HostC::GetScreen(); }

private:
    ABL::ApplicationTaskC m_oTask;
};
