#pragma once

#include "Applications/Common/COGO/Calculations/Segmentation.h"

namespace COG {
// New points on and beside a line or an arc: centre, base point, offset point, or its segmentation
class CurveCalcsControllerC : public FunctionControllerC {
protected:
    struct TaskT {
        enum KindT { Centre, OffsetPoint, BasePoint, Segmentation } kind;
        PositionC::CoordinateSourceEnumT source;
    };
    struct VariantT {
        unsigned long number;
        unsigned short title;
        unsigned short name;
        unsigned short storedNote;

        // In the order of the choice, by which the last one is remembered
        std::vector<TaskT> tasks;

        bool remembersSegments;
    };
    CurveCalcsControllerC(const VariantT&, std::unique_ptr<CurveInputC>);

private:
    struct SolutionT {
        CurveT curve;
        std::optional<FootT> foot{};
        PositionC point{};
    };

    FieldsT GetFields() override;
    void Draw(DrawingC&) override;
    void BeginRecord() override;
    void OnF1Pressed() override;

    const TaskT& GetTask() const { return m_oVariant.tasks[m_nTask]; }
    void RememberFields(ABL::FieldsC&);
    SolutionT Calculate() const;
    FieldsT ShowValues(const SolutionT&) const;
    void OpenResult(const SolutionT&);
    void OpenSegmentation(const CurveT&);
    void WriteRecord(const SolutionT&, const PointRefT& stored);

    const VariantT m_oVariant;
    const std::unique_ptr<CurveInputC> m_poCurve;
    short m_nTask = 1;
    double m_dAlong = 0;
    double m_dOffset = 0;
    SegmentInputT m_oSegments;
};

class LineCalcsControllerC : public CurveCalcsControllerC {
public:
    LineCalcsControllerC();

private:
    static VariantT Describe();
};

class ArcCalcsControllerC : public CurveCalcsControllerC {
public:
    ArcCalcsControllerC();

private:
    static VariantT Describe();
};
} // namespace COG
