#pragma once

#include "Obsrecords/CoordinateQuality.h"
#include "Obsrecords/CoordinateReferenceSystem.h"

#include <cstdint>

namespace SDI {

// Geoid undulation remembered with a position.
class UndulationMementoC {
public:
    UndulationMementoC() = default;
    UndulationMementoC(float undulation, CrsC::DatumKindT datum, bool valid)
        : m_fUndulation(undulation), m_eDatumKind(datum), m_bValid(valid)
    {}
    UndulationMementoC(float undulation, long datum, long valid)
        : UndulationMementoC(undulation, static_cast<CrsC::DatumKindT>(datum), valid != 0)
    {}

    float GetUndulation() const { return m_fUndulation; }
    CrsC::DatumKindT GetDatumKind() const { return m_eDatumKind; }
    bool IsValid() const { return m_bValid; }
    bool operator==(const UndulationMementoC&) const = default;

private:
    float m_fUndulation = 0;
    CrsC::DatumKindT m_eDatumKind = CrsC::DK_WGS84;
    bool m_bValid = false;
};

// Coordinates with their reference system, quality and origin.
class PositionC {
public:
    // Order of trust, best first.
    enum CoordinateClassEnumT : std::int32_t {
        CC_Undefined = 0,
        CC_Control = 15,   // "CTRL": known control point
        CC_Adjusted = 20,  // "ADJ"
        CC_Reference = 25, // "REF": station point written by a setup
        CC_Averaged = 30,  // "AVGE"
        CC_Measured = 35,  // "MEAS"
        CC_Navigated = 40, // "NAV"
        CC_Estimated = 45, // "EST"
        CC_None = 50       // "NONE": direction only, no coordinates
    };

    enum CoordinateSubClassEnumT : std::int32_t {
        CSC_None = 0,
        CSC_TotalStation = 1,
        CSC_GnssPhase = 2,
        CSC_GnssCode = 3,
        CSC_GnssMixed = 4,
        CSC_Calculated = 7,        // coordinate geometry, hidden point
        CSC_HeightOnly = 8,        // entered or imported height without plane coordinates
        CSC_PositionOnly = 9,      // entered, imported
        CSC_PositionAndHeight = 10 // entered, imported
    };

    // Where the coordinates come from. A measuring application gives the same number to its results.
    enum CoordinateSourceEnumT : std::int32_t {
        CS_None = 0,
        CS_Stakeout = 10,
        CS_RefLineSurvey = 11,
        CS_RefLineStake = 12, // line or arc
        CS_RefLineGrid = 13,
        CS_RefLinePolyline = 15,
        CS_Geometry = 20, // vertex or centroid of a stored geometry
        CS_CogoTraverse = 30,
        CS_CogoBrgBrg = 31, // intersections; also from measured directions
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
        CS_SurveyRemote = 84, // remote height
        CS_SetupAzimuth = 90, // known azimuth
        CS_SetupResection = 91,
        CS_SetupHelmert = 92, // station of setup method 4
        CS_SetupBacksight = 93,
        CS_SetupOther = 94, // station entered or taken over
        CS_SetupOriHeight = 95,
        CS_SetupHelmertControl = 96, // control point of the Helmert resection
        CS_SetupLocal = 97,          // local resection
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
    enum InstrumentGroupEnumT : std::int32_t { IG_None = 0, IG_TotalStation = 1, IG_Other = 2, IG_Gnss = 3 };

    PositionC() = default;
    PositionC(const CrsC& crs, const CoordinatePointC& coords) : m_oCRS(crs), m_oCoords(coords) {}

    CrsC& GetCRS() { return m_oCRS; }
    const CrsC& GetCRS() const { return m_oCRS; }
    // Leaves the ordinates alone: a caller that sets height kind 0 also sets the third ordinate to 0.
    void SetCRS(const CrsC& value) { m_oCRS = value; }
    CoordinatePointC& GetCoords() { return m_oCoords; }
    const CoordinatePointC& GetCoords() const { return m_oCoords; }
    void SetCoords(const CoordinatePointC& value) { m_oCoords = value; }
    const CoordinateQualityC& GetQuality() const { return m_oQuality; }
    void SetQuality(const CoordinateQualityC& value) { m_oQuality = value; }
    const UndulationMementoC& GetUndulationMemento() const { return m_oUndulationMemento; }
    void SetUndulationMemento(const UndulationMementoC& value) { m_oUndulationMemento = value; }
    CoordinateClassEnumT GetCoordinateClass() const { return m_eCoordinateClass; }
    void SetCoordinateClass(long kind) { m_eCoordinateClass = static_cast<CoordinateClassEnumT>(kind); }
    CoordinateSubClassEnumT GetCoordinateSubClass() const { return m_eCoordinateSubClass; }
    void SetCoordinateSubClass(long kind) { m_eCoordinateSubClass = static_cast<CoordinateSubClassEnumT>(kind); }
    CoordinateSourceEnumT GetCoordinateSourcePos() const { return m_eCoordinateSourcePos; }
    void SetCoordinateSourcePos(long kind) { m_eCoordinateSourcePos = static_cast<CoordinateSourceEnumT>(kind); }
    CoordinateSourceEnumT GetCoordinateSourceHgt() const { return m_eCoordinateSourceHgt; }
    void SetCoordinateSourceHgt(long kind) { m_eCoordinateSourceHgt = static_cast<CoordinateSourceEnumT>(kind); }
    InstrumentGroupEnumT GetInstrumentGroup() const { return m_eInstrumentGroup; }
    void SetInstrumentGroup(long kind) { m_eInstrumentGroup = static_cast<InstrumentGroupEnumT>(kind); }

    // The three ordinates of a grid position by name.
    double GetNorth() const { return m_oCoords.GetOrd1(); }
    double GetEast() const { return m_oCoords.GetOrd2(); }
    double GetHeight() const { return m_oCoords.GetOrd3(); }

    // 0 none, 1 a height only, 2 plan, 3 plan and height.
    unsigned short GetNumOfDimensions() const;

    // Standard deviation of the height (1), the plan position (2) or both (3). False and unchanged when it is not
    // known.
    bool CalculateCQ(unsigned short dimensions, double& quality) const;

    // Same reference system and same ordinates (13 digits); nothing else counts.
    bool IsEqual(const PositionC& other) const;
    bool operator==(const PositionC&) const = default;

private:
    CrsC m_oCRS;
    CoordinatePointC m_oCoords;
    CoordinateQualityC m_oQuality;
    UndulationMementoC m_oUndulationMemento;
    CoordinateClassEnumT m_eCoordinateClass{};
    CoordinateSubClassEnumT m_eCoordinateSubClass{};
    CoordinateSourceEnumT m_eCoordinateSourcePos{};
    CoordinateSourceEnumT m_eCoordinateSourceHgt{};
    InstrumentGroupEnumT m_eInstrumentGroup{};
};
} // namespace SDI
