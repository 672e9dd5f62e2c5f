#pragma once

#include "Obsrecords/CoordinateReferenceSystem.h"

#include <cstdint>

namespace SDI {
class CoordinateQualityC;
class PositionC;
class UndulationMementoC;
} // namespace SDI

namespace SDI {

// Geoid undulation remembered with a position
class UndulationMementoC {
public:
    // 0, DK_WGS84, not valid
    UndulationMementoC();

    UndulationMementoC(float undulation, CrsC::DatumKindT datum, bool valid);

    // (N, 1, 1)
    UndulationMementoC(float undulation, long datum, long valid);

    float GetUndulation() const;
    CrsC::DatumKindT GetDatumKind() const;
    bool IsValid() const;
};

class PositionC {
public:
    // Order of trust, best first
    enum CoordinateClassEnumT : std::int32_t {
        CC_Undefined = 0,
        // "CTRL": known control point
        CC_Control = 15,
        // "ADJ"
        CC_Adjusted = 20,
        // "REF": station point written by a setup
        CC_Reference = 25,
        // "AVGE"
        CC_Averaged = 30,
        // "MEAS"
        CC_Measured = 35,
        // "NAV"
        CC_Navigated = 40,
        // "EST"
        CC_Estimated = 45,
        // "NONE": direction only, no coordinates
        CC_None = 50
    };

    enum CoordinateSubClassEnumT : std::int32_t {
        CSC_None = 0,
        CSC_TotalStation = 1,
        // Names chosen
        CSC_GnssPhase = 2,
        CSC_GnssCode = 3,
        CSC_GnssMixed = 4,
        // Coordinate geometry, hidden point
        CSC_Calculated = 7,
        // Entered or imported height without plane coordinates
        CSC_HeightOnly = 8,
        // Entered, imported
        CSC_PositionOnly = 9,
        CSC_PositionAndHeight = 10
    };

    // Names chosen, meaning in the table below
    enum CoordinateSourceEnumT : std::int32_t {
        CS_None = 0,
        CS_Stakeout = 10,
        CS_RefLineSurvey = 11,
        CS_RefLineStake = 12,
        CS_RefLineGrid = 13,
        CS_RefLinePolyline = 15,
        CS_Geometry = 20,
        CS_CogoTraverse = 30,
        CS_CogoBrgBrg = 31,
        CS_CogoBrgDist = 32,
        CS_CogoDistDist = 33,
        CS_CogoFourPoint = 34,
        CS_CogoLineOffset = 35,
        CS_CogoLineBase = 36,
        CS_CogoArcOffset = 37,
        CS_CogoArcBase = 39,
        CS_CogoArcCentre = 40,
        CS_CogoLineSegment = 41,
        CS_CogoArcSegment = 42,
        CS_CogoShiftRotateScale = 43,
        CS_CogoAreaDivision = 44,
        CS_Survey = 80,
        CS_SurveyAuto = 81,
        CS_SurveyRemote = 84,
        CS_SetupAzimuth = 90,
        CS_SetupResection = 91,
        CS_SetupHelmert = 92,
        CS_SetupBacksight = 93,
        CS_SetupOther = 94,
        CS_SetupOriHeight = 95,
        CS_SetupHelmertControl = 96,
        CS_SetupLocal = 97,
        CS_HiddenPoint = 100,
        CS_Traverse = 101,
        CS_SetsOfAngles = 102,
        CS_RefPlane = 103,
        CS_RefPlaneScan = 104,
        CS_GnssSurvey = 105,
        CS_Road = 110,
        CS_RailFixPoint = 140,
        CS_DxfImport = 152,
        CS_CrossSection = 170
    };
    enum InstrumentGroupEnumT : std::int32_t { IG_None = 0, IG_TotalStation = 1, IG_Other = 2 /*chosen*/, IG_Gnss = 3 };

    // All kinds 0, no coordinates
    PositionC();

    PositionC(const CrsC& crs, const CoordinatePointC& coords);
    const CrsC& GetCRS() const;
    CrsC& GetCRS();
    void SetCRS(const CrsC&);
    const CoordinatePointC& GetCoords() const;
    CoordinatePointC& GetCoords();
    void SetCoords(const CoordinatePointC&);
    const CoordinateQualityC& GetQuality() const;
    void SetQuality(const CoordinateQualityC&);
    CoordinateClassEnumT GetCoordinateClass() const;
    void SetCoordinateClass(long);
    CoordinateSubClassEnumT GetCoordinateSubClass() const;
    void SetCoordinateSubClass(long);
    CoordinateSourceEnumT GetCoordinateSourcePos() const;
    void SetCoordinateSourcePos(long);
    CoordinateSourceEnumT GetCoordinateSourceHgt() const;
    void SetCoordinateSourceHgt(long);
    InstrumentGroupEnumT GetInstrumentGroup() const;
    void SetInstrumentGroup(long);
    const UndulationMementoC& GetUndulationMemento() const;
    void SetUndulationMemento(const UndulationMementoC&);

    // The three ordinates of a grid position by name
    double GetNorth() const;
    double GetEast() const;
    double GetHeight() const;

    unsigned short GetNumOfDimensions() const;
    bool CalculateCQ(unsigned short dimensions, double& quality) const;

    // Same reference system and same ordinates (13 digits); nothing else counts
    bool IsEqual(const PositionC& other) const;

    // Every member
    bool operator==(const PositionC&) const;
};
} // namespace SDI
