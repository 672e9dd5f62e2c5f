#include "Applications/Common/COGO/Screens/CurveInput.h"

#include "Appframe/Data/NewestPoints.h"

namespace COG {
namespace {
enum : long { ID_Start = ID_Method + 1, ID_Second, ID_End, ID_Azimuth, ID_Length, ID_Radius, ID_Chord };

constexpr LabelsT OFFSET_LABELS{T::OffsetGrid, T::OffsetGround, T::OffsetEllips};

template <class R>
std::unique_ptr<R> Open(ODM::DbApplicationC& run)
{
    auto record = std::make_unique<R>();
    record->AttachApplResult(&run);
    return record;
}

void WritePoint(PointKeysT& keys, const PointRefT& point)
{
    keys.Write(GetPointId(point), point->GetPosition());
}
} // namespace

FootT Project(const CurveT& curve, const PositionC& point)
{
    return std::visit([&](const auto& any) { return Project(any, point); }, curve);
}

FootT SetOff(const CurveT& curve, double along, double offset)
{
    return std::visit([&](const auto& any) { return SetOff(any, along, offset); }, curve);
}

void CurveInputC::RememberMethod(ABL::FieldsC& field)
{
    field(m_nMethod, {.min = 0, .max = static_cast<double>(GetWords().methods.size() - 1)});
}

// Lines and arcs have one message for all that has no extent.
CurveT CurveInputC::Calculate(KindT kind) const
{
    try {
        return MakeCurve(kind);
    } catch (const FaultT& fault) {
        if (fault.kind == FaultT::SamePlace)
            throw FaultT{FaultT::Failed, fault.field == ID_Radius ? ID_End : fault.field};
        throw;
    }
}

FieldsT CurveInputC::Show(const FootT& foot, const SettingsT& settings) const
{
    return {ShownDistance(settings.Choose(GetWords().along), foot.along),
            ShownDistance(settings.Choose(OFFSET_LABELS), foot.offset)};
}

LineInputC::LineInputC()
{
    const auto newest = ABL::GetNewestPoints(3);
    m_oEnd = newest[0];
    m_oStart = newest[1];
    m_oOffsetPoint = newest[2];
}

const CurveInputC::WordsT& LineInputC::GetWords() const
{
    static const WordsT s_oWords{{T::LineByPoints, T::LineByAzimuth},
                                 T::LineHelp,
                                 T::LineResultHelp,
                                 {T::DeltaLineGrid, T::DeltaLineGround, T::DeltaLineEllips},
                                 {T::LineOffsetGrid, T::LineOffsetGround, T::LineOffsetEllips}};
    return s_oWords;
}

FieldsT LineInputC::GetFields(const SettingsT& settings)
{
    return {Point(ID_Start, TXT::StartPoint, m_oStart, T::PickStart),
            Point(ID_End, TXT::EndPoint, m_oEnd, T::PickEnd).If(m_nMethod == ByPoints),
            Azimuth(ID_Azimuth, m_dAzimuth).If(m_nMethod == ByAzimuth),
            Distance(ID_Length, settings.GetDistanceLabel(), m_dLength).If(m_nMethod == ByAzimuth)};
}

CurveT LineInputC::MakeCurve(KindT kind) const
{
    const auto start = GetGridPosition(m_oStart, ID_Start);
    if (m_nMethod == ByAzimuth)
        return Blame(ID_Length, [&] { return LineByAzimuth(start, m_dAzimuth, m_dLength, kind); });
    return Blame(ID_End, [&] { return LineByPoints(start, GetGridPosition(m_oEnd, ID_End), kind); });
}

void LineInputC::DrawGiven(DrawingC& map) const
{
    map.Given(m_oStart);
    if (m_nMethod == ByPoints)
        map.Given(m_oEnd);
}

FieldsT LineInputC::Show(const CurveT& curve) const
{
    const auto& line = std::get<LineT>(curve);
    return {ShownDistance(T::LineLength, line.length), ShownAzimuth(line.azimuth, T::LineAzimuth)};
}

std::unique_ptr<CurveKeysC> LineInputC::OpenRecord(ODM::DbApplicationC& run) const
{
    return Open<CogoLineCalcsApplResults>(run);
}

void LineInputC::WriteDefinition(ODM::DbApplicationC& run, const CurveT& curve, const FootT* foot) const
{
    const auto& line = std::get<LineT>(curve);
    const auto record = Open<CogoLineCalcsApplResults>(run);
    record->LineLength = line.length;
    record->LineAzimuth = line.azimuth;
    if (foot) {
        record->DeltaLine = foot->along;
        record->DeltaOffset = foot->offset;
    }
    WritePoint(record->Start, m_oStart);
    if (m_nMethod == ByPoints)
        WritePoint(record->End, m_oEnd);
    else
        record->End.Write(line.end);
}

ArcInputC::ArcInputC(TangentHeightsT heights) : m_eTangentHeights(heights)
{
    const auto newest = ABL::GetNewestPoints(4);
    m_nMethod = EndsAndRadius;
    m_oStart = newest[0];
    m_oSecond = newest[1];
    m_oEnd = newest[2];
    m_oOffsetPoint = newest[3];
}

const CurveInputC::WordsT& ArcInputC::GetWords() const
{
    static const WordsT s_oWords{{T::By3Points, T::ArcByRadius, T::TangentsRadius, T::TangentsLength, T::TangentsChord},
                                 T::ArcHelp,
                                 T::ArcResultHelp,
                                 {T::DeltaArcGrid, T::DeltaArcGround, T::DeltaArcEllipsoid},
                                 OFFSET_LABELS};
    return s_oWords;
}

FieldsT ArcInputC::GetFields(const SettingsT&)
{
    const bool tangents = HasTangents();
    return {Point(ID_Start, tangents ? T::PtOnTangent1 : TXT::StartPoint, m_oStart, T::PickStart),
            Point(ID_Second, tangents ? T::PIPoint : TXT::SecondPoint, m_oSecond, T::PickSecond).If(HasSecond()),
            Point(ID_End, tangents ? T::PtOnTangent2 : TXT::EndPoint, m_oEnd, T::PickEnd),
            Distance(ID_Radius, TXT::Radius, m_dRadius, tangents ? 0 : -MAX_OFFSET, MAX_OFFSET)
                .If(m_nMethod == EndsAndRadius || m_nMethod == TangentsAndRadius),
            Distance(ID_Length, T::ArcLength, m_dLength, 0, MAX_OFFSET).If(m_nMethod == TangentsAndLength),
            Distance(ID_Chord, T::ChordLength, m_dChord, 0, MAX_OFFSET).If(m_nMethod == TangentsAndChord)};
}

CurveT ArcInputC::MakeCurve(KindT kind) const
{
    const auto start = GetGridPosition(m_oStart, ID_Start);
    const auto end = GetGridPosition(m_oEnd, ID_End);
    if (!HasSecond())
        return Blame(ID_Radius, [&] { return ArcByRadius(start, end, m_dRadius, kind); });
    const TangentsT points{start, GetGridPosition(m_oSecond, ID_Second), end};
    Blame(ID_Second, [&] { return points.GetDeflection(); });
    return HasTangents() ? FitInto(points, kind) : ArcByPoints(start, points.vertex, end, kind);
}

ArcT ArcInputC::FitInto(TangentsT tangents, KindT kind) const
{
    if (m_eTangentHeights == TangentHeightsT::Level) {
        tangents.back = WithHeightOf(tangents.back, tangents.vertex);
        tangents.forward = WithHeightOf(tangents.forward, tangents.vertex);
    }
    const auto fit = [&](long field, ArcSizeT given, double size) {
        return Blame(field, [&] { return ArcByTangents(tangents, given, size, kind); });
    };
    return m_nMethod == TangentsAndRadius   ? fit(ID_Radius, ArcSizeT::Radius, m_dRadius)
           : m_nMethod == TangentsAndLength ? fit(ID_Length, ArcSizeT::Length, m_dLength)
                                            : fit(ID_Chord, ArcSizeT::Chord, m_dChord);
}

void ArcInputC::DrawGiven(DrawingC& map) const
{
    map.Given(m_oStart);
    map.Given(m_oEnd);
    if (HasSecond())
        map.Given(m_oSecond);
    if (!HasTangents())
        return;
    map.Line(GetPosition(m_oSecond), GetPosition(m_oStart), DrawingC::Dotted);
    map.Line(GetPosition(m_oSecond), GetPosition(m_oEnd), DrawingC::Dotted);
}

// Between tangents a radius has no sign: they say which way the arc turns.
double ArcInputC::GetRadius(const ArcT& arc) const
{
    return HasTangents() ? std::abs(arc.radius) : arc.radius;
}

FieldsT ArcInputC::Show(const CurveT& curve) const
{
    const auto& arc = std::get<ArcT>(curve);
    return {ShownDistance(T::ArcRadius, GetRadius(arc)), ShownDistance(T::ArcLength, arc.length)};
}

std::unique_ptr<CurveKeysC> ArcInputC::OpenRecord(ODM::DbApplicationC& run) const
{
    return Open<CogoArcCalcsApplResults>(run);
}

void ArcInputC::WriteDefinition(ODM::DbApplicationC& run, const CurveT& curve, const FootT* foot) const
{
    const auto& arc = std::get<ArcT>(curve);
    const auto record = Open<CogoArcCalcsApplResults>(run);
    record->ArcRadius = GetRadius(arc);
    record->ArcLength = arc.length;
    if (foot) {
        record->DeltaArc = foot->along;
        record->DeltaOffset = foot->offset;
    }
    WritePoint(record->Start, m_oStart);
    if (HasSecond())
        WritePoint(record->Second, m_oSecond);
    WritePoint(record->End, m_oEnd);
}
} // namespace COG
