#pragma once

#include "Applications/WMX/SetsOfAngles/Reduction.h"
#include "Jobstore/Fwd.h"

#include <span>

namespace SOA {
struct NewPointT {
    std::size_t target;
    StringC id;
    SDI::PositionC position;
};

// Writes results under the record of a run, in place of the former ones. Inside the caller's transaction.
class JobResultsC {
public:
    JobResultsC(ODM::DbDatabaseC&, ODM::DbApplicationRefC, const RunC&);

    // False: the measurement of a distance is not in the job; undo the transaction
    bool Store(QuantityT, const ResultsT&) const;

    // As control points, in place of those of the same id
    void StorePoints(std::span<const NewPointT>) const;

private:
    template <QuantityT>
    bool StoreOf(const ResultsT&) const;
    template <QuantityT>
    void StoreStdDev(std::size_t target, std::optional<double> single, std::optional<double> ofMean) const;
    template <QuantityT>
    bool StoreResidual(const ResultsT&, std::size_t target, std::size_t set) const;

    void DeleteResults(const char* role) const;

    // On the measurement of that target and set; null: it is not in the job
    ODM::DbPointResultC* Create(const char* role, std::size_t target, std::size_t set) const;

    ODM::DbDatabaseC& m_oJob;
    const ODM::DbApplicationRefC m_oRecord;
    const RunC& m_oRun;
    const double m_dNow;
};
} // namespace SOA
