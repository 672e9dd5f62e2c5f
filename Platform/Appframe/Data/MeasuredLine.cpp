#include "Appframe/Data/MeasuredLine.h"

namespace ABL {
GMP::RefCountPtrC<GMP::GeometryBaseC> AsMeasuredLine(const GMP::RefCountPtrC<GMP::GeometryBaseC>& geometry)
{
    const auto inSpace = GMP::RefCast<GMP::Polyline3DC>(geometry);
    return inSpace && inSpace->GetVerticalAlignment()->IsEmpty() ? inSpace->GetHorizontalAlignment()->Clone()
                                                                 : geometry;
}
} // namespace ABL
