#pragma once

#include "Applications/WMX/RefLine/StakeScreen.h"

namespace REF {
// Where a point is to be staked
struct PlaceT {
    double along = 0;

    // To the right
    double across = 0;

    // Above the reference; or the height itself, which then counts. With neither only the position is staked
    ValueC heightOffset{}, designHeight{};
};

// A point beside the line or arc in force, and the measured point relative to both
class StakeoutModelC : public StakeModelC {
public:
    explicit StakeoutModelC(RefLineModelC& model) : StakeModelC(model.GetConfigModel()), m_poModel(&model) {}

    RefLineModelC& GetRefLineModel() const { return *m_poModel; }

    // In a grid task the place is one of the grid. Heights from the terrain need no offset.
    void ComputeStakePos(const StringC& id, const PlaceT&);

    // The typed ones no longer count; the reference gives the height again.
    void DropTypedHeights();

    void CalcResults() override;
    const MeasuredT& GetMeasured() const { return m_oMeasured; }
    bool IsOutOfDtm() const override;
    GUI::TextT GetHeightLabel(bool isShort) const override;

    // Beside the record of the stake-out
    void WriteReferenceResult(ODM::DbPointResultC&) const;

private:
    const UTL::RefPtrC<RefLineModelC> m_poModel;
    PlaceT m_oPlace;

    // Of the stake point; empty: there is none
    std::optional<FootT> m_oFoot;
    ValueC m_oReferenceHeight;

    MeasuredT m_oMeasured;
};
} // namespace REF
