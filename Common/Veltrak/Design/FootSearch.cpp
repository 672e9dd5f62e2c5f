#include "Common/Veltrak/Design/FootSearch.h"

#include "Common/RCL/Functions.h"

namespace VK {
using namespace RCL;

// Where the road turns, the first foot on the way may lie far aside: then another part of the road may be nearer.
bool FootSearchC::Follow(const DoubleC& meant, const LookT& look, ProjectionsT& feet)
{
    constexpr double BESIDE_THE_ROAD = 10;
    look(m_oPlaces, feet);
    return GetClosestProjection(m_oPlaces, feet, meant, m_oLast) > 0 &&
           GetWayToLine(*feet[0], *m_oPlaces[0]) < BESIDE_THE_ROAD;
}

GMP::RefCountPtrC<Project3DResultC> FootSearchC::Find(const GMP::Point3DC& pole, const DoubleC& meant,
                                                      const LookT& look)
{
    constexpr double STEP = 1, SAME_PLACE = 10;
    ProjectionsT feet;
    const bool isFollowed =
        !m_oPlaces.IsEmpty() && IsEqualOrBothInvalid(meant, m_oMeant) && RCL_RectToPolar(pole, m_oPole, nullptr) < STEP;
    m_oPole = pole;
    m_oMeant = meant;
    if (!isFollowed || !Follow(meant, look, feet)) {
        m_oPlaces.RemoveAll();
        look(m_oPlaces, feet);
        GetClosestProjection(m_oPlaces, feet, meant, m_oLast);
    }
    const auto foot = feet.IsEmpty() ? GMP::MakeRef<Project3DResultC>() : feet[0];
    const DoubleC last = std::exchange(m_oLast, foot->GetDistance2D(BASE_PROJ_HZ));
    m_bHasLeft = !(RCL_Abs(m_oLast - last) < SAME_PLACE);
    return foot;
}
} // namespace VK
