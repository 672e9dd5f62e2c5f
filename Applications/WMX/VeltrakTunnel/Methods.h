#pragma once

#include "Applications/WMX/VeltrakTunnel/Ids.h"
#include "Applications/WMX/VeltrakTunnel/Task.h"
#include "Common/Veltrak/Setout/SetoutMethod.h"

// What the tunnel's methods share, which is all that checking a profile takes
namespace VKT {
struct PointsAccessorC;

class TunnelSetoutModelC : public VK::SetoutModelC {
public:
    TunnelSetoutModelC();

    std::vector<StringC> CheckTolerance() const override;
    void StorePointResult(ODM::DbPointResultC&) const override;
    void StoreApplSettings(ODM::DbApplicationC&) const override;

protected:
    virtual void PutOwnKeys(PointsAccessorC&) const = 0;
};

class CheckModelC : public TunnelSetoutModelC {
public:
    CheckModelC();

private:
    void PutOwnKeys(PointsAccessorC&) const override;
};

// How a measurement towards the design point has come out. Corrected: the design point has moved towards the rock.
enum class AimT { Reached, Corrected, Failed };

class TunnelSetoutMethodI : public VK::SetoutMethodI {
public:
    std::unique_ptr<GUI::ControllerC> CreateObjectWizardStartController() const override;
    void Init() override;
    VK::SetoutResultT OnChainageChanged(bool isRequested) override;

    // With the results of a measurement towards the design point
    virtual AimT CorrectAim() { return AimT::Failed; }

    // The screen has opened, or the telescope is about to be turned.
    virtual void LocateInstrument() {}

    GMP::Point3DC GetDesignPoint() const;

    // Of the task, at any chainage
    using SetoutMethodI::CalcShifts;

protected:
    TunnelSetoutMethodI(long setoutType, unsigned short nameTok, ModelIdT, const std::vector<long>& defaultLines,
                        const std::vector<unsigned long>& extras);

    // Sets the stake offset and height. False: there is no such point, and the user has been told.
    virtual bool CalcProfileDesignPoint(const RCL::ChainageC&) { return true; }

    // The stake height counts square to the axis.
    virtual bool IsPlaneTilted() const { return IsSquareToAxis(); }

    // From the shifted centreline; no values while there is no point to go to
    virtual VK::SectionPointT GetStakeOffsets() const { return {Get(VAL::StakeOffset), Get(VAL::StakeHeightDiff)}; }

    void ResetResults() override;
    void HandleProjToCtlResult(const RCL::Project3DResultC&) override;
    void CalcAndSetResults() override;
    void ModifyPlot() override;

    // Of the measured point from the shifted centreline
    VK::SectionPointT GetMeasuredOffsets(bool isTilted) const;

    // Along the plan, whatever the type of the profiles
    const RCL::DoubleC& GetMeasuredDistance() const { return m_oMeasuredDistance; }

    static bool IsSquareToAxis();

private:
    void CalcActualProfile();

    RCL::DoubleC m_oMeasuredDistance;

    // At the measured point
    ProfileT m_oProfile;

    // A missing design profile is told once, and again only after there has been one.
    VK::WarningC m_oProfileMissed;
};

class CheckProfileMethodC : public TunnelSetoutMethodI {
public:
    CheckProfileMethodC();

    // It has no point to go to, though its task may have a chainage from staking.
    VK::SetoutResultT OnChainageChanged(bool) override { return VK::SetoutResultT::RefusedSilently; }
};

// Tells why there is no design profile.
void ReportProfileResult(ProfileResultT);

// The method and the values in use. Only while the tunnel application is the active one
TunnelSetoutMethodI& GetMethod();
VK::SetoutModelC& GetValues();

// Along the centreline of the task; no value, and an empty chainage, where there is none
RCL::DoubleC GetDistanceOf(const RCL::ChainageC&);
RCL::ChainageC GetChainageAt(const RCL::DoubleC& distance);
} // namespace VKT
