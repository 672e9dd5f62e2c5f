#pragma once

#include "Common/RCL/Double.h"
#include "Jobstore/Fwd.h"
#include "Shapecalc/TerrainModel.h"
#include "Toolbox/Text.h"

namespace RCL {
// What the terrain answers below a position
class DropResultC {
public:
    void Init() { *this = DropResultC(); }
    const DoubleC& GetDtmHeight() const { return m_oHeight; }
    void SetDtmHeight(const DoubleC& value) { m_oHeight = value; }

    // The azimuth in which water runs off
    const DoubleC& GetFlowDir() const { return m_oFlowDir; }
    void SetFlowDir(const DoubleC& value) { m_oFlowDir = value; }

    // π/2 less the inclination of the surface's normal: π/2 where it is level
    const DoubleC& GetFlowRatio() const { return m_oFlowRatio; }
    void SetFlowRatio(const DoubleC& value) { m_oFlowRatio = value; }

private:
    DoubleC m_oHeight;
    DoubleC m_oFlowDir;
    DoubleC m_oFlowRatio;
};

// A terrain model of a job. It remembers the triangle found last: positions near each other are found at once.
class DtmC : public GMP::RefCountC {
public:
    const StringC& GetDtmName() const { return m_strName; }
    void SetDtmName(const StringC& name) { m_strName = name; }
    unsigned long GetUniqueId() const { return m_ulUniqueId; }
    void SetUniqueId(unsigned long id) { m_ulUniqueId = id; }

    // The feature that it was loaded from
    const ODM::DbFeatureRefC& GetFeatureRef() const { return m_oFeature; }
    void SetFeatureRef(const ODM::DbFeatureRefC& feature) { m_oFeature = feature; }

    unsigned long GetTriangleCount() const { return m_poModel ? m_poModel->GetTriangleCount() : 0; }
    const GMP::RefCountPtrC<GMP::TerrainModelC>& GetTerrainModel() const { return m_poModel; }
    void SetTerrainModel(const GMP::RefCountPtrC<GMP::TerrainModelC>& model);

    // Empty after a drop that found none
    const GMP::TriangleC& GetCurrentTriangle() const { return m_oCurrent; }

    // False outside the model. `walk`: begin at the neighbours of the last triangle.
    virtual bool DropPoint(const GMP::Point3DC& point, DropResultC& result, bool walk);

private:
    unsigned long m_ulUniqueId = 0;
    StringC m_strName;
    ODM::DbFeatureRefC m_oFeature;
    GMP::RefCountPtrC<GMP::TerrainModelC> m_poModel;
    GMP::TriangleC m_oCurrent;
};
} // namespace RCL
