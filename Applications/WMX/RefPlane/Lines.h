#pragma once

#include "Appframe/Data/DataManagementPointCtrl.h"
#include "Applications/WMX/RefPlane/Model.h"
#include "Screenkit/Lines.h"

// Lines that several screens have
namespace REP {
// The job's points with coordinates, the newest first
ABL::DataManagementPointCtrlC* AddPointLine(GUI::StandardDialogC&, ODM::DbDatabaseC& job);

// Both offsets of a point, and its coordinates of that type
class OffsetLinesC {
public:
    OffsetLinesC(GUI::StandardDialogC&, CoordTypeT);
    void Show(const std::optional<OffsetsT>&);

private:
    const CoordTypeT m_eCoordType;
    GUI::ComboLineCtrlC* m_poDistance;
    GUI::ComboLineCtrlC* m_poHeightDiff;
    GUI::ComboLineCtrlC* m_poX;
    GUI::ComboLineCtrlC* m_poY;
    GUI::ComboLineCtrlC* m_poZ;
};

// The number of used points of a plane, and how well they fit
class FitLinesC {
public:
    explicit FitLinesC(GUI::StandardDialogC&);
    void Show(std::optional<std::size_t> points, const std::optional<DeviationsT>&);
    void SetInvisible(bool);

private:
    GUI::ComboLineCtrlC* m_poPoints;
    GUI::ComboLineCtrlC* m_poStandard;
    GUI::ComboLineCtrlC* m_poLargest;
};
} // namespace REP
