#include "Appframe/Jobs/CoordSysStore.h"
#include "Appframe/Jobs/CoordSysTransfer.h"
#include "Applications/WMX/Dravik/Test/TestGuidance.h"
#include "Baselink/Files/File.h"
#include "Baselink/Sensor.h"
#include "Jobstore/DbCoordSystem.h"

namespace {
using namespace DVK;
namespace fs = std::filesystem;
using testing::ElementsAre;

constexpr int OK = 0x1301, ERROR = 0x1502, FAILED = 0x1507, INVALID = 0x150A;

class Transfer : public GuidanceC {
protected:
    // "Site" is open as control job; "Spare" is closed.
    void SetUp() override
    {
        GuidanceC::SetUp();
        Do([] { MakeTestJob(L"Spare", ABL::AppSystemInfoC::DEV_Card); });
        AddPoint(L"S1", 1, 2, 3);
        Begin();
    }

    static fs::path Jobs() { return ABL::AppSystemInfoC::GetDatabasePath(ABL::AppSystemInfoC::DEV_Card, 0); }

    static std::string Load(const fs::path& file)
    {
        std::string bytes;
        BSS::BIO::LoadFile(file, bytes);
        return bytes;
    }

    static std::string Zip(const std::map<std::string, std::string>& entries)
    {
        std::vector<fs::path> files;
        for (const auto& [name, bytes] : entries)
            BSS::BIO::SaveFile(files.emplace_back(fs::absolute(name)), bytes);
        EXPECT_EQ(CPI::ZipArchive(files, fs::absolute("made.zip")), RC_OK);
        return Load("made.zip");
    }

    // The first answer that is no acknowledgement, else the last
    int Upload(const std::function<ComProtocolC(U16, U16, const BlockT&)>& pack, const std::string& bytes)
    {
        constexpr std::size_t PART = 470;
        const auto parts = static_cast<U16>(bytes.size() / PART + 1);
        int answer = OK;
        for (U16 part = 1; part <= parts && answer == OK; ++part)
            answer = Ask(pack(parts, part, {bytes.substr((part - 1) * PART, PART)}));
        return answer;
    }
    int UploadJob(const std::string& name, const std::string& bytes)
    {
        return Upload(
            [&](U16 parts, U16 part, const BlockT& block) { return MID_C_UploadJob(name, parts, part, block); }, bytes);
    }

