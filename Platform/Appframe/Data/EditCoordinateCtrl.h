#pragma once

#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Toolbox/Observer.h"

#include <array>
#include <memory>

namespace GUI {
class StandardDialogC;
}

namespace ABL {
// Three ordinary lines of a dialog that show or edit a position. The plan lines follow the user's coordinate order; F2
// switches between local grid, geodetic and cartesian coordinates. What the user has not changed comes back unrounded.
class EditCoordinateCtrlC {
public:
    enum ViewCoordSysT { VCS_LocalGrid = 0, VCS_WGS84Geodetic = 1, VCS_WGS84Cartesian = 2 };

    // Empty, in the local grid with orthometric heights
    EditCoordinateCtrlC();

    // Takes its lines out of the dialog, which must still live, unless it owns this control
    virtual ~EditCoordinateCtrlC();
    EditCoordinateCtrlC(const EditCoordinateCtrlC&) = delete;
    EditCoordinateCtrlC& operator=(const EditCoordinateCtrlC&) = delete;

    // Behind the lines that are there; defines F2 when there is a coordinate system to convert with
    void AddToDialog(GUI::StandardDialogC*);

    // Defines F2 also without one, so that WGS 84 coordinates can be typed. After AddToDialog
    void OfferAllViews();

    // The position is shown anew; false: it cannot be converted, and the lines are empty
    bool SetViewType(ViewCoordSysT, SDI::CrsC::HeightKindT);
    void SetHeightMandatory(bool);
    void SetCtrlState(long);

    // Lines without a coordinate are disabled
    void SetCtrlStateDependDimension(const SDI::PositionC&, long state);

    // Converts for display, or shows WGS 84 coordinates as they are; false: emptied. resetView false keeps the user's
    // F2 choice
    virtual bool SetPosition(const SDI::PositionC&, bool resetView = true);

    // The position was corrected elsewhere: the ordinates that the user has changed in this view stay.
    void CorrectPosition(const SDI::PositionC&);

    // The same position; the first is false when it is incomplete
    bool GetPosition(SDI::PositionC&) const;
    const SDI::PositionC& GetPositionData() const;

    // An ordinate was changed since SetPosition, in whichever view
    bool IsChanged() const;

    void Empty();

    // VR_Valid (0), or the first result that is not, with its message shown. In the order of the screen
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed);

protected:
    // 1, 2 plan in the configured order, 3 height; labels it. Override to relabel
    virtual GUI::ComboLineCtrlC* GetLine(long index);

    // Into the system of the view
    bool ConvertPosition(SDI::PositionC&) const;

    // Shows a position that is in the system of the view
    void SetPositionData(const SDI::PositionC&);

private:
    enum OrdinateT { ORD_North, ORD_East, ORD_Height }; // or latitude, longitude; X, Y, Z
    bool IsEastFirst() const;
    void ShowView();
    void OrderLines();
    void Relabel();
    void SwitchView();
    bool IsShown(OrdinateT) const;

    // The lines until a dialog takes them, and where they are
    std::array<std::unique_ptr<GUI::ComboLineCtrlC>, 3> m_apoFree;
    std::array<GUI::ComboLineCtrlC*, 3> m_apoLines{};
    GUI::StandardDialogC* m_poDialog = nullptr;
    std::shared_ptr<EditCoordinateCtrlC*> m_poLink; // ends with this control, for the dialog's key

    ViewCoordSysT m_eView = VCS_LocalGrid;
    ViewCoordSysT m_eGivenView = VCS_LocalGrid; // before the user's F2
    SDI::CrsC::HeightKindT m_eHeight = SDI::CrsC::HK_Orthometric;
    bool m_bHeightMandatory = false;
    bool m_bChangedInOtherView = false;

    // What the lines were given, and what they mean now
    SDI::PositionC m_oGiven;
    std::array<double, 3> m_adGiven;
    mutable SDI::PositionC m_oPosition;
    OBS::ObserverC m_oOrderObserver;
};

// Choice of an antenna, by name
class AntennaComboLineC : public GUI::ComboLineCtrlC {
public:
    explicit AntennaComboLineC(long id);

    // 2: antennas for the instrument
    void SetAntennaKind(long);

    // Make the choice the active antenna; false: nothing is chosen, or it was refused
    bool Activate();
};

using GUI::EditTimeCtrlC;
} // namespace ABL
namespace GUI {
using ABL::EditCoordinateCtrlC;
}
