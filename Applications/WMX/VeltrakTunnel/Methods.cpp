#include "Applications/WMX/VeltrakTunnel/Methods.h"

#include "Applications/WMX/VeltrakTunnel/Records.h"
#include "Applications/WMX/VeltrakTunnel/Screens.h"
#include "Applications/WMX/VeltrakTunnel/Settings.h"
#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Common/RCL/Functions.h"
#include "Common/Veltrak/Setout/ResultKeys.h"
#include "Common/Veltrak/Shell/Configuration.h"

namespace VKT {
using namespace VAL;
using namespace RCL;
using VK::SetoutResultT;

namespace {
enum DataTypeT : long { SD_Check = 53, SD_Tunnel = 55 };

std::unique_ptr<VK::InfoPageConfigC> MakeInfoPage(long setoutType, unsigned short nameTok,
                                                  const std::vector<long>& defaults)
{
    VK::MenuConfigC lines;
    for (const long id : {StringlineTask,
                          DeltaOffset,
                          DeltaHeight,
                          DeltaChainage,
                          CurrentChainage,
                          StringlineOffset,
                          StringlineHeightDiff,
                          StringlineName,
                          CentrelineHeightDiff,
                          ProfileSquareOffset,
                          CentrelineHeight,
                          CentrelineRadius,
                          CentrelineElement,
                          CentrelineOffset,
                          CentrelineTangent,
                          ToTangentPoint,
                          ToVerticalTangentPoint,
                          CentrelineGrade,
                          DirectionToPoint,
                          DistanceToPoint,
                          DesignEasting,
                          DesignNorthing,
                          DesignHeight,
                          MeasuredEasting,
                          MeasuredNorthing,
                          MeasuredHeight,
                          Quality3D})
        lines.push_back(VK::InfoPageConfigC::GetRoadLine(id));
    for (const long id :
         {ProfileOffset, ProfileElement, ElementFraction, DistAlongProfile, DistFromTop, AxisOffset, AxisHeight})
        lines.push_back({.id = id, .applId = APPL_Tunnel});
    return std::make_unique<VK::InfoPageConfigC>(setoutType, nameTok, lines, defaults);
}

VK::MenuConfigC MakeExtrasMenu(const std::vector<unsigned long>& commands)
{
    VK::MenuConfigC menu;
    for (const unsigned long command : commands)
        menu.push_back({.id = static_cast<long>(command)});
    return menu;
}

// Right of the centreline at that distance
GMP::VertexC GetPlaceBeside(const Compute3DResultC& place, const DoubleC& offset)
{
    GMP::VertexC beside;
    RCL_Traverse(place.GetBasePt(BASE_PROJ_HZ), place.GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ).GetDbl(), 0,
                 offset.GetDbl(), beside);
    return beside;
}
} // namespace

// --- Models

TunnelSetoutModelC::TunnelSetoutModelC()
    : SetoutModelC(
          {VK::SD_Centreline, VK::SD_Coordinate, VK::SD_Stringline, VK::SD_Bullseye, VK::SD_Error, VK::SD_Layer})
{
    auto data = std::make_unique<VK::SetoutDataI>(SD_Tunnel);
    data->Declare(
        {DistAlongProfile, ProfileOffset, ElementFraction, SquareHeight, DistFromTop, AxisOffset, AxisHeight});
    data->Declare({ProfileElement}, 0L);
    data->Declare({SquareChainage}, ChainageC());
    data->Declare({ProfileFoot}, GMP::Point3DC());
    data->Declare({ProfileBehindName}, StringC(L"StringLine1"));
    data->Declare({ProfileAheadName}, StringC(L"StringLine2"));
    AddSetoutData(std::move(data));
}

std::vector<StringC> TunnelSetoutModelC::CheckTolerance() const
{
    const TunnelConfigModelC& settings = GetSettings();
    if (settings.m_eQualityCheck != VK::QualityCheckT::Profile ||
        !(RCL_Abs(GetDouble(ProfileOffset)) > settings.m_dProfileTolerance))
        return SetoutModelC::CheckTolerance();
    return {Own.Load(T::ProfileOffsetName) + L": " +
            GUI::EditDistanceCtrlC::Value2String(GetDouble(ProfileOffset).GetDbl(), true)};
}

