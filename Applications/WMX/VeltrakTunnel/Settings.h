#pragma once

#include "Common/Veltrak/Settings/ConfigModels.h"

// The numbers of the enumerations are stored.
namespace VKT {
// How a profile must be drawn for its outside to be positive
enum class OffsetSignT { Clockwise, Anticlockwise };

// The drilling rig at the face: its holes run parallel to the axis, or at angles to it
enum class JumboModeT { None, AlongAxis, AtAngles };

// A tilted plane stands square to the axis.
enum class ScanModeT { Vertical, Tilted };
enum class ScanIncrementT { Angle, Distance };
enum class ScanRangeInputT { Distance, Chainage };
enum class ScanToleranceModeT { NoCheck, Reject, WarnAndStore, WarnAndReject };

struct TunnelSettingsT {
    double m_dReserved1 = 0, m_dReserved2 = 0;

    // The check adds the radius of the reflector.
    bool m_bProfileExtraOffset = false;
    OffsetSignT m_eOffsetSign = OffsetSignT::Clockwise;
    JumboModeT m_eJumboMode = JumboModeT::None;
    double m_dProfileTolerance = 0.02;
    ScanModeT m_eScanMode = ScanModeT::Vertical;
    ScanIncrementT m_eScanIncrementMethod = ScanIncrementT::Distance;
    ScanRangeInputT m_eScanDisplayMode = ScanRangeInputT::Distance;
    double m_dScanChainLimit = 0.05;
    double m_dScanBailoutLimit = 2;
    VK::MaxIterationT m_unScanPositionAttempts = 1;
    ScanToleranceModeT m_eScanToleranceMode = ScanToleranceModeT::NoCheck;
    double m_dScanTolerance = 0.5;

    // 0: none
    double m_dScanOutlierLimit = 0;

    bool IsOffsetSignReversed() const { return m_eOffsetSign == OffsetSignT::Clockwise; }
    bool IsScanByDistance() const { return m_eScanIncrementMethod == ScanIncrementT::Distance; }
    bool HasOutlierLimit() const { return m_dScanOutlierLimit > 0.0001; }
    bool operator==(const TunnelSettingsT&) const = default;
};

class TunnelConfigModelC : public VK::RoadConfigModelC, public TunnelSettingsT {
public:
    TunnelConfigModelC();
    void AnnounceChanges() override;

private:
    void SetDefaults() override;
    void Fields(ABL::FieldsC&) override;
    VK::QualityCheckT GetLastQualityCheck() const override { return VK::QualityCheckT::Profile; }

    TunnelSettingsT m_oAnnouncedTunnel;
};

TunnelConfigModelC& GetSettings();

// Among the variants
unsigned short GetApplicationNameTok();
} // namespace VKT
