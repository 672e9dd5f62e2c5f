#pragma once

#include "Common/LineToolkit/Screens/Model.h"
#include "Screenkit/TabbedController.h"

namespace GTK {
// Name, chainages and map of the geometry that the model has; of a 3D reference also its profile. CONT stores name and
// start chainage. After ESC the job is as it was, but the model's geometry is not.
class GtkHzReferenceControllerC : public GUI::TabbedControllerC {
public:
    explicit GtkHzReferenceControllerC(GtkModelC&);
    void OnF1Pressed() override;

private:
    GtkModelC& m_oModel;
};
} // namespace GTK
