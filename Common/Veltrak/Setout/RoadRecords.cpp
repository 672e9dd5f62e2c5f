// Which value goes into which key
#include "Common/Veltrak/Setout/RoadRecords.h"

#include "Common/RCL/Functions.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Records/HeaderRecords.h"
#include "Common/Veltrak/Records/PointRecords.h"
#include "Common/Veltrak/Setout/ResultKeys.h"
#include "Common/Veltrak/Setout/SlopeMethod.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"

namespace VK {
using namespace VAL;
using RCL::DoubleC;

namespace {
void PutCutFill(DbPointsAccessorC& record, const DoubleC& fill)
{
    if (fill.IsValid())
        record.CutFill = RCL::RCL_WCharToAscii(Text(fill >= 0 ? T::StoredFill : T::StoredCut));
}

void PutElement(DbPointsAccessorC& record, long element, const DoubleC& radius)
{
    if (element == RCL::SEG_NONE || element == RCL::SEG_UNKNOWN || element == RCL::SEG_CORNER)
        return;
    record.Put(record.CentreLineType, element);
    if (element != RCL::SEG_LINE && element != RCL::SEG_MULTIPOINT)
        record.Put(record.CentreLineRadius, radius);
}

void PutDifferences(DbPointsAccessorC& record, const SetoutModelC& values)
{
    const DoubleC east = values.GetDouble(MeasuredEasting) - values.GetDouble(DesignEasting);
    const DoubleC north = values.GetDouble(MeasuredNorthing) - values.GetDouble(DesignNorthing);
    const DoubleC height = values.GetDouble(MeasuredHeight) - values.GetDouble(DesignHeight);
    const double plan = std::hypot(east.GetDbl(), north.GetDbl());
    record.Put(record.StakeDiffEasting, east);
    record.Put(record.StakeDiffNorthing, north);
    record.Put(record.StakeDiffHeight, height);
    record.Put(record.StakeDiff1D, height);
    record.Put(record.StakeDiff2D, plan);
    record.Put(record.StakeDiff3D, std::hypot(plan, height.GetDbl()));
}

void PutOffsetDirection(DbPointsAccessorC& record, const SetoutModelC& values)
{
    const ObjectKindT kind = GetObjectKind(Configs().GetActiveSetoutType());
    if (kind != ObjectKindT::Stringline && kind != ObjectKindT::IndivStringline && kind != ObjectKindT::ManualSlope)
        return;
    const OffsetDirectionT direction = Configs().GetActiveRoadConfigModel()->m_eOffsetDirection;
    record.OffsetDirectionMethod = static_cast<unsigned char>(direction);
    if (direction == OffsetDirectionT::AtAngle) {
        record.Put(record.DefinedOffsetAngleToAlignment, values.GetDouble(DefinedOffsetAngle));
        record.Put(record.CurrentOffsetAngleToAlignment, values.GetDouble(CurrentOffsetAngle));
    }
}

void PutSideLines(auto& record, const SetoutModelC& values)
{
    PutValues(record, values,
              {{record.LeftStringlineName, LeftLineName},
               {record.RightStringlineName, RightLineName},
               {record.HeightDiffLeftStringline, LeftLineHeightDiff},
               {record.HeightDiffRightStringline, RightLineHeightDiff},
               {record.OffsetLeftStringline, LeftLineOffset},
               {record.OffsetRightStringline, RightLineOffset}});
}

void PutKeys(DbStringlinePointsAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values,
              {{record.HeightDiffStringline, StringlineHeightDiff},
               {record.OffsetStringline, StringlineOffset},
               {record.StringlineName, StringlineName}});
}

void PutKeys(DbStringlineHeaderAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values, {{record.StringlineName, StringlineName}, {record.StringlineTask, StringlineTask}});
}

void PutKeys(DbXSlopePointsAccessorC& record, const SetoutModelC& values)
{
    PutSideLines(record, values);
    PutValues(record, values,
              {{record.HeightDiffRefStringline, ReferenceLineHeightDiff},
               {record.OffsetRefStringline, ReferenceLineOffset},
               {record.HeightDiffXSlope, XSlopeHeightDiff},
               {record.OffsetXSlope, XSlopeOffset},
               {record.RefStringlineName, ReferenceSide},
               {record.XSlopeTask, XSlopeTask},
               {record.XSlopeRatio, XSlope},
               {record.XSlopeWidth, XSlopeWidth},
               {record.SquareOffset, SquareOffset}});
}

void PutKeys(DbXSlopeHeaderAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values,
              {{record.LeftStringlineName, LeftLineName},
               {record.RightStringlineName, RightLineName},
               {record.XSlopeTask, XSlopeTask}});
}

