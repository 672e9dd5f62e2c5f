#include "Unitswap/Projection.h"

#include "Unitswap/Error.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <proj.h>
#include <tuple>
#include <utility>
#include <vector>

namespace CVT {
namespace {
constexpr double DEGREES = 180 / std::numbers::pi;

// The projections that this thread uses, last used first. PROJ's objects belong to one thread, and making one costs as
// much as a hundred conversions.
class ProjectionCacheC {
public:
    ProjectionCacheC() : m_poContext(proj_context_create()) { proj_log_level(m_poContext, PJ_LOG_NONE); }
    ProjectionCacheC(const ProjectionCacheC&) = delete;
    ProjectionCacheC& operator=(const ProjectionCacheC&) = delete;
    ~ProjectionCacheC()
    {
        for (const EntryT& entry : m_aoEntries)
            proj_destroy(entry.second);
        proj_context_destroy(m_poContext);
    }

    PJ* Get(const std::string& definition)
    {
        for (auto entry = m_aoEntries.begin(); entry != m_aoEntries.end(); ++entry) {
            if (entry->first != definition)
                continue;
            std::rotate(m_aoEntries.begin(), entry, entry + 1);
            return m_aoEntries.front().second;
        }
        PJ* const projection = definition.empty() ? nullptr : proj_create(m_poContext, definition.c_str());
        if (!projection)
            throw ErrorC(ErrorC::EK_PROJECTION);
        if (m_aoEntries.size() == MAX_ENTRIES) {
            proj_destroy(m_aoEntries.back().second);
            m_aoEntries.pop_back();
        }
        m_aoEntries.emplace(m_aoEntries.begin(), definition, projection);
        return projection;
    }

private:
    using EntryT = std::pair<std::string, PJ*>;
    static constexpr std::size_t MAX_ENTRIES = 16;

    PJ_CONTEXT* m_poContext;
    std::vector<EntryT> m_aoEntries;
};

PJ* GetProjection(const std::string& definition)
{
    thread_local ProjectionCacheC s_oCache;
    return s_oCache.Get(definition);
}

// Collects the parameters of a PROJ definition.
class DefinitionC {
public:
    explicit DefinitionC(const char* projection) : m_strText(std::string("+proj=") + projection) {}

    DefinitionC& Add(const char* name, double value)
    {
        std::array<char, 64> text;
        char* const end = std::to_chars(text.data(), text.data() + text.size(), value).ptr; // whatever the locale
        m_strText += std::string(" +") + name + "=" + std::string(text.data(), end);
        return *this;
    }
    DefinitionC& AddAngle(const char* name, double radians) { return Add(name, radians * DEGREES); }
    DefinitionC& AddFlag(const char* name, bool set = true)
    {
        if (set)
            m_strText += std::string(" +") + name;
        return *this;
    }
    template <class T>
    DefinitionC& AddOrigin(const T& parameters)
    {
        Add("x_0", parameters.GetFalseE());
        return Add("y_0", parameters.GetFalseN());
    }
    std::string GetText() const { return m_strText; }

private:
    std::string m_strText;
};

template <class T>
const T* As(const PrjParamC& parameters)
{
    return dynamic_cast<const T*>(&parameters);
}

std::string Define(const PrjParamC& parameters, const EllipsoidC& ellipsoid)
{
    const auto define = [&](const char* projection) {
        return DefinitionC(projection).Add("a", ellipsoid.GetSemiMajorAxis()).Add("f", ellipsoid.GetFlattening());
    };
    if (const auto* p = As<TransverseMercatorPrjParamC>(parameters))
        return define("tmerc")
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle("lon_0", p->GetLambda0())
            .Add("k_0", p->GetScale0())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<UtmPrjParamC>(parameters))
        return define("utm").Add("zone", p->GetZoneNumber()).AddFlag("south", p->GetHemisphere() == 1).GetText();
    if (const auto* p = As<LambertPrjParamC>(parameters))
        return define("lcc")
            .AddAngle("lat_1", p->GetPhi0())
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle("lon_0", p->GetLambda0())
            .Add("k_0", p->GetScale())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<ObliqueMercatorPrjParamC>(parameters))
        return define("omerc")
            .AddAngle("lonc", p->GetLambda0())
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle(p->GetAngleChoice() == 1 ? "alpha" : "gamma", p->GetAngle())
            .Add("k_0", p->GetScale())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<CassiniSoldnerPrjParamC>(parameters))
        return define("cass")
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle("lon_0", p->GetLambda0())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<MercatorPrjParamC>(parameters))
        return define("merc").AddAngle("lon_0", p->GetLambda0()).AddOrigin(*p).GetText();
    if (const auto* p = As<Lambert2PrjParamC>(parameters))
        return define("lcc")
            .AddAngle("lat_1", p->GetPhi1())
            .AddAngle("lat_2", p->GetPhi2())
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle("lon_0", p->GetLambda0())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<PolarStereographicPrjParamC>(parameters))
        return define("stere")
            .Add("lat_0", p->GetPhi0() < 0 ? -90 : 90)
            .AddAngle("lon_0", p->GetLambda0())
            .Add("k_0", p->GetScale0())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<RectifiedSkewedOrthoPrjParamC>(parameters))
        return define("omerc")
            .AddAngle("lonc", p->GetLambda0())
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle(p->GetAngleChoice() == 1 ? "alpha" : "gamma", p->GetAngle())
            .Add("k_0", p->GetScale0())
            .AddFlag("no_uoff")
            .AddFlag("no_rot", !p->GetRectify())
            .AddOrigin(*p)
            .GetText();
    if (const auto* p = As<DoubleStereographicPrjParamC>(parameters))
        return define("sterea")
            .AddAngle("lat_0", p->GetPhi0())
            .AddAngle("lon_0", p->GetLambda0())
            .Add("k_0", p->GetScale())
            .AddOrigin(*p)
            .GetText();
    return {};
}