void TunnelSetoutModelC::StorePointResult(ODM::DbPointResultC& result) const
{
    PointsAccessorC record;
    record.AttachPointResult(&result);
    VK::PutValues(record, *this,
                  {{record.DeltaTunnel, ProfileOffset},
                   {record.ActHosRotPntCtl, AxisOffset},
                   {record.ActVosRotPntCtl, AxisHeight},
                   {record.ActDistAlongProf, DistAlongProfile}});
    PutOwnKeys(record);
    StoreCommonPointResult(record);
}

void TunnelSetoutModelC::StoreApplSettings(ODM::DbApplicationC& application) const
{
    const TunnelShiftT& shift = GetTask().m_oShift;
    const long type = VK::Configs().GetActiveSetoutType();
    HeaderAccessorC record;
    record.AttachApplSettings(&application);
    VK::PutValues(record, *this,
                  {{record.StrLineProfBack, ProfileBehindName},
                   {record.StrLineProfAhead, ProfileAheadName},
                   {record.TunnelTask, StringlineTask}});
    record.ShiftTunnelTask = StringC(shift.kind == TunnelShiftKindT::None       ? L"None"
                                     : shift.kind == TunnelShiftKindT::Constant ? L"Constant"
                                     : shift.kind == TunnelShiftKindT::Linear   ? L"Linear"
                                                                                : L"");
    record.ShiftTunnel = shift.shiftBegin;
    StoreCommonApplSettings(record, type == ST_StakeFace ? "Face" : "Profile");
    if (type == ST_ScanProfile)
        record.SetoutType = std::string("Scan Profile");
}

CheckModelC::CheckModelC()
{
    auto data = std::make_unique<VK::SetoutDataI>(SD_Check);
    data->Declare({ReflectorRadius});
    AddSetoutData(std::move(data));
}

void CheckModelC::PutOwnKeys(PointsAccessorC& record) const
{
    record.Put(record.ReflectorRadius, GetDouble(ReflectorRadius));
}

// --- The design point

TunnelSetoutMethodI::TunnelSetoutMethodI(long setoutType, unsigned short nameTok, ModelIdT model,
                                         const std::vector<long>& defaultLines,
                                         const std::vector<unsigned long>& extras)
    : SetoutMethodI(VK::ModelManagerC::Get<VK::SetoutModelC>(model), MakeInfoPage(setoutType, nameTok, defaultLines),
                    MakeExtrasMenu(extras))
{}

std::unique_ptr<GUI::ControllerC> TunnelSetoutMethodI::CreateObjectWizardStartController() const
{
    return CreateWizard();
}

void TunnelSetoutMethodI::Init()
{
    SetoutMethodI::Init();
    m_oProfileMissed = {};
}

bool TunnelSetoutMethodI::IsSquareToAxis()
{
    const auto layer = GetTask().GetTunnelLayer();
    return layer && layer->GetProfileType() == ProfileTypeT::SquareToAxis;
}

GMP::Point3DC TunnelSetoutMethodI::GetDesignPoint() const
{
    return {Get(DesignEasting).GetDbl(), Get(DesignNorthing).GetDbl(), Get(DesignHeight).GetDbl()};
}

// In a tilted plane a point above a rising axis lies before its chainage.
SetoutResultT TunnelSetoutMethodI::OnChainageChanged(bool)
{
    ClearDesignPoint();
    const auto centreline = GetTask().GetChainageStringline();
    const ChainageC chainage = GetSetoutModel()->GetChainage(DefinedChainage);
    const DoubleC distance = GetDistanceOf(chainage);
    const auto place = VK::GetPlaceAt(*centreline, distance);
    if (!place || place->GetExtStatus(ALIGNMENT_HZ, BASE_PROJ_HZ) != EXT_ON_PATH)
        return SetoutResultT::Failed;
    const VK::ShiftsT shifts = CalcShifts(chainage);
    if (!shifts.IsValid())
        ABL::ShowMessage(VK::M::ShiftFailed);
    if (!shifts.IsValid() || !CalcProfileDesignPoint(chainage))
        return SetoutResultT::RefusedSilently;

    const DoubleC height = shifts.vertical + Get(StakeHeightDiff);
    const double rise = IsPlaneTilted() ? place->GetDirection(ALIGNMENT_VT, BASE_PROJ_HZ).GetDbl() : 0;
    const auto below = std::isnan(rise) ? place : VK::GetPlaceAt(*centreline, distance - height * std::sin(rise));
    if (!below)
        return SetoutResultT::Failed;
    Set(DefinedTangent, below->GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ));
    GetSetoutModel()->SetPt3D(DefinedReferencePoint, GMP::Point3DC(GetPlaceBeside(*place, shifts.horizontal)));
    SetDesignPoint(GetPlaceBeside(*below, shifts.horizontal + Get(StakeOffset)),
                   place->GetBasePt(BASE_PROJ_HZ).GetZ() + height * std::cos(rise));
    return SetoutResultT::Accepted;
}

