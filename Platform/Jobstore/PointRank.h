#pragma once

#include "Jobstore/DbPoint.h"

#include <optional>

namespace ODM {
// What a position is for its id. Of the lowest rank is the one that stands for it (DbTechPointMainFilterC); only
// positions of one rank are averaged.
enum class PointRankT : unsigned long {
    Place = 0,   // says where the point is
    Peg = 1,     // was set out from it: so is the mean of pegs
    Sighting = 2 // was measured to it as a known point
};

// It is a part of the averaging status.
inline constexpr unsigned long RANK_BITS = 0xF00;

inline PointRankT GetRank(unsigned long averagingStatus)
{
    return static_cast<PointRankT>((averagingStatus & RANK_BITS) >> 8);
}

inline PointRankT GetRank(const DbTechnicalPointC& point)
{
    return GetRank(point.GetAveragingStatus());
}

inline void SetRank(DbTechnicalPointC& point, PointRankT rank)
{
    const unsigned long bits = static_cast<unsigned long>(rank) << 8;
    point.ModifyAveragingStatus(bits, RANK_BITS & ~bits);
}

// Further parts of the averaging status
inline constexpr unsigned long NOT_AVERAGED = 1;
inline constexpr unsigned long LEFT_OUT = 2; // by the user: any other of its rank and class counts rather than this

inline bool IsUsed(const DbTechnicalPointC& point)
{
    return !(point.GetAveragingStatus() & NOT_AVERAGED);
}

// What the user says of a measurement
inline void SetUsed(DbTechnicalPointC& point, bool isUsed)
{
    constexpr unsigned long BITS = NOT_AVERAGED | LEFT_OUT;
    point.ModifyAveragingStatus(isUsed ? 0 : BITS, isUsed ? BITS : 0);
}

class DbTechPointRankFilterC : public DbFilterT<DbTechnicalPointC> {
public:
    explicit DbTechPointRankFilterC(PointRankT rank, bool exclude = false);
};

// Of the undeleted points of an id the one that counts among those of the classes, and of a datum
class DbTechPointMainOfFilterC : public DbFilterT<DbTechnicalPointC> {
public:
    explicit DbTechPointMainOfFilterC(CoordClassMaskT classes, std::optional<long> datumKind = {});
};
} // namespace ODM
