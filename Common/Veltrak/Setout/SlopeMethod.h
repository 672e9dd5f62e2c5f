#pragma once

#include "Common/Veltrak/Setout/StringlineMethod.h"

namespace VK {
// The slope of the active method is given by hinge and ratio, not by two lines of the design.
bool IsSlopeManual(const SetoutModelC&);

// A reference peg or a surface peg is being staked instead of the catch point.
bool IsPegStaked(const SetoutModelC&);

// A bank from its hinge to the ground, of the design or manual. Where the ground is, the measured point tells: so the
// design point comes with the results.
class SlopeSetoutMethodC : public RoadSetoutMethodI {
public:
    using RoadSetoutMethodI::RoadSetoutMethodI;

    void Init() override;

    // Side and ratio of a manual slope from the present hinge through the measured point
    void TakeCurrentSlope();

    // What the relative height of a manual hinge is counted from in that mode, without the task's shift
    RCL::DoubleC GetHingeBaseHeight(long hingeMode);

protected:
    std::vector<NeededLineT> GetNeededLines() const override;
    void CalcDesignPoint(const CutT&) override {}
    void CalcAndSetResults() override;
    void ModifyPlot() override;

private:
    struct TargetT {
        SectionPointT point;
        RCL::DoubleC fill;

        // Of the rail or the traveller above the slope
        RCL::DoubleC extraHeight = 0;
    };

    LineT GetHingeRole() const;
    bool IsCut() const;
    bool IsToTheRight() const;
    void FindManualSlope();
    void FindDesignSlope();
    TargetT FindTarget(const SectionLineSolverC& slope);
    void SetTarget(const TargetT&);
    void SetSlopeValues(const SectionLineSolverC& slope);
    void CheckSides();

    SectionPointT m_oHinge, m_oEnd;
    WarningC m_oInsideWarning, m_oHeightWarning;
};
} // namespace VK
