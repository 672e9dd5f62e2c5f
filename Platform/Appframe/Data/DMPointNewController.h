#pragma once

#include "Appframe/Data/EditCoordinateCtrl.h"
#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Measuring/IdWatch.h"
#include "Jobstore/DbPoint.h"
#include "Jobstore/Fwd.h"
#include "Obsrecords/Position.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"
#include "Toolbox/Text.h"

#include <memory>

namespace ABL {
class CodeDialogC;
class DMPointNewControllerC;
class DMPointNewModelC;
} // namespace ABL
namespace GUI {
class ApplicationC;
class StandardDialogC;
} // namespace GUI
namespace ODM {
class DbDatabaseC;
} // namespace ODM

namespace ABL {
// The point that a new one of this id and class takes the place of; null: none. Measured points stand side by side.
ODM::DbTechnicalPointRefC FindReplacedPoint(ODM::DbDatabaseC* job, const StringC& id, long coordinateClass);

// In the caller's transaction: the record of a point that is replaced gets the new coordinates, and the mean of the id
// is kept up to date. Throws DbErrorC.
ODM::DbTechnicalPointRefC WriteNewPoint(ODM::DbDatabaseC* job, const StringC& id, const SDI::PositionC&,
                                        const ODM::DbApplicationRefC& creator = {});

class DMPointNewModelC : public GUI::ModelC {
public:
    DMPointNewModelC() { SetDatabase(nullptr); }

    // Null: the measurement job of this moment, also when another one comes into force above the screen
    void SetDatabase(ODM::DbDatabaseC* database);
    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }

    // Last code used, after a store
    void SetDefaultCode(const StringC& code) { m_strDefaultCode = code; }
    const StringC& GetDefaultCode() const { return m_strDefaultCode; }

    void SetPosForNew(const SDI::PositionC& position) { m_oPosition = position; }
    const SDI::PositionC& GetPosForNew() const { return m_oPosition; }

    // The application record that the point is stored under
    void SetCreator(const ODM::DbApplicationRefC& application) { m_oCreator = application; }
    const ODM::DbApplicationRefC& GetCreator() const { return m_oCreator; }

    // Carries the point id; none: the next free one
    void SetAbstractPoint(const ODM::DbAbstractPointC& point) { m_oAbstractPoint = point; }
    ODM::DbAbstractPointC& GetAbstractPoint() { return m_oAbstractPoint; }

    // Null until the point was stored
    ODM::DbTechnicalPointRefC& GetTechnicalPointRef() { return m_oStored; }

    // Off: a point of the same id and class stays, the user is told. A measured point is always added
    void SetAllowOverwritting(bool allowed) { m_bOverwriting = allowed; }
    bool IsOverwrittingAllowed() const { return m_bOverwriting; }

    // Storing shows no busy sign
    void SetNoHourGlasOnReturn(bool value) { m_bNoHourGlas = value; }
    bool IsNoHourGlasOnReturn() const { return m_bNoHourGlas; }

private:
    JobPtrC m_poDatabase;
    StringC m_strDefaultCode;
    SDI::PositionC m_oPosition;
    ODM::DbAbstractPointC m_oAbstractPoint;
    ODM::DbTechnicalPointRefC m_oStored;
    ODM::DbApplicationRefC m_oCreator;
    bool m_bOverwriting = false;
    bool m_bNoHourGlas = false;
};

// A new point: id and coordinates on page 0, code on page 1; derived classes add theirs behind
class DMPointNewControllerC : public GUI::TabbedControllerC {
public:
    enum ConfrimOverwriteT { CO_Ask = 0, CO_Refuse = 1, CO_Overwrite = 2 };

    // Makes its own DMPointNewModelC
    explicit DMPointNewControllerC(GUI::ApplicationC* = nullptr);
    ~DMPointNewControllerC() override;
    DMPointNewModelC* GetModel() const { return GetModelAs<DMPointNewModelC>(); }

    // Default CO_Ask: message 65 as a question
    virtual ConfrimOverwriteT ConfirmOverwrite(const StringC& pointId);

    // Dialog -> model
    virtual bool UpdateData();

    // Called before the new point is written
    virtual void DoModificationsByDerivedClass();

    // The user is asked before his input is lost
    bool ConfirmClose(bool byUser) override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;

    // Store
    void OnF1Pressed() override;

protected:
    // In the transaction of the point: the caller's records. A DbErrorC undoes all
    virtual void WriteRecords(const ODM::DbTechnicalPointRefC&) {}

    // After the commit; base: closes with CONT
    virtual void OnStored();

    // For a screen that stays open for a further point: the next free id after the one shown
    void ProposeNextId();

    // A program above has taken the id that is proposed. Base: the next free one
    virtual void ProposeAnew() { ProposeNextId(); }

    StringC GetPointId() const;
    GUI::StandardDialogC& GetPointPage() { return *m_poPointPage; }

    // False: message shown, focus on the line
    bool ValidateInput();

    // Show another position; it becomes PosForNew
    void UpdateCoords(const SDI::PositionC&);

    // Proposes it
    void UpdatePointID(const StringC&);

    // SetCtrlStateDependDimension(position, 2 or 3)
    EditCoordinateCtrlC* GetCoordinateCtrl() { return m_poCoordinates.get(); }

private:
    bool MayStore();
    bool IsCodeGiven() const;
    bool MayReplace();
    bool Write();

    std::unique_ptr<EditCoordinateCtrlC> m_poCoordinates;
    GUI::StandardDialogC* m_poPointPage;
    CodeDialogC* m_poCodePage = nullptr;

    // The job does not have the point at these coordinates yet
    bool m_bMoves = false;

    StringC m_strProposedId;
    IdWatchC m_oIdWatch;
};
} // namespace ABL
