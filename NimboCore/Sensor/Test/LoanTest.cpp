#include "Baselink/Configurator.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/LoanPause.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Loans.h"
#include "NimboCore/System/Test/RunningFirmware.h"
#include "Toolbox/Text.h"

namespace {
using M = SDI::WMXMeasDataC;
using WPI::MeasConfigC;

class Loan : public testing::Test {
protected:
    Loan()
    {
        UseFreshFolders();
        m_poFirmware = std::make_unique<RunningFirmwareC>();
        Change([](MeasConfigC& config) { config.SetReflectorHeight(1.6f, M::DS_Entered); });
    }

    static CCF::CommonConfiguratorC& Configurator() { return *CCF::CommonConfiguratorC::c_poInstance; }

    static void Change(const std::function<void(MeasConfigC&)>& change)
    {
        auto config = InForce();
        change(config);
        EXPECT_TRUE(config.Activate());
    }

    static void SetHeight(float height)
    {
        Change([=](MeasConfigC& config) { config.SetReflectorHeight(height, M::DS_Measured); });
    }

    static MeasConfigC InForce()
    {
        MeasConfigC config;
        EXPECT_TRUE(config.Get());
        return config;
    }

    // What the instrument would begin with after a power failure
    static MeasConfigC Saved()
    {
        CCF::ConfigSetPtrT sets;
        CCF::USR::CommonUserConfigSetC* set = nullptr;
        Configurator().createConfigSetProxy(sets);
        sets->getConfigSet(set);
        EXPECT_EQ(set->load(UTL::ToUtf8(Configurator().getActiveUserConfigSet()).c_str()), RC_OK);
        MeasConfigC config;
        EXPECT_TRUE(config.Get(sets));
        return config;
    }

    std::unique_ptr<RunningFirmwareC> m_poFirmware;
    CCF::LoanC m_oLoan;
};

TEST_F(Loan, OfTheHeightIsNeverSavedButTheUsersOtherChangesAre)
{
    WPI::BorrowReflectorHeight(m_oLoan);
    SetHeight(0);
    WPI::BorrowReflectorHeight(m_oLoan);
    Change([](MeasConfigC& config) { config.SetEDMMode(M::EM_Tracking); });
    EXPECT_EQ(InForce().GetReflectorHeight(), 0);
    EXPECT_EQ(Saved().GetReflectorHeight(), 1.6f);
    EXPECT_EQ(Saved().GetEDMMode(), M::EM_Tracking);

    Change([](MeasConfigC& config) { config.SetEDMKind(M::EK_RL); });
    m_oLoan.GiveBack();
    auto config = InForce();
    EXPECT_EQ(config.GetReflectorHeight(), 0) << "no pole without a reflector";
    config.SetEDMKind(M::EK_IR);
    EXPECT_EQ(config.GetReflectorHeight(), 1.6f);
}

TEST_F(Loan, OfThePoleTakesItsOffsetsAlong)
{
    WPI::OffsetC offset;
    ASSERT_TRUE(offset.Get());
    offset.SetOffsetMode(0);
    offset.SetOffsetLength(0.25);
    offset.SetOffsetUp(0.1);
    ASSERT_TRUE(offset.Activate());
    WPI::PutPoleAway(m_oLoan);
    EXPECT_TRUE(WPI::IsPoleAway());
    EXPECT_EQ(Saved().GetReflectorHeight(), 1.6f);
    m_oLoan.GiveBack();
    EXPECT_EQ(InForce().GetReflectorHeight(), 1.6f);
    ASSERT_TRUE(offset.Get());
    EXPECT_EQ(offset.GetOffsetLength(), 0.25);
    EXPECT_EQ(offset.GetOffsetUp(), 0.1);
}

TEST_F(Loan, OfTheDistanceSettingsKeepsTheListOfReflectors)
{
    Change([](MeasConfigC& config) {
        config.SetReflectorDef({L"Old", M::RK_UserPrism, 0.01f, NCF::RT_Prism, L""});
        config.SetReflector(L"Old");
    });
    WPI::BorrowDistanceSettings(m_oLoan);
    Change([](MeasConfigC& config) {
        config.SetEDMKind(M::EK_RL);
        config.SetReflectorDef({L"New", M::RK_UserPrism, 0.02f, NCF::RT_Prism, L""});
    });
    EXPECT_EQ(Saved().GetReflector(), L"Old");
    Change([](MeasConfigC& config) { config.DelReflectorDef(L"Old"); });
    m_oLoan.GiveBack();
    for (const auto& config : {Saved(), InForce()}) {
        NCF::ReflectorDefinitionC reflector;
        EXPECT_EQ(config.GetEDMKind(), M::EK_IR);
        EXPECT_EQ(config.GetReflector(), L"Circular Prism");
        EXPECT_EQ(config.GetReflectorKind(), M::RK_Circular);
        EXPECT_TRUE(config.GetReflectorDef(L"New", reflector));
    }
}

TEST_F(Loan, MayEndBeforeALaterOne)
{
    CCF::LoanC later;
    WPI::BorrowReflectorHeight(m_oLoan);
    SetHeight(0);
    WPI::BorrowDistanceSettings(later);
    SetHeight(2);
    EXPECT_EQ(Saved().GetReflectorHeight(), 1.6f);
    m_oLoan.GiveBack();
    later.GiveBack();
    EXPECT_EQ(InForce().GetReflectorHeight(), 1.6f);
}

// The application has no pole and measures without reflector; above it the user works as he is used to.
TEST_F(Loan, HoldsNothingWhileItIsPaused)
{
    CCF::LoanC ended;
    WPI::BorrowDistanceSettings(ended);
    Change([](MeasConfigC& config) { config.SetEDMKind(M::EK_RL); });
    WPI::BorrowReflectorHeight(m_oLoan);
    Change([](MeasConfigC& config) { config.SetEDMKind(M::EK_IR); });
    SetHeight(0);
    {
        CCF::LoanPauseC pause;
        EXPECT_EQ(InForce().GetReflectorHeight(), 1.6f);
        SetHeight(1.9f);
        ended.GiveBack();
        pause.Resume();
    }
    EXPECT_EQ(InForce().GetReflectorHeight(), 0);
    EXPECT_EQ(Saved().GetReflectorHeight(), 1.9f);
    m_oLoan.GiveBack();
    EXPECT_EQ(InForce().GetReflectorHeight(), 1.9f);
}

TEST_F(Loan, LeavesEachSetItsOwnValues)
{
    const auto first = Configurator().getActiveUserConfigSet();
    ASSERT_EQ(Configurator().createUserConfigSet(L"Other", first), RC_OK);
    SetHeight(1.3f);
    WPI::BorrowReflectorHeight(m_oLoan);
    SetHeight(0);
    ASSERT_EQ(Configurator().activateUserConfigSet(L"Other"), RC_OK);
    SetHeight(0);
    m_oLoan.GiveBack();
    EXPECT_EQ(InForce().GetReflectorHeight(), 1.6f);
    ASSERT_EQ(Configurator().activateUserConfigSet(first), RC_OK);
    EXPECT_EQ(InForce().GetReflectorHeight(), 1.3f);
}

struct SettingsT {
    std::wstring name = L"Site";
    long sets = 2;
    bool twoFaces = true;
    bool operator==(const SettingsT&) const = default;

