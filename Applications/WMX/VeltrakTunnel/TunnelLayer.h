#pragma once

#include "Applications/WMX/VeltrakTunnel/Profile.h"
#include "Common/Veltrak/Design/RoadLoader.h"

namespace VKT {
// How the design profiles stand on the centreline; with any other number there are none
enum class ProfileTypeT : unsigned char { Vertical = 0, SquareToAxis = 1, None = 3 };

// Where a chainage lies along the line, whatever its scope: more than once where the chainages go back, nowhere where
// they leave it out
std::vector<double> FindDistances(const RCL::StringlineC&, const RCL::DoubleC& chainage);

// A centreline with design profiles: stringlines whose chainage ends where it begins, with the shape as their profile
class TunnelLayerC : public VK::RoadLayerC {
public:
    ProfileTypeT GetProfileType() const { return m_eType; }
    bool HasDesignProfile() const { return m_eType <= ProfileTypeT::SquareToAxis; }

    // When its stringlines are there. Throws ODM::DbErrorC.
    void LoadProfiles(ODM::DbDatabaseC&, const ODM::DbFeatureRefC& layer);

    // There is none before the first; the last holds from its chainage on.
    ProfileT BuildProfile(const RCL::ChainageC&) const;

    // The names of the two from which that is built; empty where there is none
    std::pair<StringC, StringC> GetProfileNames(const RCL::ChainageC&) const;

    // The centreline, and the design profile around it
    void CutLayer(const GMP::LineC& cut, const RCL::ChainageC&, VK::CrossSectionC&) override;

private:
    void LoadRotationRecords(ODM::DbDatabaseC&);

    // No value off the centreline
    RCL::DoubleC GetDistance(const RCL::ChainageC&) const;
    std::optional<ProfileRotationT> GetRotation(const RCL::DoubleC& distance) const;

    ProfileTypeT m_eType = ProfileTypeT::None;

    // By distance along the centreline
    std::map<double, StringlineT> m_mapProfiles;
    std::map<double, ProfileRotationT> m_mapRotations;
};

// The element as edges of a section in which the profile has its origin there. An edge spans half a circle at most.
std::vector<RCL::SectionC::EdgeT> MakeEdges(const GMP::SegmentC&, const GMP::VertexC& origin,
                                            const VK::EdgeStyleT& = {});

class TunnelLoaderC : public VK::RoadLoaderC {
public:
    GMP::RefCountPtrC<RCL::LayerC> LoadLayer(ODM::DbDatabaseC*, const ODM::DbFeatureRefC&,
                                             const char* path) const override;

protected:
    RCL::LayerC* CreateLayer() const override { return new TunnelLayerC; }
};
} // namespace VKT
