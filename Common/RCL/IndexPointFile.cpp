#include "Common/RCL/IndexPointFile.h"

#include "Common/RCL/FileHandling.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbJob.h"
#include "Jobstore/DbTransaction.h"
#include "Shapecalc/Stream.h"

#include <cstdio>
#include <fstream>
#include <numbers>

namespace RCL {
using GMP::Stream::Put;
using GMP::Stream::Take;
using GMP::Stream::TakeAll;

namespace {
constexpr std::int32_t VERSION = 10;
constexpr std::size_t HEADER_SIZE = 28, ENTRY_SIZE = 52, HZ_SIZE = 56, PERIMETER_SIZE = 16, VT_SIZE = 64;
constexpr unsigned long POLYLINES_3D = 32; // the job's mask for three-dimensional polylines

// A checksum that sees every bit and its place
class SumC {
public:
    void Add(std::uint64_t value)
    {
        m_uSum = (m_uSum ^ value) * 0x9E3779B97F4A7C15;
        m_uSum ^= m_uSum >> 29;
    }
    void Add(double value) { Add(std::bit_cast<std::uint64_t>(value)); }
    void Add(std::span<const std::byte> data)
    {
        std::uint64_t word = 0;
        for (; data.size() >= sizeof word; data = data.subspan(sizeof word)) {
            std::memcpy(&word, data.data(), sizeof word);
            Add(word);
        }
        word = data.size() + 1;
        std::memcpy(reinterpret_cast<std::byte*>(&word) + 1, data.data(), data.size());
        Add(word);
    }
    std::uint64_t Get() const { return m_uSum; }

private:
    std::uint64_t m_uSum = 0x243F6A8885A308D3;
};

std::uint64_t GetSum(std::span<const std::byte> data)
{
    SumC sum;
    sum.Add(data);
    return sum.Get();
}

// What the index points depend on. Two alignments with the same elements have the same sum.
std::uint64_t GetSum(const GMP::Polyline3DC& polyline, bool absoluteX, std::uint32_t elements)
{
    SumC sum;
    sum.Add(std::uint64_t(elements) * 2 + absoluteX);
    for (const auto& alignment : {polyline.GetHorizontalAlignment(), polyline.GetVerticalAlignment()}) {
        for (unsigned p = 0; p < alignment->GetPathCount(); ++p) {
            const GMP::PathC& path = *alignment->GetPath(p);
            sum.Add(std::uint64_t(path.GetSegmentCount()));
            GMP::RefCountPtrC<GMP::SegmentC> segment;
            for (unsigned i = 0; path.GetSegment(i, segment) == 0; ++i) {
                // Ends, length and side tell the shape; a chain of chords has more to tell.
                const bool bChain = segment->GetGeometryType() == GMP::SegmentC::GT_MULTIPOINT_CURVE;
                for (const double value :
                     {segment->GetFromPoint().GetX(), segment->GetFromPoint().GetY(), segment->GetToPoint().GetX(),
                      segment->GetToPoint().GetY(), segment->GetLength(),
                      bChain ? segment->GetSweptArea() : std::copysign(1.0, segment->GetTurn())})
                    sum.Add(value);
            }
        }
    }
    return sum.Get();
}

struct EntryC {
    std::int32_t id = 0;
    std::array<char16_t, 16> name{};
    std::int32_t offset = 0;
    std::int32_t hz = 0;
    std::int32_t perimeter = 0;
    std::int32_t vt = 0;

