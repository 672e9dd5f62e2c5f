#include "Common/LineToolkit/Geometry/QzfRoadFile.h"

#include "Baselink/Files/File.h"
#include "Shapecalc/Parabola2.h"
#include "Shapecalc/Spiral.h"

#include <charconv>

namespace GTK {
namespace {
using GMP::Point3DC;

constexpr std::size_t LONGEST_LINE = 1023, LONGEST_DATA = 51, LONGEST_NAME = 17;
constexpr double US_FOOT = 0.3048006096015289;

enum WordT {
    WI_Station = 11,
    WI_Name = 41,
    WI_FileKind = 42,
    WI_Layout = 43,
    WI_Element = 71,
    WI_Radius = 72,
    WI_Section = 73,
    WI_SecondRadius = 74,
    WI_Easting = 81,
    WI_Northing = 82,
    WI_Height = 83
};

// The words of one line. What is missing or means nothing is thrown as the fault of a record.
class LineC {
public:
    LineC(std::string_view text, long number) : m_strText(text), m_lNumber(number) {}

    [[noreturn]] void Fail(QzfFaultT::KindT kind) const { throw QzfFaultT{kind, m_lNumber}; }

    bool Has(int index) const { return !Find(index).empty(); }

    // Without sign and leading zeros
    std::string_view GetText(WordT index) const
    {
        const auto data = GetData(index);
        return data.substr(std::min(data.find_first_not_of("+0"), data.size()));
    }

    // In metres. Stations and radii have the decimals of the coordinates.
    double GetLength(WordT index) const
    {
        const char unit = GetUnit(), decimals = index >= WI_Easting ? GetWord(index)[UNIT] : unit;
        auto data = GetData(index);
        data.remove_prefix(data.starts_with('+'));
        double number = NAN;
        const auto* const end = data.data() + data.size();
        if (std::from_chars(data.data(), end, number, std::chars_format::fixed).ptr != end || !std::isfinite(number) ||
            std::isnan(GetDivisor(unit) + GetDivisor(decimals)))
            Fail(QzfFaultT::Record);
        return number / GetDivisor(decimals) * (unit == '1' || unit == '7' ? US_FOOT : 1);
    }

private:
    static constexpr std::size_t UNIT = 5, DATA = 6; // places in a word

    static double GetDivisor(char unit)
    {
        return unit == '0' || unit == '1' ? 1e3 : unit == '6' || unit == '7' ? 1e4 : unit == '8' ? 1e5 : NAN;
    }

    // From the word to the end of the line
    std::string_view Find(int index) const
    {
        const bool isWide = m_strText.starts_with('*');
        for (std::size_t at = isWide; at + DATA < m_strText.size(); at += isWide ? 24 : 16)
            if (m_strText.substr(at).starts_with(std::to_string(index)))
                return m_strText.substr(at);
        return {};
    }

    std::string_view GetWord(WordT index) const
    {
        if (!Has(index) || m_strText.size() > LONGEST_LINE)
            Fail(QzfFaultT::Record);
        return Find(index);
    }

    std::string_view GetData(WordT index) const
    {
        const auto rest = GetWord(index).substr(DATA), data = rest.substr(0, rest.find(' '));
        if (data.size() > LONGEST_DATA)
            Fail(QzfFaultT::Record);
        return data;
    }

    char GetUnit() const
    {
        for (const int index : {81, 82, 83, 35, 36})
            if (Has(index))
                return Find(index)[UNIT];
        return '.';
    }

