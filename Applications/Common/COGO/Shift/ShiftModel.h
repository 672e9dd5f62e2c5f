#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Applications/Common/COGO/Shift/PointList.h"
#include "Jobstore/DbDatabase.h"

namespace COG {
// What is added to the ids of transformed points
struct IdentifierT {
    bool isAdded = true;
    bool isInFront = true;
    StringC text{};

    // An id that would be too long loses its first characters.
    StringC ComposePointId(StringC id) const;
};

struct ReceivingJobT {
    ODM::DbDatabaseInfoC info;
    ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::DEV_None;
};

// The points to transform, and the transformation as the user gives it
class ShiftRotateScaleModelC : public CogoModelC {
public:
    enum class ShiftMethodT : std::int16_t { Entered, ByAzimuth, ByPoints };
    enum class MethodT : std::int16_t { Entered, Computed };

    // NaN: not known
    struct ShiftT {
        double east = NAN;
        double north = NAN;
        double height = NAN;
        double azimuth = NAN;
        double distance = NAN;

        bool IsComplete() const { return !std::isnan(east + north + height); }
    };

    // Each by its method. What they compute stays in the transformation, so that another method begins with it.
    ShiftT CalculateShift();
    double CalculateRotation();
    double CalculateScale();

    // The methods and the identifier
    MemoryC GetMemory();

    PointListC m_oPointList;
    TransformationT m_oTransformation{.isCentreBase = false};
    ReceivingJobT m_oReceivingJob;
    IdentifierT m_oIdentifier;

    ShiftMethodT m_eShiftMethod = ShiftMethodT::Entered;
    PointRefT m_oFrom;
    PointRefT m_oTo;
    double m_dAzimuth = 0;
    double m_dDistance = 0;

    MethodT m_eRotationMethod = MethodT::Entered;
    PointRefT m_oRotationPoint;
    double m_dExistingAzimuth = 0;
    double m_dNewAzimuth = 0;

    MethodT m_eScaleMethod = MethodT::Entered;
    double m_dExistingDistance = 0;
    double m_dNewDistance = 0;

private:
    ShiftT CalcShiftByAzimuth();
    ShiftT CalcShiftByPoints();
};

// The transformation is determined from pairs of points.
class SRSMatchPtsModelC : public ShiftRotateScaleModelC {
public:
    PPR::PairListT m_oPairs;

    // In the grid, as the transformation was determined from them
    PPR::PairsT m_oInGrid;
    FixedT m_oFixed;
};

// NaN counts as 0.
inline double OrZero(double value)
{
    return std::isnan(value) ? 0 : value;
}
} // namespace COG
