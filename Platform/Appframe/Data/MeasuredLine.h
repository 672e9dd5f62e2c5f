#pragma once

#include "Jobstore/Fwd.h"
#include "Shapecalc/Polycurve.h"
#include "Toolbox/Text.h"

#include <functional>
#include <optional>
#include <set>

namespace ODM {
class DbDatabaseC;
}
namespace SDI {
class PositionC;
}

namespace ABL {
// A measured line is a polyline in plan with heights at its vertices. Older jobs hold it as a polyline in space without
// profile: for that this answers the plan, else the geometry itself.
GMP::RefCountPtrC<GMP::GeometryBaseC> AsMeasuredLine(const GMP::RefCountPtrC<GMP::GeometryBaseC>&);

// The records of job points that a line or area runs through; one to which it comes back stands there again.
std::vector<unsigned long> GetCorners(const GMP::GeometryBaseC&);

// The records of all job points that say how it runs, also of those between the ends of an arc or beside it
std::set<unsigned long> GetDefiningPoints(const GMP::GeometryBaseC&);

// Where a position lies in the local grid; none: nowhere there. What it throws goes through to the caller.
using ToGridT = std::function<std::optional<GMP::Point3DC>(const SDI::PositionC&)>;

// By the coordinate system in force
std::optional<GMP::Point3DC> ToActiveGrid(const SDI::PositionC&);

// The line or area as it runs now, in the local grid: each corner lies where its point does (ODM::FindMain) and has
// that record's number; arcs are laid anew through them. When nothing with a place is left of the point, a measured
// line loses the corner, as by DeletePoint, and a drawn one keeps it where it was. One with a profile runs as it was
// stored. Null: there is none, or it has no place in the grid. Inside a transaction
GMP::RefCountPtrC<GMP::GeometryBaseC> ReadOutline(const ODM::DbFeatureRefC&, ODM::DbDatabaseC* job,
                                                  const ToGridT& toGrid = ToActiveGrid);

// Piece for piece the same, each with the records and places that are stored: for who changes it
GMP::RefCountPtrC<GMP::GeometryBaseC> ReadStoredOutline(const ODM::DbFeatureRefC&, ODM::DbDatabaseC* job);

// The lines and areas that lose a corner when nothing is left of the point, by any of its records: their ids
std::vector<StringC> GetFeaturesThrough(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job);

// Deletes the record with all that follows: the mean of its id, and the corners when nothing is left of the point. In
// the caller's transaction; throws DbErrorC. Null: the measurement job
void DeletePoint(const ODM::DbTechnicalPointRefC&, ODM::DbDatabaseC* job = nullptr);
void DeletePoints(std::span<const ODM::DbTechnicalPointRefC>, ODM::DbDatabaseC* job = nullptr);
} // namespace ABL
