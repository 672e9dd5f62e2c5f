#pragma once

#include "Applications/Common/COGO/Screens/Function.h"

namespace COG {
// A new point from a known one by direction, distance and offset. CALC goes on from the new point, SIDE stays.
class TraverseControllerC : public FunctionControllerC {
public:
    TraverseControllerC();

private:
    enum class MethodT : std::int16_t { Azimuth, Angle };

    struct LegT {
        PointRefT from;
        PointRefT backsight; // null for a leg by azimuth
        double azimuth = 0;
        double distance = 0;
        double offset = 0;

        // Before and after the offset
        PositionC foot{};
        PositionC point{};

        bool isSideShot = false;
        PointRefT stored{};
    };

    FieldsT GetFields() override;
    void Draw(DrawingC&) override;
    void BeginRecord() override;
    void OnInitController() override;
    void OnFieldChanged(long id) override;
    void OnF1Pressed() override { OpenResult(false); }
    void OnF3Pressed() override { OpenResult(true); }

    double CalculateAzimuth() const;
    void FollowAngle();
    LegT Calculate() const;
    static void DrawLeg(DrawingC&, const LegT&);
    void OpenResult(bool isSideShot);
    void WriteRecord(const LegT&, const PointRefT& stored);
    void GoOn(const LegT&);

    MethodT m_eMethod = MethodT::Azimuth;
    PointRefT m_oFrom;
    PointRefT m_oBacksight;
    double m_dAngle = 0;
    double m_dAzimuth = 0;
    double m_dDistance = 0;
    double m_dOffset = 0;
    std::vector<LegT> m_oLegHistory;
};
} // namespace COG