    static SettingsT Load(const std::wstring& set = {})
    {
        SettingsT settings;
        CPI::ConfigSetArchiveC archive(10080, 1);
        if (archive.SetConfigSetName(set) && archive.Load())
            archive >> settings.name >> settings.sets >> settings.twoFaces;
        return settings;
    }

    bool Store() const
    {
        CPI::ConfigSetArchiveC archive(10080, 1, 1);
        archive << name << sets << twoFaces;
        return archive.Store();
    }
};

TEST_F(Loan, OfFieldsOfAnArchiveIsNeverSaved)
{
    auto onDisk = [copies = 0]() mutable {
        const auto copy = L"Copy" + std::to_wstring(++copies);
        EXPECT_EQ(Configurator().createUserConfigSet(copy, Configurator().getActiveUserConfigSet()), RC_OK);
        return SettingsT::Load(copy);
    };
    auto settings = SettingsT::Load();
    ASSERT_TRUE(m_oLoan.Borrow([&] { return settings.Store(); }, [&] { settings = {L"Site", 5, false}; }));
    EXPECT_EQ(SettingsT::Load(), (SettingsT{L"Site", 5, false}));
    EXPECT_EQ(onDisk(), SettingsT());

    // The user changes one field that is borrowed and one that is not.
    ASSERT_TRUE((SettingsT{L"Harbour", 3, false}.Store()));
    EXPECT_EQ(SettingsT::Load(), (SettingsT{L"Harbour", 3, false}));
    EXPECT_EQ(onDisk(), (SettingsT{L"Harbour", 3, true}));
    m_oLoan.GiveBack();
    EXPECT_EQ(SettingsT::Load(), (SettingsT{L"Harbour", 3, true}));
}
} // namespace
