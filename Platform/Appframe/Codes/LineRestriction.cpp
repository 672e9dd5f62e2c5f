#include "Appframe/Codes/LineRestriction.h"

#include "Appframe/Measuring/SurveyModel.h"

namespace ABL {
void LineRestrictionC::SetModel(SurveyModelC& model)
{
    m_poModel = &model;
    m_oObserver.Attach(model.GetAccessRestrictionSubject());
    Apply();
}

void LineRestrictionC::Apply()
{
    const bool isRestricted = m_poModel && (m_poModel->GetAccessRestriction() & m_ulBit) != 0;
    if (isRestricted == m_oStateBefore.has_value())
        return;
    if (!isRestricted)
        return void(m_oLine.SetCtrlState(*std::exchange(m_oStateBefore, {})));
    m_oStateBefore = m_oLine.GetCtrlState();
    m_oLine.SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
}
} // namespace ABL
