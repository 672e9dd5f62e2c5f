#include "Jobstore/Test/Fixture.h"
#include "Toolbox/Observer.h"

#include <gmock/gmock.h>
#include <thread>

namespace ODM {
using TransactionTest = JobTest;

TEST_F(TransactionTest, NothingOfAnAbortedOneIsInTheJob)
{
    const DbTechnicalPointRefC point = StorePoint(L"1");
    {
        DbTransactionC transaction;
        transaction.Begin();
        AddPoint(m_oJob, L"2");
        point->GetAbstractPoint()->SetPointId(L"changed");
    }
    EXPECT_EQ(GetPointIds(), IdsT{L"1"});
}

TEST_F(TransactionTest, AnInnerAbortTakesBackOnlyItsOwn)
{
    const DbTechnicalPointRefC first = StorePoint(L"1", 1);
    DbTransactionC outer;
    outer.Begin();
    DbTechnicalPointC* held = first.Ptr();
    held->SetTimeStamp(5);
    AddPoint(m_oJob, L"outer");
    DbTechnicalPointRefC lost;
    {
        DbTransactionC inner;
        inner.Begin();
        held->SetTimeStamp(6);
        lost = AddPoint(m_oJob, L"lost");
        DbAbstractPointRefC(held->GetAbstractPoint()).DeleteObject();
        EXPECT_FALSE(first.IsInDB());
    }
    EXPECT_TRUE(first.IsInDB());
    EXPECT_EQ(held->GetTimeStamp(), 5);
    EXPECT_FALSE(lost.IsInDB());
    EXPECT_EQ(GetError([&] { lost->GetStatus(); }), DbErrorC::EK_RecordDeleted);
    {
        DbTransactionC inner;
        inner.Begin();
        AddPoint(m_oJob, L"inner");
        inner.Commit();
    }
    outer.Commit();
    EXPECT_EQ(GetPointIds(), (IdsT{L"1", L"outer", L"inner"}));
    EXPECT_FALSE(lost.IsInDB()) << "its id was given to another record";
}

TEST_F(TransactionTest, WritingInsideAReadingOneIsFinal)
{
    const DbTechnicalPointRefC point = StorePoint(L"1");
    DbTransactionC reading;
    reading.Begin(false, true);
    EXPECT_EQ(point->GetStatus(), 0UL);
    EXPECT_EQ(GetError([&] { point->ModifyStatus(4, 0); }), DbErrorC::EK_ReadTransaction);
    {
        DbTransactionC writing;
        writing.Begin(true, false);
        point->ModifyStatus(8, 0);
        AddPoint(m_oJob, L"2");
        writing.Commit();
    }
    EXPECT_EQ(point->GetStatus(), 8UL);
    reading.Abort();
    EXPECT_EQ(GetPointIds(), (IdsT{L"1", L"2"}));
}

TEST_F(TransactionTest, AReaderSeesTheOldStateUntilItTurnsToWriting)
{
    const DbTechnicalPointRefC point = StorePoint(L"1");
    DbTransactionC transaction;
    transaction.Begin(false, false);
    EXPECT_EQ(point->GetTimeStamp(), 0);
    std::thread([&] {
        DbTransactionC other;
        other.Begin();
        point->SetTimeStamp(7);
        other.Commit();
    }).join();
    EXPECT_EQ(point->GetTimeStamp(), 0);
    point->ModifyStatus(4, 0);
    EXPECT_EQ(point->GetTimeStamp(), 7) << "the other task's change would be overwritten";
    transaction.Commit();
    transaction.Begin(false, true);
    EXPECT_EQ(point->GetTimeStamp(), 7);
    EXPECT_EQ(point->GetStatus(), 4UL);
}

TEST_F(TransactionTest, CopiesAPointIntoAnotherJob)
{
    const DbTechnicalPointRefC source = StorePoint(L"1", 12, 34);
    CreateJob(L"Quay");
    DbDatabaseC quay;
    Open(quay, "Quay");
    DbTransactionC transaction;
    transaction.Begin();
    source->GetGenericResult()->FW_setVariantIntern("Depth", {DbVariantC::VT_Double, 3.5});
    DbTechnicalPointC* copy = DbTechnicalPointC::CreateTechnicalPoint(&quay, source.Ptr());
    EXPECT_TRUE(copy->GetAbstractPoint().IsNull());
    EXPECT_EQ(GetError([&] { copy->SetAbstractPoint(source->GetAbstractPoint()); }), DbErrorC::EK_ForeignReference);
    transaction.Commit();

    transaction.Begin(false, true);
    const DbTechnicalPointRefC stored = DbTechnicalPointExtentC(&quay).SetupIterator().GetElement();
    EXPECT_EQ(stored->GetPosition().GetEast(), 34);
    DbVariantC depth;
    EXPECT_TRUE(stored->GetGenericResult()->GetVariant("Depth", depth));
    EXPECT_EQ(depth.GetDoubleVal(), 3.5);
}

TEST_F(TransactionTest, TellsWrongUse)
{
    const DbTechnicalPointRefC point = StorePoint(L"1");
    DbTransactionC transaction;
    EXPECT_EQ(GetError([&] { transaction.Commit(); }), DbErrorC::EK_NoTransaction);
    EXPECT_EQ(GetError([&] { point->GetStatus(); }), DbErrorC::EK_NoTransaction);
    transaction.Abort();
    transaction.Begin();
    EXPECT_EQ(GetError([&] { transaction.Begin(); }), DbErrorC::EK_InvalidArgument);
    EXPECT_EQ(GetError([&] { DbTechnicalPointRefC()->GetStatus(); }), DbErrorC::EK_NullReference);
    EXPECT_EQ(GetError([&] { point->GetAbstractPoint()->SetPointId(L"12345678901234567"); }),
              DbErrorC::EK_InvalidArgument);
    EXPECT_EQ(DbTransactionC::Current(), &transaction);
    transaction.Abort();
    m_oJob.Close();
    transaction.Begin();
    EXPECT_FALSE(point.IsInDB());
    EXPECT_EQ(GetError([&] { point->GetStatus(); }), DbErrorC::EK_DatabaseClosed);
}

TEST_F(TransactionTest, WritersOfOneJobTakeTurns)
{
    constexpr int TASKS = 4;
    constexpr int POINTS = 25;
    std::vector<std::thread> tasks;
    for (int task = 0; task < TASKS; ++task)
        tasks.emplace_back([this] {
            for (int i = 0; i < POINTS; ++i) {
                DbTransactionC transaction;
                transaction.Begin(true, false);
                DbJobC& job = *m_oJob.GetJobObject();
                job.SetAveragingLimitPos(job.GetAveragingLimitPos() + 1);
                AddPoint(m_oJob, L"P");
                transaction.Commit();
            }
        });
    for (std::thread& task : tasks)
        task.join();
    DbTransactionC transaction;
    transaction.Begin(false, true);
    EXPECT_NEAR(m_oJob.GetJobObject()->GetAveragingLimitPos(), DbJobC::LIMIT_POSITION + TASKS * POINTS, 1e-9);
    EXPECT_EQ(DbTechnicalPointExtentC(&m_oJob).GetCount(), static_cast<unsigned long>(TASKS * POINTS));
}

TEST_F(TransactionTest, TellsEveryDatabaseOnTheFileWhatChanged)
{
    DbDatabaseC second;
    Open(second, "Harbour");
    std::vector<std::pair<unsigned short, unsigned long>> events;
    OBS::ObserverC observer([&](unsigned short event, unsigned long id) { events.emplace_back(event, id); },
                            OBS::UM_DIRECT);
    observer.Attach(second.GetSubject());

    const DbTechnicalPointRefC point = StorePoint(L"1");
    const unsigned long id = point.GetUniqueId();
    EXPECT_THAT(events,
                testing::ElementsAre(testing::Pair(RK_AbstractPoint, id - 1), testing::Pair(RK_TechnicalPoint, id)));
    events.clear();

    DbTransactionC transaction;
    transaction.Begin();
    AddPoint(m_oJob, L"2");
    AddPoint(m_oJob, L"3");
    {
        DbTransactionC inner;
        inner.Begin();
        DbCodeGroupC::CreateCodeGroup(&m_oJob);
    }
    EXPECT_TRUE(events.empty());
    transaction.Commit();
    EXPECT_THAT(events, testing::ElementsAre(testing::Pair(RK_AbstractPoint, 0), testing::Pair(RK_TechnicalPoint, 0)));
    events.clear();

    transaction.Begin();
    AddPoint(m_oJob, L"4");
    transaction.Abort();
    EXPECT_TRUE(events.empty());
}
} // namespace ODM
