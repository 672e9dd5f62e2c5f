#include "Applications/Common/DxfExport/DxfConfig.h"
#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Baselink/Properties.h"
#include "Common/Converters/RunController.h"
#include "Common/StationBase/Test/TestMeasuring.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Jobstore/DbFeature.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Shapecalc/Polycurve.h"

#include <gmock/gmock.h>

extern "C" unsigned long Start14051(int, int);

namespace {
using namespace GUI;
using TestScreen::ValueOf;

constexpr unsigned short YES = KEY_F6, NO = KEY_F4;

class ExportScreen : public TestMeasuringC {
protected:
    static void Begin()
    {
        Do([] { Start14051(0, 0); });
        Expect(L"Export DXF File");
    }

    static EXP::DxfSettingsT GetStored()
    {
        return Do([]() -> EXP::DxfSettingsT {
            const auto config = UTL::MakeRef<EXP::DxfConfigModelC>();
            config->LoadConfigData();
            return *config;
        });
    }
};

TEST_F(ExportScreen, NamesTheFileAfterTheJobAndKeepsItInItsFolder)
{
    Do([] { MakeTestJob(L"Lot 1/2"); });
    Begin();
    EXPECT_EQ(ValueOf(Screen(), L"File Name"), L"Lot 1_2.dxf");
    Press({KEY_RIGHT}, L"Site.dxf");
    Press({KEY_DOWN});
    for (const auto* const name : {L"Data/../../out.dxf", L".hidden"}) {
        Enter(name);
        Press({KEY_F1}, L"This is no file name.");
        Press({KEY_F4});
    }
    Enter(L"out.dxf");
    Press({KEY_F2, KEY_ESC, KEY_F1}, L"Areas: 0");
    Press({YES});
    Enter(L"Site 12");
    Press({KEY_F1}, L"Areas: 0");
    Press({NO});
    Expect(L"Main Menu");
    EXPECT_TRUE(std::filesystem::exists(EXP::GetDataFolder() / "out.dxf"));
    EXPECT_TRUE(std::filesystem::exists(EXP::GetDataFolder() / "Site 12.dxf"));
    EXPECT_EQ(Do([] { return ABL::AppSystemInfoC::GetMeasJobDbInfo()->GetJobName(); }), L"Site");
}

TEST_F(ExportScreen, KeepsFilterAndLabelsOnlyWithCont)
{
    AddPoint(L"K1", 1, 2, 3);
    AddPoint(L"X1", 1, 2, 3);
    Begin();
    for (const auto key : {KEY_ESC, KEY_F1}) {
        Press({KEY_F2, KEY_F4}, L"All Points");
        Press({KEY_DOWN, KEY_RIGHT, KEY_RIGHT, KEY_RIGHT, KEY_DOWN});
        Enter(L"K*");
        Press({KEY_F1, KEY_F6, KEY_F6, KEY_DOWN, KEY_F3}, L"Edit Label");
        Press({KEY_RIGHT, KEY_DOWN, KEY_DOWN});
        Enter(L"E,N");
        Press({KEY_F1}, L"A layer name cannot hold");
        Press({KEY_F4});
        Enter(L"E-N");
        Press({KEY_DOWN, KEY_RIGHT, KEY_DOWN, KEY_RIGHT, KEY_F1}, L"E-N");
        Press({KEY_F5});
        EXPECT_EQ(ValueOf(Screen(), L"Coords"), L"Cyan 3");
        Press({key}, L"Export DXF File");
    }
    const auto stored = GetStored();
    EXPECT_EQ(stored.m_ulLabelMask, 2u);
    EXPECT_EQ(stored.m_aoLabels[1].layer, L"E-N");
    EXPECT_EQ(stored.m_oFilter.GetPointIdWildcard(), L"K*");
    Press({KEY_F1}, L"Points: 1");
    Expect(L"Left out by the filter: 1");
}

TEST_F(ExportScreen, HasNoCoordSystemOrSymbolsWithoutGnss)
{
    Do([] {
        NMN::NimboSystemAccessorC::getNimboConfigurator()->getSensorTypeProperties()->setProperty(CCF::PROP_NO_GNSS,
                                                                                                  true);
    });
    Begin();
    EXPECT_EQ(ValueOf(Screen(), L"Coord System"), L"");
    Press({KEY_F2, KEY_F6}, L"Polylines");
    EXPECT_EQ(ValueOf(Screen(), L"Point Symbols") + ValueOf(Screen(), L"Symbol Size"), L"");
    Press({KEY_DOWN, KEY_RIGHT}, L"2D");
    Press({KEY_F1, KEY_F1}, L"The file is written.");
    EXPECT_EQ(GetStored().m_dSize, 0.1);
}

TEST_F(ExportScreen, SaysThatTheCardWasPulled)
{
    AddPoint(L"K1", 1, 2, 3);
    Begin();
    Do([] {
        for (const auto key : {KEY_F1, KEY_ESC}) {
            HostC::Key(key, true);
            HostC::Key(key, false);
        }
    });
    Expect(L"Stop the export?");
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    Press({NO}, L"No memory card");
}

class UnreadableC : public GMP::Polyline2DC {
    void Save(std::vector<std::byte>& out) const override { out.push_back(std::byte{0xFF}); }
};

TEST_F(ExportScreen, SaysWhyItHasFailed)
{
    std::filesystem::create_directory(EXP::GetDataFolder() / "Site.dxf");
    Begin();
    Press({KEY_F1}, L"Overwrite it?");
    Press({YES});
    Expect(L"could not be written");
    Press({KEY_F4});
    std::filesystem::remove(EXP::GetDataFolder() / "Site.dxf");

    Do([] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        ODM::DbTransactionC transaction;
        transaction.Begin();
        ODM::DbFeatureC::CreateFeature(job)->SetGeometry(UTL::MakeRef<UnreadableC>());
        transaction.Commit();
    });
    Press({KEY_F1}, L"Unexpected termination 8006");
    std::string log;
    BSS::BIO::LoadFile(EXP::GetDataFolder() / "debug.txt", log);
    EXPECT_THAT(log, testing::StartsWith("ExportFeatures : \t40006\r\nExportFeatures : \tThe job is damaged"));
    EXPECT_FALSE(std::filesystem::exists(EXP::GetDataFolder() / "Site.dxf"));
}
} // namespace
