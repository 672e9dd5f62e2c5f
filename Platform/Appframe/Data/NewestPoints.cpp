#include "Appframe/Data/NewestPoints.h"

#include "Appframe/Data/PointListIterator.h"
#include "Jobstore/DbPoint.h"

namespace ABL {
std::vector<ODM::DbTechnicalPointRefC> GetNewestPoints(std::size_t count, ODM::DbDatabaseC* job)
{
    DMPointFilterSettingC filter;
    filter.SetNoNonePoints(true);
    filter.SetMainFilter(true);
    filter.SetSortOrder(DMPointFilterSettingC::SO_TimeDown);
    PointListIteratorC list(job, filter);
    std::vector<ODM::DbTechnicalPointRefC> points;
    for (; points.size() < count; list.Advance())
        points.push_back(list.GetCurrentPointRef());
    return points;
}
} // namespace ABL
