#pragma once

#include "Applications/WMX/VeltrakTunnel/ScanPlan.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Jobstore/DbApplication.h"

namespace VKT {
struct AngularLimitT : SectorT {
    StringC limitId;

    // All that the telescope can reach, whatever the angles say; the floor between is filled in.
    bool isFullScan = false;
    ODM::DbApplicationRefC record;
};

// The limits of a tunnel job. Each change is one transaction; false: it has failed, which is told, and the list is as
// it was.
class AngularLimitsModelC {
public:
    // A job without limits gets the default ones.
    AngularLimitsModelC(ODM::DbDatabaseC& job, VK::DeviceT);

    // In the order in which they were added
    const std::vector<AngularLimitT>& GetLimits() const { return m_aoLimits; }

    // Adds a limit that has no record yet, else writes over it.
    bool Store(AngularLimitT);
    bool Delete(std::size_t index);

    // In place of all
    bool WriteDefaults();

    // Measured, without angles, with the next name and the increments of the last one
    AngularLimitT ProposeLimit() const;

    SweepC MakeSweep(bool isByDistance) const;

    // Of the points across the floor; 0 without a full scan
    double GetGapStep() const;

    // One with which a scan would never end; null: none
    const AngularLimitT* FindWithoutIncrement(bool isByDistance) const;

private:
    bool Load();
    bool Change(const std::function<bool()>&) const;
    void Write(AngularLimitT&) const;

    ODM::DbDatabaseC& m_oJob;
    const VK::DeviceT m_eDevice;
    std::vector<AngularLimitT> m_aoLimits;
};
} // namespace VKT
