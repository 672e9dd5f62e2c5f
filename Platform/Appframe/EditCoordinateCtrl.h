#pragma once

#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Screenkit/BaseCtrl.h"
#include "Screenkit/ComboLine.h"
#include "Screenkit/EditUnits.h"

namespace ABL {
class AntennaComboLineC;
class EditCoordinateCtrlC;
} // namespace ABL
namespace GUI {
class StandardDialogC;
}
namespace SDI {
class PositionC;
}

namespace ABL {
// Three lines that show or edit a position
class EditCoordinateCtrlC {
public:
    enum ViewCoordSysT { VCS_LocalGrid = 0, VCS_WGS84Geodetic = 1, VCS_WGS84Cartesian = 2 };
    EditCoordinateCtrlC();
    virtual ~EditCoordinateCtrlC();
    void AddToDialog(GUI::StandardDialogC*);
    void RemoveFromDialog();
    bool SetViewType(ViewCoordSysT, SDI::CrsC::HeightKindT);
    void SetHeightMandatory(bool);
    void SetCtrlState(long);

    // Lines without a coordinate are disabled
    void SetCtrlStateDependDimension(const SDI::PositionC&, long state);

    // Converts for display; false: emptied. resetView false keeps the user's F2 choice
    virtual bool SetPosition(const SDI::PositionC&, bool resetView = true);

    // The same position; the first is false when it is incomplete
    bool GetPosition(SDI::PositionC&) const;
    const SDI::PositionC& GetPositionData() const;

    void Empty();

    // VR_Valid (0), or the first result that is not, with its message shown
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed);

protected:
    // 1, 2 plan in the configured order, 3 height; override to relabel
    virtual GUI::ComboLineCtrlC* GetLine(long index);

    bool ConvertPosition(SDI::PositionC&) const;
    void SetPositionData(const SDI::PositionC&);
};
class AntennaComboLineC : public GUI::ComboLineCtrlC {
public:
    explicit AntennaComboLineC(long id);

    // 2: antennas for the instrument
    void SetAntennaKind(long);

    // Make the choice the active antenna
    bool Activate();
};

// Controller: list of coordinate systems
inline constexpr unsigned short CTL_ID_CRD_SYS = 103;

using GUI::EditTimeCtrlC;
} // namespace ABL
namespace GUI {
using ABL::EditCoordinateCtrlC;
}
