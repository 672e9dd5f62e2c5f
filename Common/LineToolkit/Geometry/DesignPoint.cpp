#include "Common/LineToolkit/Geometry/DesignPoint.h"

namespace GTK {
std::optional<GtkBasePointC> ProjectOn(const GtkDesignPointC& place, const GMP::Point3DC& position,
                                       GMP::SegmentExtensionT extension)
{
    GtkBasePointC foot{place};
    double along = 0;
    if (place.element->ProjectPointToCurve(position, GMP::PT_CURVE, foot.position, extension, &along, &foot.offset) !=
        0)
        return std::nullopt;
    foot.chainage = place.elementStart + along;
    foot.verticalType = DP_UNSET;
    return foot;
}
} // namespace GTK
