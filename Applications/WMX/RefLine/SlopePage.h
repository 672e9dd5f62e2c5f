#pragma once

#include "Applications/WMX/RefLine/RefLineModel.h"
#include "Applications/WMX/RefLine/SlopeMask.h"
#include "Screenkit/Lines.h"

namespace ABL {
class SurveyModelC;
}
namespace GUI {
class TabbedDialogC;
}

namespace REF {
// The measured point against the slope, in the lines of the user's mask
class SlopePageDialogC : public GUI::StandardDialogC {
public:
    // Before the map; null without a slope. What is measured belongs to the survey model.
    static SlopePageDialogC* AddTo(GUI::TabbedDialogC&, RefLineModelC&, ABL::SurveyModelC&, const MeasuredT&);

    SlopePageDialogC(RefLineModelC&, ABL::SurveyModelC&, const MeasuredT&, const ConfigMaskC&);
    void RefreshControls() override;

private:
    std::unique_ptr<GUI::ComboLineCtrlC> MakeItem(MaskItemT);

    struct ShownT {
        int label;
        ValueC value;
    };
    ShownT Get(MaskItemT) const;

    const UTL::RefPtrC<RefLineModelC> m_poModel;
    const UTL::RefPtrC<ABL::SurveyModelC> m_poSurvey;
    const MeasuredT& m_oMeasured;
    std::vector<std::pair<GUI::ComboLineCtrlC*, MaskItemT>> m_aValueLines;
};
} // namespace REF
