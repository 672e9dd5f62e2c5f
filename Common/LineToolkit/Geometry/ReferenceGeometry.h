#pragma once

#include "Common/LineToolkit/Geometry/DesignPoint.h"
#include "Shapecalc/CurveIndex.h"
#include "Shapecalc/Polycurve.h"
#include "Toolbox/Text.h"

#include <functional>

namespace GTK {
class GtkReference2DC;
class GtkReference3DC;
using GtkReferenceGeometryC = GtkReference2DC;

// The geometry types of Shapecalc; a job stores a 3D area as a 3D polyline.
enum class ReferenceTypeT { Line2D = 4, Line3D = 5, Area2D = 6, Area3D = 7 };

enum TYPE_SpiralTypeT { ST_Clothoid = 1, ST_CubicParabola = 2 };

// How the elements after a changed one are joined to it again
enum class AdjustT {
    MoveAll,     // they are shifted and turned as one block
    KeepTangent, // the next one keeps its end; an arc or parabola takes the radius that the new direction asks for
    KeepRadius   // the next one keeps its end and its radius
};

enum class ReplaceT { SameKind, AnyKind };

// Whether a reference still is what another is
enum class ComparisonT { Longer = -1, Equal = 0, Different = 1 };

// What a check has found: the element that does not join the one before, and by how many metres or radians
struct BreakT {
    std::size_t index;
    double value;
};

// A chain of elements with a start chainage, in plan or as a profile (x distance from the start of the plan, y height).
// A value that is cheap to copy. What fails leaves it as it was. Chainages are absolute.
class GtkReference2DC {
public:
    static constexpr std::size_t MAX_ELEMENTS = 65000;

    // Gives an element of a source its place in the local grid. Null: it has none
    using ToLocalT = std::function<SegmentPtrT(const GMP::SegmentC&)>;

    explicit GtkReference2DC(ReferenceTypeT = ReferenceTypeT::Line2D, bool isProfile = false);
    GtkReference2DC(const GtkReference2DC&) = default;
    GtkReference2DC& operator=(const GtkReference2DC&) = default;
    virtual ~GtkReference2DC() = default;

    ReferenceTypeT GetReferenceType() const { return m_eType; }
    bool IsArea() const { return m_eType == ReferenceTypeT::Area2D || m_eType == ReferenceTypeT::Area3D; }
    bool IsProfile() const { return m_bProfile; }

    // Null for a 2D reference
    const GtkReference3DC* As3D() const;
    GtkReference3DC* As3D();

    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& name) { m_strName = name; }
    double GetStartChainage() const { return m_dStartChainage; }
    virtual void SetStartChainage(double chainage) { m_dStartChainage = chainage; }
    double GetEndChainage() const { return m_dStartChainage + GetLength(); }

    // Of a profile along x
    double GetLength() const { return m_adStarts.back(); }

    bool IsEmpty() const { return m_aSegments.empty(); }
    std::size_t GetSegmentCount() const { return m_aSegments.size(); }

    // Null beyond the end
    SegmentPtrT GetSegment(std::size_t index) const;

    // Where an element begins; for the number of elements the end chainage
    double GetSegmentChainage(std::size_t index) const { return m_dStartChainage + m_adStarts.at(index); }

    // Each: null when empty
    const GMP::Point3DC* GetStartPoint() const;
    const GMP::Point3DC* GetEndPoint() const;
    GMP::SpatialReferencePtrT GetSpatialReference() const;

    // A profile runs forwards only: any other bearing is 0 there.
    double GetDirection(const GMP::SegmentC&, EndT) const;

    // That of the last clothoid or cubic parabola
    TYPE_SpiralTypeT GetSpiralType() const;
    bool HasBlossCurve() const;
    bool ContainsOnlyLinesAndArcs() const;

    // Every vertex has a height. Heights that are all 0 count only when they are those of job points.
    bool Is3DPoints() const;
    bool IsBuiltFromTechPoints() const { return m_bTechPoints; }

    // --- Building

    // A polyline or area, whose vertices are job points when a way to the local grid is given. Start chainage 0.
    // False: too many elements, or one without a place.
    bool BuildFromPolyline(const GMP::PolycurveC&, const ToLocalT& = {});

    // A Polyline2DC, Polyline3DC or Area2DC, by the reference type; null when it takes an element amiss
    GMP::RefCountPtrC<GMP::PolycurveC> ExportToPolyline() const;

    virtual void Clear();

    // --- Chainage and offset

    // At a joint the element that follows; empty outside the reference
    std::optional<std::size_t> FindSegmentAtChainage(double chainage) const;

