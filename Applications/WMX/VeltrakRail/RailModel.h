#pragma once

#include "Common/Veltrak/Setout/SetoutModel.h"

namespace VKR {
// The road's values and the rail's, for staking and for checking
class RailSetoutModelC : public VK::SetoutModelC {
public:
    RailSetoutModelC();

    // While it is set, each measured point gives the cant against the one measured before it was set.
    bool GetCalculateActualSuperElevation() const { return m_bSecondCantPoint; }
    void SetCalculateActualSuperElevation(bool);

    void StorePointResult(ODM::DbPointResultC&) const override;
    void StoreApplSettings(ODM::DbApplicationC&) const override;

private:
    bool m_bSecondCantPoint = false;
};

// Null unless a rail method is active
RailSetoutModelC* GetActiveRailModel();
} // namespace VKR
