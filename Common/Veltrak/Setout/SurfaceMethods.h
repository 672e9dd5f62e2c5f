#pragma once

#include "Common/Veltrak/Setout/StringlineMethod.h"

// Points on a surface: cut and fill are those at the measured offset.
namespace VK {
// Between two lines. The task's horizontal shift moves the reference line along the slope.
class XSlopeSetoutMethodC : public RoadSetoutMethodI {
public:
    using RoadSetoutMethodI::RoadSetoutMethodI;

protected:
    std::vector<NeededLineT> GetNeededLines() const override;
    void CalcDesignPoint(const CutT&) override;
    void CalcAndSetResults() override;
    void ModifyPlot() override;

    // The end of a slope with the task's shifts
    static SectionPointT Shift(const SectionPointT& end, const SectionPointT& other, const ShiftsT&, bool isReference);

    // The point to stake lies beside the reference line, or with zig-zag in turns beside both, mirrored.
    bool IsStakedLeft() const;
    RCL::DoubleC GetOffsetToStake(const SectionPointT& left, const SectionPointT& right) const;
    void FollowZigZag(const RCL::DoubleC& leftOffset, const RCL::DoubleC& rightOffset);

    void SetReference(const SectionPointT&);
    void SetTarget(const SectionPointT& left, const SectionPointT& right, const SectionLineSolverC& surface);

    // A point of the last results, found again from the differences to it
    SectionPointT GetPointFrom(long offsetId, long heightId) const;
};

// Two cross slopes that meet in the crown line
class CrownSetoutMethodC : public XSlopeSetoutMethodC {
public:
    using XSlopeSetoutMethodC::XSlopeSetoutMethodC;

protected:
    std::vector<NeededLineT> GetNeededLines() const override;
    void CalcDesignPoint(const CutT&) override;
    void CalcAndSetResults() override;
    void ModifyPlot() override;
};

// Whichever edge of the layer lies below the measured point. Its lines become the task's left and right one.
class LayerSetoutMethodC : public RoadSetoutMethodI {
public:
    using RoadSetoutMethodI::RoadSetoutMethodI;

protected:
    std::vector<NeededLineT> GetNeededLines() const override { return {}; }

    // Nothing: the design point has the offset of the measured one, so CalcAndSetResults finds it.
    void CalcDesignPoint(const CutT&) override {}
    void CalcAndSetResults() override;
    void ModifyPlot() override;

private:
    bool IsAbreast(const RCL::SectionC::NodeT&) const;
    void LeadOutwards(RCL::SectionC::NodeT& start, RCL::SectionC::NodeT& end) const;
    void FindMeasuredEdge();

    SectionPointT m_oLeft, m_oRight;
};

// Against a terrain model, without a road
class CheckDTMSetoutMethodC : public SetoutMethodI {
public:
    using SetoutMethodI::SetoutMethodI;
    SetoutResultT OnChainageChanged(bool) override { return SetoutResultT::Accepted; }

protected:
    void CalculateAll() override;
    void CalcAndSetResults() override;
};
} // namespace VK
