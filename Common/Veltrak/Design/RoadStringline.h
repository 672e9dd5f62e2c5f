#pragma once

#include "Common/RCL/Section.h"

namespace VK {
using ProjectionsT = RCL::CollectionC<GMP::RefCountPtrC<RCL::Project3DResultC>>;
using IntersectionsT = RCL::CollectionC<GMP::RefCountPtrC<RCL::Intersect3DResultC>>;

// A stringline that remembers where it was cut last, and what the user has said about its extensions
class RoadStringlineC : public RCL::StringlineC {
public:
    // Forgets both.
    void UseExtensions(bool use) override;

    void InvalidatePolyline3DInfo() { m_oLastCut.RemoveAll(); }
    void DeactivateExtStatus() { m_aoAnswers = {}; }

    // The crossing nearest to the start of the cutting line; a hidden node where there is none on plan and profile.
    // Null for an empty cutting line. With the cache the search begins at the last crossing. Of several crossings that
    // is meant which lies near a distance along the line.
    RCL::SectionC::NodeT CutStringline(const GMP::LineC& cut, bool useCache, const RCL::DoubleC& near = {});

    // For the projection of a measured point: asks whether an extension may be used, tells of a gap, and takes out of
    // the result what may not be used. While tracking each is asked once.
    void HandleProjPtExtStatus(RCL::Project3DResultC& result, bool isSetoutLine);

private:
    struct AnswerT {
        bool isAccepted = false;
        RCL::ExtStatusT reported = RCL::EXT_ON_PATH;
    };

    void AskForExtension(bool plan, bool profile, bool isSetoutLine);

    RCL::InfosT m_oLastCut;

    // By alignment
    std::array<AnswerT, 2> m_aoAnswers;
};

// The point at a distance along the plan; null where there is none
GMP::RefCountPtrC<RCL::Compute3DResultC> GetPlaceAt(const RCL::StringlineC&, const RCL::DoubleC& distance);

// The same along the profile's curve
GMP::RefCountPtrC<RCL::Compute3DResultC> GetPlaceOnProfile(const RCL::StringlineC&, const RCL::DoubleC& distance3D);

// From the line to the right, square to it, at a distance along the plan; empty off the line
GMP::LineC GetCutLineAt(const RCL::StringlineC&, const RCL::DoubleC& distance);

// The nearest foot of a point on the plan, or the one nearest to a distance; null where there is none on the line
// itself
GMP::RefCountPtrC<RCL::Project3DResultC> GetFootOn(const RCL::StringlineC&, const GMP::VertexC&,
                                                   const RCL::DoubleC& near = {});

// From the projected point to the line itself: beyond an end, to that end. NaN without an offset
double GetWayToLine(const RCL::Project3DResultC&, const RCL::Polyline3DInfoI&);

// Keeps one projection with its info: that of the shortest way to the line. Where the point is meant to lie near a
// distance along the line, the way on to there counts too, but no farther than pegs stand beside a road. Of ways that
// are as long, the one nearest to where the point was last; for a first point, the one nearest in height. Answers how
// many are left.
unsigned GetClosestProjection(RCL::InfosT& infos, ProjectionsT& results, const RCL::DoubleC& distance = {},
                              const RCL::DoubleC& last = {});

// The crossings as projections of the cutting line's start
ProjectionsT GetProjectResultCollection(const IntersectionsT& crossings);
} // namespace VK
