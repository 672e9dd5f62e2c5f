#pragma once

#include "Applications/Common/Trellan/Screens/CheckedList.h"

namespace VKE {
// The elements of plan or profile, between a row for the start and one for the end
std::unique_ptr<CheckedListC> MakeAlignmentController(VKEditorModelC&, ChainT);

std::unique_ptr<GUI::ControllerC> MakeEquationController(VKEditorModelC&);

// Where an element leaves in another direction than the one before has come, as far as the settings ask for that check
std::optional<GTK::BreakT> FindBend(const VKEditorModelC&, ChainT, std::size_t first = 0);
} // namespace VKE
