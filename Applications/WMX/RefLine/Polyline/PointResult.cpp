#include "Applications/WMX/RefLine/Polyline/PointResult.h"

#include "Applications/WMX/RefLine/Lines.h"
#include "Common/LineToolkit/Screens/Records.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbPoint.h"

namespace REF {
namespace {
using namespace GTK;
using D = GUI::EditDistanceCtrlC;
using RecordT = StakePolyLinePointResultAccessorC;

struct KindTextT {
    std::uint32_t kinds;
    unsigned short inPlan;

    // 0: the same
    unsigned short inProfile = 0;
};
constexpr KindTextT KIND_TEXTS[] = {{DP_EXTENSION, T::KindExtension},
                                    {DP_BEGIN, T::KindBegin, T::KindProfileBegin},
                                    {DP_END, T::KindEnd, T::KindProfileEnd},
                                    {DP_JOINT_TO_ARC, T::KindToArc, T::KindProfileToArc},
                                    {DP_ARC_TO_LINE, T::KindToLine, T::KindProfileToLine},
                                    {DP_ARC_CENTRE, T::KindCentre},
                                    {DP_ARC_MIDDLE, T::KindMiddle},
                                    {DP_PROFILE_ANGLE, T::KindProfileAngle, T::KindProfileAngleShort},
                                    {DP_ANGLE_POINT, T::KindCorner},
                                    {DP_ANGLE_BACK, T::KindCornerBack},
                                    {DP_ANGLE_FORWARD, T::KindCornerForward},
                                    {DP_BISECTOR, T::KindBisector},
                                    {DP_ON_LINE, T::KindOnLine},
                                    {DP_ON_ARC, T::KindOnArc},
                                    {Kinds::INTERSECTION_FORWARD, T::KindIntersectionForward},
                                    {Kinds::INTERSECTION_BACK, T::KindIntersectionBack},
                                    {DP_ON_LINE_EXTENSION, T::KindLineExtension},
                                    {DP_ON_ARC_EXTENSION, T::KindArcExtension},
                                    {DP_JOINT_ON_PREVIOUS, T::KindJointOnPrevious},
                                    {DP_BEGIN_ON_EXTENSION, T::KindBeginOnExtension},
                                    {DP_END_ON_EXTENSION, T::KindEndOnExtension},
                                    {DP_ARC_TO_LINE_AFTER_SHIFT, T::KindToLineShifted},
                                    {DP_ARC_MIDDLE_EXTENSION, T::KindMiddleExtension},
                                    {DP_LOW_POINT, T::KindLowPoint},
                                    {DP_HIGH_POINT, T::KindHighPoint},
                                    {DP_ON_PARABOLA, T::KindOnParabola}};

StringC GetSourceString(TYPE_HeightSourceT source)
{
    constexpr const wchar_t* NAMES[] = {L"Indefinite", L"User",       L"Line",      L"Start Point",
                                        L"DTM",        L"Added Elev", L"Curve Calc"};
    const auto index = static_cast<std::size_t>(source);
    return NAMES[index < std::size(NAMES) ? index : 0];
}

StringC Format(double metres, short decimals, ChainageFormatT format)
{
    D field;
    field.SetUnitVisible(false);
    field.SetDecimalPlaces(decimals);
    field.SetDistanceDisplayFormat(format);
    field.SetValueStd(metres);
    return field.GetString();
}

ValueC Either(const NumberKeyT& first, const NumberKeyT& second)
{
    return first.Exists() ? first.Find() : second.Find();
}

void ForEachRun(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& feature,
                const std::function<void(ODM::DbApplicationC&, DbApplSettingsAccessorC&)>& visit)
{
    for (const auto& run : ODM::DbApplicationExtentC(&job).Select(ODM::DbApplTypeFilterC(RT_Polyline))) {
        DbApplSettingsAccessorC settings;
        settings.AttachApplSettings(run.Ptr());
        if (!feature.IsNull() && settings.Feature.Get() == feature)
            visit(*run, settings);
    }
}
} // namespace

void RecordT::Derive(ChainageFormatT format)
{
    const auto delta = [](const NumberKeyT& design, const NumberKeyT& measured) {
        return Difference(design.Find(), measured.Find());
    };
    Put({{DeltaChainage, delta(DesignChainage, Chainage)},
         {DeltaOffset, delta(DesignOffset, Offset)},
         {DeltaNorthing, delta(DesignNorthing, Northing)},
         {DeltaEasting, delta(DesignEasting, Easting)}});
    for (const auto& [text, number] : {std::pair(&ChainageString, &Chainage),
                                       {&DesignChainageString, &DesignChainage},
                                       {&DeltaChainageString, &DeltaChainage}})
        if (const ValueC chainage = number->Find())
            *text = D::Value2String(*chainage, false, format);
    if (DesignPointType.Exists())
        DesignPointTypeString = GetDesignPointString(DesignPointType, false);
    if (VerticalPointType != DP_UNSET)
        VerticalPointTypeString = GetDesignPointString(VerticalPointType, true);
    if (HeightSource.Exists())
        HeightSourceString = GetSourceString(HeightSource);
    DeriveHeights();
}

void RecordT::DeriveHeights()
{
    const ValueC reference = Either(ReferenceOrthoHeight, ReferenceEllipsoidHeight);
    if (!reference && !VerticalOffset.Exists() && !VerticalOffsetCorrection.Exists())
        return;
    const bool isEllipsoidal = reference && !ReferenceOrthoHeight.Exists();
    (isEllipsoidal ? DesignEllipsoidHeight : DesignOrthoHeight) =
        reference.value_or(0) + VerticalOffset + VerticalOffsetCorrection;
    const ValueC fill = Difference(GetDesignHeight(), GetHeight());
    if (!fill)
        return;
    DeltaHeight = *fill;
    AbsoluteDeltaHeight = std::abs(*fill);
    CutOrFillString = Text(*fill >= 0 ? T::RecordFill : T::RecordCut);
}

ValueC RecordT::GetHeight() const
{
    return Either(OrthoHeight, EllipsoidHeight);
}

ValueC RecordT::GetDesignHeight() const
{
    return Either(DesignOrthoHeight, DesignEllipsoidHeight);
}

StringC RecordT::CreateAnnotation1(ChainageFormatT format) const
{
    if (!Chainage.Exists())
        return {};
    StringC text = L"STA" + FormatCoarse(Chainage, format);
    if (const ValueC offset = Offset.Find())
        text += (*offset > 0 ? L" R" : L" L") + FormatCoarse(std::abs(*offset));
    if (const ValueC fill = DeltaHeight.Find())
        text += (*fill > 0 ? L" F" : L" C") + FormatHeightDifference(std::abs(*fill));
    return text;
}

StringC GetDesignPointString(TYPE_DesignPointT kind, bool isVertical)
{
    if (kind == DP_UNSET)
        return {};
    const auto* const row =
        std::ranges::find_if(KIND_TEXTS, [=](const KindTextT& row) { return (row.kinds & kind) == kind; });
    return Text(row == std::end(KIND_TEXTS)    ? +T::KindNone
                : isVertical && row->inProfile ? row->inProfile
                                               : row->inPlan);
}

StringC GetTitleWithKinds(unsigned short title, TYPE_DesignPointT kind, TYPE_DesignPointT vertical)
{
    if (kind == DP_UNSET)
        return Text(title);
    return Text(title) + L": " + GetDesignPointString(kind, false) + (vertical == DP_UNSET ? L"" : L", ") +
           GetDesignPointString(vertical, true);
}

StringC FormatCoarse(double metres, ChainageFormatT format)
{
    using U = GUI::UnitDistanceC;
    const auto unit = GUI::ConfigC::Instance()->GetUnitDistance();
    return Format(metres, U::IsMetric(unit) || unit == U::USMile ? 2 : 1, format);
}

StringC FormatHeightDifference(double metres)
{
    return Format(metres, 2, D::DF_Distance);
}

void ForEachStakedPoint(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& feature,
                        const std::function<void(ODM::DbPointResultC&)>& visit)
{
    ForEachRun(job, feature, [&](ODM::DbApplicationC& run, auto&) {
        for (const auto& result : ODM::Each(run.GetPointResultSet()))
            if (const auto point = result->GetTechnicalPoint();
                !point.IsNull() && !(point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
                visit(*result);
    });
}

void WriteAnnotation1(ODM::DbPointResultC& result, ChainageFormatT format)
{
    const StringC text = RecordT(result.GetGenericResult(RecordT::NAME)).CreateAnnotation1(format);
    if (text.empty())
        return;
    ODM::DbTechnicalPointGenResultAccessorC notes;
    notes.AttachTechPointGenResult(result.GetTechnicalPoint().Ptr());
    notes.SetPointAnnotation(0, text);
}

// Where the stake-out left the reference stays the same place.
void UpdateChainageAndAnnotation1(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& feature, double delta,
                                  ChainageFormatT format)
{
    ForEachStakedPoint(job, feature, [=](ODM::DbPointResultC& result) {
        RecordT record(result.GetGenericResult(RecordT::NAME));
        Put({{record.DesignChainage, Sum(record.DesignChainage.Find(), delta)},
             {record.Chainage, Sum(record.Chainage.Find(), delta)}});
        record.Derive(format);
        WriteAnnotation1(result, format);
    });
    GtkFeatureAccessorC reference(feature->GetGenericResult(GtkFeatureAccessorC::NAME));
    Put({{reference.LastChainage, Sum(reference.LastChainage.Find(), delta)}});
}

void ResetApplicationResults(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& feature)
{
    ForEachRun(job, feature, [](auto&, DbApplSettingsAccessorC& settings) { settings.Feature = ODM::DbFeatureRefC(); });
}
} // namespace REF
