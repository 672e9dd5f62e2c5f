#include "Common/Inverses/InverseRecords.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/PointQueries.h"
#include "Numerix/Angle.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

#include <cmath>

namespace COG {
namespace {
StringC GetId(const ODM::DbTechnicalPointRefC& point)
{
    return point.IsNull() ? StringC() : point->GetAbstractPoint()->GetPointId();
}

LastInverseEntryT ReadEntry(const ODM::DbPointResultRefC& result)
{
    DbCogoInversePointResultAccessorC record;
    record.AttachPointResult(result.Ptr());
    const InverseT inverse{.hasPosition = record.HorizDist.Exists(),
                           .hasHeight = record.DiffHeight.Exists(),
                           .isSamePlace = record.HorizDist.Exists() && !record.Bearing.Exists(),
                           .bearing = record.Bearing,
                           .horizDist = record.HorizDist,
                           .slopeDist = record.SlopeDist,
                           .grade = MAT::CalcDirectionDifference(0, record.Grade),
                           .diffEasting = record.DiffEasting,
                           .diffNorthing = record.DiffNorthing,
                           .diffHeight = record.DiffHeight};
    return {result, GetId(record.Point1), GetId(result->GetTechnicalPoint()), inverse, record.CreationTime};
}

// The record that an inverse was computed to. When another one has come to count for the point since, that. Who had
// chosen a single measurement meant just this.
ODM::DbTechnicalPointRefC FindEnd(const ODM::DbTechnicalPointRefC& kept, double computed)
{
    const auto main = ODM::FindMain(kept);
    const bool isOwn = kept.IsInDB() && !(kept->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted);
    return isOwn && !main.IsNull() && main->GetTimeStamp() <= computed ? kept : main;
}

// In the local grid, none: it has no place there
std::optional<SDI::PositionC> ReadPlace(const ODM::DbTechnicalPointRefC& point)
{
    if (point.IsNull() || point->GetPosition().GetNumOfDimensions() < 2)
        return std::nullopt;
    SDI::PositionC place;
    try {
        CVT::ActiveCoordSysC().Convert2LocalGridPosition(point->GetPosition(), place);
    } catch (const CVT::ErrorC&) {
        return std::nullopt;
    }
    return place;
}

// The differences of the coordinates are those of the grid, whatever the distance was reduced to.
bool HasMoved(const ODM::DbPointResultRefC& result, const InverseT& inverse)
{
    constexpr double MOVED = 0.0005;
    DbCogoInversePointResultAccessorC record;
    record.AttachPointResult(result.Ptr());
    const double computed = record.CreationTime;
    const auto from = ReadPlace(FindEnd(record.Point1, computed));
    const auto to = ReadPlace(FindEnd(result->GetTechnicalPoint(), computed));
    if (!from || !to || !inverse.hasPosition)
        return false;
    const double up = inverse.hasHeight ? to->GetHeight() - from->GetHeight() - inverse.diffHeight : 0;
    return std::hypot(to->GetEast() - from->GetEast() - inverse.diffEasting,
                      to->GetNorth() - from->GetNorth() - inverse.diffNorthing, up) > MOVED;
}
} // namespace

void WriteInverse(ODM::DbPointResultC& result, const InverseT& inverse, const ODM::DbTechnicalPointRefC& from)
{
    DbCogoInversePointResultAccessorC record;
    record.AttachPointResult(&result);
    if (!from.IsNull())
        record.Point1 = from;
    if (inverse.HasBearing()) {
        record.Bearing = inverse.bearing;
        record.Quadrant = DetermineQuadrant(inverse.bearing);
    }
    if (inverse.hasPosition) {
        record.HorizDist = inverse.horizDist;
        record.DiffEasting = inverse.diffEasting;
        record.DiffNorthing = inverse.diffNorthing;
    }
    if (inverse.hasHeight)
        record.DiffHeight = inverse.diffHeight;
    if (inverse.HasSlope()) {
        record.SlopeDist = inverse.slopeDist;
        record.Grade = inverse.isSamePlace ? 0 : MAT::AdjustAngle(inverse.grade);
    }
    record.CreationTime = GUI::EditTimeCtrlC::GetActualTime();
}

std::vector<LastInverseEntryT> ReadLastInverses(ODM::DbDatabaseC* job)
{
    std::vector<LastInverseEntryT> entries;
    if (!job)
        return entries;
    ABL::TransactionManagerC::RunRead([&] {
        const ODM::DbApplTypeFilterC inverses(CMD::CogoInverse);
        for (const auto& run : ODM::DbApplicationExtentC(job).Select(inverses, {ODM::SO_Descending})) {
            for (const auto& result : ODM::Each(run->GetPointResultSet(), {ODM::SO_Descending})) {
                const auto& to = result->GetTechnicalPoint();
                if (!to.IsNull() && (to->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
                    continue;
                if (auto entry = ReadEntry(result); !HasMoved(result, entry.inverse))
                    entries.push_back(std::move(entry));
            }
        }
        return true;
    });
    return entries;
}
} // namespace COG
