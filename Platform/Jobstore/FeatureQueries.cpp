#include "Jobstore/FeatureQueries.h"

#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"

namespace ODM {
DbFeatureRefC FindAgain(const DbDatabaseC* job, const DbFeatureRefC& kept, const StringC& name,
                        const DbFilterT<DbFeatureC>& kind)
{
    constexpr unsigned long DELETED = 1;
    const bool isThere = job->Has(kept) && kept.IsInDB() && !(kept->GetStatus() & DELETED);
    const DbFeatureRefC record = isThere ? kept : DbFeatureRefC();
    if (!record.IsNull() && record->GetFeatureId() == name)
        return record;
    for (const DbFeatureRefC& feature : DbFeatureExtentC(job).Select(kind && DbFeatureStatusFilterC(0, DELETED))) {
        if (!name.empty() && feature->GetFeatureId() == name)
            return feature;
    }
    return record;
}
} // namespace ODM
