#pragma once

#include "Common/RCL/IndexPointBuilder.h"
#include "Shapecalc/Envelope.h"

namespace GMP {
class LineC;
}

namespace RCL {
// The index points of a stringline, and the searches that tell where along it to look
class IndexPointStoreC {
public:
    void SetPoints(IndexPointListC points);

    // The nearest by distance along the plan; null when there are none
    const IndexPointHzC* FindHzIndexPoint(double distance) const;

    // The last before a distance along the profile, or before an x
    const IndexPointVtC* FindVtIndexPoint(double value, bool useX) const;

    // Where the point may lie square to the stringline within a distance, or on its extensions; in its order
    std::vector<AreaOfInterestC> FindProjectionAreas(const GMP::VertexC& point, double farthest) const;

    // Where a line without ends may cross it
    std::vector<AreaOfInterestC> FindIntersectionAreas(const GMP::LineC& line) const;

private:
    ElementPositionC GetEnd(std::size_t index) const;
    IndexPointHzC GetStartExtension() const;
    bool MayHaveFoot(std::size_t index, const GMP::VertexC& point) const;

    IndexPointListC m_oPoints;

    // The chain of chords, close together in memory. Chords without length are left out.
    struct CornerC {
        double x, y;
        double ux, uy; // the direction to the next corner; at the last one, that of the chord before
        std::size_t index;
    };
    std::vector<CornerC> m_aChain;
    static double GetAhead(const GMP::VertexC& point, const CornerC& place, const CornerC& direction);
    static double GetMargin(const GMP::VertexC& point, const CornerC& place);

    // Round the corners that begin in each run of BLOCK, and the next one
    static constexpr std::size_t BLOCK = 32;
    std::vector<GMP::EnvelopeC> m_aBoxes;
};
} // namespace RCL
