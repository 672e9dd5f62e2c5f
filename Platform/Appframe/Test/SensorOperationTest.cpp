#include "Appframe/Measuring/SensorOperation.h"

#include <gtest/gtest.h>

namespace {
using OperationT = ABL::SensorOperationI;

// An operation whose sensor answers when the test says so.
class SearchC : public OperationT {
public:
    explicit SearchC(unsigned long id) : OperationT(id) {}

    void Answer(RetCodeT code)
    {
        SetResult(code == RC_OK ? SOR_Success : SOR_Fail);
        ProcessSensorNotification(0, code);
    }

    // One value of a measurement that goes on
    void Report() { NotifyProcedure(NC_ON_SUCCESS, GetId()); }
};

class SensorProcedure : public testing::Test {
protected:
    SearchC& Add(ABL::SensorProcedureC& procedure, unsigned long id)
    {
        auto operation = std::make_unique<SearchC>(id);
        auto& added = *operation;
        procedure.AddOperation(std::move(operation));
        return added;
    }

    void Observe(ABL::SensorProcedureC& procedure) { m_oObserver.Attach(procedure.GetSubject()); }

    using EventsT = std::vector<std::pair<unsigned short, unsigned long>>;
    EventsT m_vecEvents;
    OBS::ObserverC m_oObserver{[this](unsigned short event, unsigned long id) { m_vecEvents.emplace_back(event, id); }};
};

TEST_F(SensorProcedure, RunsAllInTurnAndEndsAtTheFirstFailure)
{
    ABL::SensorProcedureC procedure(0, 0);
    auto& search = Add(procedure, 2);
    auto& distance = Add(procedure, 1);
    Observe(procedure);

    procedure.Start();
    EXPECT_FALSE(distance.IsStarted());
    search.Answer(RC_OK);
    ASSERT_TRUE(distance.IsStarted());
    distance.Answer(CPI::RC_TIME_OUT);

    EXPECT_FALSE(procedure.IsStarted());
    EXPECT_EQ(procedure.GetReturnValue(), CPI::RC_TIME_OUT);
    EXPECT_EQ(m_vecEvents, (EventsT{{OperationT::NC_ON_START, 2},
                                    {OperationT::NC_ON_SUCCESS, 2},
                                    {OperationT::NC_ON_START, 1},
                                    {OperationT::NC_ON_FAIL, 1}}));
}

TEST_F(SensorProcedure, KeepsAFailureToItselfThatTheNextOperationMakesGood)
{
    ABL::SensorProcedureC procedure(1, 0);
    auto& fine = Add(procedure, 3);
    auto& search = Add(procedure, 2);
    Observe(procedure);

    procedure.Start();
    fine.Answer(CPI::RC_FAILED);
    search.Answer(RC_OK);

    EXPECT_EQ(procedure.GetResult(), OperationT::SOR_Success);
    EXPECT_EQ(m_vecEvents,
              (EventsT{{OperationT::NC_ON_START, 3}, {OperationT::NC_ON_START, 2}, {OperationT::NC_ON_SUCCESS, 2}}));
}

TEST_F(SensorProcedure, RetryRepeatsWhatFailedAndGoesOnFromThere)
{
    ABL::SensorProcedureC procedure(0, 0);
    auto inner = std::make_unique<ABL::SensorProcedureC>(1, 9);
    auto& search = Add(*inner, 2);
    procedure.AddOperation(std::move(inner));
    auto& distance = Add(procedure, 1);

    procedure.Start();
    search.Answer(CPI::RC_FAILED);
    ASSERT_FALSE(procedure.IsStarted());
    procedure.Retry();
    ASSERT_TRUE(search.IsStarted());
    search.Answer(RC_OK);

    EXPECT_TRUE(distance.IsStarted());
    EXPECT_EQ(procedure.GetOperation(2), &search);
    EXPECT_EQ(procedure.GetRunningOperation(), &distance);
}

TEST_F(SensorProcedure, StaysOnAMeasurementThatGoesOnUntilItIsStopped)
{
    ABL::SensorProcedureC procedure(0, 0);
    auto& tracking = Add(procedure, 1);
    Observe(procedure);

    procedure.Start();
    tracking.Report();
    tracking.Report();
    EXPECT_TRUE(procedure.IsStarted());
    procedure.Stop();

    EXPECT_FALSE(procedure.IsStarted());
    EXPECT_FALSE(tracking.IsStarted());
    EXPECT_EQ(m_vecEvents, (EventsT{{OperationT::NC_ON_START, 1},
                                    {OperationT::NC_ON_SUCCESS, 1},
                                    {OperationT::NC_ON_SUCCESS, 1},
                                    {OperationT::NC_ON_STOP, 1}}));
}
} // namespace
