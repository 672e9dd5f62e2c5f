#pragma once

#include "Common/RCL/Chainage.h"
#include "Common/RCL/Collection.h"
#include "Common/RCL/Types.h"

#include <vector>

namespace ODM {
class DbDatabaseC;
}

namespace RCL {
// A place where the stations jump from `back` to `ahead`: forward over a gap in the values, or back, so that the values
// between occur twice. Both include the shifts.
struct EquationC {
    std::uint16_t scopeId = 0; // of the scope that begins here
    double back = GMP::GetQuietNAN4Double();
    double ahead = GMP::GetQuietNAN4Double();
};

// From where to where the stations of a path run, without the shifts
struct DbPathStationingC {
    double start = GMP::GetQuietNAN4Double();
    double end = GMP::GetQuietNAN4Double();
};

// The stations between two equations
class ScopeC : public GMP::RefCountC {
public:
    std::uint16_t GetScopeId() const { return m_usScopeId; }
    void SetScopeId(std::uint16_t value) { m_usScopeId = value; }

    // Of the equation that opens the scope; invalid before the first
    const DoubleC& GetChainageBack() const { return m_oBack; }
    void SetChainageBack(const DoubleC& value) { m_oBack = value; }
    const DoubleC& GetChainageAhead() const { return m_oAhead; }
    void SetChainageAhead(const DoubleC& value) { m_oAhead = value; }

    const DoubleC& GetChainageMin() const { return m_oMin; }
    void SetChainageMin(const DoubleC& value) { m_oMin = value; }
    const DoubleC& GetChainageMax() const { return m_oMax; }
    void SetChainageMax(const DoubleC& value) { m_oMax = value; }

private:
    std::uint16_t m_usScopeId = 0;
    DoubleC m_oBack;
    DoubleC m_oAhead;
    DoubleC m_oMin;
    DoubleC m_oMax;
};

// The stations of a stringline. A place is given as a chainage in its scope, as the running chainage (the station as if
// there were no equations), as a distance along the plan, without the gaps between paths, or along the profile, with
// them. Conversions answer false and invalid values when something is missing or does not exist.
class StringlineStationingC {
public:
    // Both are set once, others are refused; the second reads the stations from the job and tells whether it could. A
    // failure of the job is thrown on; what was not read whole is then empty.
    bool SetUniqueId(unsigned long id);
    bool SetDatabase(ODM::DbDatabaseC* database);
    bool Load();

    // Writes the delta chainage shift into the job.
    bool StoreChainageShift() const;

    // Stations are stored in 1/10000 m.
    double StationToChainage(long station) const;

    bool GetChainageInfo(ChainageInfoC& info) const;

    // Shifts all chainages; nothing happens before the stations are loaded.
    const DoubleC& GetDeltaChainageShift() const { return m_oDeltaShift; }
    void SetDeltaChainageShift(double shift);

    // Along the line; without equations there is one.
    std::vector<GMP::RefCountPtrC<ScopeC>> GetScopes() const;

    // All scopes in which a station occurs, whatever scope the chainage names
    bool GetScopeCollection(const ChainageC& chainage, CollectionC<GMP::RefCountPtrC<ScopeC>>& scopes) const;

    // With a path index the distance is meant on that path, else the end of a path is the start of the next.
    bool GetChainage(ChainageC& chainage, const DoubleC& hzDistance, const unsigned long* pathIndex) const;
    bool GetDistance(const ChainageC& chainage, DoubleC& hzDistance) const;
    bool GetDistAlongVtAlignment(const DoubleC& hzDistance, DoubleC& vtDistance, const unsigned long* pathIndex) const;
    bool GetDistAlongHzAlignment(const DoubleC& vtDistance, DoubleC& hzDistance) const;

    bool ChainageToRunning(const ChainageC& chainage, double& running) const;
    bool RunningToChainage(double running, ChainageC& chainage) const;
    bool HzDistanceToRunning(const DoubleC& hzDistance, double& running) const;
    bool HzDistanceToRunningInPath(const DoubleC& hzDistance, double& running, unsigned long pathIndex) const;
    bool RunningToHzDistance(double running, DoubleC& hzDistance) const;
    bool VtDistanceToRunning(const DoubleC& vtDistance, double& running) const;
    bool RunningToVtDistance(double running, DoubleC& vtDistance) const;

    bool HasPathStations() const { return !m_aPaths.empty(); }
    bool IsInPathGap(const DoubleC& vtDistance) const;

    // In place of the job, for lines that are in none
    void SetStations(const std::vector<DbPathStationingC>& paths, const std::vector<EquationC>& equations,
                     double stationShift = 0, double deltaShift = 0);

private:
    void ComputeInfo();
    bool IsBetweenPaths(double running) const;
    double GetShift() const { return m_oStationShift.GetDbl() + m_oDeltaShift.GetDbl(); }

    DoubleC m_oStationShift;
    DoubleC m_oDeltaShift;
    ChainageInfoC m_oInfo;
    std::vector<EquationC> m_aEquations;
    std::vector<DbPathStationingC> m_aPaths;
    bool m_bEquationsLoaded = false;
    ODM::DbDatabaseC* m_poDatabase = nullptr;
    unsigned long m_ulUniqueId = 0;
};
} // namespace RCL
