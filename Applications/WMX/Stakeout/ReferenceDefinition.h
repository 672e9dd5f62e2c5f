#pragma once

#include "Jobstore/DbRecord.h"
#include "Shapecalc/Segment.h"

// Reference lines and arcs of a job: an auxiliary feature whose polyline has that one element, with a record of how it
// was made. The stored element stays as it is when its points are edited or deleted.
namespace STO {
enum class ManageKindT { Line = 0, Arc = 1 };
enum RefLineMethodT { LM_None = 0, LM_TwoPoints = 1, LM_PointAzDistGrade = 2, LM_PointAzDistHeight = 3 };
enum RefArcMethodT { AM_None = 0, AM_ThreePoints = 1, AM_TwoPointsRadius = 2 };

struct ManageReferenceLinesAccessorC : ODM::DbRecordC {
    static constexpr const char* NAME = "ReferenceLines";
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return NAME; }

    KeyT<RefLineMethodT, long> Method{this, "_MethodLines"};
    PointT StartPt{this, "_StartPt"};
    PointT EndPt{this, "_EndPt"};
    AngleT Azimuth{this, "_Azimuth"};
    LengthT HDistGrid{this, "_HDistGrid"};

    // As zenith angle, and from the horizon
    AngleT Grade{this, "_Grade", std::numbers::pi / 2};
    AngleT ElevAngle{this, "_ElevAngle"};
    LengthT DHeight{this, "_DHeight"};
};

// Its start and end point are the vertices of the arc.
struct ManageReferenceArcsAccessorC : ODM::DbRecordC {
    static constexpr const char* NAME = "ReferenceArcs";
    using DbRecordC::DbRecordC;
    const char* GetAccessorName() const override { return NAME; }

    KeyT<RefArcMethodT, long> Method{this, "_MethodArcs"};
    PointT SecondPt{this, "_SecondPt"};

    // Its system, datum and height kind, and its coordinates
    KeyT<long> SecondPtCS{this, "_SecondPtCS"};
    KeyT<long> SecondPtGS{this, "_SecondPtGS"};
    KeyT<long> SecondPtHK{this, "_SecondPtHK"};
    KeyT<double> SecondPtX{this, "_SecondPtX"};
    KeyT<double> SecondPtY{this, "_SecondPtY"};
    KeyT<double> SecondPtZ{this, "_SecondPtZ"};
};

using ReferencePtrT = GMP::RefCountPtrC<GMP::SegmentC>;

// What a line or arc is made from
struct ReferenceDefinitionT {
    enum PointFieldT { FP_None = 0, FP_Start = 1, FP_Second = 2, FP_End = 3 };

    ManageKindT kind = ManageKindT::Line;
    RefLineMethodT lineMethod = LM_TwoPoints;
    RefArcMethodT arcMethod = AM_TwoPointsRadius;
    ODM::DbTechnicalPointRefC startPt{}, secondPt{}, endPt{};
    double azimuth = 0;
    double hDistGrid = 100;

    // A zenith angle
    double grade = std::numbers::pi / 2;
    double dHeight = 0;

    // Positive turns right
    double radius = 100;

    ODM::DbTechnicalPointRefC& GetPoint(PointFieldT);
    const ODM::DbTechnicalPointRefC& GetPoint(PointFieldT) const;

    // Those that the method needs, in their order
    std::vector<PointFieldT> GetPointFields() const;
};

struct ReferenceResultT {
    enum class FaultT {
        None,
        PointMissing,
        NoPlan,
        NotInGrid,
        SamePoints,
        SameArcPoints,
        TooClose,
        RadiusTooSmall,
        NoResult
    };

    // Null with a fault. In the local grid, or in WGS 84 when that is all that its points have
    ReferencePtrT element{};
    FaultT fault = FaultT::None;

    // The distance or radius that is needed
    double least = 0;
};
// Through where its points are now, whichever of their records it names
ReferenceResultT CreateReference(const ReferenceDefinitionT&);

// Tells the user why there is no reference.
void ShowReferenceFault(const ReferenceResultT&);

// Null when the job fails; the user has been told then
ODM::DbFeatureRefC StoreReference(ODM::DbDatabaseC&, const StringC& id, const ReferenceDefinitionT&,
                                  const GMP::SegmentC&);

// A reference of a job, from where its points are now
struct KeptReferenceT {
    // A value that the job lacks is NaN.
    ReferenceDefinitionT definition{};

    // Null when its points allow none any more; see fault
    ReferencePtrT element{};
    ReferenceResultT fault{};

    // The first of its points that is gone. The element is where it was stored then.
    StringC missingPoint{};
};

// Empty: the feature is no such reference
std::optional<KeptReferenceT> ReadReference(const ODM::DbFeatureRefC&, ODM::DbDatabaseC*);

// The same in the local grid, for drawing and staking; null: it cannot be converted
ReferencePtrT ToLocalGrid(const ReferencePtrT&);
} // namespace STO
