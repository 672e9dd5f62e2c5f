#pragma once

#include "Applications/WMX/Stakeout/Differences.h"
#include "Shapecalc/TerrainModel.h"

namespace STO {
// Heights from a terrain model; there is none at first.
class TerrainC {
public:
    // The model of the active terrain job; none when there is no such job, or it cannot be read
    void Load();

    // Empty outside the model, and without one
    ValueC RetrieveDtmLevel(const SDI::PositionC&) const;

private:
    GMP::RefCountPtrC<GMP::TerrainModelC> m_poModel;

    // Where the next search begins
    mutable GMP::TriangleC m_oTriangle;
};
} // namespace STO
