#pragma once

#include "Applications/Common/Trellan/Shell/Model.h"
#include "Screenkit/Controller.h"

namespace VKE {
// Takes plan and profile from a line of a job, a road job or QZF files into the road.
std::unique_ptr<GUI::ControllerC> MakeImportController(VKEditorModelC&);
} // namespace VKE
