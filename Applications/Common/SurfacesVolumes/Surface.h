#pragma once

#include "Applications/Common/SurfacesVolumes/Job.h"
#include "Applications/Common/SurfacesVolumes/Kernel/Triangulation.h"

#include <optional>
#include <unordered_map>

namespace SUV {
enum class KindT { Surface, Boundary };

// The unique id of a record of the point in the job
using PointKeyT = unsigned long;

// A job point in a surface
struct SuvPointC {
    // Of the record that counts for the point, as all that follows from the job
    PointKeyT key = 0;
    StringC id{};
    bool isPeg = false;
    bool isByGnss = false;
    TRI::NodeC place{};

    // When it came into the surface
    double timeStamp = 0;

    // As its point result has them; all ids are those of point results.
    unsigned long resultId = 0;
    KindT kind = KindT::Surface;
    unsigned long previousId = 0;
    unsigned long nextId = 0;
};

// What is known of a surface without reading its points
struct SurfaceInfoT {
    StringC name;
    unsigned long surfacePoints = 0;
    unsigned long boundaryPoints = 0;
    StringC lastPointId;
    double lastPointTime = 0;
    bool isTriangulationValid = false;
    TRI::StatisticsT statistics;
    StringC surfaceCode;
    StringC boundaryCode;
};

struct AddedT {
    // New in the surface, or moved into its boundary
    std::size_t added = 0;
    std::size_t skipped = 0;

    // Of the last point; without a key it is of no use
    PointKeyT last = 0;
    PlaceStatusT status = PlaceStatusT::Usable;
    bool wasInSurface = false;
};

// A surface of the measurement job. Each change is one transaction, and takes place here only when the job has taken
// it. What answers false or nothing has told the user why. The points must be loaded before they are changed.
class SurfaceC {
public:
    // These three inside a transaction
    explicit SurfaceC(ODM::DbApplicationC& record);
    static SurfaceC Create(ODM::DbDatabaseC&, const StringC& name);
    ODM::DbApplicationRefC GetApplication(ODM::DbDatabaseC&) const;

    const SurfaceInfoT& GetInfo() const { return m_oInfo; }
    const StringC& GetName() const { return m_oInfo.name; }
    bool DeleteRecords();

    const StringC& GetPointCode(KindT) const;
    bool SetPointCode(KindT, const StringC&);

    // The further records are written in the same transaction.
    bool StoreTriangulation(const TRI::StatisticsT&, const std::function<void(ODM::DbDatabaseC&)>& further = {});

    // As the job has them now: one for each point, however many of its records were added. Points deleted from the job
    // leave the surface, and a boundary with broken links becomes surface points; the user is told of both, and the
    // triangulation is no longer valid.
    bool LoadPoints();
    bool EnsurePointsLoaded() { return m_bLoaded || LoadPoints(); }
    bool HasPointsLoaded() const { return m_bLoaded; }

    // Some stand above the ellipsoid, others perhaps not.
    bool HasMixedHeights() const;

    // In the order of adding, those of the boundary among them
    const std::vector<SuvPointC>& GetPoints() const { return m_oContent.points; }
    const std::vector<PointKeyT>& GetBoundary() const { return m_oContent.boundary; }
    const SuvPointC& GetPoint(PointKeyT key) const { return GetPoints()[m_oIndexes.at(key)]; }
    std::vector<TRI::NodeC> GetNodes() const;

    // By any of their records. Boundary points follow the one given, else the last one. Surface points among them move
    // into the boundary.
    std::optional<AddedT> AddPoints(std::span<const PointKeyT>, KindT, PointKeyT after = 0);

    bool RemovePoints(std::span<const PointKeyT>);
    bool RemoveAllPoints();

    // Into the boundary at its end, or out of it
    bool ChangePointType(PointKeyT);

    // Points of the surface in their order; all others become surface points.
    bool SetBoundary(std::vector<PointKeyT>);

    // Orders for SetBoundary; empty when there are too few points
    std::vector<PointKeyT> SortByTime() const;
    std::vector<PointKeyT> SortByNearestNeighbour() const;
    std::vector<PointKeyT> FindHull() const;

    // Of the loaded points; nothing is stored. A boundary that is too short or crosses itself is refused.
    std::optional<TRI::TriangulationC> Triangulate() const;

private:
    struct ContentT {
        std::vector<SuvPointC> points;
        std::vector<PointKeyT> boundary;
    };
    struct ReadingT;
    ReadingT ReadPoints(ODM::DbDatabaseC&) const;
    bool Store(ContentT, std::span<const unsigned long> obsoleteResults = {}, bool keepsTriangulation = false);
    void WriteCounts(ODM::DbDatabaseC&, const ContentT&) const;
    void Take(ContentT);

    unsigned long m_ulRecord;
    SurfaceInfoT m_oInfo;
    bool m_bLoaded = false;
    ContentT m_oContent;
    std::unordered_map<PointKeyT, int> m_oIndexes;
};
} // namespace SUV
