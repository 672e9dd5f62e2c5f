#pragma once

#include "Applications/Common/COGO/Inverse/CurrentPosition.h"
#include "Applications/Common/COGO/Screens/CurveInput.h"
#include "Applications/Common/COGO/Screens/Function.h"

namespace COG {
// Where a point of the job, or the rover, lies beside a line or an arc. Its result is recorded; no point is made.
class CurveInverseControllerC : public FunctionControllerC {
protected:
    struct VariantT {
        unsigned long number;
        unsigned long memoryKey;
        unsigned short title;
        unsigned short resultTitle;
        unsigned short task;

        // Of the point result, which hangs on the start point
        const char* role;

        bool offersMethods;
    };
    CurveInverseControllerC(const VariantT&, std::unique_ptr<CurveInputC>);

private:
    class ResultScreenC;

    struct ResultT {
        CurveT curve;
        FootT foot;
    };

    FieldsT GetFields() override;
    void Draw(DrawingC&) override;
    void BeginRecord() override;
    void OnFieldChanged(long id) override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnF1Pressed() override;

    void RememberFields(ABL::FieldsC&);
    ResultT Calculate() const;
    FieldsT ShowResult() const;
    void DrawResult(DrawingC&, const ResultT&) const;
    void OnMoved();
    bool Store();
    void WriteRecord(ODM::DbApplicationC&) const;

    const VariantT m_oVariant;
    const std::unique_ptr<CurveInputC> m_poCurve;
    bool m_bUsesCurrentPosition = false;
    ResultT m_oResult;
    ResultScreenC* m_poResultScreen = nullptr; // while it is open
    CurrentPositionC m_oCurrent{[this] { OnMoved(); }};
};

class InversePtLineControllerC : public CurveInverseControllerC {
public:
    InversePtLineControllerC();
};

class InversePtArcControllerC : public CurveInverseControllerC {
public:
    InversePtArcControllerC();
};
} // namespace COG
