#pragma once

#include "Applications/Common/COGO/Screens/Fields.h"
#include "Screenkit/Controller.h"

namespace COG {
struct ModifyValueModelC : GUI::ModelC {
    // Azimuth, Angle, Distance or Offset, with the label and the limits of the field that the value comes from
    FieldT::KindT m_nValueKind = FieldT::Azimuth;
    GUI::LineT m_oLine{.kind = GUI::ComboLineCtrlC::IC_Bearing, .label = TXT::Azimuth};

    double m_dInValue = 0;
    double m_dOutValue = 0;
};

// The value calculator: value × factor / divisor + addend − subtrahend. CONT closes it with the result in its model.
class ModifyValueControllerC : public GUI::ControllerC {
public:
    ModifyValueControllerC();

    ModifyValueModelC& GetValue() { return *GetModelAs<ModifyValueModelC>(); }

private:
    FieldsT GetFields();
    void Calculate();
    void OnF1Pressed() override;

    FieldPageC* m_poPage;

    // NaN: not entered
    double m_dFactor = NAN;
    double m_dDivisor = NAN;
    double m_dAddend = NAN;
    double m_dSubtrahend = NAN;
};
} // namespace COG
