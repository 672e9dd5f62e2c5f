#pragma once

#include "Appframe/Codes/ZephCodes.h"

namespace WBL {
class SurveyControllerC;

// The quick-code page of the survey screen, with REC
class WblZephCodesDlgC : public ABL::ZephCodesDlgC {
public:
    WblZephCodesDlgC(ABL::ZephCodesConfigModelC*, SurveyControllerC&);
    void OnF2Pressed() override;
    void StartMeasurePoint(bool tracking, bool store, unsigned long codeUniqueId) override;

private:
    SurveyControllerC& m_oScreen;
};
} // namespace WBL
