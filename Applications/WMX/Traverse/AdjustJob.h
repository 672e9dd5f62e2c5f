#pragma once

#include "Applications/WMX/Traverse/Stations.h"

// Between the adjustment and the jobs. All of it runs inside Read or Write.
namespace TRA {
unsigned short GetMethodToken(PositionMethodT);
unsigned short GetMethodToken(BalanceMethodT);

// The legs of a measured traverse. A fault when it is not closed, or when something of it is gone
AdjustModelC ReadLegs(const TraverseT&);

struct StoreOptionsT {
    bool m_bStoreSideShots = true;
    bool m_bAffixPointIds = false;
    StringC m_oAffix = L"_ADJ";
    bool m_bPrefix = false;
    bool m_bDisplayNE = false;

    // At most 16 characters: a longer id loses its beginning
    StringC MakeId(StringC pointId) const;
};

// Fills an empty job with the adjusted points and their results, the codes and the coordinate system. Progress: 0 to 1
TraverseT StoreAdjustment(const TraverseT& measured, const AdjustModelC&, const StoreOptionsT&, ODM::DbDatabaseC* job,
                          const std::function<void(double)>& progress);

// Of a stored adjustment
AdjustModelC LoadAdjustment(const TraverseT&);
} // namespace TRA
