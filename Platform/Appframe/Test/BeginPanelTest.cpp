#include "Appframe/Measuring/BeginPanel.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Test/TestInstrument.h"
#include "Baselink/Files/Archive.h"
#include "Screenkit/Application.h"

#include <filesystem>

namespace {
using ABL::AppSystemInfoC;
using ABL::JobHelperC;
using GUI::HostC;

// As applications derive it.
class PanelC : public ABL::BeginPanelControllerC {
public:
    void OnF1Pressed() override
    {
        BeginPanelControllerC::OnF1Pressed();
        if (Activate())
            Close(EC_KEY_CONT);
    }
};

class BeginPanel : public TestInstrumentC {
protected:
    void SetUp() override
    {
        CPI::SystemArchiveC(0, 145, 1).Store(); // no active jobs
        TestInstrumentC::SetUp();
        On([] {
            std::filesystem::remove_all(JobFolder());
            for (const auto* const name : {L"Bridge", L"Tunnel"}) {
                ODM::DbConnectionC connection;
                ABL::ConnectToJobs(connection, AppSystemInfoC::GetDefaultDevice());
                ODM::DbDatabaseInfoC job;
                job.SetJobName(name);
                connection.CreateDatabase(job);
                AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, job, AppSystemInfoC::GetDefaultDevice());
            }
        });
        On([] {
            auto panel = std::make_unique<PanelC>();
            panel->ModifyConfig(ABL::BeginPanelControllerC::CI_DataJob, 0);
            GUI::AppMgntC::ShowController(std::move(panel));
        });
    }

    static std::string JobFolder() { return AppSystemInfoC::GetDatabasePath(AppSystemInfoC::GetDefaultDevice(), 0); }

    static StringC ActiveJob()
    {
        const auto* const job = AppSystemInfoC::GetMeasJobDbInfo();
        return job ? job->GetJobName() : StringC();
    }
};

TEST_F(BeginPanel, PutsTheChosenJobIntoForce)
{
    EXPECT_TRUE(Screen().Contains(L"Tunnel"));
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_LEFT});
    EXPECT_TRUE(Screen().Contains(L"Bridge"));
    EXPECT_EQ(ActiveJob(), L"Tunnel");
    HostC::Press({GUI::KEY_F1});
    EXPECT_EQ(ActiveJob(), L"Bridge");
    EXPECT_TRUE(AppSystemInfoC::GetDataJobDbInfo());
    EXPECT_EQ(Screen().title, L"Main Menu");
}

TEST_F(BeginPanel, AsksForAJobWhereThereIsNone)
{
    HostC::Press({GUI::KEY_ESC});
    On([] {
        std::filesystem::remove_all(JobFolder());
        AppSystemInfoC::SetActiveJob(JobHelperC::JUT_MeasJob, {}, AppSystemInfoC::GetDefaultDevice());
        GUI::AppMgntC::ShowController(std::make_unique<PanelC>());
    });
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Choose a job first."));
    HostC::Press({GUI::KEY_ENTER, GUI::KEY_ENTER});
    EXPECT_TRUE(Screen().Contains(L"No entries")) << "the list, where a job can be made";
}

TEST_F(BeginPanel, CodeLinesAreOpenOnceThereIsAJobUnlessTheModelRestrictsThem)
{
    using M = ABL::SurveyModelC;
    const UTL::RefPtrC<M> model(new M);
    std::vector<std::unique_ptr<GUI::ComboLineCtrlC>> lines; // code, free code, attribute
    const auto editable = [&] {
        std::string states;
        On([&] {
            for (const auto& line : lines)
                states += line->GetCtrlState() == GUI::BaseCtrlC::CS_ReadWrite ? 'y' : 'n';
        });
        return states;
    };
    On([&] {
        for (const unsigned short number : {147, 204, 127})
            lines.push_back(ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(number, model.Get()));
    });
    EXPECT_EQ(editable(), "yyy");
    On([&] { model->ModifyAccessRestriction(M::AR_Code | M::AR_FreeCode, 0); });
    EXPECT_EQ(editable(), "nny");
    On([&] { model->ModifyAccessRestriction(M::AR_Attributes, M::AR_Code); });
    EXPECT_EQ(editable(), "ynn");
    On([&] { lines.clear(); });
}

TEST_F(BeginPanel, KeepsTheOldJobWhenTheChosenOneCannotBeOpened)
{
    HostC::Press({GUI::KEY_DOWN, GUI::KEY_LEFT});
    for (const auto& file : std::filesystem::directory_iterator(JobFolder())) {
        if (file.path().filename().string().starts_with("Bridge"))
            std::filesystem::remove(file.path());
    }
    HostC::Press({GUI::KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"Bridge cannot be opened."));
    HostC::Press({GUI::KEY_ENTER});
    EXPECT_NE(Screen().title, L"Main Menu");
    EXPECT_EQ(ActiveJob(), L"Tunnel");
    HostC::Press({GUI::KEY_ESC});
    EXPECT_EQ(ActiveJob(), L"Tunnel");
}
} // namespace
