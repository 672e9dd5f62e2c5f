// Which value goes into which key
#include "Common/Veltrak/Setout/RoadRecords.h"

#include "Common/RCL/Functions.h"
#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Records/HeaderRecords.h"
#include "Common/Veltrak/Records/PointRecords.h"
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

class StringlineModelC : public SetoutModelC {
public:
    using SetoutModelC::SetoutModelC;

    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        DbStringlinePointsAccessorC record;
        record.AttachPointResult(&result);
        record.Put(record.HeightDiffStringline, GetDouble(StringlineHeightDiff));
        record.Put(record.OffsetStringline, GetDouble(StringlineOffset));
        record.Put(record.StringlineName, GetStr(StringlineName));
        StoreCommonPointResult(record);
        Store2ndDtmPointResult(result);
        Store2ndLinePointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        DbStringlineHeaderAccessorC record;
        record.AttachApplSettings(&application);
        record.Put(record.StringlineName, GetStr(StringlineName));
        record.Put(record.StringlineTask, GetStr(StringlineTask));
        StoreCommonApplSettings(record, "Stringline");
    }
};

class XSlopeModelC : public SetoutModelC {
public:
    using SetoutModelC::SetoutModelC;

    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        DbXSlopePointsAccessorC record;
        record.AttachPointResult(&result);
        record.Put(record.LeftStringlineName, GetStr(LeftLineName));
        record.Put(record.RightStringlineName, GetStr(RightLineName));
        record.Put(record.HeightDiffLeftStringline, GetDouble(LeftLineHeightDiff));
        record.Put(record.HeightDiffRightStringline, GetDouble(RightLineHeightDiff));
        record.Put(record.OffsetLeftStringline, GetDouble(LeftLineOffset));
        record.Put(record.OffsetRightStringline, GetDouble(RightLineOffset));
        record.Put(record.HeightDiffRefStringline, GetDouble(ReferenceLineHeightDiff));
        record.Put(record.OffsetRefStringline, GetDouble(ReferenceLineOffset));
        record.Put(record.HeightDiffXSlope, GetDouble(XSlopeHeightDiff));
        record.Put(record.OffsetXSlope, GetDouble(XSlopeOffset));
        record.Put(record.RefStringlineName, GetStr(ReferenceSide));
        record.Put(record.XSlopeTask, GetStr(XSlopeTask));
        record.Put(record.XSlopeRatio, GetDouble(XSlope));
        record.Put(record.XSlopeWidth, GetDouble(XSlopeWidth));
        record.Put(record.SquareOffset, GetDouble(SquareOffset));
        StoreCommonPointResult(record);
        Store2ndDtmPointResult(result);
        Store2ndLinePointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        DbXSlopeHeaderAccessorC record;
        record.AttachApplSettings(&application);
        record.Put(record.LeftStringlineName, GetStr(LeftLineName));
        record.Put(record.RightStringlineName, GetStr(RightLineName));
        record.Put(record.XSlopeTask, GetStr(XSlopeTask));
        StoreCommonApplSettings(record, "X-slope");
    }
};

