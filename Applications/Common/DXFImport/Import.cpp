#include "Applications/Common/DXFImport/Import.h"

#include "Appframe/Jobs/DBCommonFunctions.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbPoint.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"
#include "Shapecalc/Polycurve.h"

#include <fstream>

namespace DXF {
namespace {
using ABL::DBCommonFunctionsC;
using SDI::PositionC;
using CodeT = ODM::DbCodeDescriptorC;

constexpr std::size_t MAX_CODE = 15;

// Writes inside the caller's transactions.
class JobWriterC {
public:
    JobWriterC(ODM::DbDatabaseC& job, const SettingsT& settings) : m_oJob(job), m_oSettings(settings) {}

    CountsT GetCounts() const { return m_oCounts; }

    // Answers how much that was, in points.
    unsigned long Write(const EntityT& entity)
    {
        if (entity.kind == EntityT::KindT::Line) {
            WriteFeature(entity);
            return entity.segments.size() + 1;
        }
        entity.kind == EntityT::KindT::Insert ? WriteInsert(entity) : void(WritePoint(entity.place, entity.layer));
        return 1;
    }

    void ReadLastIds()
    {
        const auto attachment = FindAttachment();
        const DbJobAccessor last(attachment.IsNull() ? nullptr : attachment->GetGenericResult(DbJobAccessor::NAME));
        m_ulLastPoint = last.LastPointId;
        m_ulLastBlock = last.LastBlockId;
        m_ulLastLine = last.LastLineId;
    }

    void WriteLastIds()
    {
        auto attachment = FindAttachment();
        if (attachment.IsNull()) {
            attachment = ODM::DbJobAttachmentC::CreateJobAttachment(&m_oJob);
            attachment->SetIdentifier(UTL::FromUtf8(DbJobAccessor::NAME));
            attachment->SetKind(ODM::DbJobAttachmentC::JA_Application);
        }
        DbJobAccessor last(attachment->GetGenericResult(DbJobAccessor::NAME));
        last.LastPointId = m_ulLastPoint;
        last.LastBlockId = m_ulLastBlock;
        last.LastLineId = m_ulLastLine;
    }

private:
    ODM::DbJobAttachmentRefC FindAttachment() const
    {
        for (const auto& attachment : ODM::DbJobAttachmentExtentC(&m_oJob).SetupIterator()) {
            if (attachment->GetIdentifier() == UTL::FromUtf8(DbJobAccessor::NAME) &&
                attachment->GetKind() == ODM::DbJobAttachmentC::JA_Application)
                return attachment;
        }
        return {};
    }

    static StringC NextId(const StringC& prefix, unsigned long& last, const auto& isTaken)
    {
        while (isTaken(prefix + std::to_wstring(++last))) {
        }
        return prefix + std::to_wstring(last);
    }

    StringC NextPointId(const StringC& prefix, unsigned long& last) const
    {
        return NextId(prefix, last, [this](const StringC& id) {
            return ODM::DbTechnicalPointExtentC(&m_oJob).ExistsElement(
                ODM::DbTechPointIdFilterC(id) && ODM::DbTechPointStatusFilterC(0, ODM::DbTechnicalPointC::TPS_Deleted));
        });
    }

    StringC NextLineId()
    {
        return NextId(m_oSettings.m_strLinePrefix, m_ulLastLine, [this](const StringC& id) {
            return !DBCommonFunctionsC::CheckIfFeatureExistsRef(id, &m_oJob, false).IsNull();
        });
    }

    ODM::DbCodeGroupRefC GetGroup(const StringC& name)
    {
        constexpr long BY_NAME = 1;
        ODM::DbCodeGroupC group;
        group.SetName(name);
        ODM::DbCodeGroupIteratorC found;
        return ODM::DbCodeGroupExtentC(&m_oJob).Find(found, group, {ODM::SO_Ascending, BY_NAME})
                   ? found.GetElement()
                   : ODM::DbCodeGroupC::CreateCodeGroup(&m_oJob, &group);
    }

