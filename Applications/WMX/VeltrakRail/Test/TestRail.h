#pragma once

#include "Applications/WMX/VeltrakRail/Config.h"
#include "Applications/WMX/VeltrakRail/Ids.h"
#include "Applications/WMX/VeltrakRail/Samples/Branch.h"
#include "Applications/WMX/VeltrakRail/Task.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"
#include "Common/Veltrak/Test/TestRoad.h"

namespace VKR {
// The instrument with the rail job "Track" in its project
class TestRailC : public TestRoadC {
protected:
    static void AddTrack(const std::function<void(ODM::DbDatabaseC&)>& fill)
    {
        AddJob({L"Track", CARD}, JOB_Rail, fill);
        AddProject(L"Works", L"Track", APPL_Rail);
    }

    // Beside the branch line's centreline, by the formulas of straight and circle
    static GMP::Point3DC Beside(double distance, double offset, double height)
    {
        const double turn = (distance - 100) / 500;
        return distance <= 100 ? GMP::Point3DC(2010 + offset, 1000 + distance, height)
                               : GMP::Point3DC(2510 - (500 - offset) * std::cos(turn),
                                               1100 + (500 - offset) * std::sin(turn), height);
    }

    // These in the screen thread
    static VK::SetoutMethodI& Method() { return *VK::Configs().GetActiveSetoutMethod(); }
    static VK::SetoutModelC& Values() { return *VK::Configs().GetActiveSetoutModel(); }
    static double Get(long id) { return Values().GetDouble(id).GetDbl(); }
    static double GetChainage(long id) { return Values().GetChainage(id).GetChainage().GetDbl(); }

    static void ExpectDesignPoint(const GMP::Point3DC& point)
    {
        EXPECT_NEAR(Get(VK::VAL::DesignEasting), point.GetX(), 1e-4);
        EXPECT_NEAR(Get(VK::VAL::DesignNorthing), point.GetY(), 1e-4);
        EXPECT_NEAR(Get(VK::VAL::DesignHeight), point.GetZ(), 1e-4);
    }
};
} // namespace VKR
