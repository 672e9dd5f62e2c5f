#pragma once

#include "Applications/Common/Trellan/Screens/ListPage.h"
#include "Applications/Common/Trellan/Screens/MapView.h"

// The drawing of the template screens: offsets across, and heights up by the vertical factor
namespace VKE {
struct ShapeViewT {
    StringC label{};

    // Dotted, and drawn out
    std::vector<LayerDataC> context{};
    std::vector<LayerDataC> current{};

    // The view is fitted to what is current.
    bool isFocused = false;
};

// Answers what the view is to be fitted to; empty: all
GMP::EnvelopeC DrawShape(ABL::MapDialogC&, const ShapeViewT&, double verticalFactor);

// V+ and V-
void AddFactorKeys(MapViewControllerC&, SettingsT&);

// Keys to the previous and the next row of the list; after the last comes the first.
void AddStepKeys(MapViewControllerC&, RowsC&, unsigned short previous, unsigned short next);
} // namespace VKE