    // Too large for any file when a count is negative
    std::uint64_t GetSize() const
    {
        return HZ_SIZE * std::uint64_t(std::uint32_t(hz)) + PERIMETER_SIZE * std::uint64_t(std::uint32_t(perimeter)) +
               VT_SIZE * std::uint64_t(std::uint32_t(vt));
    }
};

void PutEntry(std::vector<std::byte>& out, const EntryC& entry)
{
    Put(out, entry.id);
    for (const char16_t unit : entry.name)
        Put(out, static_cast<std::uint16_t>(unit));
    for (const std::int32_t value : {entry.offset, entry.hz, entry.perimeter, entry.vt})
        Put(out, value);
}

EntryC TakeEntry(std::span<const std::byte>& in)
{
    EntryC entry;
    Take(in, entry.id);
    for (char16_t& unit : entry.name) {
        std::uint16_t value = 0;
        Take(in, value);
        unit = value;
    }
    TakeAll(in, entry.offset, entry.hz, entry.perimeter, entry.vt);
    return entry;
}

std::vector<std::byte> PackPoints(const IndexPointListC& points)
{
    std::vector<std::byte> out;
    out.reserve(HZ_SIZE * points.hz.size() + PERIMETER_SIZE * points.perimeter.size() + VT_SIZE * points.vt.size());
    const auto putPosition = [&](const IndexPointC& p) {
        for (const std::int32_t value : {p.pathIndex, p.segmentIndex, p.subSegmentIndex})
            Put(out, value);
        for (const double value : {p.pathStart, p.segmentStart, p.subSegmentStart})
            Put(out, value);
        Put(out, static_cast<std::int32_t>(p.extStatus));
    };
    for (const IndexPointHzC& point : points.hz) {
        Put(out, point.x);
        Put(out, point.y);
        putPosition(point);
    }
    for (const PerimeterPointC& point : points.perimeter) {
        Put(out, point.x);
        Put(out, point.y);
    }
    for (const IndexPointVtC& point : points.vt) {
        putPosition(point);
        for (const double value : {point.pathStartX, point.segmentStartX, point.subSegmentStartX})
            Put(out, value);
    }
    return out;
}

IndexPointListC UnpackPoints(std::span<const std::byte> in, const EntryC& entry)
{
    const auto takePosition = [&](IndexPointC& p) {
        std::int32_t status = 0;
        TakeAll(in, p.pathIndex, p.segmentIndex, p.subSegmentIndex, p.pathStart, p.segmentStart, p.subSegmentStart,
                status);
        p.extStatus = static_cast<ExtStatusT>(status);
    };
    IndexPointListC points;
    points.hz.resize(entry.hz);
    for (IndexPointHzC& point : points.hz) {
        TakeAll(in, point.x, point.y);
        takePosition(point);
    }
    points.perimeter.resize(entry.perimeter);
    for (PerimeterPointC& point : points.perimeter)
        TakeAll(in, point.x, point.y);
    points.vt.resize(entry.vt);
    for (IndexPointVtC& point : points.vt) {
        takePosition(point);
        TakeAll(in, point.pathStartX, point.segmentStartX, point.subSegmentStartX);
    }
    return points;
}

// The file as far as it can be judged without the data of the stringlines
class ReaderC {
public:
    struct LineC {
        EntryC entry;
        std::uint64_t dataSum = 0;
        std::uint64_t geometrySum = 0;
    };

    explicit ReaderC(const std::string& name) : m_oFile(name, std::ios::binary | std::ios::ate)
    {
        const auto size = static_cast<std::uint64_t>(std::max<std::streamoff>(m_oFile.tellg(), 0));
        auto data = ReadBytes(0, size < HEADER_SIZE ? 0 : HEADER_SIZE);
        std::span<const std::byte> in(data);
        std::int32_t version = 0;
        double angle = 0;
        std::uint32_t count = 0;
        if (!TakeAll(in, creationTime, version, elements, angle, count) || version != VERSION ||
            angle != std::numbers::pi / 2 || count > size / ENTRY_SIZE)
            return;
        const std::uint64_t trailerSize = 16 * std::uint64_t(count) + 8;
        const auto directory = ReadBytes(HEADER_SIZE, ENTRY_SIZE * count);
        const auto trailer = ReadBytes(size - trailerSize, trailerSize);
        if (directory.size() != ENTRY_SIZE * count || trailer.size() != trailerSize)
            return;
        data.insert(data.end(), directory.begin(), directory.end());
        data.insert(data.end(), trailer.begin(), trailer.end() - 8);
        std::span<const std::byte> entries(directory), sums(trailer);
        std::uint64_t place = HEADER_SIZE + directory.size(), sum = 0;
        std::vector<LineC> found(count);
        for (LineC& line : found) {
            line.entry = TakeEntry(entries);
            TakeAll(sums, line.dataSum, line.geometrySum);
            if (std::uint64_t(std::uint32_t(line.entry.offset)) != place || line.entry.GetSize() > size)
                return;
            place += line.entry.GetSize();
        }
        Take(sums, sum);
        if (place + trailerSize != size || sum != GetSum(data))
            return;
        lines = std::move(found);
        isValid = true;
    }