void PutKeys(DbCrownPointsAccessorC& record, const SetoutModelC& values)
{
    PutSideLines(record, values);
    PutValues(record, values,
              {{record.MiddleStringlineName, CrownLineName},
               {record.HeightDiffMiddleStringline, CrownLineHeightDiff},
               {record.OffsetMiddleStringline, CrownLineOffset},
               {record.ActualXSlope, CrownSide},
               {record.ActualXSlopeRatio, CurrentXSlope},
               {record.HeightDiffCrown, CrownHeightDiff},
               {record.LeftXSlopeHeightDiff, LeftXSlopeHeightDiff},
               {record.LeftXSlopeRatio, LeftXSlope},
               {record.LeftXSlopeWidth, LeftWidth},
               {record.RightXSlopeHeightDiff, RightXSlopeHeightDiff},
               {record.RightXSlopeRatio, RightXSlope},
               {record.RightXSlopeWidth, RightWidth},
               {record.DeltaHeightLeft, DeltaHeightLeft},
               {record.DeltaHeightRight, DeltaHeightRight}});
}

void PutKeys(DbCrownHeaderAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values,
              {{record.LeftStringlineName, LeftLineName},
               {record.RightStringlineName, RightLineName},
               {record.MiddleStringlineName, CrownLineName},
               {record.CrownTask, CrownTask}});
}

void PutKeys(DbLayerPointsAccessorC& record, const SetoutModelC& values)
{
    PutSideLines(record, values);
    PutValues(record, values,
              {{record.LayerHeightDiff, LayerHeightDiff},
               {record.OffsetFromLayer, LayerOffset},
               {record.SquareOffset, SquareOffset},
               {record.XSlopeRatio, XSlope}});
}

void PutKeys(DbLayerHeaderAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values, {{record.LayerTask, LayerTask}});
}

void PutKeys(DbSlopePointsAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values,
              {{record.SecondLineName, SlopeEndName},
               {record.CurrentRatio, CurrentSlope},
               {record.HeightDiffSecondLine, SlopeEndHeightDiff},
               {record.OffsetSecondLine, SlopeEndOffset},
               {record.HeightDiffSlope, SlopeHeightDiff},
               {record.OffsetSlope, SlopeOffset},
               {record.HingeName, HingeName},
               {record.HingeHeightDiff, HingeHeightDiff},
               {record.HingeOffset, HingeOffset},
               {record.SlopeDistToHinge, SlopeDistanceToHinge},
               {record.SlopeTask, SlopeTask},
               {record.SlopeRatio, DesignSlope},
               {record.SquareOffset, SquareOffset},
               {record.TravellerHeight, RailHeight},
               {record.DefinedHingeAbsOffset, DefinedHingeOffset},
               {record.DefinedHingeAbsHeight, DefinedHingeHeight},
               {record.DefinedHingeRelHeight, DefinedHingeHeightDiff}});
    record.ManualSlope = Text(IsSlopeManual(values) ? T::StoredYes : T::StoredNo);
    const SlopeMethodT method = Configs().GetActiveRoadConfigModel()->m_eSlopeMethod;
    if (method == SlopeMethodT::ReferencePeg || method == SlopeMethodT::Traveller)
        record.RefOffset = Configs().GetActiveObjectWizardModel()->GetData().slope.refOffset;
}

void PutKeys(DbSlopeHeaderAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values, {{record.SlopeTask, SlopeTask}});
    if (!IsSlopeManual(values))
        PutValues(record, values, {{record.HingeName, HingeName}, {record.SecondLineName, SlopeEndName}});
}

void PutKeys(DbDTMPointsAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values,
              {{record.DtmHeight, DtmHeight},
               {record.DtmHeightDiff, DtmHeightDiff},
               {record.DtmName, DtmName},
               {record.FlowDirection, FlowDirection},
               {record.FlowRatio, FlowRatio},
               {record.DtmDeltaHeight, DeltaHeight},
               {record.StakeHeightDiff, StakeHeightDiff}});
    PutCutFill(record, values.GetDouble(DeltaHeight));
}

void PutKeys(DbDTMHeaderAccessorC& record, const SetoutModelC& values)
{
    PutValues(record, values, {{record.DtmTask, DtmTask}, {record.LayerName, DtmName}});
    record.DtmJob = ProjectManagerC::Instance()->GetProjectInfo().dtmJob.name;
}

template <class Points, class Header>
class RoadSetoutModelC : public SetoutModelC {
public:
    RoadSetoutModelC(const std::vector<SetoutDataTypeT>& groups, const char* object)
        : SetoutModelC(groups), m_szObject(object)
    {}

    // A terrain model has no road that the common keys could tell of.
    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        Points record;
        record.AttachPointResult(&result);
        PutKeys(record, *this);
        if (Find(CurrentChainage))
            StoreCommonPointResult(record);
        Store2ndDtmPointResult(result);
        if (Find(SecondLineName))
            Store2ndLinePointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        Header record;
        record.AttachApplSettings(&application);
        PutKeys(record, *this);
        StoreCommonApplSettings(record, m_szObject);
    }

private:
    const char* const m_szObject;
};
} // namespace

