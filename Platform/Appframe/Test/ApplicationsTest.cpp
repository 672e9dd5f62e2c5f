#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/GridConverter.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Message.h"
#include "Appframe/Shell/StartApplication.h"
#include "Appframe/Shell/SystemState.h"
#include "Appframe/Test/TestInstrument.h"
#include "Jobstore/DbDatabase.h"
#include "Obsrecords/Position.h"
#include "Registry/Messages.h"
#include "Screenkit/Dialog.h"
#include "Shapecalc/Point3D.h"

namespace {
using GUI::HostC;

// An application program with one screen
class ProgramC : public GUI::ApplicationC {
public:
    ProgramC()
    {
        auto dialog = std::make_unique<GUI::BaseDialogC>();
        dialog->SetTitleStr(L"Program");
        AddDialog(0, std::move(dialog), true);
    }
};

unsigned long StartProgram(unsigned long number)
{
    return ABL::StartApplication(std::make_unique<ProgramC>(), std::make_unique<ABL::DefaultExecuteTesterC>(), number,
                                 0, 0);
}

class Applications : public TestInstrumentC {};

TEST_F(Applications, StartOnceAndTellWhyNotTwice)
{
    unsigned long first = 9;
    unsigned long second = 9;
    On([&] {
        EXPECT_EQ(ABL::StartApplication(nullptr, nullptr, 10999, 0, 0), 2u);
        first = StartProgram(10999);
    });
    EXPECT_EQ(first, 0u);
    EXPECT_EQ(Screen().title, L"Program");
    Start([&] { second = StartProgram(10999); });
    EXPECT_TRUE(Screen().Contains(L"This program is open already."));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_EQ(second, 1u);
}

TEST_F(Applications, BeginWithTheirPanelUnlessAnotherProgramRuns)
{
    On([] {
        EXPECT_TRUE(ABL::SystemStateC::ShowBeginPanel(nullptr));
        StartProgram(10999);
        EXPECT_TRUE(ABL::SystemStateC::ShowBeginPanel(GUI::AppMgntC::GetActiveApp()));
        const ProgramC second;
        EXPECT_FALSE(ABL::SystemStateC::ShowBeginPanel(&second));
    });
}

TEST_F(Applications, KeepTheirJobWhileAnotherStandsAboveThem)
{
    using JobsT = ABL::AppSystemInfoC;
    constexpr auto Usage = ABL::JobHelperC::JUT_MeasJob;
    ODM::DbDatabaseInfoC bridge, tunnel;
    bridge.SetJobName(L"Bridge");
    tunnel.SetJobName(L"Tunnel");
    const auto choose = [](const ODM::DbDatabaseInfoC& job) {
        return JobsT::SetActiveJob(Usage, job, JobsT::DEV_Internal);
    };
    On([&] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, JobsT::DEV_Internal);
        connection.CreateDatabase(bridge);
        connection.CreateDatabase(tunnel);
        StartProgram(10998);
        EXPECT_TRUE(choose(bridge)) << "nothing stands below";
        StartProgram(10999);
        EXPECT_TRUE(choose(bridge));
    });
    bool isChosen = true;
    Start([&] { isChosen = choose(tunnel); });
    EXPECT_TRUE(Screen().Contains(L"Bridge")) << "the message names the job";
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_FALSE(isChosen);
    On([&] {
        EXPECT_EQ(JobsT::GetMeasJobDbInfo()->GetJobName(), L"Bridge");
        GUI::AppMgntC::GetActiveApp()->Close(0);
        EXPECT_TRUE(choose(tunnel));
        JobsT::Release(true);
    });
}

TEST_F(Applications, AskMessagesThatAnswerThemselvesInTime)
{
    On([] {
        const ABL::MsgDefC question(MSG::AskDelete, 0, L"it");
        EXPECT_EQ(ABL::ShowMessageAutoClose(question, 0, ABL::AnswerT::MBR_No), ABL::AnswerT::MBR_No);
        EXPECT_EQ(ABL::ShowMessageAutoClose(question, 1, ABL::AnswerT::MBR_Yes), ABL::AnswerT::MBR_Yes);
    });
}

TEST(GridConverter, MakesAPlaneGridAboutAPointWhenTheInstrumentHasNone)
{
    constexpr double DEGREE = 0.017453292519943295;
    GMP::Point3DC origin(8 * DEGREE, 47 * DEGREE, 500);
    origin.SetSpatialReference(new GMP::GeographicCoordinateSystemC);
    ABL::GridConverterC converter;
    SDI::PositionC local(SDI::LOCAL_GRID, {1, 2, 3});
    EXPECT_TRUE(converter.Convert(local));
    EXPECT_EQ(local.GetEast(), 2);

    SDI::PositionC here({2, 0, 1}, {47 * DEGREE, 8 * DEGREE, 500});
    SDI::PositionC east({2, 0, 1}, {47 * DEGREE, 8.001 * DEGREE, 500});
    EXPECT_FALSE(converter.Convert(here));
    ASSERT_TRUE(converter.Initialize(origin));
    ASSERT_TRUE(converter.Convert(here));
    ASSERT_TRUE(converter.Convert(east));
    // One degree of longitude in 47° north is 76.056 km long.
    EXPECT_NEAR(east.GetEast() - here.GetEast(), 76.056, 0.01);
    EXPECT_NEAR(east.GetNorth(), here.GetNorth(), 0.01);
}
} // namespace
