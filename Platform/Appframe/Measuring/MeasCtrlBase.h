#pragma once

#include "Appframe/Measuring/SurveyModel.h"
#include "Screenkit/Model.h"
#include "Toolbox/Observer.h"

namespace ABL {
// Second base of lines that follow a survey model
class MeasCtrlBaseC : public GUI::ModelHandlerC {
public:
    MeasCtrlBaseC();

    // Leaves the subjects of the former model
    bool SetModel(GUI::ModelC*) override;

    // Null when none is set
    SurveyModelC* GetModel() const { return GetModelAs<SurveyModelC>(); }

protected:
    // Notifications: ModelMessage
    void AttachModel(OBS::SubjectC*);

    // Notifications: GuiCtrlMessage
    void AttachGuiCtrl(OBS::SubjectC*);

    // Notifications: UtilCtrlMessage
    void AttachUtil(OBS::SubjectC*);

    // All four: nothing
    virtual void ModelMessage(unsigned short, unsigned long) {}
    virtual void GuiCtrlMessage(unsigned short, unsigned long) {}
    virtual void UtilCtrlMessage(unsigned short, unsigned long) {}
    virtual void OnAccessRestrictionChanged() {}

private:
    OBS::MultipleObserverC m_oModelObserver;
    OBS::MultipleObserverC m_oGuiObserver;
    OBS::MultipleObserverC m_oUtilObserver;
    OBS::ObserverC m_oAccessObserver;
};
} // namespace ABL
