#pragma once

#include "Common/Veltrak/Design/RoadStringline.h"

namespace VK {
// The foot of a pole on a line. A pole that is followed is looked for from its last foot on; any other point is looked
// for along the whole line, and so is one for which another distance along it is meant now.
class FootSearchC {
public:
    // Finds feet from these places on, or everywhere when there are none.
    using LookT = std::function<void(RCL::InfosT& places, ProjectionsT& feet)>;

    // Never null: without a foot it has no values.
    GMP::RefCountPtrC<RCL::Project3DResultC> Find(const GMP::Point3DC& pole, const RCL::DoubleC& meant, const LookT&);

    // Of the last foot; empty without one
    const RCL::InfosT& GetPlaces() const { return m_oPlaces; }

    // The last foot lies on another part of the line than the one before.
    bool HasLeftItsPlace() const { return m_bHasLeft; }

    void Forget() { *this = {}; }

private:
    bool Follow(const RCL::DoubleC& meant, const LookT&, ProjectionsT& feet);

    RCL::InfosT m_oPlaces;
    GMP::Point3DC m_oPole;
    RCL::DoubleC m_oMeant;
    RCL::DoubleC m_oLast; // distance along the line
    bool m_bHasLeft = false;
};
} // namespace VK
