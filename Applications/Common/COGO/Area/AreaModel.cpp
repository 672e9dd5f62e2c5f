#include "Applications/Common/COGO/Area/AreaModel.h"

#include "Appframe/Data/NewestPoints.h"
#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Applications/Common/COGO/Records/DivisionRecord.h"
#include "Registry/Commands.h"
#include "Screenkit/Controls/EditUnits.h"

namespace COG {
namespace {
using RecordT = DbCogoAreaDivResultAccessorC;

void Remember(ABL::FieldsC& field, PointRefT& point, const ABL::FieldRuleT& rule)
{
    auto id = GetPointId(point);
    field(id, rule);
    if (!field.IsReading() || id.empty() || !GetJob())
        return;
    point = ABL::DBCommonFunctionsC::GetMain(id, GetJob());
    if (GetPosition(point).GetNumOfDimensions() < 2)
        point.Clear();
}

void WriteRotationPoint(RecordT& record, const PointRefT& point)
{
    const auto grid = ToGrid(point->GetPosition());
    record.RotationPtId = point->GetAbstractPoint()->GetPointId();
    record.RotationPtEasting = grid.GetEast();
    record.RotationPtNegativeEasting = -grid.GetEast();
    record.RotationPtNorthing = grid.GetNorth();
    if (const auto height = FindHeight(grid, SDI::CrsC::HK_Orthometric))
        record.RotationPtOrthoHt = *height;
    if (const auto height = FindHeight(grid, SDI::CrsC::HK_Ellipsoidal))
        record.RotationPtEllHt = *height;
}
} // namespace

// A and B are the ends of the first edge, the others the newest points of the job.
void AreaDivisionModelC::SetParcel(ParcelT parcel)
{
    m_oParcel = std::move(parcel);
    m_bIsDivisible = !m_oParcel.hasHoles && Try([this] { return CheckBoundaryCrossing(m_oParcel.boundary), true; });

    auto corners = m_oParcel.corners;
    corners.resize(2);
    const auto newest = ABL::GetNewestPoints(3);
    const auto& further = newest[corners[1].IsNull() ? 2 : 1];
    const auto propose = [](PointRefT& point, const PointRefT& proposal) {
        if (point.IsNull())
            point = proposal;
    };
    propose(m_oA, corners[0].IsNull() ? newest[0] : corners[0]);
    propose(m_oB, corners[1].IsNull() ? newest[1] : corners[1]);
    propose(m_oRotation, further);
    propose(m_oThrough, further);
}

double AreaDivisionModelC::GetScale(KindT kind) const
{
    if (!m_bIsDivisible)
        throw FaultT{FaultT::BadBoundary};
    return CalcScaleFactor(m_oParcel.boundary, kind);
}

CutT AreaDivisionModelC::MakeCut(double scale) const
{
    CutT cut{m_eUsingMethod};
    cut.a = IsSwing() ? GetGridPosition(m_oRotation, ID_Rotation) : GetGridPosition(m_oA, ID_A);
    if (!IsSwing())
        cut.b = GetGridPosition(m_oB, ID_B);
    if (m_eDivideMethod == eDivideT::Percentage)
        cut.area = m_dSubAreaPercent / 100 * CalcArea(m_oParcel.boundary.vertices);
    else if (m_eDivideMethod == eDivideT::Area)
        cut.area = m_dSubArea * scale * scale;
    else if (IsThroughPoint())
        cut.through = GetGridPosition(m_oThrough, ID_Through);
    else
        cut.offset = m_dHDist * scale;
    return cut;
}

long AreaDivisionModelC::GetFieldAtFault(FaultT::KindT fault) const
{
    if (fault == FaultT::NoBaseLine)
        return ID_B;
    if (fault == FaultT::PivotInside)
        return ID_Rotation;
    if (IsDefinedLine())
        return IsThroughPoint() ? ID_Through : ID_Distance;
    return m_eDivideMethod == eDivideT::Area ? ID_SubArea : ID_Percent;
}

// What follows from the line stays in the model, so that another method begins with it.
auto AreaDivisionModelC::Calculate() -> ResultT
{
    const double scale = GetScale(GetConfigModel().GetKind());
    const auto cut = MakeCut(scale);
    try {
        const ResultT result{Divide(m_oParcel.boundary, cut), scale};
        if (!IsSwing() && !IsByDistance())
            m_dHDist = result.GetDistance();
        if (IsDefinedLine()) {
            m_dSubArea = result.GetArea(0);
            m_dSubAreaPercent = result.GetPercent(0);
        }
        return result;
    } catch (FaultT& fault) {
        fault.field = GetFieldAtFault(fault.kind);
        throw;
    }
}

void AreaDivisionModelC::AddRole(const PointRefT& point, const char* role)
{
    AddPointResult(point, role).SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
}

void AreaDivisionModelC::WriteRecords(const ResultT& result, const PointRefT& stored, size_t which)
{
    const bool isFirst = GetRecord()->GetApplInfoFlag() & ODM::DbApplicationC::AI_Incomplete;
    AddRole(stored, which == 0 ? "_TechIntPoint1" : "_TechIntPoint2");
    if (isFirst) {
        if (!IsSwing()) {
            AddRole(m_oA, "_TechPtA");
            AddRole(m_oB, "_TechPtB");
        }
        if (IsSwing() || IsThroughPoint())
            AddRole(IsSwing() ? m_oRotation : m_oThrough, "_TechPtTrough");
        WriteDivision(result);
    }
    RecordT record;
    record.AttachApplResult(&CompleteRecord());
    record.CreationTime = GUI::EditTimeCtrlC::GetActualTime();
}

void AreaDivisionModelC::WriteDivision(const ResultT& result)
{
    constexpr const wchar_t* DIVISIONS[] = {L"Percentage", L"Area", L"DefinedLine"};
    constexpr const wchar_t* DIRECTIONS[] = {L"ParallelLine", L"PerpendicLine", L"SwingLine"};
    RecordT record;
    record.AttachApplResult(&CompleteRecord());
    record.AreaToDivide = m_oParcel.feature;
    record.AreaToDivSize = m_oParcel.area;
    record.AreaToDivNoPts = m_oParcel.points;
    record.DivisionMethod = DIVISIONS[static_cast<size_t>(m_eDivideMethod)];
    record.DirectionMethod = DIRECTIONS[static_cast<size_t>(m_eUsingMethod)];
    if (IsDefinedLine())
        record.OffsetLineMethod = IsThroughPoint() ? L"ThroughPoint" : L"ByDistance";
    for (const int part : {0, 1}) {
        record.AreaRatio[part + 1] = result.GetPercent(part);
        record.AreaSize[part + 1] = result.parts[part].area;
        record.AreaNoPts[part + 1] = result.parts[part].corners;
    }
    const auto line = MAT::Inverse(result.points[0], result.points[1]);
    record.GradeAngular = std::atan2(line.heightDiff, line.horizDist);
    record.GradePercentage = 100 * line.heightDiff / line.horizDist;
    record.DistAlongLine = result.GetDistance();
    record.DeltaOffset = result.GetDistance();
    record.LineAzimuth =
        IsDefinedLine() && m_eUsingMethod == DividingLineT::Perpendicular ? result.direction : line.azimuth;
    record.LineLength = line.horizDist;
    if (IsSwing())
        WriteRotationPoint(record, m_oRotation);
}

MemoryC AreaDivisionModelC::GetMemory()
{
    const auto fields = [this](ABL::FieldsC& field) {
        field.As<std::int16_t>(m_eChooseAreaMethod, {.min = 1, .max = 2});
        field.As<std::int16_t>(m_eDivideMethod, {.min = 0, .max = 2});
        field.As<std::int16_t>(m_eUsingMethod, {.min = 0, .max = IsDefinedLine() ? 1.0 : 2.0});
        field.As<std::int16_t>(m_eShiftMethod, {.min = 0, .max = 1});
        field(m_bSubAreaOutputSize);
        for (auto* const point : {&m_oA, &m_oB, &m_oThrough, &m_oRotation})
            Remember(field, *point, {.since = 2});
        for (auto* const value : {&m_dSubAreaPercent, &m_dHDist, &m_dSubArea})
            field(*value, {.since = 2});
    };
    return {CMD::CogoAreaDivision, 0, fields, 2};
}
} // namespace COG
