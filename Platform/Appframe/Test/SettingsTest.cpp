#include "Appframe/Measuring/PointId.h"
#include "Appframe/Settings/AppConfig.h"
#include "Appframe/Settings/Config.h"
#include "Appframe/Settings/ConfigSets.h"
#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Test/TestInstrument.h"
#include "Baselink/Files/Archive.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace {
using GUI::HostC;
using L = GUI::ComboLineCtrlC;

enum class OrderT { Forward, Back, Both };

// Version 2 has got the number of rounds.
class TraverseSettingsC : public ABL::AppConfigModelC {
public:
    explicit TraverseSettingsC(unsigned long version)
    {
        SetApplicationNumber(10999);
        SetConfigKey(1);
        SetConfigVersionNumber(version);
    }
    double m_dTolerance = 0;
    long m_lRounds = 0;

protected:
    void SetDefaults() override
    {
        m_dTolerance = 0.01;
        m_lRounds = 3;
    }
    void Fields(ABL::FieldsC& field) override
    {
        field(m_dTolerance, {.min = 0.001, .max = 1});
        field(m_lRounds, {.since = 2});
    }
};

class LoopSettingsC : public TraverseSettingsC {
public:
    using TraverseSettingsC::TraverseSettingsC;
    OrderT m_eOrder = OrderT::Forward;

protected:
    void Fields(ABL::FieldsC& field) override
    {
        TraverseSettingsC::Fields(field);
        field.Reserved<unsigned short>(7);
        field.As<unsigned short>(m_eOrder);
    }
};

class TraverseConfigC : public ABL::AppConfigControllerC {
public:
    explicit TraverseConfigC(unsigned long version) { SetModel(new TraverseSettingsC(version)); }
    TraverseSettingsC& Settings() { return *GetModelAs<TraverseSettingsC>(); }
};

class Settings : public TestInstrumentC {};

TEST_F(Settings, OfApplicationsComeBackAlsoFromAnOlderVersion)
{
    On([] {
        CPI::ConfigSetArchiveC(10999, 1, 9).Store();
        TraverseConfigC fromTheFuture(2);
        ASSERT_TRUE(fromTheFuture.LoadConfigData());
        EXPECT_EQ(fromTheFuture.Settings().m_dTolerance, 0.01);

        TraverseConfigC old(1);
        old.Settings().m_dTolerance = 0.05;
        old.Settings().SetLogFileGen(true);
        old.Settings().SetLogFileName(L"Traverse.txt");
        ASSERT_TRUE(old.StoreConfigData());

        TraverseConfigC same(1);
        ASSERT_TRUE(same.LoadConfigData());
        EXPECT_EQ(same.Settings().m_dTolerance, 0.05);
        EXPECT_TRUE(same.Settings().IsLogFileGenEnabled());
        EXPECT_EQ(same.Settings().GetLogFileName(), L"Traverse.txt");

        TraverseConfigC migrated(2);
        ASSERT_TRUE(migrated.LoadConfigData());
        EXPECT_EQ(migrated.Settings().m_dTolerance, 0.05);
        EXPECT_EQ(migrated.Settings().m_lRounds, 3);
        EXPECT_TRUE(migrated.Settings().IsLogFileGenEnabled());
        EXPECT_EQ(migrated.Settings().GetLogFileName(), L"Traverse.txt");

        migrated.Settings().SetOldestConfigVersion(2);
        ASSERT_TRUE(migrated.LoadConfigData());
        EXPECT_EQ(migrated.Settings().m_dTolerance, 0.01);
    });
}

