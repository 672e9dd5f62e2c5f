#include "Screenkit/Application.h"

#include "Applications/Common/COGO/Inverse/Inverse.h"
#include "Applications/Common/COGO/Test/TestCogo.h"
#include "Baselink/Properties.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"

extern "C" unsigned long Start10020(int, int);
extern "C" unsigned long Start10025(int, int);

namespace {
using namespace GUI;

class Application : public TestCogoC {
protected:
    static void Give(CCF::PropertyT property)
    {
        NMN::NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->setProperty(property, true);
    }

    static void OpenMenu()
    {
        Do([] { Start10020(0, 0); });
        Expect(L"COGO Begin");
        Press({KEY_F1}, L"COGO Main Menu");
    }
};

TEST_F(Application, LeadsBackWithEscAndKeepsEverySetting)
{
    OpenMenu();
    Press({KEY_SHIFT, KEY_F2}, L"Distance Type");
    Fill({L">", L">", L">", L">", L"0.02", L"0.03", L"<"});
    Press({KEY_F6});
    Fill({L"0.1", L"0.2", L"0.4", L"<"});
    Press({KEY_F1, '1'}, L"Inverse Pt to Arc");
    EXPECT_FALSE(Screen().Contains(L"Current"));
    Press({'1'}, L"HDist-Ground");
    Press({KEY_ESC, KEY_ESC, KEY_ESC}, L"COGO Begin");
    Press({KEY_ESC}, L"Survey");

    const auto s = Do([] { return COG::SettingsT(*UTL::MakeRef<COG::ConfigModelC>()); });
    EXPECT_TRUE(s.m_bSurveyModifier && !s.m_bUseOffsets && s.GetKind() == MAT::DK_GROUND && s.GetNewPointClass() == 15);
    EXPECT_EQ(std::tuple(s.m_dPosQuality, s.m_dHtQuality, s.m_dMaxResidualX, s.m_dMaxResidualY, s.m_dMaxResidualZ),
              std::tuple(0.02, 0.03, 0.1, 0.2, 0.4));
    EXPECT_EQ(s.m_eComputeHeight, COG::ComputeHeightT::Lower);
    EXPECT_EQ(s.m_eResidualDistributionKind, COG::ResidualDistributionKindT::Multiquadratic);
}

TEST_F(Application, LogsARunThatHasStored)
{
    const auto folder =
        std::filesystem::path(ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Internal, 0));
    AddParcel();
    Do([&] {
        const auto config = UTL::MakeRef<COG::ConfigModelC>();
        config->SetLogFileGen(true);
        config->SetLogFileName(L"cogo.txt");
        config->SetLogFilePath(folder.wstring());
        auto inverse = std::make_unique<COG::InverseControllerC>();
        inverse->GetCogoModel().SetConfigModel(config.Get());
        AppMgntC::ShowController(std::move(inverse));
    });
    Press({KEY_F1}, L"results have been stored");
    Press({KEY_SHIFT, KEY_F6}, L"Main Menu");
    std::ostringstream log;
    log << std::ifstream(folder / "cogo.txt").rdbuf();
    EXPECT_THAT(log.str(), testing::HasSubstr("Horizontal Distance = 100.0"));
}

TEST_F(Application, OffersLessInItsSmallerEditions)
{
    Configure([](auto& config) { config.m_eDistanceKind = COG::DistanceKindT::Ground; });
    Give(CCF::PROP_BASIC_COGO);
    Give(CCF::PROP_SIMPLE_COGO);
    OpenMenu();
    EXPECT_FALSE(Screen().Contains(L"Traverse") || Screen().Contains(L"End COGO"));
    Press({KEY_SHIFT, KEY_F2}, L"Two Faces");
    EXPECT_FALSE(Screen().Contains(L"Use Offsets"));
    EXPECT_EQ(Screen().tabs.size(), 1U);
    Press({KEY_ESC, '1'}, L"HDist-Grid");
    Press({KEY_SHIFT, KEY_F6}, L"Survey");

    Do([] { Start10025(0, 0); });
    Expect(L"Second Point");
    EXPECT_FALSE(Screen().Contains(L"Method"));
    EXPECT_EQ(Screen().keys[1] + Screen().keys[4], L"");
    Press({KEY_RIGHT, KEY_RIGHT}, L"Calc Arc Centre");
}

TEST_F(Application, WithoutACoordinateSystemTheGroundHasTheTypedScale)
{
    AddParcel();
    SetGridScale(-311);
    Configure([](auto& config) { config.m_eDistanceKind = COG::DistanceKindT::Ground; });
    OpenMenu();
    Press({'1', '1'}, L"HDist-Ground");
    EXPECT_EQ(Value(L"HDist-Ground"), L"100.031 m");
}
} // namespace
