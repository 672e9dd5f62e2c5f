#include "Common/Veltrak/Test/TestRoad.h"

#include "Alignbridge/Converter.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Common/RCL/DbStringlineAccessor.h"
#include "Common/StationBase/Test/TestScreen.h"
#include "Common/Veltrak/Design/RoadLoader.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Records/PointRecords.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbPointRecords.h"
#include "Screenkit/Config.h"

#include <fstream>
#include <sqlite3.h>

extern "C" unsigned long Start10050(int, int);

using namespace VK;

namespace {
auto Find(const std::vector<GUI::ScreenStateT::ItemT>& texts, const StringC& label)
{
    const auto found = std::ranges::find(texts, label, &GUI::ScreenStateT::ItemT::text);
    if (found == texts.end())
        throw std::runtime_error("There is no line " + UTL::ToUtf8(label) + " in " +
                                 UTL::ToUtf8(GUI::HostC::GetScreen().title));
    return found;
}
} // namespace

void TestRoadC::SetUp()
{
    TestMeasuringC::SetUp();
    Do([] { GUI::ConfigC::Instance()->SetDecimalPlacesDistance(4); });
}

void TestRoadC::TearDown()
{
    FillDisk(false);
    if (m_poSession)
        Do([this] { m_poSession.reset(); });
}

void TestRoadC::SwitchOffAndOn()
{
    Press({GUI::KEY_SHIFT, GUI::KEY_F6}, L"Main Menu");
    SwitchOff();
    SwitchOn();
}

void TestRoadC::AddJob(const JobT& job, long subKind, const std::function<void(ODM::DbDatabaseC&)>& fill)
{
    Do([&] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, job.device);
        ODM::DbDatabaseInfoC info;
        info.SetJobName(job.name);
        info.SetSubKind(subKind);
        connection.CreateDatabase(info);
    });
    if (fill)
        ChangeJob(job, subKind, fill);
}

void TestRoadC::ChangeJob(const JobT& job, long subKind, const std::function<void(ODM::DbDatabaseC&)>& change)
{
    Do([&] {
        const auto open = OpenJob(job, subKind);
        ODM::DbTransactionC transaction;
        transaction.Begin();
        change(open->database);
        transaction.Commit();
    });
}

void TestRoadC::RemoveJob(const JobT& job, long subKind)
{
    Do([&] {
        ODM::DbConnectionC connection;
        ABL::ConnectToJobs(connection, job.device);
        connection.RemoveDatabase(FindJob(job, subKind).value());
    });
}

void TestRoadC::AddRoad(const StringC& name, const std::string& landXml)
{
    AddJob({name, CARD}, JOB_Road, [&](ODM::DbDatabaseC& job) { WriteRoad(job, landXml); });
}

void TestRoadC::WriteRoad(ODM::DbDatabaseC& job, const std::optional<std::string>& landXml, double later)
{
    if (!landXml) {
        for (ODM::DbFeatureRefC feature : ODM::DbFeatureExtentC(&job).SetupIterator())
            feature.DeleteObject();
        return;
    }
    const auto file = std::filesystem::path(ABL::AppSystemInfoC::GetDatabasePath(INTERNAL, 0)) / "road.xml";
    std::ofstream(file) << *landXml;
    const auto converter = LandXmlToMqX::ConverterI::CreateInstance();
    converter->SetInputFile(file);
    converter->SetTarget(&job, L"Road");
    EXPECT_TRUE(converter->Convert());
    MoveStart(job, later);
}

void TestRoadC::MoveStart(ODM::DbDatabaseC& job, double later)
{
    for (const auto& relation : ODM::DbFeatureRelationExtentC(&job).SetupIterator()) {
        auto* const record = relation->GetChildFeature()->GetGenericResult(RCL::DbStringlineAccessorC::NAME);
        if (relation->GetRolesOfChildFlag() & ODM::DbFeatureRelationC::FR_Centreline)
            RCL::DbStringlineAccessorC(record).SetDeltaStaShift(later);
    }
}