// --- The measured point

void TunnelSetoutMethodI::ResetResults()
{
    SetoutMethodI::ResetResults();
    for (const long id : {DistAlongProfile, ProfileOffset, ProfileElement, ElementFraction, ProfileFoot, DistFromTop,
                          AxisOffset, AxisHeight, SquareChainage, SquareHeight})
        GetSetoutModel()->InitValue(id);
    m_oMeasuredDistance.Init();
    m_oProfile = {};
}

void TunnelSetoutMethodI::HandleProjToCtlResult(const Project3DResultC& foot)
{
    VK::SetoutModelC& values = *GetSetoutModel();
    m_oMeasuredDistance = foot.GetDistance2D(BASE_PROJ_HZ);
    values.SetChainage(SquareChainage, GetChainageAt(foot.GetDistance2D(BASE_PROJ_VT)));
    Set(SquareHeight, foot.GetBasePt(BASE_PROJ_VT).GetZ());
    if (IsSquareToAxis())
        values.SetChainage(CurrentChainage, values.GetChainage(SquareChainage));
    Set(DeltaChainage, GetDistanceOf(values.GetChainage(DefinedChainage)) -
                           foot.GetDistance2D(IsPlaneTilted() ? BASE_PROJ_VT : BASE_PROJ_HZ));
    SetoutMethodI::HandleProjToCtlResult(foot);
}

VK::SectionPointT TunnelSetoutMethodI::GetMeasuredOffsets(bool isTilted) const
{
    return {Get(CentrelineOffset) - Get(HorizontalShift),
            Get(isTilted ? ProfileSquareOffset : CentrelineHeightDiff) - Get(VerticalShift)};
}

void TunnelSetoutMethodI::CalcAndSetResults()
{
    const VK::SectionPointT stake = GetStakeOffsets(), measured = GetMeasuredOffsets(IsPlaneTilted());
    Set(LineDesignOffset, Get(HorizontalShift));
    Set(LineDesignHeight, Get(IsSquareToAxis() ? SquareHeight : long{CentrelineHeight}) + Get(VerticalShift));
    Set(LineDesignHeightDiff, Get(LineDesignHeight) - Get(CentrelineHeight));
    Set(DesignOffset, Get(LineDesignOffset) + stake.offset);
    Set(DesignHeightDiff, Get(LineDesignHeightDiff) + stake.height);
    Set(StringlineOffset, measured.offset - stake.offset);
    Set(StringlineHeightDiff, measured.height - stake.height);
    Set(DeltaOffset, -Get(StringlineOffset));
    Set(DeltaHeight,
        Get(DesignHeight).IsValid() ? Get(DesignHeight) - Get(MeasuredHeight) : -Get(StringlineHeightDiff));
    Set(CutFill, Get(DeltaHeight));
    if (const GMP::LineC across = GetSetoutModel()->GetLine(OffsetLine); !across.IsEmpty()) {
        GMP::VertexC onLine;
        RCL_Traverse(across.GetFromPoint(), across.GetDirection(), Get(LineDesignOffset).GetDbl(), 0, onLine);
        Set(CurrentDesignEasting, onLine.GetX());
        Set(CurrentDesignNorthing, onLine.GetY());
    }
    Set(CurrentDesignHeight, Get(LineDesignHeight));
    if (GetTask().HasDesignProfile())
        CalcActualProfile();
}

