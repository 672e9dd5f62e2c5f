#pragma once

#include "Common/Veltrak/RoadData/ViewDataModel.h"
#include "Common/Veltrak/Shell/Screens.h"

namespace VK {
// Shows a layer at a chainage: one line in detail, all lines, and the cross section. The layer has a chainage line.
class ViewDataControllerC : public GUI::ControllerC {
public:
    // Chainage and step are on the grid.
    ViewDataControllerC(const RoadLayerPtrT&, const RCL::ChainageC&, const RCL::DoubleC& step, bool hasLinesPage);

    const RCL::ChainageC& GetChainage() const { return m_oModel.GetChainage(); }

private:
    void OnActiveControllerClosed(long id, long code) override;
    void Step(const RCL::DoubleC&);
    void Show();
    void ShowElements();

    ViewDataModelC m_oModel;
    GUI::TabbedDialogC* m_poPages;
};
} // namespace VK