double TestRoadC::GetStoredChainage()
{
    double chainage = std::numeric_limits<double>::quiet_NaN();
    ABL::TransactionManagerC::RunRead([&] {
        auto* const job = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
        const auto last = ODM::DbPointResultExtentC(job).SetupIterator({ODM::SO_Descending, 0}).GetElement();
        for (auto* const record : last.IsNull() ? std::vector<ODM::DbGenericResultC*>() : ODM::GetRecordsOf(*last))
            chainage = DbPointsAccessorC(record).CurrentChainage.Find().value_or(chainage);
        return true;
    });
    return chainage;
}

void TestRoadC::AddProject(const StringC& name, const StringC& road, unsigned long variant)
{
    Do([&] {
        const SessionC session;
        ProjectInfoC jobs;
        jobs.dataJob = jobs.measJob = {L"Site", INTERNAL};
        jobs.designJobs[variant] = {road, CARD};
        ProjectManagerC& projects = *ProjectManagerC::Instance();
        EXPECT_TRUE(projects.AddNewProject({{name, INTERNAL}, {}, {}}, jobs) && projects.ReadProjectInfo());
        projects.UpdateLastUsedTime();
    });
}

void TestRoadC::FillDisk(bool isFull)
{
    const auto refuse = +[](int, const void*, std::size_t, off_t) -> ssize_t {
        errno = ENOSPC;
        return -1;
    };
    sqlite3_vfs* const system = sqlite3_vfs_find(nullptr);
    for (const char* const name : {"pwrite", "pwrite64"})
        system->xSetSystemCall(system, name, isFull ? reinterpret_cast<sqlite3_syscall_ptr>(refuse) : nullptr);
}

void TestRoadC::Start()
{
    Do([] { Start10050(0, 0); });
    Expect(L"Engineering Begin");
    Press({GUI::KEY_F1}, L"Engineering Setup");
}

void TestRoadC::OpenSession(long setoutType, unsigned long variant)
{
    Do([&] {
        m_poSession = std::make_unique<SessionC>();
        Configs().SetActiveConfig(variant);
        Configs().GetActiveConfig()->GetSetoutMethodContainer().SetActiveSetoutMethod(setoutType);
        ProjectManagerC::Instance()->ReadProjects();
        EXPECT_TRUE(ProjectManagerC::Instance()->ActivateProject());
    });
}

std::vector<RoadLayerPtrT> TestRoadC::GetLayers()
{
    ConfigI& road = *Configs().GetActiveConfig();
    return LoadLayers(road.GetLoader(), *road.GetJobConfig().GetOpenJob());
}

void TestRoadC::Converse(const std::function<void()>& work,
                         const std::vector<std::pair<StringC, unsigned short>>& answers)
{
    const auto task = std::make_shared<std::packaged_task<void()>>(work);
    auto done = task->get_future();
    GUI::DesktopC::Post([task] { (*task)(); });
    for (const auto& [text, key] : answers) {
        Await([&](const auto& screen) { return screen.modal && screen.Contains(text); }, text);
        Press({key});
    }

    // What comes unasked is refused, so that the work can end.
    while (done.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready) {
        if (GUI::HostC::WaitIdle() && Screen().modal) {
            ADD_FAILURE() << Failure().message();
            Press({GUI::KEY_ESC});
        }
    }
    done.get();
}

void TestRoadC::PressAtOnce(const std::vector<unsigned short>& keys)
{
    Do([&] {
        for (const auto key : keys) {
            GUI::HostC::Key(key, true);
            GUI::HostC::Key(key, false);
        }
    });
}

void TestRoadC::GoTo(const StringC& label)
{
    Expect(label);
    TestScreen::Tap(label);
}

StringC TestRoadC::Shown(const StringC& label, int nth)
{
    const auto texts = Screen().texts;
    auto at = Find(texts, label);
    const short row = at->rect.bottom;
    for (++at; at != texts.end() && at->rect.top < row - 2; ++at) {
        if (at->text != L":" && nth-- == 0)
            return at->text;
    }
    return {};
}

double TestRoadC::Number(const StringC& label, int nth)
{
    const StringC text = Shown(label, nth);
    wchar_t* end = nullptr;
    const double value = std::wcstod(text.c_str(), &end);
    return end == text.c_str() ? std::numeric_limits<double>::quiet_NaN() : value;
}
