#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Jobstore/PointRank.h"
#include "Toolbox/Text.h"

#include <set>
#include <vector>

// What lists, maps and ids of many points need without a record for each; inside a transaction
namespace ODM {
inline constexpr std::size_t MAX_POINT_ID = 16;

using PointFilterT = DbFilterT<DbTechnicalPointC>;

struct PointRowT {
    unsigned long id = 0;
    unsigned long abstractPoint = 0; // its unique id
    std::string_view pointId;        // UTF-8, good until the next row
    PointRankT rank{};
    SDI::PositionC position; // without quality
};

// In any order. It ends early when false is answered.
void ReadPoints(const DbDatabaseC&, const PointFilterT&, const std::function<bool(const PointRowT&)>& take);

// Which record stands for a point? FindMain for who keeps one of its records; FindAgain for who also knows its id and
// may meet another file of the job; by the id alone ABL::DBCommonFunctionsC::GetMain, and CheckIfTechPointExistsRef for
// one of certain coordinate classes.

// Whoever keeps one record of a point asks here which one stands for the point now, also when its own is deleted, left
// out or was a mean: the one that counts for the id, for a peg among the pegs. Null: nothing of that id is left
DbTechnicalPointRefC FindMain(const DbTechnicalPointRefC& kept);

// The same for who knows the point's id as well: after a card has come back with another file the kept record is gone.
DbTechnicalPointRefC FindAgain(const DbDatabaseC*, const DbTechnicalPointRefC& kept, const StringC& id);

// The same for many records of a job at once, in any order; those of which nothing is left are passed over.
void ReadMains(const DbDatabaseC&, const std::vector<unsigned long>& kept,
               const std::function<void(unsigned long kept, const PointRowT& main)>& take);

// Of the points that pass, the next one after that record, or the last one before it. From 0: the first or the last of
// all. 0: there is none
unsigned long FindNeighbour(const DbDatabaseC&, const PointFilterT&, const DbSortCriterionT<DbTechnicalPointC>&,
                            unsigned long from, bool isForward);

// Those of the ids that undeleted points have, or lines and areas. Some hundred ids at once at most
enum IdsOfT { IO_Points, IO_Features };
std::set<StringC> FindUsedIds(const DbDatabaseC&, IdsOfT, const std::vector<StringC>& ids);
} // namespace ODM