    // Empty when the data are damaged
    std::optional<IndexPointListC> ReadPoints(const LineC& line)
    {
        const auto data = ReadBytes(line.entry.offset, line.entry.GetSize());
        if (data.size() != line.entry.GetSize() || GetSum(data) != line.dataSum)
            return std::nullopt;
        return UnpackPoints(data, line.entry);
    }

    bool isValid = false;
    double creationTime = 0;
    std::uint32_t elements = 0;
    std::vector<LineC> lines;

private:
    std::vector<std::byte> ReadBytes(std::uint64_t offset, std::uint64_t size)
    {
        std::vector<std::byte> data(size);
        m_oFile.seekg(static_cast<std::streamoff>(offset));
        if (!m_oFile.read(reinterpret_cast<char*>(data.data()), static_cast<std::streamsize>(size)))
            data.clear();
        return data;
    }
    std::ifstream m_oFile;
};

// NaN, which no file has, when the job does not tell
double GetCreationTime(const ODM::DbDatabaseC& database)
{
    const ODM::DbJobRefC job = database.GetJobObject();
    return job.IsNull() ? GMP::GetQuietNAN4Double() : job->GetCreationTime();
}

// Whether the profile of a feature counts its gaps: when its paths have stations of their own
bool HasPathStations(const ODM::DbDatabaseC& database, const ODM::DbFeatureRefC& feature)
{
    ODM::DbRoadPathStationC key;
    key.SetFeature(feature);
    ODM::DbRoadPathStationIteratorC it;
    return ODM::DbRoadPathStationExtentC(&database).Find(it, key, {ODM::SO_Ascending, 1}, ODM::CT_GreaterEqual) &&
           it.GetElement()->GetFeature().IsEqual(feature);
}
} // namespace

IndexPointFileC::IndexPointFileC(ODM::DbDatabaseC* database, const std::string& folder, std::uint32_t elements)
    : m_poDatabase(database),
      m_strFolder(folder),
      m_strName(database ? database->GetDBName() : ""),
      m_uElements(elements)
{}

bool IndexPointFileC::IsValid() const
{
    if (!m_poDatabase || m_strFolder.empty())
        return false;
    ReaderC reader(GetFileName());
    if (!reader.isValid || reader.elements != m_uElements)
        return false;
    ODM::DbTransactionC transaction;
    transaction.Begin(false, true);
    const auto ids = ODM::DbFeatureExtentC(m_poDatabase).GetUniqueIds(ODM::DbFeatureGeometryTypeFilterC(POLYLINES_3D));
    return reader.creationTime == GetCreationTime(*m_poDatabase) &&
           std::equal(
               ids.begin(), ids.end(), reader.lines.begin(), reader.lines.end(),
               [](unsigned long id, const auto& line) { return static_cast<std::int32_t>(id) == line.entry.id; }) &&
           std::all_of(reader.lines.begin(), reader.lines.end(),
                       [&](const auto& line) { return reader.ReadPoints(line).has_value(); });
}

void IndexPointFileC::EmptyTemporaryFolder() const
{
    FileI* files = RCL_GetFileHandling();
    if (!files)
        return;
    std::vector<std::string> names;
    for (bool bMore = files->FindFirst((GetTemporaryFolder() + "/*.*").c_str()); bMore; bMore = files->FindNext())
        names.emplace_back(files->GetFileName());
    files->FindClose();
    for (const std::string& name : names)
        files->DeleteFile((GetTemporaryFolder() + "/" + name).c_str());
}

bool IndexPointFileC::Build() const
{
    if (!m_poDatabase || m_strFolder.empty())
        return false;
    std::vector<EntryC> entries;
    std::vector<std::byte> data, trailer;
    double creationTime = 0;
    {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        creationTime = GetCreationTime(*m_poDatabase);
        for (const ODM::DbFeatureRefC& feature :
             ODM::DbFeatureExtentC(m_poDatabase).Select(ODM::DbFeatureGeometryTypeFilterC(POLYLINES_3D)))
        {
            // Those that are no stringlines have no points, but they count.
            EntryC entry;
            entry.id = static_cast<std::int32_t>(feature->GetUniqueId());
            const std::wstring& name = feature->GetFeatureId();
            std::copy_n(name.begin(), std::min(name.size(), entry.name.size() - 1), entry.name.begin());
            IndexPointListC points;
            std::uint64_t geometrySum = 0;
            if (const auto polyline = feature->GetGeometry().Cast<GMP::Polyline3DC>()) {
                const bool bAbsoluteX = HasPathStations(*m_poDatabase, feature);
                points = BuildIndexPoints(*polyline, bAbsoluteX, m_uElements);
                geometrySum = GetSum(*polyline, bAbsoluteX, m_uElements);
            }
            entry.hz = static_cast<std::int32_t>(points.hz.size());
            entry.perimeter = static_cast<std::int32_t>(points.perimeter.size());
            entry.vt = static_cast<std::int32_t>(points.vt.size());
            const auto packed = PackPoints(points);
            data.insert(data.end(), packed.begin(), packed.end());
            Put(trailer, GetSum(packed));
            Put(trailer, geometrySum);
            entries.push_back(entry);
        }
    }
    std::vector<std::byte> head;
    Put(head, creationTime);
    Put(head, VERSION);
    Put(head, m_uElements);
    Put(head, std::numbers::pi / 2);
    Put(head, static_cast<std::uint32_t>(entries.size()));
    std::uint64_t place = HEADER_SIZE + ENTRY_SIZE * entries.size();
    for (EntryC& entry : entries) {
        entry.offset = static_cast<std::int32_t>(place);
        place += entry.GetSize();
        PutEntry(head, entry);
    }
    if (place > std::numeric_limits<std::int32_t>::max())
        return false;
    std::vector<std::byte> judged = head;
    judged.insert(judged.end(), trailer.begin(), trailer.end());
    Put(trailer, GetSum(judged));

    FileI* files = RCL_GetFileHandling();
    if (files)
        files->CreateDirectory(GetTemporaryFolder().c_str());
    EmptyTemporaryFolder();
    const std::string temporary = GetTemporaryFolder() + "/" + m_strName + ".X30";
    std::ofstream file(temporary, std::ios::binary);
    for (const auto* part : {&head, &data, &trailer})
        file.write(reinterpret_cast<const char*>(part->data()), static_cast<std::streamsize>(part->size()));
    file.close();
    const bool bDone = file && std::rename(temporary.c_str(), GetFileName().c_str()) == 0;
    EmptyTemporaryFolder();
    if (files)
        files->RemoveDirectory(GetTemporaryFolder().c_str());
    return bDone;
}

std::optional<IndexPointListC> IndexPointFileC::Read(unsigned long id, const GMP::Polyline3DC& polyline,
                                                     bool absoluteX) const
{
    if (!m_poDatabase || m_strFolder.empty())
        return std::nullopt;
    ReaderC reader(GetFileName());
    for (const auto& line : reader.lines) {
        if (line.entry.id != static_cast<std::int32_t>(id))
            continue;
        if (line.geometrySum == GetSum(polyline, absoluteX, reader.elements))
            return reader.ReadPoints(line);
        std::remove(GetFileName().c_str());
        break;
    }
    return std::nullopt;
}

bool IndexPointHelperC::CreateIndexPointList(ODM::DbDatabaseC* database, const char* folder) const
{
    const IndexPointFileC file(database, folder ? folder : "", m_uElements);
    return file.IsValid() || file.Build();
}

bool IndexPointHelperC::IsIndexPointListCreated(ODM::DbDatabaseC* database, const char* folder) const
{
    return IndexPointFileC(database, folder ? folder : "", m_uElements).IsValid();
}
} // namespace RCL
