#pragma once

#include "Common/Veltrak/Measuring/MeasPages.h"

// The pages of the measuring screen in which the tunnel differs from the road
namespace VKT {
// The general page of the active method
std::unique_ptr<GUI::BaseDialogC> CreateGeneralPage();

// With POSIT in place of CENTR, where there is one
std::unique_ptr<GUI::BaseDialogC> CreatePlotPage(std::function<void()> posit);
} // namespace VKT
