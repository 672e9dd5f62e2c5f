#include "Jobstore/PointRank.h"
#include "Jobstore/Test/Fixture.h"

#include <numeric>

namespace ODM {
class ExtentTest : public JobTest {
protected:
    // Points 0 … count-1 with time stamps that fall, and names of which many are equal
    void StoreMany(int count)
    {
        DbTransactionC transaction;
        transaction.Begin();
        for (int i = 0; i < count; ++i) {
            DbTechnicalPointC* point = AddPoint(m_oJob, std::to_wstring(i % 7), i, 0, i % 2 ? 35 : 15);
            point->SetTimeStamp(1000 - i / 3);
        }
        transaction.Commit();
    }

    std::vector<double> GetNorthings(DbTechnicalPointIteratorC it)
    {
        std::vector<double> northings;
        for (const DbTechnicalPointRefC& point : it)
            northings.push_back(point->GetPosition().GetNorth());
        return northings;
    }
};

// Longer than several pages, with many equal keys
TEST_F(ExtentTest, WalksInTheOrderOfTheCriterionBothWays)
{
    constexpr int COUNT = 1000;
    StoreMany(COUNT);
    DbTransactionC transaction;
    transaction.Begin(false, true);
    const DbTechnicalPointExtentC points(&m_oJob);
    EXPECT_EQ(points.GetCount(), static_cast<unsigned long>(COUNT));

    for (const long criterion : {0, 1, 2}) {
        std::vector<double> expected(COUNT);
        for (int i = 0; i < COUNT; ++i)
            expected[static_cast<std::size_t>(i)] = i;
        std::stable_sort(expected.begin(), expected.end(), [=](double a, double b) {
            const int i = static_cast<int>(a);
            const int j = static_cast<int>(b);
            return criterion == 1 ? i % 7 < j % 7 : criterion == 2 && i / 3 > j / 3;
        });
        DbTechnicalPointIteratorC it = points.SetupIterator({SO_Ascending, criterion});
        EXPECT_EQ(GetNorthings(it), expected) << criterion;

        // A list of ids gives the same; it is walked backwards too.
        it = points.Select(DbTechPointUniqueIdFilterC(points.GetUniqueIds(DbTechPointStatusFilterC(0, 0))),
                           {SO_Ascending, criterion});
        EXPECT_EQ(GetNorthings(it), expected) << criterion;

        std::vector<double> backwards;
        for (it.Reset(true); it.Not_done(); it.StepBack())
            backwards.push_back(it.GetElement()->GetPosition().GetNorth());
        std::reverse(expected.begin(), expected.end());
        EXPECT_EQ(backwards, expected) << criterion;
        EXPECT_EQ(GetNorthings(points.SetupIterator({SO_Descending, criterion})), expected) << criterion;
    }
}

TEST_F(ExtentTest, AnIteratorOutlivesTransactionsAndDeletions)
{
    StoreMany(600);
    DbTransactionC transaction;
    transaction.Begin();
    DbTechnicalPointIteratorC it = DbTechnicalPointExtentC(&m_oJob).SetupIterator();
    std::size_t met = 0;
    for (int i = 0; it.Not_done(); it.Advance(), ++i) {
        if (i % 50 == 49) {
            transaction.Commit();
            transaction.Begin();
        }
        DbTechnicalPointRefC point = it.GetElement();
        ASSERT_FALSE(point.IsNull());
        EXPECT_EQ(point->GetPosition().GetNorth(), i);
        point.DeleteObject();
        EXPECT_TRUE(it.GetElement().IsNull());
        ++met;
    }
    EXPECT_EQ(met, 600U);
    EXPECT_TRUE(DbTechnicalPointExtentC(&m_oJob).IsEmpty());
}

// Some go to the front, some go at all, and others come behind, at the ends of pages too.
TEST_F(ExtentTest, AWalkMeetsOnceWhateverStaysInItsPlace)
{
    DbTransactionC transaction;
    transaction.Begin();
    for (int id = 1000; id < 1600; ++id)
        AddPoint(m_oJob, std::to_wstring(id));
    std::vector<int> met;
    for (DbTechnicalPointIteratorC it = DbTechnicalPointExtentC(&m_oJob).SetupIterator({SO_Ascending, 1});
         it.Not_done(); it.Advance())
    {
        transaction.Commit();
        transaction.Begin();
        DbTechnicalPointRefC point = it.GetElement();
        const int id = std::stoi(point->GetAbstractPoint()->GetPointId());
        met.push_back(id);
        if (id % 2 == 0)
            point->GetAbstractPoint()->SetPointId(std::to_wstring(id - 1000));
        else if (id % 3 == 0)
            point.DeleteObject();
        if (id < 1600)
            AddPoint(m_oJob, std::to_wstring(id + 1000));
    }
    std::vector<int> expected(1200);
    std::iota(expected.begin(), expected.begin() + 600, 1000);
    std::iota(expected.begin() + 600, expected.end(), 2000);
    EXPECT_EQ(met, expected);
}

TEST_F(ExtentTest, FiltersPoints)
{
    DbTransactionC transaction;
    transaction.Begin();
    const DbApplicationRefC survey = DbApplicationC::CreateApplication(&m_oJob);
    AddPoint(m_oJob, L"1", 10, 0, 15);
    AddPoint(m_oJob, L"1", 20, 0, 35)->SetCreatorApplication(survey);
    AddPoint(m_oJob, L"2", 30, 0, 50);
    AddPoint(m_oJob, L"2'; DROP TABLE", 40, 0, 35)->ModifyStatus(1, 0);
    DbTechnicalPointC* nameless = DbTechnicalPointC::CreateTechnicalPoint(&m_oJob);
    nameless->SetPosition(SDI::PositionC(SDI::WGS84_GEODETIC, {50, 0, 0}));

    const DbTechnicalPointExtentC points(&m_oJob);
    const auto select = [&](const DbFilterT<DbTechnicalPointC>& filter) { return GetNorthings(points.Select(filter)); };
    using V = std::vector<double>;
    EXPECT_EQ(select(DbTechPointIdFilterC(L"1")), (V{10, 20}));
    EXPECT_EQ(select(DbTechPointIdFilterC(L"1", true) && DbTechPointStatusFilterC(0, 1)), (V{30, 50}));
    EXPECT_EQ(select(DbTechPointIdFilterC(L"2'; DROP TABLE")), (V{40}));
    EXPECT_EQ(select(DbTechPointCoordinateClassFilterC(CCF_Control | CCF_None)), (V{10, 30}));
    EXPECT_EQ(select(DbTechPointCoordinateClassFilterC(SDI::PositionC::CC_Measured)), (V{20, 40}));
    EXPECT_EQ(select(DbTechPointCoordinateClassFilterC(CCF_Any)).size(), 5U);
    EXPECT_EQ(select(DbTechPointApplicationFilterC(survey)), (V{20}));
    EXPECT_EQ(select(DbTechPointCoordinateSystemFilterC(SDI::WGS84_GEODETIC, false, false, true)), (V{50}));
    DbTechnicalPointFilterListC any(true);
    EXPECT_EQ(select(any).size(), 5U);
    any.AppendFilter(DbTechPointIdFilterC(L"2"));
    any.AppendFilter(DbTechPointStatusFilterC(1, 0));
    EXPECT_EQ(select(any), (V{30, 40}));

    const DbTechPointDistanceFilterC near(SDI::LOCAL_GRID, {31, 1, 0});
    EXPECT_EQ(GetNorthings(points.Select(near, {SO_Ascending, 4})), (V{30, 40, 20, 10}));
    EXPECT_EQ(GetNorthings(points.Select(near && DbTechPointStatusFilterC(0, 1), {SO_Descending, 4})), (V{10, 20, 30}));
    EXPECT_EQ(points.GetUniqueIds(DbTechPointIdFilterC(L"1"), {SO_Descending, 0}).size(), 2U);
}

TEST_F(ExtentTest, FiltersPointsAsSurveyorsAsk)
{
    DbTransactionC transaction;
    transaction.Begin();
    AddPoint(m_oJob, L"A1", 10, 0, 35)->SetTimeStamp(100);
    AddPoint(m_oJob, L"A1", 20, 0, 30)->SetTimeStamp(101);
    AddPoint(m_oJob, L"a2", 30, 0, 25)->SetTimeStamp(102);
    AddPoint(m_oJob, L"a2", 40, 3, 35)->SetTimeStamp(103);
    AddPoint(m_oJob, L"B_1", 50, 0, 15)->SetTimeStamp(104);
    AddPoint(m_oJob, L"B_1", 60, 0, 15)->SetTimeStamp(104);
    AddPoint(m_oJob, L"B_1", 70, 0, 15)->ModifyStatus(1, 0);
    AddPoint(m_oJob, L"Ä1", 80, 0, 15);
    AddPoint(m_oJob, L"äж", 90, 0, 15);

    const DbTechnicalPointExtentC points(&m_oJob);
    const auto select = [&](const DbFilterT<DbTechnicalPointC>& filter) { return GetNorthings(points.Select(filter)); };
    using V = std::vector<double>;
    EXPECT_EQ(select(DbTechPointMainFilterC()), (V{20, 40, 60, 80, 90}));
    EXPECT_EQ(select(DbTechPointIdRangeFilterC(L"a1", L"A2")), (V{10, 20, 30, 40}));
    EXPECT_EQ(select(DbTechPointIdRangeFilterC(L"b", L"b_9")), (V{50, 60, 70}));
    EXPECT_EQ(select(DbTechPointIdWildcardFilterC(L"A?")), (V{10, 20, 30, 40}));
    EXPECT_EQ(select(DbTechPointIdWildcardFilterC(L"*_*")), (V{50, 60, 70}));
    EXPECT_EQ(select(DbTechPointIdWildcardFilterC(L"ä*")), (V{80, 90}));
    EXPECT_EQ(select(DbTechPointIdWildcardFilterC(L"?Ж*")), (V{90}));
    EXPECT_EQ(select(DbTechPointTimeFilterC(101, 102)), (V{20, 30}));
    EXPECT_EQ(select(DbTechPointRadiusFilterC(SDI::LOCAL_GRID, {36, 0, 0}, 6)), (V{30, 40}));
    const auto ids = points.GetUniqueIds(DbTechPointIdFilterC(L"a2"));
    EXPECT_EQ(select(DbTechPointUniqueIdFilterC(ids)), (V{30, 40}));
    EXPECT_EQ(select(DbTechPointUniqueIdFilterC({})), V{});
}

// Whatever was stored last
TEST_F(ExtentTest, APegNeverStandsForThePointThatItWasSetOutFrom)
{
    using T = PointRankT;
    const struct {
        const wchar_t* id;
        std::vector<std::pair<long, T>> positions; // class and rank, in the order of storing
        double main;                               // its place among them
    } cases[] = {
        {L"surveyed", {{35, T::Place}, {35, T::Peg}, {30, T::Peg}, {35, T::Sighting}}, 0},
        {L"averaged", {{35, T::Place}, {35, T::Place}, {30, T::Place}, {30, T::Peg}}, 2},
        {L"of another job", {{35, T::Peg}, {35, T::Peg}, {30, T::Peg}}, 2},
        {L"surveyed later", {{35, T::Peg}, {35, T::Sighting}, {35, T::Place}}, 2},
        {L"direction first", {{50, T::Place}, {35, T::Sighting}}, 1},
    };
    DbTransactionC transaction;
    transaction.Begin();
    for (const auto& point : cases) {
        for (std::size_t i = 0; i < point.positions.size(); ++i) {
            DbTechnicalPointC* position =
                AddPoint(m_oJob, point.id, static_cast<double>(i), 0, point.positions[i].first);
            SetRank(*position, point.positions[i].second);
            position->SetTimeStamp(static_cast<double>(i));
        }
        EXPECT_EQ(GetNorthings(DbTechnicalPointExtentC(&m_oJob).Select(DbTechPointIdFilterC(point.id) &&
                                                                       DbTechPointMainFilterC())),
                  std::vector<double>{point.main})
            << UTL::ToUtf8(point.id);
    }
}

TEST_F(ExtentTest, ListsAndRangesFollowTheNumbersInIds)
{
    DbTransactionC transaction;
    transaction.Begin();
    for (const wchar_t* id : {L"A10", L"10", L"b1", L"3", L"A2", L"20", L"a3", L"100", L"2"})
        AddPoint(m_oJob, id);
    transaction.Commit();
    EXPECT_EQ(GetPointIds({SO_Ascending, 1}), (IdsT{L"2", L"3", L"10", L"20", L"100", L"A2", L"a3", L"A10", L"b1"}));
    transaction.Begin(false, true);
    const auto range = [&](const wchar_t* from, const wchar_t* to) {
        IdsT ids;
        for (const DbTechnicalPointRefC& point :
             DbTechnicalPointExtentC(&m_oJob).Select(DbTechPointIdRangeFilterC(from, to), {SO_Ascending, 1}))
            ids.push_back(point->GetAbstractPoint()->GetPointId());
        return ids;
    };
    EXPECT_EQ(range(L"1", L"20"), (IdsT{L"2", L"3", L"10", L"20"}));
    EXPECT_EQ(range(L"a2", L"a10"), (IdsT{L"A2", L"a3", L"A10"}));
}

TEST_F(ExtentTest, FindsTheFirstAndWalksOn)
{
    DbTransactionC transaction;
    transaction.Begin();
    DbApplicationC* application = DbApplicationC::CreateApplication(&m_oJob);
    for (const char* role : {"Target 2", "Backsight", "Target 1", "Target 3"}) {
        DbPointResultC* result = DbPointResultC::CreatePointResult(&m_oJob);
        result->SetApplication(application);
        result->SetRoleName(role);
    }
    DbPointResultC::CreatePointResult(&m_oJob)->SetRoleName("Target 0"); // of no application

    DbPointResultC pattern;
    pattern.SetApplication(application);
    pattern.SetRoleName("Target");
    const auto walk = [&](long order, long compare) {
        std::vector<std::string> roles;
        DbPointResultIteratorC it;
        if (DbPointResultExtentC(&m_oJob).Find(it, pattern, {order, 2}, compare))
            for (const DbPointResultRefC& result : it)
                roles.push_back(result->GetRoleName());
        return roles;
    };
    using R = std::vector<std::string>;
    EXPECT_EQ(walk(SO_Ascending, CT_GreaterEqual), (R{"Target 1", "Target 2", "Target 3"}));
    EXPECT_EQ(walk(SO_Ascending, CT_Equal), R{});
    EXPECT_EQ(walk(SO_Descending, CT_Less), (R{"Backsight", "Target 0"}));
    pattern.SetRoleName("Target 2");
    EXPECT_EQ(walk(SO_Ascending, CT_Equal), (R{"Target 2", "Target 3"}));
    EXPECT_EQ(application->GetPointResultSet()->GetCount(), 4UL);
    EXPECT_TRUE(application->HasPointResults());
    EXPECT_EQ(application->GetWMXMeasurementSet(), nullptr);
}

TEST_F(ExtentTest, StopsALongSelectionWhenAsked)
{
    StoreMany(5000);
    struct ImpatientT : DbAbortTesterI {
        bool IsAborted() override { return true; }
    } impatient;
    DbTransactionC transaction;
    transaction.Begin(false, true);
    const DbTechnicalPointExtentC points(&m_oJob);
    EXPECT_FALSE(points.Select(DbTechPointStatusFilterC(2, 0), {}, &impatient).Not_done());
    EXPECT_TRUE(points.SetupIterator().Not_done());
}
} // namespace ODM
