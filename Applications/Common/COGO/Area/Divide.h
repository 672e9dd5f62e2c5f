#pragma once

#include "Applications/Common/COGO/Area/AreaModel.h"
#include "Applications/Common/COGO/Screens/Function.h"

namespace COG {
// How the model's parcel is divided, with the line as it follows from the input. CALC leads to the result and on to
// the two new points; it closes with CONT when both are stored.
class AreaDivDivideControllerC : public FunctionControllerC {
public:
    explicit AreaDivDivideControllerC(AreaDivisionModelC&);

private:
    FieldsT GetFields() override;
    FieldT GetSubAreaField(const std::optional<AreaDivisionModelC::ResultT>&);
    void Draw(DrawingC&) override;
    void OnFieldChanged(long id) override;
    void OnConfigChanged() override;
    void OnF1Pressed() override;

    // The new points lie on the boundary as it is now.
    void Resume() override;
    void ShowSizeKey();

    // The record begins with the screen of the new points.
    void BeginRecord() override {}

    AreaDivisionModelC& m_oModel;

    // The kind of distance in which the page shows its values
    KindT m_eKind = MAT::DK_GRID;
};
} // namespace COG
