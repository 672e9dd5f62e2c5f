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
    bool GetNoNonePoints() const;
    void SetNoNonePoints(bool);
    bool GetMainFilter() const;
    void SetMainFilter(bool);
    short GetPointFilter() const;
    void SetPointFilter(short);
    short GetSortOrder() const;
    void SetSortOrder(short);
    short GetInstrClass() const;
    void SetInstrClass(short);
    short GetCoordinateType() const;
    void SetCoordinateType(short);
    long GetFunctionalityMode() const;
    void SetFunctionalityMode(long);
    ODM::CoordClassMaskT GetCoordinateClass() const;
    void SetCoordinateClass(ODM::CoordClassMaskT);
    const StringC& GetPointIdRangeStart() const;
    void SetPointIdRangeStart(const StringC&);
    const StringC& GetPointIdRangeEnd() const;
    void SetPointIdRangeEnd(const StringC&);
    const StringC& GetPointIdWildcard() const;
    void SetPointIdWildcard(const StringC&);
    const StringC& GetIndivLine() const;
    void SetIndivLine(const StringC&);
    const StringC& GetIndivArea() const;
    void SetIndivArea(const StringC&);
    double GetStartDate() const;
    void SetStartDate(double);
    double GetEndDate() const;
    void SetEndDate(double);
    double GetRadius() const;
    void SetRadius(double);

    // Copied
    void SetReferencesToShow(const unsigned long* zeroTerminatedIds);
    void SetReferencesToShow(std::vector<unsigned long>);

    const std::vector<unsigned long>& GetReferencesToShow() const;
};
class DMLineFilterSettingC {
public:
    short GetSortOrder() const;
    void SetSortOrder(short);
    long GetFunctionalityMode() const;
    void SetFunctionalityMode(long);
    void SetReferencesToShow(const unsigned long* zeroTerminatedIds);
    void SetReferencesToShow(std::vector<unsigned long>);
    const std::vector<unsigned long>& GetReferencesToShow() const;
};
using DMAreaFilterSettingC = DMLineFilterSettingC;

class DMSettingsC {
public:
    void SetPointFilterSettings(const DMPointFilterSettingC&);
    DMPointFilterSettingC& GetPointFilterSettings();

    // Default DFM_Manage
    void SetFunctionalityMode(long);

    // Adds the page; the page set last is shown first; none set: all pages
    void SetPageView(long);
};

// Lets the user edit a filter; CONT writes it back
class DMFilterControllerC : public GUI::TabbedControllerC {
    // Not owned
public:
    DMFilterControllerC(long pageView, long functionalityMode, ODM::DbDatabaseC*, DMPointFilterSettingC*);
};
} // namespace ABL