// First and second result of a conversion, in PROJ's order.
std::pair<double, double> Convert(PJ* projection, PJ_DIRECTION direction, double first, double second)
{
    const PJ_COORD result = proj_trans(projection, direction, proj_coord(first, second, 0, 0));
    if (!std::isfinite(result.v[0]) || !std::isfinite(result.v[1]))
        throw ErrorC(ErrorC::EK_OUTSIDE_PROJECTION);
    return {result.v[0], result.v[1]};
}

// Longitude and latitude. Beyond their range the formulas answer some other place: it does not lead back.
std::pair<double, double> Unproject(PJ* projection, double east, double north)
{
    constexpr double MISCLOSURE = 0.001; // metres
    const auto [lon, lat] = Convert(projection, PJ_INV, east, north);
    const auto [backEast, backNorth] = Convert(projection, PJ_FWD, lon, lat);
    if (std::abs(backEast - east) > MISCLOSURE || std::abs(backNorth - north) > MISCLOSURE)
        throw ErrorC(ErrorC::EK_OUTSIDE_PROJECTION);
    return {lon, lat};
}

PJ_FACTORS GetFactors(PJ* projection, bool fromGrid, double ord1, double ord2)
{
    auto [lon, lat] = fromGrid ? Unproject(projection, ord2, ord1) : std::pair(ord2, ord1);
    proj_errno_reset(projection);
    const PJ_FACTORS factors = proj_factors(projection, proj_coord(lon, lat, 0, 0));
    if (proj_errno(projection) != 0 || !std::isfinite(factors.meridional_scale) || factors.meridional_scale <= 0 ||
        !std::isfinite(factors.parallel_scale))
        throw ErrorC(ErrorC::EK_OUTSIDE_PROJECTION);
    return factors;
}
} // namespace

MapProjectionC::MapProjectionC(const ProjectionC& projection, const EllipsoidC& ellipsoid)
{
    if (projection.GetParameters())
        m_strDefinition = Define(*projection.GetParameters(), ellipsoid);
}

double MapProjectionC::GetConvergence(bool fromGrid, double ord1, double ord2) const
{
    return GetFactors(GetProjection(m_strDefinition), fromGrid, ord1, ord2).meridian_convergence;
}

double MapProjectionC::GetPosScaleFactor(bool fromGrid, double ord1, double ord2) const
{
    const PJ_FACTORS factors = GetFactors(GetProjection(m_strDefinition), fromGrid, ord1, ord2);
    return std::sqrt(factors.meridional_scale * factors.parallel_scale);
}

void MapProjectionC::Forward(double lat, double lon, double& north, double& east) const
{
    std::tie(east, north) = Convert(GetProjection(m_strDefinition), PJ_FWD, lon, lat);
}

void MapProjectionC::Inverse(double north, double east, double& lat, double& lon) const
{
    std::tie(lon, lat) = Unproject(GetProjection(m_strDefinition), east, north);
}
} // namespace CVT
