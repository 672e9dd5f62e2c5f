#include "Unitswap/GridModel.h"

#include "Toolbox/Text.h"
#include "Unitswap/Error.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>

namespace CVT {
namespace {
constexpr std::size_t MAX_VALUES = 20'000'000;
constexpr std::size_t MAX_CHARACTERS = 32; // of one value with the blanks around it
constexpr float NO_VALUE = -9999;

bool IsBlank(char c)
{
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}
} // namespace

class GridReaderC {
public:
    explicit GridReaderC(const std::string& path) : m_oFile(path, std::ios::binary) {}

    // Null when the file is not a complete grid.
    std::shared_ptr<const GridModelC> Read()
    {
        auto grid = std::make_shared<GridModelC>();
        if (!ReadHeader(*grid) || !ReadValues(*grid))
            return nullptr;
        return grid;
    }

private:
    // The rest of the next line when it begins with the word.
    std::optional<std::istringstream> ReadLine(const std::string& word)
    {
        std::string line;
        line.resize(256);
        m_oFile.getline(line.data(), static_cast<std::streamsize>(line.size()));
        line.resize(std::char_traits<char>::length(line.c_str()));
        if (!m_oFile || !line.starts_with(word + ' '))
            return std::nullopt;
        std::istringstream rest(line.substr(word.size() + 1));
        rest.imbue(std::locale::classic());
        return rest;
    }

    template <class... T>
    bool ReadNumbers(const std::string& word, T&... numbers)
    {
        std::optional<std::istringstream> line = ReadLine(word);
        return line && (*line >> ... >> numbers);
    }

    bool ReadEllipsoid(GridModelC& grid)
    {
        std::optional<std::istringstream> line = ReadLine("ellipsoid");
        std::string name;
        double axis = 0, flattening = 0;
        char separator = 0;
        if (!line || !std::getline(*line, name, ';') || !(*line >> axis >> separator >> flattening) || separator != ';')
            return false;
        grid.m_oEllipsoid = EllipsoidC(UTL::FromUtf8(name), axis, flattening);
        return true;
    }

    bool ReadHeader(GridModelC& grid)
    {
        int version = 0;
        double origin[2], step[2];
        long rows = 0, cols = 0, values = 0;
        if (!ReadNumbers("grid", version) || version != 1 || !ReadEllipsoid(grid) || !ReadNumbers("values", values) ||
            !ReadNumbers("origin", origin[0], origin[1]) || !ReadNumbers("step", step[0], step[1]) ||
            !ReadNumbers("size", rows, cols))
            return false;

        const long most = static_cast<long>(MAX_VALUES);
        if (values < 1 || values > 3 || rows < 2 || cols < 2 || rows > most || cols > most / rows / values)
            return false;
        if (!std::isfinite(origin[0]) || !std::isfinite(origin[1]) || !std::isnormal(step[0]) ||
            !std::isnormal(step[1]))
            return false;
        grid.m_oOrigin = SDI::CoordinatePointC(origin[0], origin[1], 0);
        grid.m_oStep = SDI::CoordinatePointC(step[0], step[1], 0);
        grid.m_unRows = static_cast<unsigned>(rows);
        grid.m_unCols = static_cast<unsigned>(cols);
        grid.m_unValues = static_cast<unsigned>(values);
        return true;
    }

    bool ReadValues(GridModelC& grid)
    {
        const std::size_t count = std::size_t{grid.m_unRows} * grid.m_unCols * grid.m_unValues;
        const std::streamoff start = m_oFile.tellg();
        m_oFile.seekg(0, std::ios::end);
        const std::streamoff size = m_oFile.tellg() - start;
        m_oFile.seekg(start);
        // Two characters are the shortest value with its blank.
        if (!m_oFile || size < static_cast<std::streamoff>(2 * count - 1) ||
            size > static_cast<std::streamoff>(MAX_CHARACTERS * count + MAX_CHARACTERS))
            return false;
        std::string text(static_cast<std::size_t>(size), '\0');
        if (!m_oFile.read(text.data(), size))
            return false;

        grid.m_afValues.reserve(count);
        const char* position = text.data();
        const char* const end = position + text.size();
        const auto skipBlanks = [&] { position = std::find_if_not(position, end, IsBlank); };
        for (skipBlanks(); position != end; skipBlanks()) {
            float value = 0;
            const auto [next, error] = std::from_chars(position, end, value);
            if (error != std::errc{} || !std::isfinite(value) || grid.m_afValues.size() == count)
                return false;
            grid.m_afValues.push_back(value);
            position = next;
        }
        return grid.m_afValues.size() == count;
    }

    std::ifstream m_oFile;
};

std::shared_ptr<const GridModelC> GridModelC::Load(const std::string& path, int errorKind)
{
    struct EntryT {
        std::string path;
        std::filesystem::file_time_type time;
        std::uintmax_t size;
        std::shared_ptr<const GridModelC> grid;
    };
    static std::mutex s_oMutex;
    static std::vector<EntryT> s_aoEntries; // the files used last: one geoid, one country model

    std::error_code error;
    const auto time = std::filesystem::last_write_time(path, error);
    const auto size = error ? 0 : std::filesystem::file_size(path, error);
    if (error)
        throw ErrorC(errorKind, UTL::FromUtf8(path));

    const std::lock_guard lock(s_oMutex);
    std::erase_if(s_aoEntries, [&](const EntryT& e) { return e.path == path && (e.time != time || e.size != size); });
    const auto known = std::ranges::find(s_aoEntries, path, &EntryT::path);
    if (known != s_aoEntries.end())
        return known->grid;

    std::shared_ptr<const GridModelC> grid = GridReaderC(path).Read();
    if (!grid)
        throw ErrorC(errorKind, UTL::FromUtf8(path));
    if (s_aoEntries.size() == 2)
        s_aoEntries.erase(s_aoEntries.begin());
    s_aoEntries.push_back({path, time, size, grid});
    return grid;
}

std::optional<GridModelC::ValuesT> GridModelC::Interpolate(double ord1, double ord2) const
{
    const double row = (ord1 - m_oOrigin.GetOrd1()) / m_oStep.GetOrd1();
    const double col = (ord2 - m_oOrigin.GetOrd2()) / m_oStep.GetOrd2();
    if (!(row >= 0 && row <= m_unRows - 1 && col >= 0 && col <= m_unCols - 1))
        return std::nullopt;

    const unsigned r = std::min(static_cast<unsigned>(row), m_unRows - 2);
    const unsigned c = std::min(static_cast<unsigned>(col), m_unCols - 2);
    const double u = row - r;
    const double v = col - c;
    const double weights[] = {(1 - u) * (1 - v), (1 - u) * v, u * (1 - v), u * v};
    const std::size_t corners[] = {std::size_t{r} * m_unCols + c, std::size_t{r} * m_unCols + c + 1,
                                   std::size_t{r + 1} * m_unCols + c, std::size_t{r + 1} * m_unCols + c + 1};
    ValuesT values{};
    for (int corner = 0; corner < 4; ++corner) {
        if (weights[corner] == 0)
            continue;
        const float* const value = &m_afValues[corners[corner] * m_unValues];
        for (unsigned i = 0; i < m_unValues; ++i) {
            if (value[i] == NO_VALUE)
                return std::nullopt;
            values[i] += weights[corner] * static_cast<double>(value[i]);
        }
    }
    return values;
}
} // namespace CVT
