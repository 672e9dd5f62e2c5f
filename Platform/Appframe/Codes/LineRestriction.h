#pragma once

#include "Screenkit/Controls/ComboLine.h"
#include "Toolbox/Observer.h"

#include <optional>

namespace ABL {
class SurveyModelC;

// Keeps a line from being edited while a survey model's access restriction has its bit.
class LineRestrictionC {
public:
    LineRestrictionC(GUI::ComboLineCtrlC& line, unsigned long bit) : m_oLine(line), m_ulBit(bit) {}

    // It must live as long as the line has it.
    void SetModel(SurveyModelC&);

    // For a line that is shown again: a job may have been chosen meanwhile.
    void Apply();

private:
    GUI::ComboLineCtrlC& m_oLine;
    const unsigned long m_ulBit;
    SurveyModelC* m_poModel = nullptr;
    std::optional<GUI::BaseCtrlC::CtrlStateT> m_oStateBefore;
    OBS::ObserverC m_oObserver{&LineRestrictionC::Apply, this};
};
} // namespace ABL
