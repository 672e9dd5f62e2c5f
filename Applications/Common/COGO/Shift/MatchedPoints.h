#pragma once

#include "Applications/Common/COGO/Shift/ShiftModel.h"
#include "Common/PointPairs/PairTable.h"

namespace COG {
// Pairs of points at their old and new places. RESID shows how they fit, PARAM fixes values of the transformation, and
// CALC takes it to the points that are to be moved.
class MatchPntTablePanelControllerC : public PPR::PairTableControllerC {
public:
    explicit MatchPntTablePanelControllerC(const UTL::RefPtrC<SRSMatchPtsModelC>& = UTL::MakeRef<SRSMatchPtsModelC>());

private:
    void OnControllerActivated() override;
    void OnF1Pressed() override;
    void OnF6Pressed() override;

    // False: there is no solution, and the user has been told.
    bool Calculate();

    const UTL::RefPtrC<SRSMatchPtsModelC> m_poMatched;
};
} // namespace COG
