#pragma once

#include "Applications/WMX/VeltrakTunnel/Methods.h"
#include "Applications/WMX/VeltrakTunnel/Samples/HillTunnel.h"
#include "Applications/WMX/VeltrakTunnel/Settings.h"
#include "Common/Veltrak/Samples/Steps.h"
#include "Common/Veltrak/Test/TestRoad.h"
#include "Screenkit/Keys.h"

class TestTunnelC : public TestRoadC {
protected:
    static constexpr double NONE = std::numeric_limits<double>::quiet_NaN();

    void AddTunnel() const
    {
        AddJob({L"Hill", CARD}, VKT::JOB_Tunnel, [this](ODM::DbDatabaseC& job) { m_oTunnel.Write(job); });
        Do([this] { VK::AddSampleProject(L"Works", m_oSurvey, VKT::APPL_Tunnel, L"Hill"); });
    }

    // The telescope is 1.5 m above the centreline, and the circle is turned by 137 gon.
    void SetUpAt(double chainage, double right) const
    {
        const GMP::Point3DC station = m_oTunnel.GetPlace(chainage, right);
        SetStation(station.GetX(), station.GetY(), station.GetZ(), 1.5F, 137);
    }

    // NaN: the key is absent
    static void ExpectKeys(ODM::DbGenericResultC* result,
                           std::initializer_list<std::pair<const char*, double>> expected, double within = 5e-5)
    {
        ODM::DbRecordC keys(result);
        for (const auto& [key, value] : expected) {
            const auto found = ODM::DbRecordC::LengthT(&keys, key).Find();
            if (std::isnan(value))
                EXPECT_FALSE(found) << key;
            else
                EXPECT_NEAR(found.value_or(NONE), value, within) << key;
        }
    }

    VKT::HillTunnelT m_oTunnel;
    VK::JobT m_oSurvey{L"Site", INTERNAL};
};
