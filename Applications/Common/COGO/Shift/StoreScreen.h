#pragma once

#include "Appframe/Jobs/JobHelper.h"
#include "Applications/Common/COGO/Screens/Host.h"
#include "Applications/Common/COGO/Screens/Map.h"
#include "Applications/Common/COGO/Shift/StorePoints.h"
#include "Screenkit/TabbedController.h"

namespace COG {
// Where and under which ids transformed points go, with summary and plot. STORE stores them and shows the result;
// CONT there closes both.
class ShiftRotateScaleStoreTabbedControllerC : public HostC<GUI::TabbedControllerC> {
public:
    ShiftRotateScaleStoreTabbedControllerC(ShiftRotateScaleModelC&, TransformedT);

private:
    FieldsT GetFields();
    std::unique_ptr<GUI::ComboLineCtrlC> MakeJobLine();
    void Draw(DrawingC&) const;
    void OnF1Pressed() override;

    // False: the user has been told why not, or has declined
    bool OpenReceivingJob(ABL::JobHelperC&) const;

    ShiftRotateScaleModelC& m_oModel;
    const TransformedT m_oTransformed;
};
} // namespace COG
