#include "Appframe/Start/MainMenu.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Test/TestInstrument.h"
#include "Screenkit/StandardDialog.h"

namespace {
using GUI::HostC;

// "CONF Offsets", in menus "Offsets"
class OffsetsC : public GUI::ControllerC {
public:
    OffsetsC()
    {
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->SetTitleStr(L"The offsets");
        AddDialog(0, std::move(dialog), true);
    }
};
ABL::ControllerCommandFactoryC<OffsetsC, 200, ABL::CT_Controller, 5988, 5987, 0, ABL::DefaultExecuteTesterC> s_oOffsets;

class MainMenu : public TestInstrumentC {};

TEST_F(MainMenu, OffersTheRegisteredScreensInItsMenus)
{
    EXPECT_TRUE(Screen().Contains(L"Configure"));
    On([] { GUI::AppMgntC::GetActiveApp()->SetActiveDialog(3); });
    EXPECT_EQ(Screen().title, L"Configure");
    EXPECT_TRUE(Screen().Contains(L"Offsets"));
    HostC::Type(L"1");
    EXPECT_EQ(Screen().title, L"The offsets");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, L"Configure");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_TRUE(Screen().Contains(L"Tools"));
}

TEST_F(MainMenu, CannotBeLeftByTheUser)
{
    const auto title = Screen().title;
    HostC::Press({GUI::KEY_ESC, GUI::KEY_SHIFT, GUI::KEY_F6});
    EXPECT_EQ(Screen().title, title);
}
} // namespace