void TunnelSetoutMethodI::CalcActualProfile()
{
    VK::SetoutModelC& values = *GetSetoutModel();
    const auto layer = GetTask().GetTunnelLayer();
    const ChainageC chainage = values.GetChainage(CurrentChainage);
    m_oProfile = layer->BuildProfile(chainage);
    if (chainage.IsValid() && m_oProfileMissed.IsNew(!m_oProfile))
        ReportProfileResult(m_oProfile.result);
    const VK::SectionPointT measured = GetMeasuredOffsets(IsSquareToAxis());
    if (!m_oProfile || !measured.IsValid())
        return;

    const ProfileCalcC calc(m_oProfile, GetSettings().IsOffsetSignReversed());
    const ProfilePositionT position = calc.ProfilePosition(measured.offset.GetDbl(), measured.height.GetDbl());
    const GMP::VertexC onAxis = calc.RotatedAxisOffsets(measured.offset.GetDbl(), measured.height.GetDbl());
    const bool hasRadius = GetSettings().m_bProfileExtraOffset && Get(ReflectorRadius).IsValid();
    Set(ProfileOffset, position.offset - GetTask().GetTunnelShift(chainage) + (hasRadius ? Get(ReflectorRadius) : 0));
    Set(DistAlongProfile, position.along);
    Set(DistFromTop, position.fromTop);
    Set(ElementFraction, position.fraction);
    Set(AxisOffset, onAxis.GetX());
    Set(AxisHeight, onAxis.GetY());
    values.SetLong(ProfileElement, position.element);
    values.SetPt3D(ProfileFoot, position.foot);
    const auto [behind, ahead] = layer->GetProfileNames(chainage);
    values.SetStr(ProfileBehindName, behind);
    values.SetStr(ProfileAheadName, ahead);
}

// The layer's section does not know the task's shifts, so the profile is drawn anew.
void TunnelSetoutMethodI::ModifyPlot()
{
    constexpr unsigned char GREY = 8;
    const VK::SetoutModelC& values = *GetSetoutModel();
    const VK::SectionPointT origin{Get(HorizontalShift), Get(CentrelineHeight) + Get(VerticalShift)};
    values.GetSection()->RemoveEdges();
    if (!origin.IsValid())
        return;
    for (long number = 1; const ElementT& element : m_oProfile.elements) {
        const short width = number++ == values.GetLong(ProfileElement) ? 2 : 1;
        for (const auto& edge : MakeEdges(*element, {origin.offset.GetDbl(), origin.height.GetDbl()}, {.width = width}))
            values.GetSection()->AddEdge(edge);
    }
    const auto inPlot = [&](const VK::SectionPointT& point) {
        return VK::SectionPointT{origin.offset + point.offset, origin.height + point.height};
    };
    const GMP::Point3DC foot = values.GetPt3D(ProfileFoot);
    AddPlotEdge(inPlot(GetMeasuredOffsets(IsSquareToAxis())), inPlot({foot.GetX(), foot.GetY()}), {.colour = GREY});
    SetoutMethodI::ModifyPlot();
}

CheckProfileMethodC::CheckProfileMethodC()
    : TunnelSetoutMethodI(ST_CheckProfile, T::CheckProfile, MODEL_Check,
                          {StringlineTask, CurrentChainage, CentrelineOffset, CentrelineHeightDiff, ProfileOffset,
                           ProfileElement, ElementFraction, MeasuredEasting, MeasuredNorthing, MeasuredHeight,
                           CentrelineHeight},
                          {})
{}

void ReportProfileResult(ProfileResultT result)
{
    using enum ProfileResultT;
    if (result == NoProfile || result == NoElements)
        ABL::ShowMessage(M::NoProfile);
    else if (result == CountsDiffer)
        ABL::ShowMessage(M::ProfilesDiffer);
    else if (result == ElementsDoNotFit || result == WrongKind)
        ABL::ShowMessage(M::ProfileUnusable);
}

TunnelSetoutMethodI& GetMethod()
{
    return dynamic_cast<TunnelSetoutMethodI&>(*VK::Configs().GetActiveSetoutMethod());
}

VK::SetoutModelC& GetValues()
{
    return *VK::Configs().GetActiveSetoutModel();
}

DoubleC GetDistanceOf(const ChainageC& chainage)
{
    const auto centreline = GetTask().GetChainageStringline();
    DoubleC distance;
    return centreline && chainage.IsValid() && centreline->GetDistance(chainage, distance) ? distance : DoubleC();
}

ChainageC GetChainageAt(const DoubleC& distance)
{
    const auto centreline = GetTask().GetChainageStringline();
    ChainageC chainage;
    return centreline && distance.IsValid() && centreline->GetChainage(chainage, distance) ? chainage : ChainageC();
}
} // namespace VKT
