// Jobs of one name, in the internal memory and on a card that comes and goes, with other programs on top
#include "Appframe/Codes/CodeList.h"
#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Data/LinesAreasManager.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Map/MapController.h"
#include "Appframe/Map/MapLayers.h"
#include "Appframe/Measuring/BeginPanel.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Test/TestInstrument.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Hardware.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/Desktop.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

#include <filesystem>

namespace {
using namespace GUI;
using ABL::AppSystemInfoC;
using ABL::JobHelperC;
using ABL::TransactionManagerC;
using DeviceT = AppSystemInfoC::eDevicesT;
constexpr auto Memory = AppSystemInfoC::DEV_Internal;
constexpr auto Card = AppSystemInfoC::DEV_Card;
constexpr int Meas = JobHelperC::JUT_MeasJob;

class TwoMemories : public TestInstrumentC {
protected:
    void SetUp() override
    {
        TestInstrumentC::SetUp();
        On([] {
            AppSystemInfoC::Release(true); // the jobs of the test before
            Create(L"Site", Memory, {L"IN1", L"IN2"});
            Create(L"Site", Card, {L"CF1", L"CF2"});
        });
    }

    void TearDown() override
    {
        TestInstrumentC::TearDown();
        InsertCard(true);
    }

    // Before the task runs, and without it
    static void InsertCard(bool isIn) { BSS::HAL::SimulationC::Instance().InsertCard(isIn); }

    // The firmware would tell it.
    void ChangeCard(bool isIn)
    {
        InsertCard(isIn);
        On(&AppSystemInfoC::FollowCard);
    }

    static ODM::DbDatabaseInfoC Info(const StringC& name)
    {
        ODM::DbDatabaseInfoC job;
        job.SetJobName(name);
        return job;
    }

    static void Create(const StringC& name, DeviceT device, const std::vector<StringC>& points)
    {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, device);
        auto info = Info(name);
        connection.CreateDatabase(info);
        Add(info, device, points);
    }

    static void Add(const ODM::DbDatabaseInfoC& info, DeviceT device, const std::vector<StringC>& points)
    {
        JobHelperC job;
        ASSERT_TRUE(job.Open(info, device));
        EXPECT_TRUE(TransactionManagerC::RunWrite([&] {
            for (const auto& id : points)
                ABL::WriteNewPoint(job.GetDatabase(), id, Position());
            return true;
        }));
    }

    static SDI::PositionC Position()
    {
        SDI::PositionC position(SDI::LOCAL_GRID, {100, 200, 10});
        position.SetCoordinateClass(SDI::PositionC::CC_Control);
        return position;
    }

    static bool Use(const ODM::DbDatabaseInfoC& job, DeviceT device)
    {
        return AppSystemInfoC::SetActiveJob(Meas, job, device);
    }

    // The ids of the undeleted points, read from the file of that name
    static std::vector<StringC> Points(const std::string& file, DeviceT device)
    {
        std::vector<StringC> ids;
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName(file);
        JobHelperC job;
        EXPECT_TRUE(job.Open(info, device));
        ABL::PointListIteratorC points(job.GetDatabase());
        for (unsigned long i = 0; points.SetPosition(i); ++i)
            ids.push_back(points.GetElementStr());
        return ids;
    }

    static std::filesystem::path File(const std::string& name, DeviceT device)
    {
        return AppSystemInfoC::GetDatabasePath(device, 0) + name + ".job";
    }

    // For a look at it
    static void Picture(const char* name)
    {
        if (const char* const folder = std::getenv("PICTURES"))
            HostC::SaveScreenshot(std::string(folder) + "/" + name + ".png");
    }

    using IdsT = std::vector<StringC>;
};

// As applications derive it
class PanelC : public ABL::BeginPanelControllerC {
public:
    void OnF1Pressed() override
    {
        BeginPanelControllerC::OnF1Pressed();
        if (Activate())
            Close(EC_KEY_CONT);
    }
};

TEST_F(TwoMemories, AScreenStaysWithItsJobWhenAnotherIsChosenAboveIt)
{
    On([] {
        Use(Info(L"Site"), Memory);
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement);
    });
    ASSERT_TRUE(Screen().Contains(L"IN1"));
    On([] { Use(Info(L"Site"), Card); });
    HostC::Press({KEY_DOWN, KEY_F4, KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"IN1"));
    EXPECT_FALSE(Screen().Contains(L"CF1"));
    On([] {
        EXPECT_EQ(Points("Site", Memory), IdsT{L"IN1"});
        EXPECT_EQ(Points("Site", Card), (IdsT{L"CF1", L"CF2"}));
    });
}

