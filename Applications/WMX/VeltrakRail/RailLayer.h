#pragma once

#include "Applications/WMX/VeltrakRail/Track.h"
#include "Common/Veltrak/Design/RoadLoader.h"

namespace VKR {
// A layer as a track: a centreline, perhaps two rails in its surface, and perhaps a line outside it along which the
// chainages are counted
class RailLayerC : public VK::RoadLayerC {
public:
    enum TrackTypeT : unsigned long {
        TT_Invalid = 1,
        TT_Centreline2D = 2,
        TT_Centreline3D = 4,
        TT_ChainageLine = 8,
        TT_TwoRails = 16
    };

    // Finds the rails and sets the chainage line. False: there is no centreline, or a rail is not within 2 m of it.
    bool CheckTrackDefinition(bool useChainageLine);

    // All of these bits are set.
    bool CheckStatusTrack(unsigned long bits) const { return (m_ulTrackType & bits) == bits; }

    // Null: the layer has no line for it
    GMP::RefCountPtrC<VK::RoadStringlineC> GetRail(RailT) const;

    // The design's part of the input: from a section of this layer, or by cutting its lines
    TrackInputT ReadTrack(const VK::CrossSectionC&) const;
    TrackInputT CutTrack(const GMP::LineC&) const;

private:
    bool FindRails(VK::RoadStringlineC& first, VK::RoadStringlineC& second);
    TrackInputT MakeInput(const std::function<RCL::SectionC::NodeT(VK::RoadStringlineC&)>& getNode) const;

    unsigned long m_ulTrackType = 0;
    unsigned long m_ulLeftRail = 0, m_ulRightRail = 0;
};

using RailLayerPtrT = GMP::RefCountPtrC<RailLayerC>;

// Its layers are checked with the rail settings. One that is no track has no chainage line.
class RailLoaderC : public VK::RoadLoaderC {
public:
    GMP::RefCountPtrC<RCL::LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&,
                                             const char* path) const override;

protected:
    RCL::LayerC* CreateLayer() const override { return new RailLayerC; }
};
} // namespace VKR
