#include "Applications/WMX/VeltrakRail/RailModel.h"

#include "Applications/WMX/VeltrakRail/Config.h"
#include "Applications/WMX/VeltrakRail/Records.h"
#include "Applications/WMX/VeltrakRail/Task.h"
#include "Applications/WMX/VeltrakRail/Texts.h"
#include "Common/Veltrak/Setout/ResultKeys.h"
#include "Common/Veltrak/Shell/Configuration.h"

namespace VKR {
using namespace RAIL;
using RCL::DoubleC;

namespace {
std::unique_ptr<VK::SetoutDataI> MakeRailData()
{
    constexpr long SD_Rail = 101;
    auto data = std::make_unique<VK::SetoutDataI>(SD_Rail);
    data->Declare({CentrelineChainage, DefinedCentrelineChainage}, RCL::ChainageC());
    data->Declare({ChosenFixPoint}, 0L);
    data->Declare({LeftRailAbove, RightRailAbove}, DoubleC(0));
    data->Declare({ActualCant,
                   DesignCant,
                   EnteredHeight,
                   LowerRailHeight,
                   LowerRailHeightDiff,
                   SelectedOffset,
                   SelectedHeightDiff,
                   CantOffset,
                   CantHeightDiff,
                   LeftRailOffset,
                   LeftRailHeightDiff,
                   RightRailOffset,
                   RightRailHeightDiff,
                   MeanHeadHeight,
                   DefinedCant,
                   FirstCantOffset,
                   DefinedPendulumOffset,
                   DefinedPendulumAngle,
                   PendulumOffset,
                   PendulumAngle,
                   LeftRailPlace,
                   RightRailPlace,
                   LeftRailHeight,
                   RightRailHeight});
    data->Declare({HeadLine}, GMP::LineC());
    data->Declare({FirstCantPoint}, GMP::Point3DC());
    data->DeclareComputed(TaskName, [] { return GetTask().GetTaskName(); });
    data->DeclareComputed(RailName, [] { return GetRailName(GetTask().GetSelectedRail()); });
    data->DeclareComputed(PendulumLength, [] {
        return GetSettings().m_bCalcPendDisplacement ? DoubleC(GetSettings().m_dPendulumLength) : DoubleC();
    });
    return data;
}
} // namespace

RailSetoutModelC::RailSetoutModelC()
    : SetoutModelC({VK::SD_Centreline, VK::SD_Coordinate, VK::SD_Stringline, VK::SD_Bullseye, VK::SD_Error,
                    VK::SD_Layer, VK::SD_SecondDtm, VK::SD_DesignDtm})
{
    AddSetoutData(MakeRailData());
}

void RailSetoutModelC::SetCalculateActualSuperElevation(bool isSet)
{
    m_bSecondCantPoint = isSet;
    InitValue(ActualCant);
}

void RailSetoutModelC::StorePointResult(ODM::DbPointResultC& result) const
{
    const RailSettingsT& settings = GetSettings();
    RailPointsAccessorC record;
    record.AttachPointResult(&result);
    VK::PutValues(record, *this,
                  {{record.RailTask, TaskName},
                   {record.SelectedRail, RailName},
                   {record.OffsetSelectedRail, SelectedOffset},
                   {record.HeightDiffSelectedRail, SelectedHeightDiff},
                   {record.OffsetLeftRail, LeftRailOffset},
                   {record.HeightDiffLeftRail, LeftRailHeightDiff},
                   {record.OffsetRightRail, RightRailOffset},
                   {record.HeightDiffRightRail, RightRailHeightDiff},
                   {record.HeightDiffLowerRail, LowerRailHeightDiff},
                   {record.HeightLowerRail, LowerRailHeight},
                   {record.ActualCant, ActualCant},
                   {record.DesignCant, DesignCant},
                   {record.CantOffset, CantOffset},
                   {record.CantHeightDiff, CantHeightDiff},
                   {record.DefinedCant, DefinedCant},
                   {record.PendulumLength, PendulumLength},
                   {record.DefinedPendulumOffset, DefinedPendulumOffset},
                   {record.PendulumOffset, PendulumOffset},
                   {record.DefinedPendulumAngle, DefinedPendulumAngle},
                   {record.PendulumAngle, PendulumAngle}});
    record.NominalGauge = settings.m_dNominalGauge;
    record.SuperElevationBase = settings.m_dSuperElevationBase;
    record.ReflectorHeightType =
        settings.m_eReflectorHeightMode == VKR_ReflectorHeightT::Perpendicular ? L"Perpendicular" : L"Plumbline";
    StoreCommonPointResult(record);
    Store2ndDtmPointResult(result);
}

void RailSetoutModelC::StoreApplSettings(ODM::DbApplicationC& application) const
{
    RailHeaderAccessorC record;
    record.AttachApplSettings(&application);
    record.Put(record.RailTask, GetStr(TaskName));
    StoreCommonApplSettings(record, "Track");
}

RailSetoutModelC* GetActiveRailModel()
{
    return dynamic_cast<RailSetoutModelC*>(VK::Configs().GetActiveSetoutModel());
}
} // namespace VKR