    std::string Download(const std::function<ComProtocolC(U16)>& pack, const decltype(MID_D_DownloadJob)& answer)
    {
        std::string bytes;
        for (U16 part = 1, parts = 1; part <= parts; ++part) {
            const auto [count, block] = answer.Unpack(pc.Ask(pack(part))).value();
            EXPECT_EQ(block.bytes.size() == 498, part < count);
            parts = count;
            bytes += block.bytes;
        }
        return bytes;
    }
    std::string DownloadJob(const std::string& name)
    {
        return Download([&](U16 part) { return MID_C_DownloadJob(name, part); }, MID_D_DownloadJob);
    }
};

TEST_F(Transfer, AFileComesBackByteForByte)
{
    for (const std::size_t size : {0, 1, 497, 498, 996, 5000}) {
        std::string bytes(size, 0);
        std::iota(bytes.begin(), bytes.end(), static_cast<unsigned char>(size));
        ASSERT_EQ(UploadJob("notes.dat", bytes), OK);
        EXPECT_EQ(DownloadJob("notes.dat"), bytes);
    }
    EXPECT_FALSE(fs::exists(Jobs() / "Upload") || fs::exists(Jobs() / "Download"));
}

TEST_F(Transfer, AnUploadedJobOpens)
{
    const auto job = DownloadJob("Spare.job");
    const auto zip = DownloadJob("spare.ZIP");
    for (const auto& [name, bytes] :
         {std::pair{"Spare.job", job}, std::pair{"Spare.JOB", job}, std::pair{"any.Zip", zip}}) {
        fs::remove(Jobs() / "Spare.job");
        ASSERT_EQ(UploadJob(name, bytes), OK);
        EXPECT_TRUE(Load(Jobs() / "Spare.job") == job);
        Do([] {
            ABL::JobHelperC helper;
            ODM::DbTransactionC transaction;
            ASSERT_TRUE(helper.Open(L"Spare", ABL::AppSystemInfoC::DEV_Card));
            transaction.Begin(false, true);
            EXPECT_EQ(ODM::DbTechnicalPointExtentC(helper.GetDatabase()).GetCount(), 1U);
        });
    }
}

TEST_F(Transfer, NoJobIsDamaged)
{
    const auto job = DownloadJob("Spare.job");
    for (const char* const name :
         {"", "../x.job", "a/b", "a\\b", "..", "*.zip", "Sp?re.job", "Spare.job-wal", "Spare.JOB-wal"})
    {
        EXPECT_EQ(UploadJob(name, "x"), INVALID) << name;
        EXPECT_EQ(Ask(MID_C_DownloadJob(name, 1)), INVALID) << name;
    }
    EXPECT_EQ(UploadJob("site.job", job), FAILED);
    EXPECT_EQ(Ask(MID_C_DownloadJob("Site.zip", 1)), FAILED);
    EXPECT_EQ(Ask(MID_C_DownloadJob("None.zip", 1)), ERROR);
    EXPECT_EQ(Ask(MID_C_DownloadJob("None.job", 1)), ERROR);
    EXPECT_EQ(UploadJob("Spare.job", "no job"), ERROR);
    EXPECT_EQ(UploadJob("Spare.job", ""), ERROR);
    EXPECT_EQ(UploadJob("Spare.job", job.substr(0, job.size() / 2)), ERROR);
    EXPECT_EQ(UploadJob("a.zip", "no zip"), ERROR);
    EXPECT_EQ(UploadJob("a.zip", Zip({{"New.job", job}, {"Site.job", job}})), FAILED);
    EXPECT_EQ(UploadJob("a.zip", Zip({{"New.job", job}, {"Spare.job-wal", "x"}})), INVALID);
    EXPECT_FALSE(fs::exists(Jobs() / "New.job"));
    EXPECT_TRUE(Load(Jobs() / "Spare.job") == job);
}

TEST_F(Transfer, PartsComeInTheirOrder)
{
    const std::pair<ComProtocolC, int> steps[] = {{MID_C_UploadJob("a.dat", 3, 2, {"x"}), INVALID},
                                                  {MID_C_UploadJob("a.dat", 3, 0, {"x"}), INVALID},
                                                  {MID_C_UploadJob("a.dat", 0, 1, {"x"}), INVALID},
                                                  {MID_C_UploadJob("abcde", 1, 1, {std::string(492, 'x')}), INVALID},
                                                  {MID_C_UploadJob("a.dat", 3, 1, {"x"}), OK},
                                                  {MID_C_UploadJob("a.dat", 3, 1, {"1"}), OK},
                                                  {MID_C_UploadJob("a.dat", 3, 3, {"x"}), INVALID},
                                                  {MID_C_UploadCnfSet(3, 2, {"x"}), INVALID},
                                                  {MID_C_UploadJob("", 3, 2, {"2"}), OK},
                                                  {MID_C_UploadJob("", 3, 3, {"3"}), OK},
                                                  {MID_C_UploadJob("", 4, 4, {"x"}), INVALID},
                                                  {MID_C_DownloadJob("Spare.job", 2), INVALID},
                                                  {MID_C_DownloadJob("Spare.job", 1), 0x1205},
                                                  {MID_C_DownloadJob("Spare.job", 0), INVALID},
                                                  {MID_C_DownloadJob("Spare.job", 3), INVALID},
                                                  {MID_C_DownloadTrfSet(2), INVALID},
                                                  {MID_C_DownloadJob("", 2), 0x1205}};
    for (const auto& step : steps)
        EXPECT_EQ(Ask(step.first), step.second) << &step - steps;
    EXPECT_EQ(Load(Jobs() / "a.dat"), "123");
}

TEST_F(Transfer, APulledCardEndsIt)
{
    const auto file = Jobs() / "a.dat";
    Command(MID_C_UploadJob("a.dat", 2, 1, {"1"}));
    EXPECT_EQ(Ask(MID_C_DownloadJob("Spare.job", 1)), 0x1205);
    BSS::HAL::SimulationC::Instance().InsertCard(false);
    EXPECT_EQ(Ask(MID_C_UploadJob("a.dat", 2, 2, {"2"})), ERROR);
    EXPECT_EQ(Ask(MID_C_DownloadJob("Spare.job", 2)), ERROR);
    EXPECT_FALSE(fs::exists(file));
    EXPECT_EQ(Ask(MID_C_GetSetupResults()), 0x1203);
    EXPECT_EQ(Ask(MID_C_TiepointCheck()), FAILED);
}

TEST_F(Transfer, AConfigurationSetBringsItsSettingsBack)
{
    const auto name = Do(ABL::AppSystemInfoC::GetCurrentConfigurationSet);
    const auto set = Download([&](U16 part) { return MID_C_DownloadCnfSet(name, part); }, MID_D_DownloadCnfSet);
    Do([] {
        const auto config = UTL::MakeRef<ConfigModelC>();
        config->maxDistance = 77;
        config->StoreConfigData();
    });
    Command(MID_C_SetConfiguration(name));
    const auto getLimit = [] { return Application().GetConfigModel().maxDistance; };
    EXPECT_EQ(Do(getLimit), 77);
    EXPECT_EQ(Upload(MID_C_UploadCnfSet, set), OK);
    EXPECT_EQ(Do(getLimit), 250);

    EXPECT_EQ(Ask(MID_C_DownloadCnfSet(L"No such set", 1)), INVALID);
    EXPECT_EQ(Upload(MID_C_UploadCnfSet, "no set"), ERROR);
    EXPECT_EQ(Upload(MID_C_UploadCnfSet, Zip({{"Old.ffg", "of another version"}})), FAILED);
}

TEST_F(Transfer, CoordinateSystemsAreAddedAndReplaced)
{
    const auto store = [](const StringC& name, long distribution) {
        Do([&] {
            EXPECT_TRUE(ABL::StoreCoordSys(
                {.name = name, .kind = ODM::DbTransformationSetC::TS_OneStep, .distribution = distribution}));
        });
    };
    store(L"Quarry", 1);
    const auto systems = Download(MID_C_DownloadTrfSet, MID_D_DownloadTrfSet);
    store(L"Quarry", 2);
    store(L"Harbour", 2);
    EXPECT_EQ(Upload(MID_C_UploadTrfSet, "no systems"), FAILED);
    EXPECT_EQ(Upload(MID_C_UploadTrfSet, systems), OK);
    Do([] {
        std::map<StringC, long> stored;
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        for (const auto& set :
             ODM::DbTransformationSetExtentC(ABL::AppSystemInfoC::GetCoordSysDatabase()).SetupIterator())
            stored[set->GetName()] += set->GetResidualDistributionKind();
        EXPECT_THAT(stored, ElementsAre(std::pair(L"Harbour", 2), std::pair(L"Quarry", 1)));
    });
}
} // namespace