    // A code that the job has stays as it is.
    ODM::DbCodeDescriptorRefC GetCode(const StringC& name, CodeT::IntendedUseKindT use, const StringC& layer,
                                      const wchar_t* description = L"DXF Layer")
    {
        const StringC id = name.substr(0, MAX_CODE);
        auto& code = m_aoCodes[{id, use}];
        if (code.IsNull())
            code = DBCommonFunctionsC::GetCode(id, use, false, &m_oJob, false);
        if (!code.IsNull())
            return code;
        code = CodeT::CreateCodeDescriptor(&m_oJob);
        code->SetCodeId(id);
        code->SetDescription(description);
        code->SetIntendedUse(use);
        code->SetLastModificationTime(m_dTime);
        code->SetLastUsageTime(m_dTime);
        code->SetCodeGroup(GetGroup(layer.substr(0, MAX_CODE)));
        return code;
    }

    static void SetCode(const ODM::DbRefAnyC& owner, const ODM::DbCodeDescriptorRefC& code)
    {
        ODM::DbCodeInstanceC::CreateCodeInstance(owner)->SetDescriptor(code);
    }

    static PositionC GetPosition(const VertexC& place)
    {
        const bool hasHeight = !std::isnan(place.GetZ());
        PositionC position(hasHeight ? SDI::LOCAL_GRID : SDI::LOCAL_GRID_2D,
                           {place.GetY(), place.GetX(), hasHeight ? place.GetZ() : 0});
        position.SetCoordinateClass(PositionC::CC_Control);
        position.SetCoordinateSubClass(hasHeight ? PositionC::CSC_PositionAndHeight : PositionC::CSC_PositionOnly);
        position.SetCoordinateSourcePos(PositionC::CS_DxfImport);
        position.SetCoordinateSourceHgt(hasHeight ? PositionC::CS_DxfImport : PositionC::CS_None);
        position.SetInstrumentGroup(PositionC::IG_Gnss);
        return position;
    }

    // Answers its unique id.
    unsigned long CreatePoint(const StringC& id, const VertexC& place, const ODM::DbCodeDescriptorRefC& code)
    {
        const ODM::DbAbstractPointRefC owner = ODM::DbAbstractPointC::CreateAbstractPoint(&m_oJob);
        owner->SetPointId(id);
        auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&m_oJob);
        point->SetAbstractPoint(owner);
        point->SetPosition(GetPosition(place));
        point->SetTimeStamp(m_dTime);
        SetCode(owner, code);
        return point->GetUniqueId();
    }

    unsigned long WritePoint(const VertexC& place, const StringC& layer)
    {
        ++m_oCounts.points;
        return CreatePoint(NextPointId(m_oSettings.m_strPointPrefix, m_ulLastPoint), place,
                           GetCode(layer, CodeT::IU_PointCode, layer));
    }

    void WriteInsert(const EntityT& insert)
    {
        ++m_oCounts.blocks;
        const StringC& name = insert.block.empty() ? insert.layer : insert.block;
        CreatePoint(NextPointId(m_oSettings.m_strBlockPrefix, m_ulLastBlock), insert.place,
                    GetCode(name, CodeT::IU_PointCode, insert.layer, L"DXF Block"));
    }

    // Segments that meet share their point.
    void WriteVertexPoints(const EntityT& line, SegmentsT& segments)
    {
        const unsigned long first = WritePoint(segments.front().from, line.layer);
        unsigned long last = first;
        for (auto& segment : segments) {
            segment.from.SetID(last);
            last = line.isClosed && &segment == &segments.back() ? first : WritePoint(segment.to, line.layer);
            segment.to.SetID(last);
        }
    }