class CrownModelC : public SetoutModelC {
public:
    using SetoutModelC::SetoutModelC;

    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        DbCrownPointsAccessorC record;
        record.AttachPointResult(&result);
        record.Put(record.LeftStringlineName, GetStr(LeftLineName));
        record.Put(record.RightStringlineName, GetStr(RightLineName));
        record.Put(record.HeightDiffLeftStringline, GetDouble(LeftLineHeightDiff));
        record.Put(record.HeightDiffRightStringline, GetDouble(RightLineHeightDiff));
        record.Put(record.OffsetLeftStringline, GetDouble(LeftLineOffset));
        record.Put(record.OffsetRightStringline, GetDouble(RightLineOffset));
        record.Put(record.MiddleStringlineName, GetStr(CrownLineName));
        record.Put(record.HeightDiffMiddleStringline, GetDouble(CrownLineHeightDiff));
        record.Put(record.OffsetMiddleStringline, GetDouble(CrownLineOffset));
        record.Put(record.ActualXSlope, GetStr(CrownSide));
        record.Put(record.ActualXSlopeRatio, GetDouble(CurrentXSlope));
        record.Put(record.HeightDiffCrown, GetDouble(CrownHeightDiff));
        record.Put(record.LeftXSlopeHeightDiff, GetDouble(LeftXSlopeHeightDiff));
        record.Put(record.LeftXSlopeRatio, GetDouble(LeftXSlope));
        record.Put(record.LeftXSlopeWidth, GetDouble(LeftWidth));
        record.Put(record.RightXSlopeHeightDiff, GetDouble(RightXSlopeHeightDiff));
        record.Put(record.RightXSlopeRatio, GetDouble(RightXSlope));
        record.Put(record.RightXSlopeWidth, GetDouble(RightWidth));
        record.Put(record.DeltaHeightLeft, GetDouble(DeltaHeightLeft));
        record.Put(record.DeltaHeightRight, GetDouble(DeltaHeightRight));
        StoreCommonPointResult(record);
        Store2ndDtmPointResult(result);
        Store2ndLinePointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        DbCrownHeaderAccessorC record;
        record.AttachApplSettings(&application);
        record.Put(record.LeftStringlineName, GetStr(LeftLineName));
        record.Put(record.RightStringlineName, GetStr(RightLineName));
        record.Put(record.MiddleStringlineName, GetStr(CrownLineName));
        record.Put(record.CrownTask, GetStr(CrownTask));
        StoreCommonApplSettings(record, "Crown");
    }
};

class LayerModelC : public SetoutModelC {
public:
    using SetoutModelC::SetoutModelC;

    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        DbLayerPointsAccessorC record;
        record.AttachPointResult(&result);
        record.Put(record.LeftStringlineName, GetStr(LeftLineName));
        record.Put(record.RightStringlineName, GetStr(RightLineName));
        record.Put(record.HeightDiffLeftStringline, GetDouble(LeftLineHeightDiff));
        record.Put(record.HeightDiffRightStringline, GetDouble(RightLineHeightDiff));
        record.Put(record.OffsetLeftStringline, GetDouble(LeftLineOffset));
        record.Put(record.OffsetRightStringline, GetDouble(RightLineOffset));
        record.Put(record.LayerHeightDiff, GetDouble(LayerHeightDiff));
        record.Put(record.OffsetFromLayer, GetDouble(LayerOffset));
        record.Put(record.SquareOffset, GetDouble(SquareOffset));
        record.Put(record.XSlopeRatio, GetDouble(XSlope));
        StoreCommonPointResult(record);
        Store2ndDtmPointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        DbLayerHeaderAccessorC record;
        record.AttachApplSettings(&application);
        record.Put(record.LayerTask, GetStr(LayerTask));
        StoreCommonApplSettings(record, "Layer");
    }
};

