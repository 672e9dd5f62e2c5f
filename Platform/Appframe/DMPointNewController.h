#pragma once

#include "Jobstore/Fwd.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"
#include "Toolbox/Text.h"

namespace ABL {
class DMPointNewControllerC;
class DMPointNewModelC;
class EditCoordinateCtrlC;
} // namespace ABL
namespace GUI {
class ApplicationC;
}
namespace ODM {
class DbAbstractPointC;
class DbDatabaseC;
} // namespace ODM
namespace SDI {
class PositionC;
}

namespace ABL {
class DMPointNewModelC : public GUI::ModelC {
public:
    void SetDatabase(ODM::DbDatabaseC*);
    ODM::DbDatabaseC* GetDatabase() const;

    // Last code used, after a store
    void SetDefaultCode(const StringC&);
    const StringC& GetDefaultCode() const;

    void SetPosForNew(const SDI::PositionC&);
    const SDI::PositionC& GetPosForNew() const;

    // Carries the point id
    void SetAbstractPoint(const ODM::DbAbstractPointC&);
    ODM::DbAbstractPointC& GetAbstractPoint();

    // Null until the point was stored
    ODM::DbTechnicalPointRefC& GetTechnicalPointRef();

    void SetAllowOverwritting(bool);
    void SetNoHourGlasOnReturn(bool);
};
class DMPointNewControllerC : public GUI::TabbedControllerC {
public:
    enum ConfrimOverwriteT { CO_Ask = 0, CO_Refuse = 1, CO_Overwrite = 2 };

    // Makes its own DMPointNewModelC
    explicit DMPointNewControllerC(GUI::ApplicationC* = nullptr);

    // Default CO_Ask: message 65 as a question
    virtual ConfrimOverwriteT ConfirmOverwrite(const StringC& pointId);

    // Dialog -> model
    virtual bool UpdateData();

    // Called before the new point is written
    virtual void DoModificationsByDerivedClass();

    // Store
    void OnF1Pressed() override;

protected:
    // False: message shown, focus on the line
    bool ValidateInput();

    // Show another position; it becomes PosForNew
    void UpdateCoords(const SDI::PositionC&);

    void UpdatePointID(const StringC&);

    // SetCtrlStateDependDimension(position, 2 or 3)
    EditCoordinateCtrlC* GetCoordinateCtrl();
};
} // namespace ABL
