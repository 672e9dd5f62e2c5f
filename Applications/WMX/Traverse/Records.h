#pragma once

#include "Applications/WMX/Traverse/Adjustment.h"
#include "Applications/WMX/Traverse/Sets.h"
#include "Jobstore/DbApplication.h"
#include "Jobstore/DbMeasurement.h"
#include "Jobstore/DbRecord.h"

// What a traverse keeps in the job. An accessor lives inside one transaction.
namespace TRA {
// Of point results
namespace ROLE {
inline constexpr const char* Backsight = "Backsight";
inline constexpr const char* Foresight = "Foresight";
inline constexpr const char* Check = "Check";
inline constexpr const char* Closing = "Closing";
inline constexpr const char* CloseAngle = "Close Angle";
inline constexpr const char* Survey = "Survey";
inline constexpr const char* Start = "Start";
} // namespace ROLE

// With the application record. A misclosure that could not be computed is absent.
struct DbTraverseApplSettingsAccessorC : ODM::DbRecordC {
    explicit DbTraverseApplSettingsAccessorC(const ODM::DbApplicationRefC& traverse)
    {
        AttachApplSettings(traverse.Ptr());
    }
    const char* GetAccessorName() const override { return "TraverseApplSettings"; }

    NarrowTextT TraverseId{this, "Traverse Id"};
    NarrowTextT Description{this, "Description"};
    NarrowTextT Operator{this, "Operator"};
    KeyT<bool> Closed{this, "Closed"};
    KeyT<bool> Ended{this, "Ended"};
    KeyT<bool> Adjusted{this, "Adjusted"};
    KeyT<short> NumberOfSets{this, "Sets Number", 1};
    KeyT<bool> DisplayNE{this, "Display NE"};
    KeyT<bool> MeasCompleted{this, "Meas Completed", true};
    NarrowTextT Status{this, "Status"};
    NarrowTextT StartStation{this, "Start Station"};
    KeyT<unsigned long> StartStationId{this, "Start Station Id"};
    NarrowTextT EndStation{this, "End Station"};
    KeyT<unsigned long> EndStationId{this, "End Station Id"};
    LengthT TotalDistance{this, "Total Dist"};

    struct MisclosureT {
        LengthT LengthOfError;
        AzimuthT DirectionOfError;
        LengthT NorthError;
        LengthT EastError;
        LengthT HeightError;
        NarrowTextT Accuracy2D;
        NarrowTextT Accuracy1D;
        AngleT AngularMisc;
    };
    MisclosureT Measured{{this, "Length Of Error"}, {this, "Direc Of Error"}, {this, "North Error"},
                         {this, "East Error"},      {this, "Height Error"},   {this, "2D Accuracy"},
                         {this, "1D Accuracy"},     {this, "Angular Misc"}};

    // From here on: of a stored adjustment. Balancing the angles leaves the heights alone.
    ByKindT<MisclosureT> Results{{{
        {{this, "UnadjustLgthErr"},
         {this, "UnadjustDircErr"},
         {this, "UnadjustNorthErr"},
         {this, "UnadjustEastErr"},
         {this, "UnadjustHgtErr"},
         {this, "Unadjust2DAccu"},
         {this, "Unadjust1DAccu"},
         {this, "UnadjustAngMisc"}},
        {{this, "BalancedLgthErr"},
         {this, "BalancedDircErr"},
         {this, "BalancedNorthErr"},
         {this, "BalancedEastErr"},
         {this, "UnadjustHgtErr"},
         {this, "Balanced2DAccu"},
         {this, "Unadjust1DAccu"},
         {this, "BalancedAngMisc"}},
        {{this, "AdjustedLgthErr"},
         {this, "AdjustedDircErr"},
         {this, "AdjustedNorthErr"},
         {this, "AdjustedEastErr"},
         {this, "AdjustedHgtErr"},
         {this, "Adjusted2DAccu"},
         {this, "Adjusted1DAccu"},
         {this, "AdjustedAngMisc"}},
    }}};
    KeyT<PositionMethodT, short> HzAdjustMethod{this, "HzAdjMethodEnu", PositionMethodT::None};
    NarrowTextT HzAdjustMethodText{this, "HzAdjMethodStr"};
    KeyT<BalanceMethodT, short> VertAdjustMethod{this, "VertAdjMethodEnu", BalanceMethodT::None};
    NarrowTextT VertAdjustMethodText{this, "VertAdjMethodStr"};
    KeyT<BalanceMethodT, short> AngleAdjustMethod{this, "AnglAdjMethodEnu", BalanceMethodT::None};
    NarrowTextT AngleAdjustMethodText{this, "AnglAdjMethodStr"};
    AzimuthT StartAzimuth{this, "Start Azimuth"};
    AzimuthT EndAzimuth{this, "End Azimuth"};
    KeyT<unsigned long> StartAzimuthPointId{this, "StartAzimuthPtId"};
    KeyT<unsigned long> EndAzimuthPointId{this, "EndAzimuthPtId"};
    KeyT<short> NumberOfSetups{this, "Setups Number"};
    NarrowTextT DataJob{this, "Data Job"};