TEST_F(TwoMemories, OpenScreensOutliveAnyNumberOfOtherJobs)
{
    const std::function<std::unique_ptr<ControllerC>(ODM::DbDatabaseC*)> screens[] = {
        [](ODM::DbDatabaseC*) { return std::make_unique<ABL::DMPointNewControllerC>(); },
        [](ODM::DbDatabaseC* job) { return std::make_unique<ABL::CodeListControllerC>(job); },
        [](ODM::DbDatabaseC* job) { return std::make_unique<ABL::MapControllerC>(0, job); },
        [](ODM::DbDatabaseC* job) { return std::make_unique<ABL::DataManagementControllerC>(job); },
    };
    for (const auto& make : screens) {
        On([&] {
            Use(Info(L"Site"), Memory);
            AppMgntC::ShowController(make(AppSystemInfoC::GetMeasJobDatabase(false)));
        });
        const auto title = Screen().title;
        On([] {
            Create(L"Other", Memory, {});
            Use(Info(L"Other"), Memory);
            Use(Info(L"Site"), Card);
            ODM::DbConnectionC connection;
            ABL::ConnectToJobs(connection, Memory);
            connection.RemoveDatabase(Info(L"Other"));
        });
        HostC::Press({KEY_SHIFT, KEY_SHIFT, KEY_F5, KEY_F6, KEY_F6, KEY_F1});
        HostC::Press({KEY_ESC, KEY_F6, KEY_ESC, KEY_ESC});
        EXPECT_EQ(Screen().title, L"Main Menu") << UTL::ToUtf8(title);
    }
}

TEST_F(TwoMemories, AnOpenLineTakesPointsInItsOwnJobOnly)
{
    On([] {
        ODM::DbFeatureRefC lines[2];
        JobHelperC jobs[2];
        for (int i = 0; i < 2; ++i) {
            auto* const job = jobs[i].Open(L"Site", i == 0 ? Memory : Card);
            TransactionManagerC::RunWrite([&] {
                lines[i] = ODM::DbFeatureC::CreateFeature(job);
                return true;
            });
        }
        ASSERT_EQ(lines[0].GetUniqueId(), lines[1].GetUniqueId());
        auto& manager = *ABL::LinesAreasManagerC::Instance();
        manager.OpenLine(lines[0]);
        EXPECT_TRUE(manager.IsLineOpen(lines[0]));
        EXPECT_FALSE(manager.IsLineOpen(lines[1]));
        manager.CloseLine(lines[1]);
        EXPECT_TRUE(manager.IsLineOpen(lines[0]));
    });
}

TEST_F(TwoMemories, AJobOnAMissingCardIsNamedAndNotExchangedForItsNamesake)
{
    On([] {
        Use(Info(L"Site"), Card);
        AppSystemInfoC::Release(true);
    });
    ChangeCard(false);
    On([] { AppMgntC::ShowController(std::make_unique<PanelC>()); });
    EXPECT_TRUE(Screen().Contains(L"Site"));
    HostC::Press({KEY_F1});
    EXPECT_TRUE(Screen().Contains(L"The job Site is on a card that is not there."));
    Picture("missing-card");
    HostC::Press({KEY_F4});
    On([] { EXPECT_EQ(AppSystemInfoC::GetActiveJobId(Meas), (ABL::JobIdT{Card, "Site"})); });

    // With the card the panel goes on, and the user may also choose the other job.
    HostC::Press({KEY_RIGHT, KEY_F1});
    EXPECT_EQ(Screen().title, L"Main Menu");
    On([] { EXPECT_EQ(AppSystemInfoC::GetActiveJobId(Meas), (ABL::JobIdT{Memory, "Site"})); });
}

TEST_F(TwoMemories, TheJobOnAMissingCardIsInForceAgainWithTheCard)
{
    On([] {
        Use(Info(L"Site"), Card);
        AppSystemInfoC::Release(true);
    });
    ChangeCard(false);
    On([] { AppMgntC::ShowController(std::make_unique<PanelC>()); });
    ChangeCard(true);
    HostC::Press({KEY_F1});
    EXPECT_EQ(Screen().title, L"Main Menu");
    On([] { EXPECT_EQ(AppSystemInfoC::GetActiveJobId(Meas), (ABL::JobIdT{Card, "Site"})); });
}

