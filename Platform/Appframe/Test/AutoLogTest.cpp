#include "Appframe/Measuring/AutoLog.h"

#include <gtest/gtest.h>

namespace {
class SettingsC : public GUI::ModelC, public ABL::AutoPntsConfigModelC {
public:
    using AutoPntsConfigModelC::GetSubject;
};

// A reflector that the test carries around.
class EngineC : public ABL::AutoLogEngineC {
public:
    explicit EngineC(SettingsC* settings) { m_oConfigModelHandler.SetModel(settings); }

    void MoveTo(double seconds, double north, double east, double height)
    {
        m_dNow = seconds * 1000;
        m_oReflector = {{3, 1, 2}, {north, east, height}};
        OnNewMeasurement(1);
    }

    bool Store(unsigned short handle) override
    {
        m_vecStored.push_back(m_oCurrentPosition.GetNorth());
        return AutoLogEngineC::Store(handle);
    }
    void ShowConfigPanel() override {}
    void LeaveSurvey() override {}
    ODM::DbApplicationRefC GetApplication() override { return {}; }
    void OnDistanceEvent(unsigned short, unsigned long) override {}
    OBS::SubjectC* GetMeasSubject() override { return &m_oMeasurements; }
    double GetCurrentTime() const override { return m_dNow; }
    bool GetPosition(unsigned short, SDI::PositionC& position) override
    {
        position = m_oReflector;
        return true;
    }

    std::vector<double> m_vecStored;

private:
    double m_dNow = 0;
    SDI::PositionC m_oReflector;
    OBS::SubjectC m_oMeasurements;
};

using S = ABL::AutoPntsConfigModelC;
using StoredT = std::vector<double>;

class AutoLog : public testing::Test {
protected:
    void Walk(long condition)
    {
        m_poSettings->SetAutoLogCondition(condition);
        m_poSettings->SetAutoLogTimeDiff(2000);
        m_poSettings->SetAutoLogDistDiff(5);
        m_poSettings->SetAutoLogHeightDiff(1);
        m_poSettings->SetAutoLogStationaryLimit(0.05);
        m_poSettings->SetAutoLogStationaryTime(3000);
        ASSERT_TRUE(m_oEngine.Start(false));
        m_oEngine.MoveTo(0, 0, 0, 100);
        m_oEngine.MoveTo(1, 2, 0, 100);
        m_oEngine.MoveTo(2, 4, 0, 101);
        m_oEngine.MoveTo(3, 6, 0, 101.5);
        m_oEngine.MoveTo(4, 6.01, 0, 101.5);
        m_oEngine.MoveTo(6, 6.02, 0, 101.5);
        m_oEngine.MoveTo(9, 6.03, 0, 101.5);
    }

    UTL::RefPtrC<SettingsC> m_poSettings{new SettingsC};
    EngineC m_oEngine{m_poSettings.Get()};
};

TEST_F(AutoLog, RecordsAPointWhenItIsDue)
{
    const struct {
        long condition;
        StoredT stored;
    } cases[] = {
        {S::ALC_Time, {0, 4, 6.01, 6.02, 6.03}}, {S::ALC_Distance, {0, 6}},  {S::ALC_Height, {0, 4}},
        {S::ALC_DistOrHeight, {0, 4}},           {S::ALC_StopAndGo, {6.02}}, {S::ALC_User, {}},
    };
    for (const auto& [condition, stored] : cases) {
        Walk(condition);
        EXPECT_EQ(m_oEngine.m_vecStored, stored) << "condition " << condition;
        m_oEngine.Stop(false);
        m_oEngine.m_vecStored.clear();
    }
}

TEST_F(AutoLog, RecordsTheNextMeasurementOnTheUsersWord)
{
    Walk(S::ALC_User);
    m_oEngine.StoreNextPosition();
    m_oEngine.MoveTo(10, 7, 0, 101.5);
    m_oEngine.MoveTo(11, 8, 0, 101.5);
    EXPECT_EQ(m_oEngine.m_vecStored, StoredT{7});
}

TEST_F(AutoLog, RecordsNothingWhileStopped)
{
    m_poSettings->SetAutoLogCondition(S::ALC_Time);
    m_oEngine.MoveTo(1, 1, 0, 100);
    EXPECT_TRUE(m_oEngine.m_vecStored.empty());
}
} // namespace
