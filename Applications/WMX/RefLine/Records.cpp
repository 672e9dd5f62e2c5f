#include "Applications/WMX/RefLine/Records.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Appframe/Jobs/GridConverter.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Jobstore/DbPoint.h"

namespace REF {
namespace {
using ABL::DBCommonFunctionsC;
using SettingsRecordT = DbApplSettingsAccessorC;

void PutCutOrFill(ODM::DbRecordC::AsciiT& key, ValueC value)
{
    if (value)
        key = UTL::UnicodeToAscii(Text(*value < 0 ? T::SlopeCut : T::SlopeFill));
}

void WritePoint(SettingsRecordT::PointKeysT& keys, const ODM::DbTechnicalPointRefC& source, const GMP::Point3DC& point)
{
    if (!source.IsNull())
        keys.Id = GetPointId(source);
    double orthometric = 0, ellipsoidal = 0;
    bool hasOrthometric = false, hasEllipsoidal = false;
    DBCommonFunctionsC::GetHeightsOfGeoPoint(point, orthometric, hasOrthometric, ellipsoidal, hasEllipsoidal);
    Put({{keys.East, Known(point.GetX())},
         {keys.North, Known(point.GetY())},
         {keys.OrthoHt, hasOrthometric ? ValueC(orthometric) : ValueC()},
         {keys.EllHt, hasEllipsoidal ? ValueC(ellipsoidal) : ValueC()}});
}

void WriteLine(SettingsRecordT& record, const DefinedReferenceT& defined, const OffsetsT& offsets)
{
    const ReferenceC& line = defined.withoutOffsets;
    record.RefType = "Line";
    WritePoint(record.LineStart, defined.start, line.GetStart());
    WritePoint(record.LineEnd, defined.end, line.GetEnd());
    Put({{record.RefShift, offsets.shift},
         {record.RefRotate, offsets.rotation},
         {record.LineLength, line.GetLength()},
         {record.LineAzimuth, line.GetBearing(0)},
         {record.LineGrade, Known(GMP::VectorC(line.GetStart(), line.GetEnd()).GetInclination())}});
}

// On the offset arc, at its own height
GMP::Point3DC GetSecondPoint(const DefinedReferenceT& defined, double offset)
{
    ABL::GridConverterC converter;
    SDI::PositionC position;
    GMP::Point3DC point;
    if (!defined.second.IsInDB() || !DBCommonFunctionsC::GetPosition(defined.second, position) ||
        !converter.Initialize({0, 0}) || !converter.Convert(position) ||
        !DBCommonFunctionsC::MapPosition2GeoPoint(position, point))
        return GMP::Point3DC();
    const auto foot = defined.withoutOffsets.Project(point);
    if (foot && OffsetsT{.offset = offset}.IsAny()) {
        const auto moved = defined.withoutOffsets.GetPoint(foot->along, offset);
        point.SetCoords(moved.GetX(), moved.GetY(), point.GetZ());
    }
    return point;
}

void WriteArc(SettingsRecordT& record, const DefinedReferenceT& defined, const OffsetsT& offsets)
{
    const ReferenceC& arc = defined.withoutOffsets;
    record.RefType = "Arc";
    WritePoint(record.ArcPt1, defined.start, arc.GetStart());
    WritePoint(record.ArcPt2, defined.second, GetSecondPoint(defined, offsets.offset));
    WritePoint(record.ArcPt3, defined.end, arc.GetEnd());
    Put({{record.ArcRadius, arc.GetRadius()}, {record.ArcLength, arc.GetLength()}});
}

void WriteSettings(SettingsRecordT& record, const RefLineModelC& model)
{
    const DefinedReferenceT& defined = model.GetDefinition();
    const OffsetsT& offsets = model.GetOffsets();
    record.Method = model.IsSurveyTask() ? "Measure Points" : model.IsGridTask() ? "Grid Stakeout" : "Stakeout Points";
    if (defined.id)
        record.RefId = *defined.id;
    Put({{record.RefOffset, offsets.offset},
         {record.RefHtOffset, offsets.height},
         {record.RefChainage, defined.chainage}});
    model.IsLineTask() ? WriteLine(record, defined, offsets) : WriteArc(record, defined, offsets);
}
} // namespace

void Put(std::initializer_list<std::pair<NumberKeyT&, ValueC>> values)
{
    for (const auto& [key, value] : values)
        if (value)
            key = *value;
}

void DbMeasuredAccessorC::Write(const RefLineModelC& model, const MeasuredT& measured, ValueC heightOffset)
{
    const SlopeT& slope = model.m_oSlope;
    const ValueC fromHinge = Difference(measured.offset, slope.hingeOffset);
    Put({{StakedOffset, measured.offset},
         {StakedDistStart, measured.along},
         {StakedDistEnd, measured.toEnd},
         {StakedHtOffset, heightOffset},
         {StakedChainage, model.GetConfigModel().UsesChainage() ? model.GetChainage(measured.along) : ValueC()},
         {DeltaHtStart, measured.aboveStart},
         {DesignSlope, slope.grade},
         {DesignHingeH, slope.hingeOffset},
         {DesignHingeV, slope.hingeHeight},
         {MeasuredHDHinge, fromHinge},
         {MeasHtDiffHinge, Difference(heightOffset, slope.hingeHeight)},
         {MeasuredSlope, measured.slope.grade},
         {MeasuredSDHinge, measured.slope.distance},
         {DeltaHtSlope, measured.slope.cutFill}});
    PutCutOrFill(MeasuredCutFill, measured.slope.cutFill);
    PutCutOrFill(SlopeCutFill, measured.slope.cutFill);
}

WBL::ApplicationRunC MakeRun(RunTypeT type, std::function<void(SettingsRecordT&)> fill)
{
    return {L"ApplRefLine", type, GetVersion().getVersionAsInt(), [fill = std::move(fill)](ODM::DbApplicationC& run) {
                SettingsRecordT record;
                record.AttachApplSettings(&run);
                fill(record);
            }};
}

WBL::ApplicationRunC MakeRun(RunTypeT type, RefLineModelC& model)
{
    return MakeRun(type, [model = UTL::RefPtrC<RefLineModelC>(&model)](SettingsRecordT& record) {
        WriteSettings(record, *model);
    });
}

void RunLogC::Add(ConfigModelC& config, const ODM::DbApplicationRefC& run)
{
    if (m_oRun != run)
        Complete(config);
    m_oRun = run;
    config.UpdateLogfile(ABL::AppSystemInfoC::GetMeasJobDatabase(true), run);
}

void RunLogC::Complete(ConfigModelC& config)
{
    if (const auto run = std::exchange(m_oRun, {}); !run.IsNull())
        config.CompleteLogfile(ABL::AppSystemInfoC::GetMeasJobDatabase(true), run);
}

StringC GetPointId(const ODM::DbTechnicalPointRefC& point)
{
    StringC id;
    const auto read = [&] {
        if (!(point->GetStatus() & ODM::DbTechnicalPointC::TPS_Deleted))
            id = point->GetAbstractPoint()->GetPointId();
        return true;
    };
    if (point.IsInDB())
        ABL::TransactionManagerC::RunRead(read);
    return id;
}
} // namespace REF
