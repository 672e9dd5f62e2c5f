#include "Applications/WMX/Stakeout/Terrain.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbFeature.h"

namespace STO {
void TerrainC::Load()
{
    *this = {};
    const auto layer = ABL::AppSystemInfoC::GetDTMLayerFeatureRef();
    const auto read = [&] {
        m_poModel = layer->GetGeometry().Cast<GMP::TerrainModelC>();
        return true;
    };
    if (!layer.IsNull())
        ABL::TransactionManagerC::RunRead(read, true);
}

ValueC TerrainC::RetrieveDtmLevel(const SDI::PositionC& position) const
{
    double height = 0;
    const bool isFound =
        m_poModel && position.GetNumOfDimensions() >= 2 &&
        m_poModel->DropPoint({position.GetEast(), position.GetNorth()}, height, false, &m_oTriangle) == 0;
    return isFound ? ValueC(height) : ValueC();
}
} // namespace STO
