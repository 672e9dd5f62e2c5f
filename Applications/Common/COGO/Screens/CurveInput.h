#pragma once

#include "Applications/Common/COGO/Records/Records.h"
#include "Applications/Common/COGO/Screens/Map.h"

namespace COG {
// The fields of a curve lie below these.
enum : long { ID_Task = 100, ID_Method, ID_InverseTo = 120, ID_OffsetPoint, ID_Along, ID_Offset };

// How the user gives a line or an arc, for the inverse, the calculations and the segmentation alike
class CurveInputC {
public:
    virtual ~CurveInputC() = default;

    struct WordsT {
        std::vector<unsigned short> methods;
        unsigned short help;
        unsigned short resultHelp;
        LabelsT along;
        LabelsT enteredOffset;
    };
    virtual const WordsT& GetWords() const = 0;

    FieldT GetMethodField() { return Choice(ID_Method, TXT::Method, m_nMethod, GetWords().methods); }
    StringC GetMethodName() const { return LoadText(GetWords().methods[m_nMethod]); }
    void RememberMethod(ABL::FieldsC&);
    void UseFirstMethod() { m_nMethod = 0; }

    // The fields that the chosen method asks for
    virtual FieldsT GetFields(const SettingsT&) = 0;

    // Throws a FaultT that names the field.
    CurveT Calculate(KindT) const;

    // The points given, and the tangents
    virtual void DrawGiven(DrawingC&) const = 0;

    // The size and direction of the curve
    virtual FieldsT Show(const CurveT&) const = 0;

    // Distance along and offset
    FieldsT Show(const FootT&, const SettingsT&) const;

    // Whether the ends are new points rather than points of the job
    virtual bool IsStartComputed() const = 0;
    virtual bool IsEndComputed() const = 0;

    // In a transaction. The record of this kind of curve, and the curve's part of it; the foot may be null.
    virtual std::unique_ptr<CurveKeysC> OpenRecord(ODM::DbApplicationC&) const = 0;
    virtual void WriteDefinition(ODM::DbApplicationC&, const CurveT&, const FootT*) const = 0;

    // The constructors propose the newest points of the job.
    PointRefT m_oStart;
    PointRefT m_oOffsetPoint;

protected:
    virtual CurveT MakeCurve(KindT) const = 0;

    short m_nMethod = 0;
    PointRefT m_oEnd;
};

class LineInputC : public CurveInputC {
public:
    LineInputC();

private:
    enum : short { ByPoints, ByAzimuth };

    const WordsT& GetWords() const override;
    FieldsT GetFields(const SettingsT&) override;
    CurveT MakeCurve(KindT) const override;
    void DrawGiven(DrawingC&) const override;
    FieldsT Show(const CurveT&) const override;
    bool IsStartComputed() const override { return false; }
    bool IsEndComputed() const override { return m_nMethod == ByAzimuth; }
    std::unique_ptr<CurveKeysC> OpenRecord(ODM::DbApplicationC&) const override;
    void WriteDefinition(ODM::DbApplicationC&, const CurveT&, const FootT*) const override;

    double m_dAzimuth = 0;
    double m_dLength = 0;
};

class ArcInputC : public CurveInputC {
public:
    // With level tangents an arc between them lies at the height of their vertex.
    enum class TangentHeightsT { Graded, Level };
    explicit ArcInputC(TangentHeightsT);

private:
    enum : short { ThreePoints, EndsAndRadius, TangentsAndRadius, TangentsAndLength, TangentsAndChord };

    const WordsT& GetWords() const override;
    FieldsT GetFields(const SettingsT&) override;
    CurveT MakeCurve(KindT) const override;
    void DrawGiven(DrawingC&) const override;
    FieldsT Show(const CurveT&) const override;
    bool IsStartComputed() const override { return HasTangents(); }
    bool IsEndComputed() const override { return HasTangents(); }
    std::unique_ptr<CurveKeysC> OpenRecord(ODM::DbApplicationC&) const override;
    void WriteDefinition(ODM::DbApplicationC&, const CurveT&, const FootT*) const override;

    bool HasTangents() const { return m_nMethod >= TangentsAndRadius; }
    bool HasSecond() const { return m_nMethod != EndsAndRadius; }
    ArcT FitInto(TangentsT, KindT) const;
    double GetRadius(const ArcT&) const;

    const TangentHeightsT m_eTangentHeights;
    PointRefT m_oSecond;
    double m_dRadius = 0;
    double m_dLength = 0;
    double m_dChord = 0;
};

FootT Project(const CurveT&, const PositionC& point);
FootT SetOff(const CurveT&, double along, double offset);
} // namespace COG
