#include "Appframe/Data/NewestPoints.h"

#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Measuring/Stations.h"

namespace ABL {
std::vector<ODM::DbTechnicalPointRefC> GetNewestPoints(std::size_t count, ODM::DbDatabaseC* job)
{
    DMPointFilterSettingC filter;
    filter.SetNoNonePoints(true);
    filter.SetMainFilter(true);
    filter.SetSortOrder(DMPointFilterSettingC::SO_TimeDown);
    PointListIteratorC list(job, filter);
    const StationsC stations(list.GetDatabase());
    std::vector<ODM::DbTechnicalPointRefC> points;
    for (bool isThere = !list.IsEmpty(); isThere && points.size() < count; isThere = list.Advance()) {
        if (!stations.IsIdle(list.GetCurrentUniqueId()))
            points.push_back(list.GetCurrentPointRef());
    }
    points.resize(count, points.empty() ? ODM::DbTechnicalPointRefC() : points.back());
    return points;
}
} // namespace ABL
