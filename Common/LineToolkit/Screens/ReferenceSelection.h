#pragma once

#include "Common/LineToolkit/Screens/Model.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/TabbedController.h"

namespace GUI {
class ListDynCtrlC;
} // namespace GUI

namespace GTK {
// The references of the model's job as a list and on a map, with EDIT and IMPRT. It closes with CONT when the model has
// the geometry of the chosen one and the feature that holds it. As the list of a line it only chooses a row.
class GtkReferenceSelectionControllerC : public GUI::TabbedControllerC {
public:
    explicit GtkReferenceSelectionControllerC(GtkModelC&, bool inComboBoxMode = false);

    void OnControllerActivated() override;
    void OnF1Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;
    void Resume() override;

private:
    enum : long { CTL_Edit = 3, CTL_Import = 4 };

    void OnTabChange(unsigned char page, unsigned char oldPage) override;
    bool CreateGeometry();
    void Edit();
    void Import();
    void Open(long id, std::unique_ptr<GUI::ControllerC>);

    GtkModelC& m_oModel;
    GUI::ListDynCtrlC* m_poTable;

    // What an import does to the job is news of this model too.
    OBS::ObserverC m_oImportObserver{
        [this](unsigned short event, unsigned long datum) { m_oModel.GetSubject()->Notify(event, datum); },
        OBS::UM_IMMEDIATE};
};

// A line that chooses the current row of the model's references
class GtkReferenceComboLineC : public GUI::ComboLineCtrlC {
public:
    explicit GtkReferenceComboLineC(GtkModelC&);
};
} // namespace GTK