    static GMP::RefCountPtrC<GMP::Polyline2DC> MakePolyline(const SegmentsT& segments)
    {
        constexpr double TOLERANCE = 0.001;
        using GMP::Point3DC;
        const auto crs = GetPosition(segments.front().from).GetCRS();
        const auto polyline = UTL::MakeRef<GMP::Polyline2DC>();
        for (const auto& [from, to, centre, isClockwise] : segments) {
            GMP::CircularArcC arc;
            if (arc.Create(Point3DC(from), Point3DC(to), Point3DC(centre), isClockwise, TOLERANCE) == 0)
                polyline->AddSegment(arc);
            else
                polyline->AddSegment(GMP::LineC(Point3DC(from), Point3DC(to)));
        }
        polyline->SetSpatialReference(
            UTL::MakeRef<GMP::UnknownCoordinateSystemC>(crs.GetSystemKind(), crs.GetDatumKind(), crs.GetHeightKind()));
        return polyline;
    }

    void WriteFeature(const EntityT& line)
    {
        SegmentsT segments = line.segments;
        if (m_oSettings.m_bVertexPoints)
            WriteVertexPoints(line, segments);
        const bool isStraight = std::ranges::all_of(segments, [](auto& segment) { return segment.centre.IsEmpty(); });
        const StringC id = NextLineId();
        const auto code = GetCode(line.layer, CodeT::IU_LineCode, line.layer);
        SDI::DisplayAttributesC display;
        display.SetColour(line.colour);

        auto* const feature = ODM::DbFeatureC::CreateFeature(&m_oJob);
        feature->SetFeatureId(id);
        feature->SetCreationTime(m_dTime);
        feature->SetModificationTime(m_dTime);
        if (m_oSettings.m_bVertexPoints && isStraight)
            feature->ModifyStatus(ODM::DbFeatureC::FS_VertexPoints, 0);
        feature->SetStoredPointKind(1);
        feature->SetDisplayAttributes(display);
        feature->SetGeometry(MakePolyline(segments));
        SetCode(ODM::DbFeatureRefC(feature), code);
        ++m_oCounts.lines;
    }

    ODM::DbDatabaseC& m_oJob;
    const SettingsT& m_oSettings;
    const double m_dTime = GUI::EditTimeCtrlC::GetActualTime();
    std::map<std::pair<StringC, CodeT::IntendedUseKindT>, ODM::DbCodeDescriptorRefC> m_aoCodes;
    unsigned long m_ulLastPoint = 0, m_ulLastBlock = 0, m_ulLastLine = 0;
    CountsT m_oCounts;
};

unsigned long ParseFile(const std::filesystem::path& path, const SettingsT& settings, const ReceiverT& receiver)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw EXP::FailureT{EXP::FailureT::File};
    try {
        return ReadDrawing(file, settings, receiver);
    } catch (const std::ios::failure&) {
        throw EXP::FailureT{EXP::FailureT::File};
    }
}
} // namespace

CountsT Import(const std::filesystem::path& path, const SettingsT& settings, ODM::DbDatabaseC& job, EXP::RunC& run)
{
    run.CheckFreeSpace();
    std::error_code error;
    const std::uint64_t size = std::filesystem::file_size(path, error);
    if (error || size == 0)
        throw EXP::FailureT{EXP::FailureT::File};
    ParseFile(path, settings, {.poll = [&](std::uint64_t) { run.Step(); }});

    JobWriterC writer(job, settings);
    run.BeginWriting([&] { writer.WriteLastIds(); });
    writer.ReadLastIds();
    const auto passedOver = ParseFile(path, settings,
                                      {.take =
                                           [&](const EntityT& entity) {
                                               run.AddUnits(writer.Write(entity));
                                               run.Step();
                                           },
                                       .poll =
                                           [&](std::uint64_t bytes) {
                                               run.SetProgress(bytes, size);
                                               run.Step();
                                           }});
    run.End();
    run.SetProgress(size, size);
    CountsT counts = writer.GetCounts();
    counts.passedOver = passedOver;
    return counts;
}
} // namespace DXF
