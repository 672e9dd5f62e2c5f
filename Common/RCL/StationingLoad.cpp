#include "Common/RCL/DbStringlineAccessor.h"
#include "Common/RCL/Stationing.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbTransaction.h"

namespace RCL {
namespace {
constexpr double STATION_UNIT = 10000; // stored stations in a metre

std::vector<DbPathStationingC> ReadPaths(const ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature)
{
    ODM::DbRoadPathStationC key;
    key.SetFeature(feature);
    key.SetPathIndex(0);
    std::vector<DbPathStationingC> paths;
    ODM::DbRoadPathStationIteratorC it;
    if (!ODM::DbRoadPathStationExtentC(database).Find(it, key, {ODM::SO_Ascending, 1}))
        return paths;
    for (const ODM::DbRoadPathStationRefC& path : it) {
        if (path.IsNull() || !path->GetFeature().IsEqual(feature) || path->GetPathIndex() != paths.size())
            break;
        paths.push_back({path->GetStartStation(), path->GetEndStation()});
    }
    return paths;
}

template <class Convert>
std::vector<EquationC> ReadEquations(const ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature,
                                     Convert toChainage)
{
    ODM::DbRoadStationEquationC key;
    key.SetCentreline(feature);
    std::vector<EquationC> equations;
    ODM::DbRoadStationEquationIteratorC it;
    if (!ODM::DbRoadStationEquationExtentC(database).Find(it, key, {ODM::SO_Ascending, 1}))
        return equations;
    for (const ODM::DbRoadStationEquationRefC& equation : it) {
        const auto number = static_cast<long>(equations.size()) + 1;
        if (equation.IsNull() || !equation->GetCentreline().IsEqual(feature) ||
            (number > 1 && equation->GetStationScopeId() != number))
            break;
        equations.push_back({static_cast<std::uint16_t>(equation->GetStationScopeId()),
                             toChainage(equation->GetStationBack()), toChainage(equation->GetStationAhead())});
    }
    return equations;
}

// The extent from the stationing segments, for lines without stations of their paths. Continuous: no segment begins
// elsewhere than the one before it ends.
template <class Convert>
ChainageInfoC ReadSegments(const ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature, bool equations,
                           Convert toChainage, bool& isContinuous)
{
    constexpr long LAST = 32767;
    ODM::DbRoadStationingC key;
    key.SetPolyline(feature);
    key.SetSegmentNumber(0);
    ChainageInfoC info;
    ODM::DbRoadStationingIteratorC it;
    if (!ODM::DbRoadStationingExtentC(database).Find(it, key, {ODM::SO_Ascending, 2}))
        return info;
    const auto take = [&](const ODM::DbRoadStationingRefC& segment) {
        const double from = toChainage(segment->GetStationFrom()), to = toChainage(segment->GetStationTo());
        if (!info.GetChainageSta().IsValid()) {
            info.SetChainageSta(from);
            info.SetChainageMin(from);
            info.SetChainageMax(to);
        } else if (info.GetChainageEnd() != from) {
            isContinuous = false;
        }
        info.SetChainageEnd(to);
        info.SetChainageMin(std::min(info.GetChainageMin().GetDbl(), from));
        info.SetChainageMax(std::max(info.GetChainageMax().GetDbl(), to));
    };
    if (!equations) {
        // Without jumps the first and the last tell all.
        take(it.GetElement());
        key.SetSegmentNumber(LAST);
        if (ODM::DbRoadStationingExtentC(database).Find(it, key, {ODM::SO_Descending, 2}, ODM::CT_LessEqual) &&
            it.GetElement()->GetPolyline().IsEqual(feature))
            take(it.GetElement());
        return info;
    }
    for (const ODM::DbRoadStationingRefC& segment : it) {
        if (segment.IsNull() || !segment->GetPolyline().IsEqual(feature))
            break;
        take(segment);
    }
    return info;
}
} // namespace

bool StringlineStationingC::SetUniqueId(unsigned long id)
{
    if (m_ulUniqueId != 0 || id == 0)
        return false;
    m_ulUniqueId = id;
    return !m_poDatabase || Load();
}

bool StringlineStationingC::SetDatabase(ODM::DbDatabaseC* database)
{
    if (m_poDatabase || !database)
        return false;
    m_poDatabase = database;
    return m_ulUniqueId == 0 || Load();
}

double StringlineStationingC::StationToChainage(long station) const
{
    return GetShift() + static_cast<double>(station) / STATION_UNIT;
}

bool StringlineStationingC::Load()
{
    if (m_ulUniqueId == 0 || !m_poDatabase)
        return false;
    ODM::DbTransactionC transaction;
    transaction.Begin(false, true);
    const ODM::DbFeatureRefC feature = ODM::DbFeatureExtentC(m_poDatabase).CreateRefForUniqueId(m_ulUniqueId);
    if (feature.IsNull())
        return false;
    // All or nothing: a failure of the job leaves what was there.
    StringlineStationingC read = *this;
    const DbStringlineAccessorC accessor(feature->GetGenericResult(DbStringlineAccessorC::NAME));
    read.m_oStationShift = accessor.GetStaShift();
    read.m_oDeltaShift = accessor.GetDeltaStaShift();
    read.m_aPaths = ReadPaths(m_poDatabase, feature);
    const auto toChainage = [&](long station) { return read.StationToChainage(station); };
    read.m_aEquations = ReadEquations(m_poDatabase, feature, toChainage);
    read.m_bEquationsLoaded = true;
    read.ComputeInfo();
    if (read.m_aPaths.empty()) {
        bool isContinuous = true;
        read.m_oInfo = ReadSegments(m_poDatabase, feature, !read.m_aEquations.empty(), toChainage, isContinuous);
        if (isContinuous && read.m_oInfo.IsValid() && !read.m_aEquations.empty()) {
            // Such segments count on over the equations.
            const double shift = read.GetShift();
            read.m_aPaths = {
                {read.m_oInfo.GetChainageSta().GetDbl() - shift, read.m_oInfo.GetChainageEnd().GetDbl() - shift}};
            read.ComputeInfo();
            read.m_aPaths.clear();
        }
    }
    *this = read;
    return m_oInfo.IsValid();
}

bool StringlineStationingC::StoreChainageShift() const
{
    if (m_ulUniqueId == 0 || !m_poDatabase || !m_oDeltaShift.IsValid())
        return false;
    ODM::DbTransactionC transaction;
    transaction.Begin(true, false);
    const ODM::DbFeatureRefC feature = ODM::DbFeatureExtentC(m_poDatabase).CreateRefForUniqueId(m_ulUniqueId);
    if (feature.IsNull())
        return false;
    DbStringlineAccessorC accessor(feature->GetGenericResult(DbStringlineAccessorC::NAME));
    accessor.SetDeltaStaShift(m_oDeltaShift.GetDbl());
    transaction.Commit();
    return true;
}
} // namespace RCL
