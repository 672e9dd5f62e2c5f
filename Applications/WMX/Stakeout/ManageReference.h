#pragma once

#include "Appframe/Map/MapDrawing.h"
#include "Applications/WMX/Stakeout/ReferenceDefinition.h"
#include "Screenkit/ComboLine.h"

namespace STO {
// A reference that is being defined, as its page and its map share it
class ManageReferenceNewEditModelC : public GUI::ModelC, public ReferenceDefinitionT {
public:
    // That of its points
    ODM::DbDatabaseC* database = nullptr;

    // The point that a tap on the map chooses
    PointFieldT focusedPointField = FP_None;

    // A reference of the job, which is only drawn; null: the definition is
    ODM::DbFeatureRefC plotted;
};

// The map page: the reference among the points of its job. A tapped point goes into the focused field of the model.
class RefLineMapViewControllerC : public ABL::DrawingMapControllerC {
public:
    explicit RefLineMapViewControllerC(ManageReferenceNewEditModelC&);
    void OnTabActivated() override;

private:
    void Draw(ABL::MapDialogC&) const;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    void OnEventArrived(unsigned short event, unsigned long datum) override;

    ManageReferenceNewEditModelC& m_oModel;
};

// A line that chooses among the reference lines or arcs of a job. Its list has a map, NEW and DEL.
class ManageReferenceCtrlC : public GUI::ComboLineCtrlC {
public:
    ManageReferenceCtrlC(ManageKindT, ODM::DbDatabaseC*);

    // The selected reference; null: none
    ODM::DbFeatureRefC GetSelectedPoint() const;

    // Reads the list again and selects; false: it is not there
    bool SelectedPoint(const StringC& featureId);

private:
    class BoxC;
    BoxC* m_poBox;
};
} // namespace STO