TEST_F(Settings, OfAVariantStandBeforeTheLogSettingsAndABadValueCostsOnlyItself)
{
    On([] {
        LoopSettingsC written(2);
        written.m_dTolerance = 5;
        written.m_lRounds = 4;
        written.m_eOrder = OrderT::Both;
        written.SetLogFileName(L"Loop.txt");
        ASSERT_TRUE(written.StoreConfigData());

        CPI::ConfigSetArchiveC archive(10999, 1);
        ASSERT_TRUE(archive.Load());
        double tolerance = 0;
        int rounds = 0, reserved = 0, order = 0, isLogged = 1;
        StringC log;
        archive >> tolerance >> rounds >> reserved >> order >> isLogged >> log;
        EXPECT_EQ(std::tie(tolerance, rounds, reserved, order, isLogged, log),
                  std::tuple(5.0, 4, 7, 2, 0, StringC(L"Loop.txt")));

        LoopSettingsC read(2);
        ASSERT_TRUE(read.LoadConfigData());
        EXPECT_EQ(read.m_dTolerance, 0.01);
        EXPECT_EQ(read.m_lRounds, 4);
        EXPECT_EQ(read.m_eOrder, OrderT::Both);
    });
}

TEST_F(Settings, DefaultsThatWereOnlyShownAreTakenBack)
{
    class HostScreenC : public GUI::ControllerC {
    public:
        HostScreenC() { AddDialog(0, std::make_unique<GUI::StandardDialogC>(), true); }
    };
    TraverseConfigC* config = nullptr;
    On([&] {
        auto host = std::make_unique<HostScreenC>();
        config = host->AddController(1, std::make_unique<TraverseConfigC>(2), true);
        config->AddPage(std::make_unique<GUI::StandardDialogC>(), 0, TXT::General);
        config->Settings().m_lRounds = 7;
        config->StoreConfigData();
        GUI::AppMgntC::ShowController(std::move(host));
    });
    HostC::Press({GUI::KEY_F5});
    On([&] { EXPECT_EQ(config->Settings().m_lRounds, 3); });
    HostC::Press({GUI::KEY_ESC});
    On([&] { EXPECT_EQ(config->Settings().m_lRounds, 7); });
}

TEST_F(Settings, ADisplayMaskStaysChosenWhenItGetsAnotherName)
{
    UTL::RefPtrC<TraverseSettingsC> settings;
    On([&] {
        auto screen = std::make_unique<TraverseConfigC>(2);
        settings = &screen->Settings();
        auto page = std::make_unique<GUI::StandardDialogC>();
        GUI::AddLine(*page, std::make_unique<ABL::DisplayMaskCtrlC>(&*settings), 1);
        screen->AddPage(std::move(page), 0, TXT::General);
        GUI::AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_RIGHT, GUI::KEY_F3});
    HostC::Type(L"Kerb");
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Kerb"));
    HostC::Press({GUI::KEY_F3});
    EXPECT_EQ(Screen().title, L"Display Mask");
    HostC::Press({GUI::KEY_ESC, GUI::KEY_F1});
    EXPECT_EQ(settings->GetDisplayMask(), L"Kerb");
    On([] {
        ABL::DisplayMaskT::GetDefault(1).Store(1);
        EXPECT_TRUE(TraverseSettingsC(2).StoreConfigData());
    });
}

TEST_F(Settings, ALogFileNeedsAName)
{
    On([] {
        auto screen = std::make_unique<TraverseConfigC>(2);
        screen->AddPage(std::make_unique<ABL::AppConfigLogPageC>(&screen->Settings()), 0, TXT::Logfile);
        GUI::AppMgntC::ShowController(std::move(screen));
    });
    HostC::Press({GUI::KEY_RIGHT, GUI::KEY_F1});
    ASSERT_TRUE(Screen().Contains(L"must be entered"));
    HostC::Press({GUI::KEY_ENTER});
    HostC::Type(L"a.log");
    HostC::Press({GUI::KEY_F1});
    On([] {
        TraverseSettingsC stored(2);
        stored.LoadConfigData();
        EXPECT_TRUE(stored.IsLogFileGenEnabled());
        EXPECT_EQ(stored.GetLogFileName(), L"a.log");
        EXPECT_TRUE(TraverseSettingsC(2).StoreConfigData());
    });
}

