#include "Common/RCL/Dtm.h"

#include <numbers>

namespace RCL {
void DtmC::SetTerrainModel(const GMP::RefCountPtrC<GMP::TerrainModelC>& model)
{
    m_poModel = model;
    m_oCurrent.SetEmpty();
}

bool DtmC::DropPoint(const GMP::Point3DC& point, DropResultC& result, bool walk)
{
    result.Init();
    if (point.IsEmpty())
        return false;
    if (!m_oCurrent.Contains(point)) {
        if (!walk)
            m_oCurrent.SetEmpty();
        if (!m_poModel || m_poModel->GetTriangleByPos(point, m_oCurrent) != 0) {
            m_oCurrent.SetEmpty();
            return false;
        }
    }
    double height = 0;
    GMP::VectorC normal;
    if (m_oCurrent.DropPoint(point, height) != 0)
        return false;
    result.SetDtmHeight(height);
    if (m_oCurrent.QueryNormal(normal) != 0)
        return false;
    result.SetFlowDir(normal.GetAzimuth());
    result.SetFlowRatio(std::numbers::pi / 2 - normal.GetInclination());
    return true;
}
} // namespace RCL
