#pragma once

#include "Appframe/Codes/ZephCodes.h"

namespace WBL {
// The quick-code page of the survey, with REC
class WblZephCodesDlgC : public ABL::ZephCodesDlgC {
public:
    WblZephCodesDlgC(ABL::ZephCodesConfigModelC*, ABL::SurveyModelC*);
    void OnF2Pressed() override;
    void StartMeasurePoint(bool tracking, bool store, unsigned long codeUniqueId) override;
};
} // namespace WBL
