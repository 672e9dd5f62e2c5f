#include "Shapecalc/Geometry.h"

namespace GMP {
ResultT GeometryC::Project(const SpatialReferencePtrT& target, const GeoTransformationSetC*)
{
    if (!target)
        return 0;
    if (m_poReference && !m_poReference->IsEqual(*target))
        return E_CONVERSION;
    SetSpatialReference(target);
    return 0;
}
} // namespace GMP
