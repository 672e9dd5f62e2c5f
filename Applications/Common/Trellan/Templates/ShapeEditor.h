#pragma once

#include "Applications/Common/Trellan/Screens/MapView.h"

namespace VKE {
// Edits a copy of the road's template at that index, or a new one; with a single layer, that layer at once. The
// function hears of its index when the road has it.
std::unique_ptr<GUI::ControllerC> MakeTemplateController(VKEditorModelC&, std::optional<std::size_t> index,
                                                         std::function<void(std::size_t)> onStored);
} // namespace VKE