class SlopeModelC : public SetoutModelC {
public:
    using SetoutModelC::SetoutModelC;

    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        DbSlopePointsAccessorC record;
        record.AttachPointResult(&result);
        record.Put(record.SecondLineName, GetStr(SlopeEndName));
        record.Put(record.CurrentRatio, GetDouble(CurrentSlope));
        record.Put(record.HeightDiffSecondLine, GetDouble(SlopeEndHeightDiff));
        record.Put(record.OffsetSecondLine, GetDouble(SlopeEndOffset));
        record.Put(record.HeightDiffSlope, GetDouble(SlopeHeightDiff));
        record.Put(record.OffsetSlope, GetDouble(SlopeOffset));
        record.Put(record.HingeName, GetStr(HingeName));
        record.Put(record.HingeHeightDiff, GetDouble(HingeHeightDiff));
        record.Put(record.HingeOffset, GetDouble(HingeOffset));
        record.Put(record.SlopeDistToHinge, GetDouble(SlopeDistanceToHinge));
        record.Put(record.SlopeTask, GetStr(SlopeTask));
        record.Put(record.SlopeRatio, GetDouble(DesignSlope));
        record.Put(record.SquareOffset, GetDouble(SquareOffset));
        record.Put(record.TravellerHeight, GetDouble(RailHeight));
        record.Put(record.DefinedHingeAbsOffset, GetDouble(DefinedHingeOffset));
        record.Put(record.DefinedHingeAbsHeight, GetDouble(DefinedHingeHeight));
        record.Put(record.DefinedHingeRelHeight, GetDouble(DefinedHingeHeightDiff));
        record.ManualSlope = Text(IsSlopeManual(*this) ? T::StoredYes : T::StoredNo);
        const SlopeMethodT method = Configs().GetActiveRoadConfigModel()->m_eSlopeMethod;
        if (method == SlopeMethodT::ReferencePeg || method == SlopeMethodT::Traveller)
            record.RefOffset = Configs().GetActiveObjectWizardModel()->GetData().slope.refOffset;
        StoreCommonPointResult(record);
        Store2ndDtmPointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        DbSlopeHeaderAccessorC record;
        record.AttachApplSettings(&application);
        record.Put(record.SlopeTask, GetStr(SlopeTask));
        if (!IsSlopeManual(*this)) {
            record.Put(record.HingeName, GetStr(HingeName));
            record.Put(record.SecondLineName, GetStr(SlopeEndName));
        }
        StoreCommonApplSettings(record, "Slope");
    }
};

class DtmModelC : public SetoutModelC {
public:
    using SetoutModelC::SetoutModelC;

    void StorePointResult(ODM::DbPointResultC& result) const override
    {
        DbDTMPointsAccessorC record;
        record.AttachPointResult(&result);
        record.Put(record.DtmHeight, GetDouble(DtmHeight));
        record.Put(record.DtmHeightDiff, GetDouble(DtmHeightDiff));
        record.Put(record.DtmName, GetStr(DtmName));
        record.Put(record.FlowDirection, GetDouble(FlowDirection));
        record.Put(record.FlowRatio, GetDouble(FlowRatio));
        record.Put(record.DtmDeltaHeight, GetDouble(DeltaHeight));
        record.Put(record.StakeHeightDiff, GetDouble(StakeHeightDiff));
        PutCutFill(record, GetDouble(DeltaHeight));
        Store2ndDtmPointResult(result);
    }

    void StoreApplSettings(ODM::DbApplicationC& application) const override
    {
        DbDTMHeaderAccessorC record;
        record.AttachApplSettings(&application);
        record.Put(record.DtmTask, GetStr(DtmTask));
        record.Put(record.LayerName, GetStr(DtmName));
        record.DtmJob = ProjectManagerC::Instance()->GetProjectInfo().dtmJob.name;
        StoreCommonApplSettings(record, "DTM");
    }
};
} // namespace

UTL::RefPtrC<SetoutModelC> MakeRoadSetoutModel(ObjectKindT kind, const std::vector<SetoutDataTypeT>& groups)
{
    switch (kind) {
    case ObjectKindT::XSlope:
        return UTL::MakeRef<XSlopeModelC>(groups);
    case ObjectKindT::Crown:
        return UTL::MakeRef<CrownModelC>(groups);
    case ObjectKindT::Layer:
        return UTL::MakeRef<LayerModelC>(groups);
    case ObjectKindT::Dtm:
        return UTL::MakeRef<DtmModelC>(groups);
    case ObjectKindT::Slope:
    case ObjectKindT::ManualSlope:
        return UTL::MakeRef<SlopeModelC>(groups);
    default:
        return UTL::MakeRef<StringlineModelC>(groups);
    }
}

