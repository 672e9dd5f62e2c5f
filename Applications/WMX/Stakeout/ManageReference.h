#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Appframe/Map/MapDrawing.h"
#include "Applications/WMX/Stakeout/ReferenceDefinition.h"
#include "Screenkit/Lines.h"

namespace ABL {
class DataManagementPointCtrlC;
}

namespace STO {
// A reference that is being defined, as its page and its map share it
class ManageReferenceNewEditModelC : public GUI::ModelC, public ReferenceDefinitionT {
public:
    // The job that its points are in
    ABL::JobPtrC database;

    // The point that a tap on the map chooses
    PointFieldT focusedPointField = FP_None;

    // A reference of the job, which is only drawn; empty: the definition is
    std::optional<ODM::DbFeatureRefC> plotted;

    // The one or the other, in the local grid; null: there is none
    ReferencePtrT GetElement() const;
};

// The lines of a definition that its method needs, and the length that they give. What is entered goes into the model
// at once. A derived page adds its own lines before and after AddDefinitionLines.
class DefinitionDialogC : public GUI::StandardDialogC {
public:
    void RefreshControls() override;
    void OnChildFocusGot(long id) override;

protected:
    // The lines of the points have the numbers of their fields.
    enum LineIdT : long { ID_Method = 10, ID_Azimuth, ID_Distance, ID_Grade, ID_Rise, ID_Radius, ID_Length, ID_Free };

    struct LimitsT {
        double leastDistance = 0, distance = 1e6, rise = 1e6, radius = 1e6;
    };

    explicit DefinitionDialogC(ManageReferenceNewEditModelC&);
    void AddDefinitionLines(const LimitsT&);
    void AddLengthLine();

    // A change of the line shows lines and length anew.
    GUI::ComboLineCtrlC* Watch(GUI::ComboLineCtrlC*);

    ABL::DataManagementPointCtrlC& GetPointLine(ReferenceDefinitionT::PointFieldT) const;

    // After each change: first what decides which lines there are goes into the model, then they are shown. Base: the
    // method, and its lines
    virtual void TakeChoices();
    virtual void ShowLines() { ShowLinesOfMethod(true); }
    void ShowLinesOfMethod(bool areShown);

private:
    void AddPoint(ReferenceDefinitionT::PointFieldT, unsigned short label);
    void OnChanged(unsigned short event, unsigned long);

    const UTL::RefPtrC<ManageReferenceNewEditModelC> m_poModel;
    OBS::MultipleObserverC m_oObserver{&DefinitionDialogC::OnChanged, this};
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
