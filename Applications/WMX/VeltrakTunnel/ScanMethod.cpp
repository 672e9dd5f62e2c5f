#include "Applications/WMX/VeltrakTunnel/ScanMethod.h"

#include "Applications/WMX/VeltrakTunnel/Records.h"
#include "Applications/WMX/VeltrakTunnel/Settings.h"
#include "Applications/WMX/VeltrakTunnel/Texts.h"
#include "Common/RCL/Functions.h"
#include "Common/StationBase/MeasCtrl/Aiming.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/WmxInformation.h"
#include "Numerix/Angle.h"
#include "Registry/Commands.h"

namespace VKT {
using namespace VAL;
using namespace RCL;
using VK::WmxInformationC;

namespace {
constexpr double SAME_PROFILE = 0.001;

struct RangeValuesT {
    long chainage, length;
    double sense;
};

RangeValuesT GetValuesOf(RangeT range)
{
    return range == RangeT::Back ? RangeValuesT{BackChainage, BackDistance, -1}
                                 : RangeValuesT{ForwardChainage, ForwardDistance, 1};
}

// A console may stand in a niche.
bool IsInTunnel(const ChainageC& chainage, const DoubleC& offset)
{
    constexpr double NICHE = 2;
    const ProfileT profile = GetTask().GetTunnelLayer()->BuildProfile(chainage);
    if (!profile)
        return RCL_Abs(offset) < VK::GetHzWorkingCorridor();
    const auto [left, right] = GetWidthRange(profile);
    return offset > left - NICHE && offset < right + NICHE;
}
} // namespace

ScanModelC::ScanModelC()
{
    constexpr long SD_Scan = 54;
    auto data = std::make_unique<VK::SetoutDataI>(SD_Scan);
    data->Declare({StationChainage, UserChainage, BackChainage, ForwardChainage}, ChainageC());
    data->Declare(
        {BackDistance, BackInterval, ForwardDistance, ForwardInterval, ScanAzimuth, StationOffset, StationHeight});
    AddSetoutData(std::move(data));
}

void ScanModelC::PutOwnKeys(PointsAccessorC& record) const
{
    const TunnelSettingsT& settings = GetSettings();
    record.ScanMode = StringC(settings.m_eScanMode == ScanModeT::Tilted ? L"Tilted" : L"Vertical");
    record.ScanChainLimit = settings.m_dScanChainLimit;
    record.ScanBailoutLimit = settings.m_dScanBailoutLimit;
}

ScanProfileMethodC::ScanProfileMethodC()
    : TunnelSetoutMethodI(ST_ScanProfile, T::ScanProfile, MODEL_Scan,
                          {StringlineTask, CurrentChainage, CentrelineOffset, CentrelineHeightDiff, DeltaChainage,
                           ProfileOffset, MeasuredEasting, MeasuredNorthing, MeasuredHeight},
                          {CMD::EditProfiles})
{}

bool ScanProfileMethodC::IsPlaneTilted() const
{
    return GetSettings().m_eScanMode == ScanModeT::Tilted;
}

// --- Instrument and ranges

void ScanProfileMethodC::LocateInstrument()
{
    ScanModelC& values = GetScanModel();
    for (const long id : {StationChainage, ScanAzimuth, StationOffset, StationHeight})
        values.InitValue(id);
    const GMP::Point3DC station = WmxInformationC::GetInstrumentPosition();
    const auto foot = VK::GetFootOn(*GetTask().GetChainageStringline(), station);
    const ChainageC chainage = foot ? GetChainageAt(foot->GetDistance2D(BASE_PROJ_HZ)) : ChainageC();
    if (chainage.IsValid()) {
        const VK::ShiftsT shifts = CalcShifts(chainage);
        const DoubleC offset = foot->GetOffset(ALIGNMENT_HZ) - (shifts.IsValid() ? shifts.horizontal : 0);
        const auto place = VK::GetPlaceAt(*GetTask().GetChainageStringline(), foot->GetDistance2D(BASE_PROJ_HZ));
        if (place && IsInTunnel(chainage, offset)) {
            values.SetChainage(StationChainage, chainage);
            Set(ScanAzimuth, MAT::SwitchMathSurveyAngle(place->GetDirection(ALIGNMENT_HZ, BASE_PROJ_HZ).GetDbl() -
                                                        std::numbers::pi / 2));
            Set(StationOffset, offset);
            Set(StationHeight,
                station.GetZ() - place->GetBasePt(BASE_PROJ_HZ).GetZ() - (shifts.IsValid() ? shifts.vertical : 0));
        }
    }
    if (!values.IsScan3DAvailable()) {
        for (const long id : {UserChainage, BackChainage, ForwardChainage, BackDistance, BackInterval, ForwardDistance,
                              ForwardInterval})
            values.InitValue(id);
    }
    ClearTarget();
    UpdateRanges();
    if (!values.GetChainage(StationChainage).IsValid())
        ABL::ShowMessage(M::NotInTunnel);
}

ChainageC ScanProfileMethodC::GetFirstChainage() const
{
    const ChainageC chosen = GetSetoutModel()->GetChainage(UserChainage);
    return chosen.IsValid() ? chosen : GetSetoutModel()->GetChainage(StationChainage);
}

void ScanProfileMethodC::TakeUserChainage()
{
    VK::SetoutModelC& values = *GetSetoutModel();
    const ChainageC typed = values.GetChainage(DefinedChainage);
    const bool isOther =
        RCL_Abs(GetDistanceOf(typed) - GetDistanceOf(values.GetChainage(StationChainage))) >= SAME_PROFILE;
    values.SetChainage(UserChainage, isOther ? typed : ChainageC());
    ClearTarget();
    UpdateRanges();
}

// What the user has typed stays.
void ScanProfileMethodC::UpdateRanges()
{
    for (const RangeT range : {RangeT::Back, RangeT::Ahead}) {
        if (GetSettings().m_eScanDisplayMode == ScanRangeInputT::Distance)
            SetRangeLength(range, Get(GetValuesOf(range).length));
        else
            SetRangeEnd(range, GetSetoutModel()->GetChainage(GetValuesOf(range).chainage));
    }
}

bool ScanProfileMethodC::SetRangeEnd(RangeT range, const ChainageC& end)
{
    const auto [chainageId, lengthId, sense] = GetValuesOf(range);
    const DoubleC length = sense * (GetDistanceOf(end) - GetDistanceOf(GetFirstChainage()));
    GetSetoutModel()->SetChainage(chainageId, length >= 0 ? end : ChainageC());
    Set(lengthId, length >= 0 ? length : DoubleC());
    if (length < 0)
        ABL::ShowMessage(range == RangeT::Back ? M::PointNotBehind : M::PointNotAhead);
    return length >= 0;
}

void ScanProfileMethodC::SetRangeLength(RangeT range, const DoubleC& length)
{
    const DoubleC end = GetDistanceOf(GetFirstChainage()) + GetValuesOf(range).sense * length;
    const bool isOutside = end < 0 || end > GetTask().GetChainageStringline()->GetLength2D(ALIGNMENT_HZ);
    SetRangeEnd(range, isOutside ? ChainageC() : GetChainageAt(end));
    if (isOutside)
        VK::ShowChainageRange(*GetTask().GetChainageStringline());
}

// The sweep stands upright, so for a tilted scan it only finds the places.
std::vector<double> ScanProfileMethodC::PlanProfiles() const
{
    const ScanModelC& values = GetScanModel();
    if (!values.IsScan3DAvailable())
        return {};
    const auto getRange = [&](long chainage, long interval) {
        return ScanRangeT{GetDistanceOf(values.GetChainage(chainage)), Get(interval)};
    };
    return VKT::PlanProfiles(GetDistanceOf(GetFirstChainage()).GetDbl(),
                             !IsPlaneTilted() && !values.GetChainage(UserChainage).IsValid(),
                             getRange(BackChainage, BackInterval), getRange(ForwardChainage, ForwardInterval));
}

// --- Points

std::optional<ScanPointT> ScanProfileMethodC::GetMeasuredPlace() const
{
    const VK::SectionPointT place = GetMeasuredOffsets(IsPlaneTilted());
    return place.IsValid() ? std::optional(ScanPointT{place.offset.GetDbl(), place.height.GetDbl()}) : std::nullopt;
}

ScanPointT ScanProfileMethodC::GetTelescopePlace() const
{
    return {Get(StationOffset).GetDbl(), Get(StationHeight).GetDbl() + WmxInformationC::GetInstrumentHeight()};
}

bool ScanProfileMethodC::SetTarget(const ChainageC& chainage, const ScanPointT& place)
{
    Set(StakeOffset, place.offset);
    Set(StakeHeightDiff, place.height);
    SetDefChainage(chainage);
    return ApplyDefChainage(true);
}

void ScanProfileMethodC::ClearTarget()
{
    Set(StakeOffset, 0);
    Set(StakeHeightDiff, 0);
    SetDefChainage(GetScanModel().m_bScanning ? GetSetoutModel()->GetChainage(StationChainage) : GetFirstChainage());
    ClearDesignPoint();
}

AimT ScanProfileMethodC::CorrectAim()
{
    if (RCL_Abs(Get(DeltaChainage)) < GetSettings().m_dScanChainLimit)
        return AimT::Reached;
    const auto rock = GetMeasuredPlace();
    return rock && SetTarget(GetSetoutModel()->GetChainage(DefinedChainage), *rock) ? AimT::Corrected : AimT::Failed;
}

void ScanProfileMethodC::PlotMeasuredPoint()
{
    GetScanModel().m_aoPlotted.push_back(
        {Get(CentrelineOffset), Get(IsSquareToAxis() ? ProfileSquareOffset : CentrelineHeightDiff)});
}

void ScanProfileMethodC::ModifyPlot()
{
    using NodeC = VK::CrossSectionNodeC;
    TunnelSetoutMethodI::ModifyPlot();
    for (const auto& [offset, height] : GetScanModel().m_aoPlotted) {
        if (const DoubleC inPlot = Get(CentrelineHeight) + height; (offset + inPlot).IsValid())
            GetSetoutModel()->GetSection()->AddAdditionalNode(
                GMP::MakeRef<NodeC>(offset, inPlot, NodeC::SymbolT::Normal));
    }
}

double GetSweepHz()
{
    return WBL::ConvertAz2Hz(GetValues().GetDouble(ScanAzimuth).GetDbl());
}
} // namespace VKT
