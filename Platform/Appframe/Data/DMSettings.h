#pragma once

#include "Jobstore/DbObject.h"
#include "Screenkit/TabbedController.h"
#include "Toolbox/Text.h"

#include <vector>

namespace ABL {
class DMFilterControllerC;
class DMLineFilterSettingC;
class DMPointFilterSettingC;
class DMSettingsC;
} // namespace ABL
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
enum DMFunctionalityModeT {
    DFM_Manage = 0,
    DFM_Average = 1,
    DFM_SelectOnly = 2,
    DFM_References = 6,
    DFM_SelectList = 7
};
enum DMPageViewT { DPV_PointFilter = 1, DPV_Average = 5, DPV_Points = 9, DPV_Map = 15 };

class DMPointFilterSettingC {
public:
    enum PointFilterT {
        PF_All = 0,
        PF_HighestClass = 1,
        PF_IdRange = 2,
        PF_IdWildcard = 3,
        PF_Time = 4,
        PF_Class = 5,
        PF_Instrument = 6,
        PF_CoordinateType = 7,
        PF_Radius = 8,
        PF_IndividualLine = 9,
        PF_IndividualArea = 10
    };
    enum SortOrderT { SO_None = 0, SO_IdUp = 1, SO_IdDown = 2, SO_TimeUp = 3, SO_TimeDown = 4 };
    enum CoordinateTypeT { CT_WGS84 = 0, CT_Local = 1 };

    // Leave out points without coordinates
    bool GetNoNonePoints() const { return m_bNoNonePoints; }
    void SetNoNonePoints(bool value) { m_bNoNonePoints = value; }

    // Leave out the instrument's own stations that nobody has placed
    bool GetNoUnplacedStations() const { return m_bNoUnplacedStations; }
    void SetNoUnplacedStations(bool value) { m_bNoUnplacedStations = value; }

    // Only the main point of each id, besides the point filter
    bool GetMainFilter() const { return m_bMainFilter; }
    void SetMainFilter(bool value) { m_bMainFilter = value; }

    // An id that is left out, besides the point filter; empty: none
    const StringC& GetHiddenPointId() const { return m_strHiddenPointId; }
    void SetHiddenPointId(const StringC& value) { m_strHiddenPointId = value; }

    // PointFilterT. A criterion applies when the point filter selects it; class and coordinate type also with PF_All
    short GetPointFilter() const { return m_sPointFilter; }
    void SetPointFilter(short value) { m_sPointFilter = value; }

    // SortOrderT
    short GetSortOrder() const { return m_sSortOrder; }
    void SetSortOrder(short value) { m_sSortOrder = value; }

    // 1 total station, 3 GNSS
    short GetInstrClass() const { return m_sInstrClass; }
    void SetInstrClass(short value) { m_sInstrClass = value; }

    // CoordinateTypeT; -1 until set: any
    short GetCoordinateType() const { return m_sCoordinateType; }
    void SetCoordinateType(short value) { m_sCoordinateType = value; }

    // DFM_References: only the references to show
    long GetFunctionalityMode() const { return m_lFunctionalityMode; }
    void SetFunctionalityMode(long value) { m_lFunctionalityMode = value; }
    ODM::CoordClassMaskT GetCoordinateClass() const { return m_eCoordinateClass; }
    void SetCoordinateClass(ODM::CoordClassMaskT value) { m_eCoordinateClass = value; }
    const StringC& GetPointIdRangeStart() const { return m_strPointIdRangeStart; }
    void SetPointIdRangeStart(const StringC& value) { m_strPointIdRangeStart = value; }
    const StringC& GetPointIdRangeEnd() const { return m_strPointIdRangeEnd; }
    void SetPointIdRangeEnd(const StringC& value) { m_strPointIdRangeEnd = value; }
    const StringC& GetPointIdWildcard() const { return m_strPointIdWildcard; }
    void SetPointIdWildcard(const StringC& value) { m_strPointIdWildcard = value; }