TEST_F(TwoMemories, JobsOfOneNameInOneMemoryAreToldApart)
{
    std::filesystem::copy_file(File("Site", Memory), File("Site - Copy", Memory));
    for (const std::string file : {"Site - Copy", "Site"}) {
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName(file);
        On([&] {
            Use(info, Memory);
            AppMgntC::ShowController(std::make_unique<PanelC>());
        });
        EXPECT_TRUE(Screen().Contains(L"Site (" + UTL::FromUtf8(file) + L")"));
        HostC::Press({KEY_F1});
        On([&] { EXPECT_EQ(AppSystemInfoC::GetActiveJobId(Meas), (ABL::JobIdT{Memory, file})); });

        // After EDIT the cursor is still on the same job.
        On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::JobManagement); });
        Picture("namesakes");
        HostC::Press({KEY_F3, KEY_DOWN});
        HostC::Type(L"North side");
        HostC::Press({KEY_F1, KEY_F4});
        EXPECT_TRUE(Screen().Contains(L"in use")) << file;
        HostC::Press({KEY_F4, KEY_ESC});
    }
}

TEST_F(TwoMemories, AJobThatWasReplacedOnThePulledCardIsOpenedAnew)
{
    for (const bool isWrittenOver : {false, true}) {
        SCOPED_TRACE(isWrittenOver);
        const StringC name = isWrittenOver ? L"Over" : L"Office";
        On([&] {
            Create(name, Memory, {name});
            Use(Info(L"Site"), Card);
            ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement);
        });
        const auto site = File("Site", Card);
        const auto office = File(UTL::ToUtf8(name), Memory);
        ChangeCard(false);
        if (!isWrittenOver)
            std::filesystem::remove(site);
        std::filesystem::copy_file(office, site, std::filesystem::copy_options::overwrite_existing);
        ChangeCard(true);
        HostC::Press({KEY_DOWN});
        EXPECT_TRUE(Screen().Contains(name)) << "the open list";
        On([&] {
            Add(*AppSystemInfoC::GetMeasJobDbInfo(), Card, {L"NEW"});
            EXPECT_EQ(Points("Site", Card), (IdsT{L"NEW", name}));
        });
        HostC::Press({KEY_ESC});
    }
}

// A program that tells when it is suspended, and reads anew
class ReaderC : public SingleDialogAppC {
public:
    ReaderC(std::function<void()> suspend, std::function<void()> read)
        : m_fnSuspend(std::move(suspend)), m_fnRead(std::move(read))
    {
        SetType(FIRST_PROGRAM);
        SetDialog(std::make_unique<BaseDialogC>());
    }
    void Suspend() override { m_fnSuspend(); }
    void Resume() override { m_fnRead(); }

private:
    const std::function<void()> m_fnSuspend, m_fnRead;
};

// The question stands while the card is out. It comes back with another file, whose records have other numbers.
TEST_F(TwoMemories, OnlyThePointThatWasAskedAboutIsDeleted)
{
    On([] {
        Add(Info(L"Site"), Card, {L"CF3"});
        Create(L"Office", Memory, {L"CF3", L"CF0", L"CF2", L"CF1"});
        Use(Info(L"Site"), Card);
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement);
    });
    const auto site = File("Site", Card), office = File("Office", Memory);
    const auto ask = [this] {
        HostC::Press({KEY_DOWN, KEY_F4});
        EXPECT_TRUE(Screen().Contains(L"CF2"));
        ChangeCard(false);
    };
    ask();
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"card"));
    HostC::Press({KEY_F4});
    ChangeCard(true);
    On([] { EXPECT_EQ(Points("Site", Card), (IdsT{L"CF1", L"CF2", L"CF3"})); });

    HostC::Press({KEY_UP});
    ask();
    std::filesystem::copy_file(office, site, std::filesystem::copy_options::overwrite_existing);
    ChangeCard(true);
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"not possible"));
    HostC::Press({KEY_F4});
    On([] { EXPECT_EQ(Points("Site", Card), (IdsT{L"CF0", L"CF1", L"CF2", L"CF3"})); });
}

TEST_F(TwoMemories, AJobIsNotDeletedForItsNamesakeOnAnotherCard)
{
    On([] {
        Use(Info(L"Site"), Memory);
        Create(L"Office", Memory, {L"NEW"});
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::JobManagement);
    });
    HostC::Press({KEY_F6});
    ASSERT_EQ(Screen().title, L"Jobs (CF Card)");
    HostC::Press({KEY_F4});
    ASSERT_TRUE(Screen().Contains(L"Site"));
    const auto site = File("Site", Card), office = File("Office", Memory);
    ChangeCard(false);
    std::filesystem::copy_file(office, site, std::filesystem::copy_options::overwrite_existing);
    ChangeCard(true);
    HostC::Press({KEY_F6});
    EXPECT_TRUE(Screen().Contains(L"not possible"));
    HostC::Press({KEY_F4});
    On([] { EXPECT_EQ(Points("Site", Card), IdsT{L"NEW"}); });
}

