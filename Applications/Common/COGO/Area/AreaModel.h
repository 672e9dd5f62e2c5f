#pragma once

#include "Applications/Common/COGO/Area/Parcel.h"
#include "Applications/Common/COGO/Geometry/Division.h"

namespace COG {
// The area to divide, and how. Its lengths and areas are of the user's distance kind.
class AreaDivisionModelC : public CogoModelC {
public:
    enum class ChooseAreaMethodT : std::int16_t { Existing = 1, New };
    enum class eDivideT : std::int16_t { Percentage, Area, DefinedLine };
    enum class eDivideShiftT : std::int16_t { ThroughPoint, ByDistance };

    // The fields that its faults name
    enum FieldIdT : long {
        ID_Divide = 100,
        ID_Using,
        ID_SubArea,
        ID_Percent,
        ID_A,
        ID_B,
        ID_Shift,
        ID_Through,
        ID_Rotation,
        ID_Distance = 110
    };

    // In the grid, with the grid's lengths per length of the user's kind
    struct ResultT : DivisionT {
        double scale = 1;

        double GetArea(size_t part) const { return parts[part].area / (scale * scale); }
        double GetDistance() const { return offset / scale; }
    };

    bool IsDefinedLine() const { return m_eDivideMethod == eDivideT::DefinedLine; }
    bool IsSwing() const { return m_eUsingMethod == DividingLineT::Swing && !IsDefinedLine(); }
    bool IsThroughPoint() const { return IsDefinedLine() && m_eShiftMethod == eDivideShiftT::ThroughPoint; }
    bool IsByDistance() const { return IsDefinedLine() && m_eShiftMethod == eDivideShiftT::ByDistance; }

    // Checks its boundary once, and proposes the points that are missing.
    void SetParcel(ParcelT);
    const ParcelT& GetParcel() const { return m_oParcel; }

    // Both throw a FaultT.
    double GetScale(KindT) const;
    ResultT Calculate();

    // In the transaction of a new point, which is 0 or 1. The first point of a record brings the division into it.
    void WriteRecords(const ResultT&, const PointRefT& stored, size_t which);

    // The methods and their values; the points by their ids
    MemoryC GetMemory();

    ChooseAreaMethodT m_eChooseAreaMethod = ChooseAreaMethodT::Existing;
    eDivideT m_eDivideMethod = eDivideT::Percentage;
    DividingLineT m_eUsingMethod = DividingLineT::Parallel;
    eDivideShiftT m_eShiftMethod = eDivideShiftT::ThroughPoint;

    // A defined line shows part 1 by its size, not in percent.
    bool m_bSubAreaOutputSize = false;

    PointRefT m_oA;
    PointRefT m_oB;
    PointRefT m_oThrough;
    PointRefT m_oRotation;
    double m_dSubAreaPercent = 50;
    double m_dHDist = 0;
    double m_dSubArea = 0;

private:
    CutT MakeCut(double scale) const;
    long GetFieldAtFault(FaultT::KindT) const;
    void WriteDivision(const ResultT&);
    void AddRole(const PointRefT&, const char* role);

    ParcelT m_oParcel;
    bool m_bIsDivisible = false;
};
} // namespace COG
