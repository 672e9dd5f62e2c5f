#include "Screenkit/Controller.h"
#include "Screenkit/MenuDialog.h"
#include "Screenkit/Test/TestDesktop.h"

using namespace GUI;

namespace {
class ScreenTest : public TestDesktopC {};

std::unique_ptr<BaseDialogC> MakeDialog(const StringC& strTitle)
{
    auto poDialog = std::make_unique<BaseDialogC>();
    poDialog->SetTitleStr(strTitle);
    return poDialog;
}

// Three pages, one after the other
class WizardC : public ControllerC {
public:
    WizardC()
    {
        AddDialog(0, MakeDialog(L"First"), true);
        AddDialog(1, MakeDialog(L"Second"));
        SetFunctionKey(F1, L"CONT", [this] { GetActiveDialog()->Close(EC_KEY_CONT); });
    }
    void OnActiveDialogClosed(long id, long code) override
    {
        if (id == 0 && code == EC_KEY_CONT)
            SetActiveDialog(1);
    }
};
} // namespace

TEST_F(ScreenTest, WizardLeadsFromPageToPageAndBackToTheMenu)
{
    On([] { AppMgntC::ShowController(std::make_unique<WizardC>(), 77); });
    EXPECT_EQ(Screen().title, L"First");
    EXPECT_EQ(Screen().keys[0], L"CONT");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Second");
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Main Menu");
    On([] { EXPECT_FALSE(AppMgntC::IsAppRunning(77)); });
}