TEST_F(TwoMemories, AProgramReadsAnewWhenItsJobHasComeBackOtherwise)
{
    IdsT seen;
    On([&] {
        Create(L"Office", Memory, {L"NEW"});
        Use(Info(L"Site"), Card);
        AppMgntC::SetActiveApp(std::make_unique<ReaderC>([&] { seen.push_back(L"suspended"); },
                                                         [&] {
                                                             for (const auto& id : Points("Site", Card))
                                                                 seen.push_back(id);
                                                         }));
    });
    const auto site = File("Site", Card);
    const auto aside = site.parent_path() / "aside";
    const auto expect = [&](const char* what, const IdsT& read, bool isTold) {
        EXPECT_EQ(std::exchange(seen, {}), read) << what;
        EXPECT_EQ(Screen().Contains(L"Site has come back with other contents"), isTold) << what;
        if (isTold)
            HostC::Press({KEY_F4});
    };
    ChangeCard(false);
    ChangeCard(true);
    expect("the same card", {}, false);

    ChangeCard(false);
    std::filesystem::rename(site, aside);
    ChangeCard(true);
    expect("a card without the job", {}, false);
    ChangeCard(false);
    std::filesystem::rename(aside, site);
    ChangeCard(true);
    expect("the first card again", {L"suspended", L"CF1", L"CF2"}, false);

    // Whoever asks for the job before the program has heard of the card gets the new one, too.
    ChangeCard(false);
    std::filesystem::remove(site);
    std::filesystem::copy_file(File("Office", Memory), site);
    InsertCard(true);
    On([] { EXPECT_EQ(Points("Site", Card), IdsT{L"NEW"}); });
    expect("the office's job", {L"suspended", L"NEW"}, true);
}

TEST_F(TwoMemories, TheMapHasTheLinesOfTheCardThatIsIn)
{
    const auto addLine = [](const ODM::DbDatabaseInfoC& info, DeviceT device, double length) {
        JobHelperC job;
        ASSERT_TRUE(job.Open(info, device));
        TransactionManagerC::RunWrite([&] {
            const auto line = GMP::MakeRef<GMP::Polyline2DC>();
            line->AddSegment(GMP::LineC({0, 0, 0}, {length, 1, 0}));
            ODM::DbFeatureC::CreateFeature(job.GetDatabase())->SetGeometry(line);
            return true;
        });
    };
    UTL::RefPtrC<ABL::FeatureLayerC> layer;
    const auto getLength = [&] {
        GMP::EnvelopeC extent;
        bool isIncomplete = false;
        On([&] { layer->GetExtent(extent, isIncomplete); });
        return extent.GetXMax();
    };
    On([&] {
        Create(L"Office", Memory, {});
        addLine(Info(L"Office"), Memory, 20);
        addLine(Info(L"Site"), Card, 10);
        Use(Info(L"Site"), Card);
        layer = UTL::MakeRef<ABL::FeatureLayerC>(AppSystemInfoC::GetMeasJobDatabase(false));
    });
    EXPECT_EQ(getLength(), 10);
    const auto site = File("Site", Card);
    ChangeCard(false);
    std::filesystem::copy_file(File("Office", Memory), site, std::filesystem::copy_options::overwrite_existing);
    ChangeCard(true);
    EXPECT_EQ(getLength(), 20);
    On([&] { addLine(*AppSystemInfoC::GetMeasJobDbInfo(), Card, 30); });
    EXPECT_EQ(getLength(), 30);
    On([&] { layer.Reset(); });
}

TEST_F(TwoMemories, AFieldKeepsItsPointWhenAnotherCardWasIn)
{
    const auto site = File("Site", Card), office = File("Office", Memory);
    const auto aside = site.parent_path() / "aside";
    std::optional<ABL::PointListIteratorC> field;
    On([&] {
        Create(L"Office", Memory, {L"NEW", L"CF1", L"CF2"}); // CF2 has another number
        Use(Info(L"Site"), Card);
        field.emplace(nullptr);
        EXPECT_TRUE(field->Search(L"CF2", false));
    });
    const auto getShown = [&] {
        StringC shown;
        On([&] { shown = field->GetElementStr(); });
        return shown;
    };
    EXPECT_EQ(getShown(), L"CF2");
    ChangeCard(false);
    std::filesystem::rename(site, aside);
    ChangeCard(true);
    EXPECT_EQ(getShown(), L"");
    ChangeCard(false);
    std::filesystem::rename(aside, site);
    ChangeCard(true);
    EXPECT_EQ(getShown(), L"CF2");
    ChangeCard(false);
    std::filesystem::copy_file(office, site, std::filesystem::copy_options::overwrite_existing);
    ChangeCard(true);
    EXPECT_EQ(getShown(), L"CF2");
    HostC::Press({KEY_F4});
    On([&] { field.reset(); });
}

