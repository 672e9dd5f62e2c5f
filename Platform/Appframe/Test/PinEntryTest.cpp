#include "Appframe/Shell/SystemState.h"
#include "Appframe/Test/TestInstrument.h"
#include "Baselink/System.h"

namespace {
using GUI::HostC;

// A system with a PIN.
class SystemC : public KBX::CommonSystemControllerC {
public:
    KBX::CommonStatusControllerC* getCommonStatusController() override { return nullptr; }
    KBX::PinControllerC* getPinController() override { return m_poPin.get(); }

    std::unique_ptr<KBX::PinControllerC> m_poPin = std::make_unique<KBX::PinControllerC>();
};

class PinEntry : public TestInstrumentC {
protected:
    void SetUp() override
    {
        m_oSystem.m_poPin->setPin("2580");
        m_oSystem.m_poPin = std::make_unique<KBX::PinControllerC>();
        CMN::CommonSystemAccessorC::set(&m_oSystem);
        TestInstrumentC::SetUp();
    }

    void TearDown() override
    {
        TestInstrumentC::TearDown();
        CMN::CommonSystemAccessorC::set(static_cast<KBX::CommonSystemControllerC*>(nullptr));
        m_oSystem.m_poPin->setPin("");
    }

    SystemC m_oSystem;
};

TEST_F(PinEntry, KeepsTheMainMenuShutUntilThePinIsRight)
{
    int started = 0;
    OBS::ObserverC observer([&started](unsigned short, unsigned long) { ++started; });
    On([&] { observer.Attach(ABL::GetSystemStartSubject()); });

    const auto locked = Screen().title;
    HostC::Type(L"2581");
    EXPECT_TRUE(Screen().Contains(L"****"));
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(Screen().title, locked);
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, locked);
    EXPECT_EQ(started, 0);

    HostC::Type(L"25800");
    HostC::Press({GUI::KEY_CE, GUI::KEY_ENTER});
    EXPECT_EQ(Screen().title, L"Main Menu");
    On([&] {
        EXPECT_EQ(started, 1);
        observer.Detach();
    });
}
} // namespace
