#include "Appframe/Measuring/MeasCtrlBase.h"

namespace ABL {
MeasCtrlBaseC::MeasCtrlBaseC()
    : m_oModelObserver([this](unsigned short code, unsigned long value) { ModelMessage(code, value); }),
      m_oGuiObserver([this](unsigned short code, unsigned long value) { GuiCtrlMessage(code, value); }),
      m_oUtilObserver([this](unsigned short code, unsigned long value) { UtilCtrlMessage(code, value); }),
      m_oAccessObserver([this](unsigned short, unsigned long) { OnAccessRestrictionChanged(); })
{}

bool MeasCtrlBaseC::SetModel(GUI::ModelC* model)
{
    if (!ModelHandlerC::SetModel(model))
        return false;
    m_oModelObserver.Detach();
    m_oAccessObserver.Detach();
    if (GetModel())
        m_oAccessObserver.Attach(GetModel()->GetAccessRestrictionSubject());
    return true;
}

void MeasCtrlBaseC::AttachModel(OBS::SubjectC* subject)
{
    m_oModelObserver.Attach(subject);
}

void MeasCtrlBaseC::AttachGuiCtrl(OBS::SubjectC* subject)
{
    m_oGuiObserver.Attach(subject);
}

void MeasCtrlBaseC::AttachUtil(OBS::SubjectC* subject)
{
    m_oUtilObserver.Attach(subject);
}
} // namespace ABL