UTL::RefPtrC<SetoutModelC> MakeRoadSetoutModel(ObjectKindT kind, const std::vector<SetoutDataTypeT>& groups)
{
    switch (kind) {
    case ObjectKindT::XSlope:
        return UTL::MakeRef<RoadSetoutModelC<DbXSlopePointsAccessorC, DbXSlopeHeaderAccessorC>>(groups, "X-slope");
    case ObjectKindT::Crown:
        return UTL::MakeRef<RoadSetoutModelC<DbCrownPointsAccessorC, DbCrownHeaderAccessorC>>(groups, "Crown");
    case ObjectKindT::Layer:
        return UTL::MakeRef<RoadSetoutModelC<DbLayerPointsAccessorC, DbLayerHeaderAccessorC>>(groups, "Layer");
    case ObjectKindT::Dtm:
        return UTL::MakeRef<RoadSetoutModelC<DbDTMPointsAccessorC, DbDTMHeaderAccessorC>>(groups, "DTM");
    case ObjectKindT::Slope:
    case ObjectKindT::ManualSlope:
        return UTL::MakeRef<RoadSetoutModelC<DbSlopePointsAccessorC, DbSlopeHeaderAccessorC>>(groups, "Slope");
    default:
        return UTL::MakeRef<RoadSetoutModelC<DbStringlinePointsAccessorC, DbStringlineHeaderAccessorC>>(groups,
                                                                                                        "Stringline");
    }
}

void SetoutModelC::StoreCommonPointResult(DbPointsAccessorC& record) const
{
    PutValues(record, *this,
              {{record.CentreLineGrade, CentrelineGrade},
               {record.CentreLineHeight, CentrelineHeight},
               {record.CentreLineTangent, CentrelineTangent},
               {record.ChainageIncrement, ChainageIncrement},
               {record.DeltaChainage, DeltaChainage},
               {record.HeightDiffCentreLine, CentrelineHeightDiff},
               {record.NearestTangentPoint, ToTangentPoint},
               {record.NearestVerticalTangentPoint, ToVerticalTangentPoint},
               {record.OffsetCentreLine, CentrelineOffset},
               {record.DeltaHeight, DeltaHeight},
               {record.DeltaOffset, DeltaOffset},
               {record.StakeHeightDiff, StakeHeightDiff},
               {record.StakeOffset, StakeOffset},
               {record.ActSqrVosPntCtl, ProfileSquareOffset},
               {record.ActVtlLenPntCtl, ProfileLength},
               {record.ActHgtEndVtlPnt, ProfileEndHeight},
               {record.DelHgtEndVtlPnt, ProfileEndHeightDiff},
               {record.DesignPointEasting, DesignEasting},
               {record.DesignPointNorthing, DesignNorthing},
               {record.DesignPointOrthoHeight, DesignHeight},
               {record.CurrentDesignPointEasting, CurrentDesignEasting},
               {record.CurrentDesignPointNorthing, CurrentDesignNorthing},
               {record.CurrentDesignPointHeight, CurrentDesignHeight},
               {record.DirToPoint, DirectionToPoint},
               {record.DistToPoint, DistanceToPoint},
               {record.CurrentChainage, CurrentChainage},
               {record.DefinedChainage, DefinedChainage}});
    record.RoadScaleFactor = GetRoadScaleFactor();
    PutElement(record, GetLong(CentrelineElement), GetDouble(CentrelineRadius));
    PutCutFill(record, GetDouble(CutFill));
    PutDifferences(record, *this);
    PutOffsetDirection(record, *this);
}

void SetoutModelC::Store2ndDtmPointResult(ODM::DbPointResultC& result) const
{
    if (!m_oHeights.is2ndDtmActive)
        return;
    Db2ndDTMPointsAccessorC record;
    record.AttachPointResult(&result);
    PutValues(record, *this,
              {{record.SecondDtmName, SecondDtmName},
               {record.SecondDtmHeight, SecondDtmHeight},
               {record.SecondDtmHeightDiff, SecondDtmHeightDiff},
               {record.SecondDtmFlowDirection, SecondFlowDirection},
               {record.SecondDtmFlowRatio, SecondFlowRatio}});
}

void SetoutModelC::Store2ndLinePointResult(ODM::DbPointResultC& result) const
{
    Db2ndLinePointsAccessorC record;
    record.AttachPointResult(&result);
    PutValues(record, *this,
              {{record.SecondLineActualChainage, SecondLineChainage},
               {record.SecondLineName, SecondLineName},
               {record.SecondLineActualHzOffset, SecondLineOffset},
               {record.SecondLineActualVtOffset, SecondLineHeightDiff},
               {record.SecondLineDefinedHzOffset, SecondLineDefinedOffset},
               {record.SecondLineDefinedVtOffset, SecondLineDefinedHeightDiff}});
}

void SetoutModelC::StoreCommonApplSettings(DbHeaderAccessorC& record, const std::string& object) const
{
    WriteJobNames(record);
    record.Put(record.LayerName, GetStr(LayerName));
    record.SetoutType = (Configs().IsCheckSetoutActive() ? "Check " : "Stake ") + object;
}
} // namespace VK
