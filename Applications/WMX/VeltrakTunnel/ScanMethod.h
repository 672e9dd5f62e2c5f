#pragma once

#include "Applications/WMX/VeltrakTunnel/Methods.h"
#include "Applications/WMX/VeltrakTunnel/Profiles.h"
#include "Applications/WMX/VeltrakTunnel/ScanPlan.h"

namespace VKT {
class ScanModelC : public TunnelSetoutModelC {
public:
    ScanModelC();

    // Instrument and centreline have heights, without which there is only the sweep.
    bool IsScan3DAvailable() const { return GetDouble(VAL::StationHeight).IsValid(); }

    // From START to its end, pauses included
    bool m_bScanning = false;

    // Of the profile that is being measured, for the plot
    std::vector<VK::SectionPointT> m_aoPlotted;
    ProfilesContainerC m_oProfiles;

private:
    void PutOwnKeys(PointsAccessorC&) const override;
};

enum class RangeT { Back, Ahead };

// The values of a scan: where the instrument stands, which profiles are measured, and the places in them
class ScanProfileMethodC : public TunnelSetoutMethodI {
public:
    ScanProfileMethodC();
    ScanModelC& GetScanModel() const { return dynamic_cast<ScanModelC&>(*GetSetoutModel()); }

    // Tells when it does not stand in the tunnel; it has no chainage then.
    void LocateInstrument() override;
    AimT CorrectAim() override;

    // The user's chainage, else that of the instrument
    RCL::ChainageC GetFirstChainage() const;

    // The defined chainage is the user's; the ranges go with it.
    void TakeUserChainage();

    // No values: none. One that lies on the wrong side or outside the tunnel is told, and there is none either. True:
    // there is one.
    bool SetRangeEnd(RangeT, const RCL::ChainageC&);
    void SetRangeLength(RangeT, const RCL::DoubleC&);

    // After the sweep
    std::vector<double> PlanProfiles() const;

    // In the plane of the scan. Empty: the measured point has no such values.
    std::optional<ScanPointT> GetMeasuredPlace() const;
    ScanPointT GetTelescopePlace() const;

    // Becomes the design point. False: there is none, which is told.
    bool SetTarget(const RCL::ChainageC&, const ScanPointT&);

    // No design point, and the first chainage as the defined one
    void ClearTarget();

    // The measured point has been stored.
    void PlotMeasuredPoint();

private:
    bool IsPlaneTilted() const override;
    void ModifyPlot() override;
    void UpdateRanges();
};

// The circle reading of the sweep of the active scan; NaN when the instrument does not stand in the tunnel
double GetSweepHz();
} // namespace VKT