    // Only office programs write these.
    KeyT<double> HelmertScaleFactor{this, "2DHlmrtScaleFact"};
    KeyT<double> HelmertRotationAngle{this, "2DHlmrtRotAngle"};
    KeyT<double> HelmertNorthShift{this, "2DHlmrtNorthShft"};
    KeyT<double> HelmertEastShift{this, "2DHlmrtEastShft"};
    KeyT<double> HelmertHeightShift{this, "2DHlmrtHgtShft"};
};

// With each measurement of a set. That in face I also has the means of both faces.
struct DbTraverseMeasResultsAccessorC : ODM::DbRecordC {
    using DbRecordC::DbRecordC;
    explicit DbTraverseMeasResultsAccessorC(const ODM::DbWMXMeasurementRefC& measurement)
    {
        AttachWMXMeasResult(measurement.Ptr());
    }
    const char* GetAccessorName() const override { return "TraverseMeasResults"; }

    AngleT HzAverage{this, "Hz Average"};
    AngleT HzSpread{this, "Hz Spread"};
    AngleT VAverage{this, "V Average"};
    AngleT VSpread{this, "V Spread"};
    LengthT DistAverage{this, "Dist Average"};
    LengthT DistSpread{this, "Dist Spread"};

    // Clockwise from the backsight
    AngleT HzArc{this, "Hz Arc"};

    KeyT<bool> StatisticsUsed{this, "Statistics Used", true};
    KeyT<unsigned long> Face2WMXMeasId{this, "F2 Meas Id"};
    KeyT<short> SetNumber{this, "Set Number"};

    // 'B' backsight, 'F' foresight
    KeyT<unsigned char> Type{this, "Type", ' '};

    // The point has become the next station.
    KeyT<bool> NextSetup{this, "Next Setup"};
};

// With the point results; side shots have one in a stored adjustment only.
struct DbTraversePointResultsAccessorC : ODM::DbRecordC {
    explicit DbTraversePointResultsAccessorC(const ODM::DbPointResultRefC& result) { AttachPointResult(result.Ptr()); }
    const char* GetAccessorName() const override { return "TraversePointResults"; }

    KeyT<short> NumberOfSets{this, "Sets Number"};
    AzimuthT AzimuthAverage{this, "Azimuth Average"};
    AngleT HzArcAverage{this, "Hz Arc Average"};
    AngleT HzArcStdDev{this, "Hz Arc StdDev"};
    AngleT HzSpread{this, "Hz Spread"};
    AngleT VAverage{this, "V Average"};
    AngleT VStdDev{this, "V StdDev"};
    AngleT VSpread{this, "V Spread"};
    LengthT DistAverage{this, "Dist Average"};
    LengthT DistStdDev{this, "Dist StdDev"};
    LengthT DistSpread{this, "Dist Spread"};

    // The known point of a closing or a closing angle
    KeyT<unsigned long> FixPointId{this, "Fix Point Id"};

    // Of a closing: the abstract point whose id it had before. 0: it was measured as the known point
    KeyT<unsigned long> OwnPointId{this, "Own Point Id"};

    // Of the first backsight: its coordinates were computed from its means.
    KeyT<bool> Computed{this, "Computed"};

    // Not empty: this direction closes the angle, on that azimuth
    NarrowTextT FSType{this, "FS Type"};
    AzimuthT FSAzimuth{this, "FS Azimuth"};

    // By the index of the set
    IndexedT<KeyT<unsigned long>> Face1WMXMeasId{this, "F1 Meas Id %d"};

    // From here on: of a stored adjustment. Balancing the angles leaves lengths and heights alone.
    KeyT<bool> MainLeg{this, "MainLeg"};
    struct ValuesT {
        LengthT North;
        LengthT East;
        LengthT Height;
        AngleT HzArc;
        AzimuthT Azimuth;
        LengthT Distance;
        LengthT HeightDiff;
    };
    ByKindT<ValuesT> Results{{{
        {{this, "UnadjustedNorth"},
         {this, "UnadjustedEast"},
         {this, "UnadjustedHeight"},
         {this, "UnadjustedHzArc"},
         {this, "UnadjustedAzimut"},
         {this, "UnadjustedDist"},
         {this, "UnadjustedHtDiff"}},
        {{this, "BalancedNorth"},
         {this, "BalancedEast"},
         {this, "UnadjustedHeight"},
         {this, "BalancedHzArc"},
         {this, "BalancedAzimut"},
         {this, "UnadjustedDist"},
         {this, "UnadjustedHtDiff"}},
        {{this, "AdjustedNorth"},
         {this, "AdjustedEast"},
         {this, "AdjustedHeight"},
         {this, "AdjustedHzArc"},
         {this, "AdjustedAzimut"},
         {this, "AdjustedDist"},
         {this, "AdjustedHtDiff"}},
    }}};
};

using SettingsRecordC = DbTraverseApplSettingsAccessorC;
using SetRecordC = DbTraverseMeasResultsAccessorC;
using PointRecordC = DbTraversePointResultsAccessorC;

// Nothing takes the key away.
template <class KeyT, class T>
void SetOrRemove(KeyT& key, const std::optional<T>& value)
{
    if (value)
        key = *value;
    else
        key.Remove();
}
} // namespace TRA