TEST_F(TwoMemories, KeptRecordsCountInALaterVersionOfTheirJobAndInNoOtherJob)
{
    const auto site = File("Site", Card), office = File("Office", Memory);
    ODM::DbTechnicalPointRefC kept;
    On([&] {
        Create(L"Office", Memory, {L"NEW", L"OLD", L"LAST"});
        Use(Info(L"Site"), Card);
        ABL::PointListIteratorC points(nullptr);
        kept = points.GetCurrentPointRef();
    });
    const auto comeBack = [&](const std::filesystem::path& file) {
        std::filesystem::copy_file(file, site, std::filesystem::copy_options::overwrite_existing);
        ChangeCard(true);
        bool isThere = false;
        On([&] { TransactionManagerC::RunRead([&] { return isThere = kept.IsInDB(); }); });
        return isThere;
    };
    ChangeCard(false);
    const auto copy = File("Copy", Memory);
    std::filesystem::copy_file(site, copy);
    On([&] {
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName("Copy");
        Add(info, Memory, {L"NEW"});
    });
    EXPECT_TRUE(comeBack(copy));
    ChangeCard(false);
    EXPECT_FALSE(comeBack(office));
    GUI::DesktopC::Post([=] { TransactionManagerC::RunRead([&] { return kept->GetTimeStamp() != 0; }, true); });
    EXPECT_TRUE(HostC::WaitFor(
        [](const auto& screen) { return screen.Contains(L"Office has come back with other contents"); }, 5000));
    HostC::Press({KEY_F4});
    ChangeCard(false);
    EXPECT_TRUE(comeBack(copy));
}

TEST_F(TwoMemories, ACopiedFileHasAllConfirmedPoints)
{
    On([] { Use(Info(L"Site"), Card); });
    const auto site = File("Site", Card);
    const auto copy = File("Copy", Memory);
    for (int i = 0; i < 5; ++i) {
        On([&] { Add(Info(L"Site"), Card, {L"P" + std::to_wstring(i)}); });
        std::filesystem::copy_file(site, copy, std::filesystem::copy_options::overwrite_existing);
        On([&] { EXPECT_EQ(Points("Copy", Memory).size(), 3u + i); });
    }
}

TEST_F(TwoMemories, NothingIsStoredOnACardThatIsOut)
{
    On([] {
        Use(Info(L"Site"), Card);
        ABL::CommandFactoryContainerC::ExecuteCommand(CMD::DataManagement);
    });
    ChangeCard(false);
    const auto expectRefusal = [](const char* what) {
        EXPECT_TRUE(Screen().Contains(L"No memory card")) << what;
        HostC::Press({KEY_F4});
    };
    HostC::Press({KEY_F4, KEY_F6});
    expectRefusal("DEL");
    HostC::Press({KEY_F3});
    HostC::Type(L"OTHER");
    HostC::Press({KEY_F1});
    expectRefusal("EDIT");
    HostC::Press({KEY_ESC, KEY_F6, KEY_SHIFT, KEY_F4, KEY_F2});
    HostC::Type(L"WALL");
    HostC::Press({KEY_F1});
    expectRefusal("CODES");
    ChangeCard(true);
    On([] { EXPECT_EQ(Points("Site", Card), (IdsT{L"CF1", L"CF2"})); });
}

TEST_F(TwoMemories, TheListOfJobsOffersTheMemoryThatIsThere)
{
    On([] { Use(Info(L"Site"), Card); });
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::JobManagement); });
    EXPECT_EQ(Screen().title, L"Jobs (CF Card)");
    ChangeCard(false);
    HostC::Press({KEY_F6, KEY_F1});
    On([] { EXPECT_EQ(AppSystemInfoC::GetActiveJobId(Meas), (ABL::JobIdT{Memory, "Site"})); });
    On([] { ABL::CommandFactoryContainerC::ExecuteCommand(CMD::JobManagement); });
    EXPECT_FALSE(Screen().keyEnabled[FunctionKeyI::F6]);
    ChangeCard(true);
    EXPECT_TRUE(Screen().keyEnabled[FunctionKeyI::F6]);
}
} // namespace