void SetoutModelC::StoreCommonPointResult(DbPointsAccessorC& record) const
{
    record.Put(record.CentreLineGrade, GetDouble(CentrelineGrade));
    record.Put(record.CentreLineHeight, GetDouble(CentrelineHeight));
    record.Put(record.CentreLineTangent, GetDouble(CentrelineTangent));
    record.Put(record.ChainageIncrement, GetDouble(ChainageIncrement));
    record.Put(record.DeltaChainage, GetDouble(DeltaChainage));
    record.Put(record.HeightDiffCentreLine, GetDouble(CentrelineHeightDiff));
    record.Put(record.NearestTangentPoint, GetDouble(ToTangentPoint));
    record.Put(record.NearestVerticalTangentPoint, GetDouble(ToVerticalTangentPoint));
    record.Put(record.OffsetCentreLine, GetDouble(CentrelineOffset));
    record.Put(record.DeltaHeight, GetDouble(DeltaHeight));
    record.Put(record.DeltaOffset, GetDouble(DeltaOffset));
    record.Put(record.StakeHeightDiff, GetDouble(StakeHeightDiff));
    record.Put(record.StakeOffset, GetDouble(StakeOffset));
    record.Put(record.ActSqrVosPntCtl, GetDouble(ProfileSquareOffset));
    record.Put(record.ActVtlLenPntCtl, GetDouble(ProfileLength));
    record.Put(record.ActHgtEndVtlPnt, GetDouble(ProfileEndHeight));
    record.Put(record.DelHgtEndVtlPnt, GetDouble(ProfileEndHeightDiff));
    record.Put(record.DesignPointEasting, GetDouble(DesignEasting));
    record.Put(record.DesignPointNorthing, GetDouble(DesignNorthing));
    record.Put(record.DesignPointOrthoHeight, GetDouble(DesignHeight));
    record.Put(record.CurrentDesignPointEasting, GetDouble(CurrentDesignEasting));
    record.Put(record.CurrentDesignPointNorthing, GetDouble(CurrentDesignNorthing));
    record.Put(record.CurrentDesignPointHeight, GetDouble(CurrentDesignHeight));
    record.Put(record.DirToPoint, GetDouble(DirectionToPoint));
    record.Put(record.DistToPoint, GetDouble(DistanceToPoint));
    record.Put(record.CurrentChainage, GetChainage(CurrentChainage).GetChainage());
    record.Put(record.DefinedChainage, GetChainage(DefinedChainage).GetChainage());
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
    record.Put(record.SecondDtmName, GetStr(SecondDtmName));
    record.Put(record.SecondDtmHeight, GetDouble(SecondDtmHeight));
    record.Put(record.SecondDtmHeightDiff, GetDouble(SecondDtmHeightDiff));
    record.Put(record.SecondDtmFlowDirection, GetDouble(SecondFlowDirection));
    record.Put(record.SecondDtmFlowRatio, GetDouble(SecondFlowRatio));
}

void SetoutModelC::Store2ndLinePointResult(ODM::DbPointResultC& result) const
{
    Db2ndLinePointsAccessorC record;
    record.AttachPointResult(&result);
    record.Put(record.SecondLineActualChainage, GetChainage(SecondLineChainage).GetChainage());
    record.Put(record.SecondLineName, GetStr(SecondLineName));
    record.Put(record.SecondLineActualHzOffset, GetDouble(SecondLineOffset));
    record.Put(record.SecondLineActualVtOffset, GetDouble(SecondLineHeightDiff));
    record.Put(record.SecondLineDefinedHzOffset, GetDouble(SecondLineDefinedOffset));
    record.Put(record.SecondLineDefinedVtOffset, GetDouble(SecondLineDefinedHeightDiff));
}

void SetoutModelC::StoreCommonApplSettings(DbHeaderAccessorC& record, const std::string& object) const
{
    WriteJobNames(record);
    record.Put(record.LayerName, GetStr(LayerName));
    record.SetoutType = (Configs().IsCheckSetoutActive() ? "Check " : "Stake ") + object;
}
} // namespace VK
