#include "Common/Veltrak/Setout/TangentChoice.h"

#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Numerix/Angle.h"
#include "Screenkit/Controls/Azimuth.h"

namespace VK {
using namespace RCL;

namespace {
constexpr double NEAR = 0.002;
constexpr double LEAST_CORNER = std::numbers::pi / 4000000; // 0.05 mgon
constexpr unsigned CHORD = 0;

// The element at a distance along the plan, or the chord of a multipoint element
struct ElementT {
    DoubleC direction, start, end, startDirection, endDirection;
    long type = SEG_NONE;
};

ElementT GetElement(const StringlineC& line, const DoubleC& distance)
{
    constexpr AlignmentT HZ = ALIGNMENT_HZ;
    GMP::RefCountPtrC<Polyline3DInfoI> info;
    GMP::RefCountPtrC<Compute3DResultC> place;
    line.ComputePointAlongCurve2D(distance, 0, 0, info, place);
    if (!info || !place || place->GetExtStatus(HZ, BASE_PROJ_HZ) != EXT_ON_PATH)
        return {};
    const DoubleC start = info->GetStartDistance(HZ, CHORD, BASE_PROJ_HZ);
    return {place->GetDirection(HZ, BASE_PROJ_HZ),
            start,
            start + info->GetLength(HZ, CHORD, BASE_PROJ_HZ),
            info->GetStartDirection(HZ, CHORD, BASE_PROJ_HZ),
            info->GetEndDirection(HZ, CHORD, BASE_PROJ_HZ),
            place->GetSegmentType(HZ, BASE_PROJ_HZ)};
}

StringC Describe(unsigned short key, const DoubleC& direction, long type)
{
    return L"\n" + Text(key) + L": " + GUI::AzimuthText(MAT::SwitchMathSurveyAngle(direction.GetDbl()), true) + L" " +
           GetSegmentTypeText(type);
}
} // namespace

// The ends of the two elements are compared, so that a smooth joint with a curve is no corner.
DoubleC ChooseTangent(const StringlineC& line, const DoubleC& distance)
{
    const ElementT here = GetElement(line, distance);
    const bool isAtEnd = distance > (here.start + here.end) / 2;
    if (!((isAtEnd ? here.end - distance : distance - here.start) <= NEAR))
        return here.direction;
    const ElementT before = isAtEnd ? here : GetElement(line, here.start - NEAR / 2);
    const ElementT after = isAtEnd ? GetElement(line, here.end + NEAR / 2) : here;
    if (!(std::abs(MAT::CalcDirectionDifference(before.endDirection.GetDbl(), after.startDirection.GetDbl())) >=
          LEAST_CORNER))
        return here.direction;

    using K = GUI::FunctionKeyI;
    GUI::MessageDialogC question(APPL_Road);
    question.SetMessageTitle(GUI::MessageDialogC::MT_Question, 0);
    question.SetMessageStr(Text(T::TangentTitle) + Describe(T::BeforeKey, before.endDirection, before.type) +
                           Describe(T::AfterKey, after.startDirection, after.type));
    question.SetHelpStr(GetDialogHelpStr(PANEL_Tangent));
    question.SetFunctionKey(K::F4, {T::BeforeKey, APPL_Road});
    question.SetFunctionKey(K::F6, {T::AfterKey, APPL_Road});
    question.Execute();
    const auto key = question.GetResultAsFK();
    return key == K::F4 ? before.endDirection : key == K::F6 ? after.startDirection : here.direction;
}
} // namespace VK
