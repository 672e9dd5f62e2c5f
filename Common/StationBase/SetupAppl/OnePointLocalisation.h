#pragma once

#include "Appframe/Data/EditCoordinateCtrl.h"
#include "Appframe/Jobs/CoordSysStore.h"
#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"

namespace WBL {
// A local coordinate system from one point: known in it, and measured with GNSS
class OnePointLocalisationModelC : public GUI::ModelC {
public:
    OnePointLocalisationModelC();

    // The measured point, brought to WGS 84; false: it cannot be converted
    bool SetSourcePoint(const SDI::PositionC&, const StringC& pointId);

    // False: the user was told that the name is missing, reserved or taken
    bool CheckCoordSysName() const;

    // From the ellipsoid to the height of the measured point
    double GetHeightScaleFactor() const;

    // From the pair of points; false: nothing has changed
    bool DetermineTransformation();

    // In the database of coordinate systems; it is then the one in use
    bool StoreCoordinateSystem();

    StringC m_strCoordSysName;
    StringC m_strStationID;
    CVT::ControlPointPairC m_oControlPointPair;

private:
    ABL::DeterminedCoordSysT m_oSystem;
};

// Asks for the name of the system and the local coordinates of the station
class OnePointLocalisationDialogC : public GUI::StandardDialogC {
public:
    explicit OnePointLocalisationDialogC(OnePointLocalisationModelC&);

    bool CheckInput();
    void RefreshControls() override;
    void UpdateData() override;

    static constexpr long ID_CoordSysName = 1;
    static constexpr long ID_StationID = 2;

private:
    OnePointLocalisationModelC& m_oModel;
    ABL::EditCoordinateCtrlC m_oStationCoords;
};

// Closes with EC_KEY_CONT when name and coordinates are complete
class OnePointLocalisationControllerC : public GUI::ControllerC {
public:
    explicit OnePointLocalisationControllerC(OnePointLocalisationModelC*);

    void OnF1Pressed() override;

private:
    OnePointLocalisationDialogC* m_poDialog;
};
} // namespace WBL
