#pragma once

#include "Applications/Common/Trellan/Shell/Model.h"
#include "Screenkit/Controller.h"

namespace VKE {
// Name, description and creator of a road file; without a file a new one is made. The function hears where it is once
// it has been written.
std::unique_ptr<GUI::ControllerC> MakeProjectController(const SettingsT&, const std::filesystem::path&, RoadT,
                                                        std::function<void(const std::filesystem::path&)> onStored);
} // namespace VKE