    // Before the start and after the end on the tangents there
    GtkDesignPointC ComputePointAtChainage(double chainage, double offset) const;

    // A point of that kind on an element, or on the tangent before the start or after the end; without position
    GtkDesignPointC PlaceOnElement(TYPE_DesignPointT, double chainage, std::size_t index) const;
    GtkDesignPointC PlaceOnExtension(TYPE_DesignPointT, double chainage, EndT) const;

    // The nearest perpendicular foot on an element, else one on the tangents at the ends; a corner is no foot. Of feet
    // that are equally near or good enough the first counts.
    std::optional<GtkBasePointC> ProjectPoint(const GMP::Point3DC&, double goodEnough = 0) const;

    // --- Checks; empty: all is well

    std::optional<BreakT> CheckContinuity(double tolerance = TOLERANCE, std::size_t first = 0) const;
    std::optional<BreakT> CheckTangentContinuity(double radians, std::size_t first = 0) const;

    // A profile is closed when it ends as high as it begins.
    std::optional<BreakT> CheckClosure(double tolerance = TOLERANCE) const;

    // Longer: this one goes on where the other ends. Names and chainages don't count.
    ComparisonT Compare(const GtkReference2DC& other) const;

    // --- Editing; elements are copied

    // One without a length is skipped.
    bool AddSegment(const GMP::SegmentC&);

    // Before an element that exists
    bool InsertSegment(const GMP::SegmentC&, std::size_t index, AdjustT);
    bool RemoveSegment(std::size_t index, AdjustT);
    bool ReplaceSegment(std::size_t index, const GMP::SegmentC&, AdjustT, ReplaceT = ReplaceT::SameKind);

    // Gives an element another start, see Reshape
    bool ReshapeSegment(std::size_t index, const GMP::Point3DC& start, std::optional<double> bearing = {});

    // The elements from the first on as one block: turned clockwise about its start, and shifted
    bool TransformSegments(GMP::Plan::VecC shift, double turn, std::size_t first = 0);

private:
    friend class GtkReference3DC;
    using SegmentsT = std::vector<SegmentPtrT>;

    void Append(const SegmentPtrT&);
    void SetSegments(const SegmentsT&);
    GtkDesignPointC Locate(double chainage) const;
    void AvoidCentre(GtkDesignPointC&, double offset) const;
    std::optional<GtkBasePointC> ProjectOnExtensions(const GMP::Point3DC&) const;
    bool Join(SegmentsT&, std::size_t index, const GMP::Point3DC& joint, double bearing, AdjustT) const;
    bool Transform(SegmentsT&, GMP::Plan::VecC shift, double turn, std::size_t first) const;
    bool RunsForwards(const SegmentPtrT&) const;

    ReferenceTypeT m_eType;
    bool m_bProfile;
    bool m_bTechPoints = false;
    StringC m_strName;
    double m_dStartChainage = 0;
    SegmentsT m_aSegments;

    // From the start to each element, and to the end
    std::vector<double> m_adStarts{0};
    GMP::CurveIndexC m_oIndex;
};

// A plan with its profile
class GtkReference3DC : public GtkReference2DC {
public:
    explicit GtkReference3DC(ReferenceTypeT type = ReferenceTypeT::Line3D) : GtkReference2DC(type) {}

    const GtkReference2DC& GetProfile() const { return m_oProfile; }
    GtkReference2DC& GetProfile() { return m_oProfile; }

    // The start chainage of the profile follows.
    void SetStartChainage(double chainage) override;
    double GetProfileStartChainage() const;

    bool Build3DFromPolyline(const GMP::Polyline3DC&, const ToLocalT& = {});

    // Takes a 2D reference, with straight grades between its vertices when they have heights. False: it is 3D already
    bool BuildFrom2DWithHeights(const GtkReference2DC&);

    // Takes a reference as it is; one in 2D leaves the profile empty.
    void CopyFromReference(const GtkReference2DC&);

    void Clear() override;

    // Neither in plan nor in the profile
    bool IsWithoutElements() const { return IsEmpty() && m_oProfile.IsEmpty(); }

    // Empty outside the profile
    std::optional<double> GetHeightAtChainage(double chainage) const;

    // What the profile has at a chainage, and the element there (at a joint the one after); DP_UNSET outside it
    struct ProfilePointT {
        TYPE_DesignPointT type = DP_UNSET;
        SegmentPtrT element{};
    };
    ProfilePointT ClassifyProfilePoint(double chainage) const;

private:
    GtkReference2DC m_oProfile{ReferenceTypeT::Line2D, true};
};
} // namespace GTK