TEST_F(Settings, PointIdsGoOnUntilAnotherFirstIdIsSet)
{
    const auto store = [this] {
        StringC id;
        On([&] {
            ABL::IdGeneratorC ids(ABL::IdGeneratorC::TC_Survey);
            ids.GenerateFirstPointId();
            id = ids.GetCurrentPtID();
            ids.GenerateNextPointIdAfterStore();
        });
        return id;
    };
    const auto setFirst = [this](const StringC& id) {
        On([] { GUI::AppMgntC::ShowController(ABL::ControllerFactoryContainerC::CreateController(CTR::IdTemplates)); });
        HostC::Press({GUI::KEY_DOWN, GUI::KEY_DOWN});
        HostC::Type(id);
        HostC::Press({GUI::KEY_F1});
    };
    setFirst(L"Q100");
    EXPECT_EQ(store(), L"Q100");
    EXPECT_EQ(store(), L"Q101");
    setFirst(L"1");
    EXPECT_EQ(store(), L"1");
}

// A record of a configuration set; the tests look into it.
struct PoleModelC : ABL::ConfigModelC {
    bool LoadConfigData() override { return true; }
    bool StoreConfigData() override
    {
        ++s_nStores;
        return true;
    }
    double m_dHeight = 1.5;
    static inline int s_nStores = 0;
};

class PoleControllerC : public ABL::ConfigControllerC {
public:
    PoleControllerC()
    {
        auto* const model = new PoleModelC;
        SetModel(model);
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->SetTitleStr(L"Pole");
        GUI::AddLine(*dialog,
                     {.id = 1, .kind = L::IC_Distance, .label = L"Height", .value = &model->m_dHeight, .max = 5});
        AddDialog(0, std::move(dialog), true);
    }
};

TEST_F(Settings, AreStoredWhenSomethingWasTypedAndOnlyThen)
{
    On([] { GUI::AppMgntC::ShowController(std::make_unique<PoleControllerC>()); });
    ASSERT_EQ(Screen().title, L"Pole");
    PoleModelC::s_nStores = 0;
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(PoleModelC::s_nStores, 0);
    EXPECT_NE(Screen().title, L"Pole");

    On([] { GUI::AppMgntC::ShowController(std::make_unique<PoleControllerC>()); });
    HostC::Type(L"9");
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(Screen().title, L"Pole");
    HostC::Press({GUI::KEY_ESC});
    HostC::Type(L"1.8");
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(PoleModelC::s_nStores, 1);
}

// Two screens, 9911 and 9912, and one in between that this instrument does not have.
class FlowC : public ABL::ConfigPanelFlowC {
public:
    bool SetModel(GUI::ModelC* model) override { return model; }
    bool IsPanelHidden(short) const override { return false; }
    short GetFirstPanel() override { return m_nPanel = 9911; }
    short GetNextPanel() override { return m_nPanel = m_nPanel == 9911 ? 9999 : m_nPanel == 9999 ? 9912 : -1; }
    short GetPreviousPanel() override { return m_nPanel = m_nPanel == 9912 ? 9999 : m_nPanel == 9999 ? 9911 : -1; }
    unsigned short GetPanelMenuTok() const override { return 5987; }
    std::unique_ptr<ConfigPanelFlowC> Clone() const override { return std::make_unique<FlowC>(); }

private:
    short m_nPanel = -1;
};

class ManagementC : public ABL::ConfigManagementAppC {
public:
    ManagementC() : ConfigManagementAppC(std::make_unique<FlowC>()) {}

protected:
    void DestroyPanelControllers() override
    {
        DestroyController(9911);
        DestroyController(9912);
    }
};

class SecondControllerC : public PoleControllerC {
public:
    SecondControllerC() { GetDialog(0)->SetTitleStr(L"Second"); }
};

TEST_F(Settings, OfASetAreWalkedThroughScreenByScreen)
{
    const ABL::ControllerFactoryC<PoleControllerC, 9911> first;
    const ABL::ControllerFactoryC<SecondControllerC, 9912> second;
    On([] { GUI::AppMgntC::SetActiveApp(std::make_unique<ManagementC>()); });
    EXPECT_EQ(Screen().title, L"Configuration Sets");
    HostC::Press({GUI::KEY_F3});
    EXPECT_EQ(Screen().title, L"Pole");
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(Screen().title, L"Second");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(Screen().title, L"Pole");
    HostC::Press({GUI::KEY_F1, GUI::KEY_F1});
    EXPECT_EQ(Screen().title, L"Configuration Sets");
}
} // namespace
