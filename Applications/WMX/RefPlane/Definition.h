#pragma once

#include "Applications/WMX/RefPlane/Plane.h"
#include "Applications/WMX/RefPlane/Records.h"
#include "Jobstore/Fwd.h"

#include <vector>

namespace SDI {
class PositionC;
}

namespace REP {
// In the local grid with its orthometric height, else the ellipsoidal one
std::optional<VecT> Conv2LocalGridOrthoHt(const SDI::PositionC&);
SDI::PositionC ToPosition(const VecT&);

// A point of the job as it is now, by the record that counts for it
struct JobPointT {
    // Of any record of the point. None: null, or the point is gone
    static std::optional<JobPointT> Read(const ODM::DbTechnicalPointRefC& kept);

    // Tells the user why it has no place.
    void ShowFault() const;

    ODM::DbTechnicalPointRefC reference;
    StringC id;
    std::optional<VecT> place;
};

// None: no such point, or not in space
std::optional<VecT> ReadPlace(const ODM::DbTechnicalPointRefC&);

// Only a point with a place is used.
struct DefPointT : JobPointT {
    bool isUsed = true;

    // The record that it was chosen by. It is stored: the one that counts now may become another point's.
    ODM::DbTechnicalPointRefC kept{};
};

// Unless it was the same point's before
void Choose(const ODM::DbTechnicalPointRefC& chosen, ODM::DbTechnicalPointRefC& kept);

struct FitT {
    enum class FaultT { None, TooFewPoints, OnALine, NoSide };

    FaultT fault = FaultT::None;

    // Without its offset
    std::optional<REP_PlaneC> plane{};
    std::optional<DeviationsT> deviations{};
};

// What the user has said about a plane. In the job it is a feature.
struct PlaneDefinitionT {
    // With its points as the job has them now: deleted ones are gone. None: the job could not be read
    static std::optional<PlaneDefinitionT> LoadFromFeature(const ODM::DbFeatureRefC&, ODM::DbDatabaseC& job);

    // False: the job is as it was, and the user has been told
    bool StoreAsFeature(ODM::DbDatabaseC& job);

    // As the job has them now
    void RefreshPoints();

    // Tells the user of a point that it has already or cannot use.
    void AddPoint(const ODM::DbTechnicalPointRefC&);
    void ToggleUsePoint(std::size_t index);
    void DeletePoint(std::size_t index);

    std::vector<VecT> GetUsedPlaces() const;

    // Null: no point has a place
    const DefPointT* GetOrigin() const;

    FitT CalcPlane() const;

    // Of the plane as fitted. None: its offset point has no place
    std::optional<double> CalcOffset(const REP_PlaneC&) const;

    // Null until stored
    ODM::DbFeatureRefC feature;
    StringC name;
    std::vector<DefPointT> points;

    ODM::DbTechnicalPointRefC sidePoint;
    CoordTypeT coordType = CoordTypeT::Grid;

    // While it is none of the points with a place, the first of these stands in.
    ODM::DbTechnicalPointRefC originPoint;
    double originX = 0;
    double originZ = 0;

    OffsetDefKindT offsetKind = OffsetDefKindT::None;
    ODM::DbTechnicalPointRefC offsetPoint;
    double offsetValue = 0;
};
} // namespace REP
