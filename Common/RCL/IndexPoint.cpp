#include "Common/RCL/IndexPoint.h"

#include <tuple>

namespace RCL {
bool ElementPositionC::operator<(const ElementPositionC& other) const
{
    const auto key = [](const ElementPositionC& p) {
        // The start extension comes before the path with the same index, gap and end extension after it.
        const int order = p.extStatus == EXT_START ? 0 : p.extStatus == EXT_ON_PATH ? 1 : p.extStatus;
        return std::tuple(p.pathIndex, order, p.segmentIndex, p.subSegmentIndex);
    };
    return key(*this) < key(other);
}

bool AreaOfInterestC::Contains(const ElementPositionC& position) const
{
    return start.extStatus != EXT_NONE && end.extStatus != EXT_NONE && position.extStatus != EXT_NONE &&
           !(position < start) && position < end;
}
} // namespace RCL
