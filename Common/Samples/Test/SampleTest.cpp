#include "Common/Samples/Sample.h"

#include "Baselink/Files/PathMap.h"
#include "Jobstore/DbJob.h"

#include <gtest/gtest.h>

namespace {
namespace fs = std::filesystem;

const SMP::SampleC s_oQuay("test-quay", [](SMP::CardC& card) {
    card.AddJob(L"Quay", 1, [](ODM::DbDatabaseC& job) { SMP::AddControlPoint(job, L"Q1", 1, 2, 3); });
    card.AddFile("Data/XML/quay.xml", "<quay/>");
});
const SMP::SampleC s_oBroken("test-broken", [](SMP::CardC& card) {
    card.AddFile("Data/half.txt", "half");
    throw std::runtime_error("broken");
});

TEST(Samples, AreLaidWholeOrNotAtAllAndOverwriteNothing)
{
    SMP::CardC card(CDT::FIL::PathMapC::getRoot(1));
    const auto file = card.GetRoot() / "Data/XML/quay.xml";
    card.AddFile("Data/XML/quay.xml", "the user's own");
    EXPECT_FALSE(SMP::Lay("test-quay"));
    EXPECT_EQ(fs::file_size(file), 14u);
    EXPECT_TRUE(card.GetJobs().ListDatabases().empty());

    fs::remove(file);
    EXPECT_TRUE(SMP::Lay("test-quay"));
    EXPECT_EQ(fs::file_size(file), 7u);
    const auto jobs = card.GetJobs().ListDatabases();
    ASSERT_EQ(jobs.size(), 1u);
    EXPECT_EQ(jobs[0].info.GetSubKind(), 1);

    fs::remove(file);
    fs::rename(card.GetRoot() / "Job/Quay.job", card.GetRoot() / "Job/Other.job");
    EXPECT_FALSE(SMP::Lay("test-quay"));

    EXPECT_THROW(SMP::Lay("test-broken"), std::runtime_error);
    EXPECT_FALSE(fs::exists(card.GetRoot() / "Data/half.txt"));
    EXPECT_THROW(SMP::Lay("none"), std::runtime_error);
}
} // namespace