    std::string_view m_strText;
    long m_lNumber;
};

struct RecordT {
    std::string_view keyword;
    double station;
    Point3DC point;
    double first = 0;
    double second = 0;
};

template <class ElementT, class... Args>
SegmentPtrT Make(const Args&... args)
{
    const auto element = UTL::MakeRef<ElementT>();
    return element->Create(args...) == 0 ? element : nullptr;
}

void CheckKeyword(const LineC& line, std::initializer_list<std::string_view> keywords)
{
    if (std::ranges::find(keywords, line.GetText(WI_Element)) == keywords.end())
        line.Fail(QzfFaultT::Record);
}

RecordT ReadPlanRecord(const LineC& line)
{
    CheckKeyword(line, {"STRAIGHT", "CURVE", "SPIRIN", "SPIROUT", "CURVEIN", "CURVEOUT", "EOP"});
    if (!line.Has(WI_Radius) || !line.Has(WI_Section))
        line.Fail(QzfFaultT::Record);
    const auto keyword = line.GetText(WI_Element);
    return {keyword,
            line.GetLength(WI_Station),
            {line.GetLength(WI_Easting), line.GetLength(WI_Northing)},
            keyword == "STRAIGHT" || keyword == "EOP" ? 0 : line.GetLength(WI_Radius), // theirs may hold any text
            keyword == "CURVEIN" || keyword == "CURVEOUT" ? line.GetLength(WI_SecondRadius) : 0};
}

SegmentPtrT MakePlanElement(const RecordT& record, const RecordT& next)
{
    const auto& [keyword, station, from, a, b] = record;
    const Point3DC& to = next.point;
    const double length = next.station - station;
    const bool clockwise = a >= 0;
    if (keyword == "STRAIGHT")
        return Make<GMP::LineC>(from, to);
    if (keyword == "CURVE")
        return Make<GMP::CircularArcC>(from, to, std::abs(a), clockwise);
    const auto spiral = UTL::MakeRef<GMP::ClothoidC>();
    if (keyword == "SPIRIN")
        spiral->CreateEntry(from, to, a * a / length, length, clockwise);
    else if (keyword == "SPIROUT")
        spiral->CreateExit(from, to, a * a / length, length, clockwise);
    else if (keyword == "CURVEIN")
        spiral->CreateEntry(from, to, std::abs(a), std::abs(b), length, clockwise);
    else if (keyword == "CURVEOUT")
        spiral->CreateExit(from, to, std::abs(a), std::abs(b), length, clockwise);
    return spiral->IsEmpty() ? nullptr : spiral;
}

RecordT ReadProfileRecord(const LineC& line, double startChainage)
{
    CheckKeyword(line, {"STRAIGHT", "CURVE", "PARABOLA", "EOP"});
    const auto keyword = line.GetText(WI_Element);
    const double station = line.GetLength(WI_Station);
    return {keyword,
            station,
            {station - startChainage, line.GetLength(WI_Height)},
            keyword == "CURVE" || keyword == "PARABOLA" ? line.GetLength(WI_Radius) : 0};
}

SegmentPtrT MakeProfileElement(const RecordT& record, const RecordT& next)
{
    if (record.keyword == "STRAIGHT")
        return Make<GMP::LineC>(record.point, next.point);
    if (record.keyword == "CURVE")
        return Make<GMP::CircularArcC>(record.point, next.point, std::abs(record.first), record.first <= 0);
    return record.keyword == "PARABOLA" ? Make<GMP::Parabola2C>(record.point, next.point, record.first) : nullptr;
}

// Up to the first empty one
std::vector<LineC> SplitLines(std::string_view text)
{
    std::vector<LineC> lines;
    for (std::size_t end = 0; (end = std::min(text.find_first_of("\r\n"), text.size())) > 0;) {
        lines.emplace_back(text.substr(0, end), static_cast<long>(lines.size() + 1));
        text.remove_prefix(std::min(end + (text.substr(end).starts_with("\r\n") ? 2 : 1), text.size()));
    }
    return lines;
}

bool IsHeader(const LineC& line, std::string_view kind)
{
    return line.Has(WI_Name) && line.Has(WI_FileKind) && line.Has(WI_Layout) && line.GetText(WI_FileKind) == kind &&
           line.GetText(WI_Layout) == "STACOORD";
}

std::optional<QzfFaultT> Read(const std::filesystem::path& path, std::string_view kind, GtkReference2DC& chain,
                              const std::function<RecordT(const LineC&)>& readRecord,
                              SegmentPtrT makeElement(const RecordT&, const RecordT&))
try {
    constexpr char END_MARK = 26;
    std::string text;
    if (!BSS::BIO::LoadFile(path, text))
        return QzfFaultT{QzfFaultT::NotOpened};
    std::erase(text, END_MARK);
    const std::vector<LineC> lines = SplitLines(text);
    if (lines.empty() || !IsHeader(lines[0], kind))
        return QzfFaultT{QzfFaultT::Header, 1};
    GtkReference2DC read = chain;
    read.SetName(UTL::AsciiToUnicode(lines[0].GetText(WI_Name).substr(0, LONGEST_NAME)));
    std::optional<RecordT> before;
    for (const LineC& line : std::span(lines).subspan(1)) {
        const RecordT record = readRecord(line);
        const auto element = before && record.station > before->station ? makeElement(*before, record) : nullptr;
        if (!before)
            read.SetStartChainage(record.station);
        else if (!element || element->GetLength() < TOLERANCE || read.GetSegmentCount() == read.MAX_ELEMENTS ||
                 !read.AddSegment(*element))
            line.Fail(QzfFaultT::Element);
        before = record;
    }
    chain = read;
    return std::nullopt;
} catch (const QzfFaultT& fault) {
    return fault;
}
} // namespace

std::optional<QzfFaultT> ReadQzfAlignment(const std::filesystem::path& path, GtkReference2DC& plan)
{
    return Read(path, "HZALIGNM", plan, ReadPlanRecord, MakePlanElement);
}

std::optional<QzfFaultT> ReadQzfProfile(const std::filesystem::path& path, double startChainage,
                                        GtkReference2DC& profile)
{
    const auto readRecord = [=](const LineC& line) { return ReadProfileRecord(line, startChainage); };
    return Read(path, "VALIGNM", profile, readRecord, MakeProfileElement);
}
} // namespace GTK
