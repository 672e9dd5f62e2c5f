#pragma once

#include "Shapecalc/Plan.h"
#include "Shapecalc/Segment.h"

#include <functional>
#include <vector>

namespace GMP {
// The boxes round the elements of a path, in groups of groups: finds the nearest element without looking at each.
class CurveIndexC {
public:
    // The nearest foot so far
    struct FootC {
        double distance = std::numeric_limits<double>::infinity();
        std::size_t index = 0;
        double along = 0; // on the element
        double offset = 0;

        // The foot is the end of the element and an outside corner.
        bool corner = false;
    };

    using SegmentsT = std::vector<RefCountPtrC<SegmentC>>;

    void Append(const SegmentC& segment) { Update(m_aLevels.empty() ? 0 : m_aLevels[0].size(), segment); }
    void Update(std::size_t index, const SegmentC& segment);

    // Improves on the foot given; true when it did. A closed path has a corner where it ends.
    bool FindNearest(const SegmentsT& segments, const VertexC& point, bool closed, FootC& foot) const;

    // The nearest place of all, feet or ends
    double FindDistance(const SegmentsT& segments, const Point3DC& point, double limit, std::size_t& index) const;

    // Calls visit(index), near ones first, for the elements on which the point may have a perpendicular foot that is no
    // farther than `distance` tells by then.
    void VisitFeet(const VertexC& point, const std::function<double()>& distance,
                   const std::function<void(std::size_t)>& visit) const;

    // Calls visit(index) in order for elements that may reach this x, until it answers true.
    template <class Visit>
    bool VisitAtX(double x, Visit&& visit) const
    {
        return !m_aLevels.empty() && VisitAtX(x, m_aLevels.size() - 1, 0, m_aLevels.back().size(), visit);
    }

private:
    static constexpr std::size_t GROUP = 8;

    // Round some elements, and round the unit vectors of their directions
    struct NodeC : Plan::BoxC {
        Plan::BoxC tangents;
        void Add(const NodeC& other) { BoxC::Add(other), tangents.Add(other.tangents); }
        bool MayHaveFoot(Plan::VecC p) const;
    };

    template <class Visit>
    bool VisitAtX(double x, std::size_t level, std::size_t first, std::size_t last, Visit& visit) const
    {
        for (std::size_t i = first; i < std::min(last, m_aLevels[level].size()); ++i) {
            const Plan::BoxC& box = m_aLevels[level][i];
            if (x < box.xMin || x > box.xMax)
                continue;
            if (level == 0 ? visit(i) : VisitAtX(x, level - 1, i * GROUP, (i + 1) * GROUP, visit))
                return true;
        }
        return false;
    }

    // Visits elements, near ones first, while their boxes are nearer than `distance` tells.
    template <class Distance, class Visit>
    void VisitNear(Plan::VecC p, std::size_t level, std::size_t first, std::size_t last, const Distance& distance,
                   Visit& visit, bool feetOnly = false) const;

    // [0]: one box for each element; above, one for each group of the level below
    std::vector<std::vector<NodeC>> m_aLevels;
};
} // namespace GMP
