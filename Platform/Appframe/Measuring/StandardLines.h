#pragma once

#include "Appframe/Measuring/MeasCtrlBase.h"
#include "Appframe/Shell/ComboLineFactory.h"

// Lines that belong to no screen of their own. They are reached by number, see ComboLineFactory.h
namespace ABL {
// Point id of any PointIdModelC: its prompt, id and read-only mark, in both directions
class PointIdLineC : public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    PointIdLineC();
    bool SetModel(GUI::ModelC*) override;

private:
    PointIdModelC* GetPointIdModel() const { return GetModelAs<PointIdModelC>(); }
    void ShowModel();
    void OnEditEnd();

    OBS::ObserverC m_oModelObserver;
    OBS::ObserverC m_oFocusObserver;
    OBS::ObserverC m_oEditObserver;
};

// Standard deviation of the survey model's position in two or three dimensions, empty when unknown
class QualityLineC : public GUI::ComboLineCtrlC, public MeasCtrlBaseC {
public:
    explicit QualityLineC(unsigned short dimensions);
    bool SetModel(GUI::ModelC*) override;

protected:
    void ModelMessage(unsigned short code, unsigned long value) override;

private:
    const unsigned short m_unDimensions;
};
} // namespace ABL