    // Feature ids
    const StringC& GetIndivLine() const { return m_strIndivLine; }
    void SetIndivLine(const StringC& value) { m_strIndivLine = value; }
    const StringC& GetIndivArea() const { return m_strIndivArea; }
    void SetIndivArea(const StringC& value) { m_strIndivArea = value; }

    // Modified Julian date
    double GetStartDate() const { return m_dStartDate; }
    void SetStartDate(double value) { m_dStartDate = value; }
    double GetEndDate() const { return m_dEndDate; }
    void SetEndDate(double value) { m_dEndDate = value; }

    // Metres, about the current station
    double GetRadius() const { return m_dRadius; }
    void SetRadius(double value) { m_dRadius = value; }

    // Copied
    void SetReferencesToShow(const unsigned long* zeroTerminatedIds);
    void SetReferencesToShow(std::vector<unsigned long> ids) { m_vecReferences = std::move(ids); }
    const std::vector<unsigned long>& GetReferencesToShow() const { return m_vecReferences; }

private:
    bool m_bNoNonePoints = false;
    bool m_bNoUnplacedStations = false;
    bool m_bMainFilter = false;
    short m_sPointFilter = PF_All;
    short m_sSortOrder = SO_IdUp;
    short m_sInstrClass = 1;
    short m_sCoordinateType = -1;
    long m_lFunctionalityMode = DFM_Manage;
    ODM::CoordClassMaskT m_eCoordinateClass = ODM::CCF_Any;
    StringC m_strHiddenPointId;
    StringC m_strPointIdRangeStart;
    StringC m_strPointIdRangeEnd;
    StringC m_strPointIdWildcard;
    StringC m_strIndivLine;
    StringC m_strIndivArea;
    double m_dStartDate = 0;
    double m_dEndDate = 0;
    double m_dRadius = 0;
    std::vector<unsigned long> m_vecReferences;
};
class DMLineFilterSettingC {
public:
    short GetSortOrder() const { return m_sSortOrder; }
    void SetSortOrder(short value) { m_sSortOrder = value; }
    long GetFunctionalityMode() const { return m_lFunctionalityMode; }
    void SetFunctionalityMode(long value) { m_lFunctionalityMode = value; }
    void SetReferencesToShow(const unsigned long* zeroTerminatedIds);
    void SetReferencesToShow(std::vector<unsigned long> ids) { m_vecReferences = std::move(ids); }
    const std::vector<unsigned long>& GetReferencesToShow() const { return m_vecReferences; }

private:
    short m_sSortOrder = DMPointFilterSettingC::SO_IdUp;
    long m_lFunctionalityMode = DFM_Manage;
    std::vector<unsigned long> m_vecReferences;
};
using DMAreaFilterSettingC = DMLineFilterSettingC;

class DMSettingsC {
public:
    void SetPointFilterSettings(const DMPointFilterSettingC& settings) { m_oPointFilter = settings; }
    DMPointFilterSettingC& GetPointFilterSettings() { return m_oPointFilter; }
    const DMPointFilterSettingC& GetPointFilterSettings() const { return m_oPointFilter; }

    // Default DFM_Manage
    void SetFunctionalityMode(long mode) { m_lFunctionalityMode = mode; }
    long GetFunctionalityMode() const { return m_lFunctionalityMode; }

    // Adds the page; the page set last is shown first; none set: all pages
    void SetPageView(long page) { m_vecPages.push_back(page); }
    const std::vector<long>& GetPageViews() const { return m_vecPages; }

private:
    DMPointFilterSettingC m_oPointFilter;
    long m_lFunctionalityMode = DFM_Manage;
    std::vector<long> m_vecPages;
};

// Lets the user edit a filter; CONT writes it back
class DMFilterControllerC : public GUI::TabbedControllerC {
public:
    // The filter is not owned
    DMFilterControllerC(long pageView, long functionalityMode, ODM::DbDatabaseC*, DMPointFilterSettingC*);
    void OnF1Pressed() override;
};
} // namespace ABL
