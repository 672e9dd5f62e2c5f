#include "Jobstore/DbRecord.h"
#include "Jobstore/Test/Fixture.h"

namespace ODM {
namespace {
using V = DbVariantC;
enum class MethodT { Single = 1, Double = 4 };

struct SetAccessorC : DbRecordC {
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return "Set"; }

    LengthT Tolerance{this, "_Tolerance", 0.01};
    KeyT<MethodT, unsigned char> Method{this, "_Method", MethodT::Single};
    KeyT<bool> Used{this, "Statistics Used", true, Initially(false)};
    AsciiT Status{this, "Status", "open", NotInitially};
    IndexedT<PointT> Target{this, "_Target%dRef"};
};

struct RoundAccessorC : SetAccessorC {
    using SetAccessorC::SetAccessorC;
    AngleT Spread{this, "_Spread"};
    TextT Operator{this, "_Operator"};
};

std::pair<long, long> GetKinds(const DbGenericResultC& record, const char* key)
{
    const V& value = record.GetValues().at(key);
    return {value.GetValueType(), value.GetPhysicalQuantityKind()};
}

TEST(DeclaredKeys, ReadAsTheirDefaultUntilWrittenAndStartAsDeclared)
{
    DbGenericResultC record;
    RoundAccessorC round(&record);
    EXPECT_EQ(round.Tolerance.Get(), 0.01);
    EXPECT_FALSE(round.Tolerance.Find());
    EXPECT_TRUE(round.Used);

    round.InitDefaults();
    EXPECT_EQ(record.GetName(), "Set");
    EXPECT_EQ(record.GetValues().size(), 5u);
    EXPECT_FALSE(round.Used);
    EXPECT_FALSE(round.Status.Exists());
    EXPECT_EQ(round.Status.Get(), "open");
    EXPECT_EQ(GetKinds(record, "_Tolerance"), std::pair(8L, 1L));
    EXPECT_EQ(GetKinds(record, "_Method"), std::pair(2L, 0L));
    EXPECT_EQ(GetKinds(record, "Statistics Used"), std::pair(11L, 0L));
    EXPECT_EQ(GetKinds(record, "_Spread"), std::pair(8L, 9L));
    EXPECT_EQ(GetKinds(record, "_Operator"), std::pair(9L, 0L));

    round.Used.Remove();
    EXPECT_TRUE(round.Used);
    EXPECT_THROW(RoundAccessorC().Spread = 1, DbErrorC);
}

TEST_F(JobTest, DeclaredKeysComeBackFromTheFile)
{
    const auto point = StorePoint(L"A");
    DbTransactionC transaction;
    transaction.Begin(true, false);
    RoundAccessorC written;
    written.AttachApplResult(DbApplicationC::CreateApplication(&m_oJob));
    written.Method = MethodT::Double;
    written.Operator = L"Jürg";
    written.Spread = written.Tolerance;
    written.Target[12] = point;
    transaction.Commit();
    m_oJob.Close();
    Open(m_oJob, "Harbour");

    transaction.Begin(false, true);
    RoundAccessorC read;
    for (const DbApplicationRefC& application : DbApplicationExtentC(&m_oJob).SetupIterator())
        read.AttachApplResult(application.Ptr());
    EXPECT_EQ(read.Method.Get(), MethodT::Double);
    EXPECT_EQ(read.Operator.Get(), L"Jürg");
    EXPECT_EQ(read.Spread.Get(), 0.01);
    EXPECT_EQ(GetKinds(*read.GetGenericResult(), "_Target12Ref").first, 12);
    EXPECT_EQ(read.Target[12].Get()->GetAbstractPoint()->GetPointId(), L"A");
    EXPECT_TRUE(read.Target[1].Get().IsNull());
}
} // namespace
} // namespace ODM
