#include "Jobstore/PointQueries.h"

#include "Jobstore/Test/Fixture.h"

#include <optional>

namespace ODM {
namespace {
using RankT = PointRankT;
enum FateT { FT_Used, FT_LeftOut, FT_Deleted, FT_NotAveraged };

struct RecordT {
    long coordinateClass;
    FateT fate = FT_Used;
    RankT rank = RankT::Place;
};

constexpr long CTRL = SDI::PositionC::CC_Control;
constexpr long AVGE = SDI::PositionC::CC_Averaged;
constexpr long MEAS = SDI::PositionC::CC_Measured;
constexpr long REF = 25;
constexpr long NONE = 50;
} // namespace

class PointQueriesTest : public JobTest {
protected:
    // In the order of time
    std::vector<DbTechnicalPointRefC> Store(const StringC& id, const std::vector<RecordT>& records)
    {
        std::vector<DbTechnicalPointRefC> points;
        for (const RecordT& record : records) {
            DbTechnicalPointC* const point =
                AddPoint(m_oJob, id, static_cast<double>(points.size()), 0, record.coordinateClass);
            point->SetTimeStamp(100.0 + static_cast<double>(points.size()));
            SetRank(*point, record.rank);
            point->ModifyStatus(record.fate == FT_Deleted, 0);
            if (record.fate == FT_NotAveraged)
                point->ModifyAveragingStatus(NOT_AVERAGED, 0);
            else
                SetUsed(*point, record.fate != FT_LeftOut);
            points.emplace_back(point);
        }
        return points;
    }

    DbTransactionC m_oTransaction;
};

TEST_F(PointQueriesTest, AnyRecordOfAPointLeadsToTheOneThatCounts)
{
    constexpr int GONE = -1;
    const struct {
        const wchar_t* id;
        std::vector<RecordT> records;
        int main;            // for whoever keeps a place, or a deleted record of one
        int mainOfPegs = -2; // for whoever keeps a peg
    } cases[] = {
        {L"once", {{MEAS}}, 0},
        {L"twice", {{MEAS}, {MEAS}, {AVGE}}, 2},
        {L"mean deleted", {{MEAS, FT_LeftOut}, {MEAS}, {AVGE, FT_Deleted}}, 1},
        {L"not averaged", {{MEAS}, {MEAS}}, 1},
        {L"newest left out", {{MEAS}, {MEAS}, {MEAS, FT_LeftOut}}, 1},
        {L"traverse", {{MEAS}, {MEAS, FT_NotAveraged}}, 1},
        {L"one left out", {{MEAS, FT_LeftOut}, {REF}}, 0},
        {L"typed later", {{MEAS}, {MEAS}, {AVGE}, {CTRL}, {MEAS}}, 3},
        {L"first deleted", {{MEAS, FT_Deleted}, {MEAS}}, 1},
        {L"all deleted", {{MEAS, FT_Deleted}, {CTRL, FT_Deleted}}, GONE},
        {L"direction", {{MEAS}, {NONE}}, 0},
        {L"staked", {{CTRL}, {MEAS, FT_Used, RankT::Peg}, {MEAS, FT_LeftOut, RankT::Peg}}, 0, 1},
        {L"pegs averaged",
         {{MEAS}, {MEAS, FT_Used, RankT::Peg}, {MEAS, FT_Used, RankT::Peg}, {AVGE, FT_Used, RankT::Peg}},
         0,
         3},
        {L"peg alone", {{CTRL, FT_Deleted}, {MEAS, FT_Used, RankT::Peg}}, 1, 1},
        {L"peg deleted", {{CTRL}, {MEAS, FT_Deleted, RankT::Peg}}, 0, 0},
        {L"backsight", {{MEAS}, {MEAS, FT_NotAveraged, RankT::Sighting}}, 0},
    };
    m_oTransaction.Begin();
    std::map<unsigned long, unsigned long> expected;
    std::vector<unsigned long> all;
    for (const auto& point : cases) {
        SCOPED_TRACE(UTL::ToUtf8(point.id));
        const auto records = Store(point.id, point.records);
        const auto get = [&](int index) { return index < 0 ? DbTechnicalPointRefC() : records.at(index); };
        for (std::size_t i = 0; i < records.size(); ++i) {
            const auto main = get(point.records[i].rank == RankT::Peg ? point.mainOfPegs : point.main);
            EXPECT_EQ(FindMain(records[i]), main) << i;
            all.push_back(records[i].GetUniqueId());
            if (!main.IsNull())
                expected[all.back()] = main.GetUniqueId();
        }
        EXPECT_EQ(DbTechnicalPointExtentC(&m_oJob)
                      .Select(DbTechPointIdFilterC(point.id) && DbTechPointMainFilterC())
                      .GetElement(),
                  get(point.main));
    }
    std::map<unsigned long, unsigned long> found;
    ReadMains(m_oJob, all, [&](unsigned long kept, const PointRowT& main) { found[kept] = main.id; });
    EXPECT_EQ(found, expected);
}

TEST_F(PointQueriesTest, FindsAPointThatWasRenamedAfterItsRecordWasDeleted)
{
    m_oTransaction.Begin();
    const DbAbstractPointRefC corner = DbAbstractPointC::CreateAbstractPoint(&m_oJob);
    corner->SetPointId(L"1");
    const auto measure = [&](double north) {
        const DbTechnicalPointRefC point = AddPoint(m_oJob, L"", north);
        point->SetAbstractPoint(corner);
        return point;
    };
    const auto first = measure(10);
    const auto again = measure(12);
    first->ModifyStatus(DbTechnicalPointC::TPS_Deleted, 0);
    m_oTransaction.Commit();
    m_oTransaction.Begin();
    corner->SetPointId(L"2");
    EXPECT_EQ(FindMain(first), again);
    Store(L"1", {{CTRL}});
    EXPECT_EQ(FindMain(first), again);
    ReadMains(m_oJob, {first.GetUniqueId()}, [&](unsigned long, const PointRowT& main) {
        EXPECT_EQ(main.pointId, "2");
        EXPECT_EQ(main.position.GetNorth(), 12);
    });
}

TEST_F(PointQueriesTest, PointsWithoutAnIdAreNotOne)
{
    m_oTransaction.Begin();
    const auto nameless = Store(L"", {{MEAS}, {MEAS}, {MEAS, FT_Deleted}});
    EXPECT_EQ(FindMain(nameless[0]), nameless[0]);
    EXPECT_EQ(FindMain(nameless[1]), nameless[1]);
    EXPECT_TRUE(FindMain(nameless[2]).IsNull());
    EXPECT_TRUE(FindMain({}).IsNull());
}

// Each record is asked in its own job, and one that was removed from it stands for nothing.
TEST_F(PointQueriesTest, ANamesakeInAnotherJobNeverCounts)
{
    CreateJob(L"Office");
    DbDatabaseC office;
    Open(office, "Office");
    m_oTransaction.Begin();
    const auto here = Store(L"P", {{MEAS}, {MEAS}});
    const DbTechnicalPointRefC there = AddPoint(office, L"P", 50, 0, CTRL);
    EXPECT_EQ(FindMain(here[0]), here[1]);
    EXPECT_EQ(FindMain(there), there);
    auto removed = here[1];
    removed.DeleteObject();
    EXPECT_TRUE(FindMain(here[1]).IsNull());
    EXPECT_EQ(FindMain(here[0]), here[0]);
    m_oTransaction.Abort();
    office.Close();
}
} // namespace ODM
