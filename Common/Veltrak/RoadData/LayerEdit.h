#pragma once

#include "Common/Veltrak/Design/RoadLayer.h"

namespace VK {
// What the user changes of a layer, until it is written. The layer itself stays as it was loaded.
class LayerEditC {
public:
    explicit LayerEditC(const RoadLayerPtrT&);

    const RoadLayerC& GetLayer() const { return *m_poLayer; }

    // The centreline becomes the chainage line too.
    unsigned long GetCentrelineId() const { return m_ulCentreline; }
    void SetCentreline(unsigned long id) { m_ulCentreline = id; }
    RCL::LayerC::StringlineT GetChainageStringline() const;

    bool IsInSurface(const RCL::StringlineC&) const;
    void ToggleSurface(unsigned long id);

    // Of the chainage line, on the grid; no values without one
    RCL::ChainageInfoC GetChainageInfo() const;
    void SetStartChainage(const RCL::DoubleC&);

    // Back to the chainages of the design
    void ResetStartChainage();

    bool HasChangedChainages() const;

    // Inside a write transaction. Throws ODM::DbErrorC.
    void Write(ODM::DbDatabaseC&) const;

private:
    const RoadLayerPtrT m_poLayer;
    unsigned long m_ulCentreline;
    std::set<unsigned long> m_aulToggled;

    // By how much the chainages of a line move
    std::map<unsigned long, double> m_mapMoved;
};
} // namespace VK
