#pragma once

#include "Applications/WMX/VeltrakTunnel/Methods.h"

namespace VKT {
class StakeModelC : public TunnelSetoutModelC {
public:
    StakeModelC();

    // The next distance is one to the boom of the jumbo.
    bool m_bJumboCheckRequested = false;

private:
    void PutOwnKeys(PointsAccessorC&) const override;
};

// A point of the design profile at a chainage. POSIT keeps its place in the profile and finds the rock there.
class StakeProfMethodC : public TunnelSetoutMethodI {
public:
    StakeProfMethodC();
    AimT CorrectAim() override;

protected:
    StakeProfMethodC(long setoutType, unsigned short nameTok, const std::vector<unsigned long>& extras);

    bool CalcProfileDesignPoint(const RCL::ChainageC&) override;
    VK::SectionPointT GetStakeOffsets() const override;

    // Of the measured point, in space
    double GetDistanceTo(const GMP::Point3DC&) const;
    bool IsAt(const GMP::Point3DC& aim) const;

private:
    ProfilePointT FindPoint(const ProfileCalcC&, const RCL::ChainageC&) const;
    void LimitInput(const ProfileCalcC&, ProfileResultT);
};

// The same point on the face: POSIT finds its chainage. The jumbo's angles are those from the line of sight, or from
// the boom, to the direction of the hole.
class StakeFaceMethodC : public StakeProfMethodC {
public:
    StakeFaceMethodC();

    VK::SetoutResultT OnChainageChanged(bool isRequested) override;
    AimT CorrectAim() override;
    void LocateInstrument() override;

    // The measured point lies on the boom: shows the angles, or that it is not where it should be.
    void CheckJumbo();
    void ShowJumboGuidance() const;

private:
    VK::SectionPointT GetStakeOffsets() const override;
    void CalcAndSetResults() override;

    static bool IsCarriedToFace();
    bool IsOnBoom() const;
    bool IsAgainstChainage() const;
    double GetDrillAzimuth() const;
    void CarryToFace();
    void CalcAnglesToAxis();
    void CalcAnglesOfBoom();
    void ResetJumboValues();

    GMP::Point3DC m_oHole; // at the defined chainage
    GMP::Point3DC m_oAim;  // of POSIT: the design point before it was carried to what is measured
};
} // namespace VKT
