#pragma once

namespace GUI {
class FunctionKeyEventI;
}

namespace WBL {
class MeasurementC;

// SHIFT F5 of a screen or page: INDIV goes to an individual point id, RUN back to the running ones. Call it again after
// a store, which ends an individual id.
void ShowIdModeKey(GUI::FunctionKeyEventI& screen, MeasurementC&);
} // namespace WBL
