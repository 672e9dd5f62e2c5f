#include "Shapecalc/Parabola2.h"

#include "Shapecalc/Plan.h"
#include "Shapecalc/Stream.h"

namespace GMP {
using namespace Plan;

namespace {
bool AreFinite(std::initializer_list<const Point3DC*> points)
{
    return std::all_of(points.begin(), points.end(),
                       [](const Point3DC* p) { return std::isfinite(p->GetX()) && std::isfinite(p->GetY()); });
}

// NaN when both have the same x
double GetSlope(const VertexC& from, const VertexC& to)
{
    const VecC way = Between(from, to);
    return way.x == 0 ? GetQuietNAN4Double() : way.y / way.x;
}
} // namespace

ResultT Parabola2C::Create(const Point3DC& from, const Point3DC& to, double gradeIn, double gradeOut)
{
    if (!AreFinite({&from, &to}) || std::isnan(gradeIn) || std::isnan(gradeOut))
        return E_EMPTY;
    const double width = to.GetX() - from.GetX(), parameter = width / (gradeOut - gradeIn);
    if (!(width > 0) || !std::isfinite(parameter) || parameter == 0 || !std::isfinite(gradeIn))
        return E_DEGENERATE;
    SetEnds(from, to);
    m_dParameter = parameter;
    m_dGradeIn = gradeIn;
    m_dGradeOut = gradeOut;
    m_oPi = Point3DC(GetFromPoint().GetX() + width / 2, GetFromPoint().GetY() + gradeIn * width / 2);
    m_oPi.SetSpatialReference(GetSpatialReference());
    SetShape(GetCurveLength(width), std::atan(gradeIn), std::atan(gradeOut));
    return 0;
}

ResultT Parabola2C::Create(const Point3DC& from, const Point3DC& to, double parameter)
{
    if (!AreFinite({&from, &to}) || std::isnan(parameter))
        return E_EMPTY;
    const VecC way = Between(from, to);
    if (!(way.x > 0) || parameter == 0 || !std::isfinite(parameter))
        return E_DEGENERATE;
    const double mean = way.y / way.x, change = way.x / parameter;
    return Create(from, to, mean - change / 2, mean + change / 2);
}

ResultT Parabola2C::Create(const Point3DC& from, const Point3DC& pi, const Point3DC& to)
{
    if (!AreFinite({&from, &pi, &to}))
        return E_EMPTY;
    const double gradeIn = GetSlope(from, pi), mean = GetSlope(from, to);
    if (std::isnan(gradeIn) || std::isnan(mean))
        return E_DEGENERATE;
    return Create(from, to, gradeIn, 2 * mean - gradeIn);
}

ResultT Parabola2C::Create(const Point3DC& a, const Point3DC& pi, const Point3DC& b, double length)
{
    if (!AreFinite({&a, &pi, &b}) || std::isnan(length))
        return E_EMPTY;
    const double gradeIn = GetSlope(a, pi), gradeOut = GetSlope(pi, b), half = length / 2;
    if (std::isnan(gradeIn) || std::isnan(gradeOut) || !(length > 0))
        return E_DEGENERATE;
    Point3DC from(pi.GetSpatialReference()), to(pi.GetSpatialReference());
    from.SetCoords(pi.GetX() - half, pi.GetY() - half * gradeIn, GetQuietNAN4Double());
    to.SetCoords(pi.GetX() + half, pi.GetY() + half * gradeOut, GetQuietNAN4Double());
    return Create(from, to, gradeIn, gradeOut);
}

ResultT Parabola2C::Create()
{
    if (std::isnan(m_dParameter))
        return E_EMPTY;
    return Create(Point3DC(GetFromPoint()), Point3DC(GetToPoint()), m_dGradeIn, m_dGradeOut);
}

bool Parabola2C::Refit()
{
    return !std::isnan(m_dParameter) && Create(Point3DC(GetFromPoint()), Point3DC(GetToPoint()), m_dParameter) == 0;
}

void Parabola2C::SetEmpty()
{
    SegmentC::SetEmpty();
    m_dParameter = m_dGradeIn = m_dGradeOut = GetQuietNAN4Double();
    m_oPi.SetEmpty();
}

double Parabola2C::GetRadius(double slope) const
{
    return -m_dParameter * std::pow(1 + slope * slope, 1.5);
}

unsigned Parabola2C::GetPieceCount() const
{
    return static_cast<unsigned>(std::ceil(std::abs(GetToDir() - GetFromDir()) / 0.25)) + 1;
}

double Parabola2C::GetCurveLength(double x) const
{
    const auto stretch = [this](double at) { return std::hypot(1, m_dGradeIn + at / m_dParameter); };
    const double turn = std::abs(std::atan(m_dGradeIn + x / m_dParameter) - std::atan(m_dGradeIn));
    const int pieces = static_cast<int>(std::ceil(turn / 0.25)) + (turn > 0.1 ? 8 : 1);
    double length = 0;
    for (int i = 0; i < pieces; ++i)
        length += Integrate(stretch, x * i / pieces, x * (i + 1) / pieces);
    return length;
}

SegmentC::PlaceC Parabola2C::GetPlace(double along) const
{
    double x = along / GetLength() * GetWidth();
    for (int i = 0; i < 50; ++i) {
        const double step = (along - GetCurveLength(x)) / std::hypot(1, m_dGradeIn + x / m_dParameter);
        x += step;
        if (std::abs(step) <= 1e-13 * (1 + std::abs(x)))
            break;
    }
    const double slope = m_dGradeIn + x / m_dParameter;
    return {x, x * (m_dGradeIn + slope) / 2, std::atan(slope), -1 / GetRadius(slope)};
}

bool Parabola2C::FindX(double x, double, double, double& along) const
{
    if (x < -SNAP || x > GetWidth() + SNAP)
        return false;
    along = std::abs(x) <= SNAP ? 0 : std::abs(x - GetWidth()) <= SNAP ? GetLength() : GetCurveLength(x);
    return true;
}

ResultT Parabola2C::Remap(const PointMapC& map)
{
    if (IsEmpty())
        return E_EMPTY;
    Point3DC from = GetFromPoint(), to = GetToPoint(), pi = m_oPi;
    for (Point3DC* point : {&from, &to, &pi}) {
        if (const ResultT result = map.apply(*point); result != 0)
            return result;
    }
    const double width = to.GetX() - from.GetX(), gradeIn = GetSlope(from, pi), gradeOut = GetSlope(pi, to);
    // Turned, it is no longer a vertical parabola.
    if (std::abs((from.GetX() + to.GetX()) / 2 - pi.GetX()) > 1e-9 * std::abs(width) || std::isnan(gradeIn))
        return E_DEGENERATE;
    return width > 0 ? Create(from, to, gradeIn, gradeOut) : Create(to, from, gradeOut, gradeIn);
}

void Parabola2C::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    Stream::Put(out, GetFromPoint());
    Stream::Put(out, GetToPoint());
    Stream::Put(out, m_dGradeIn);
    Stream::Put(out, m_dGradeOut);
}

ResultT Parabola2C::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](Parabola2C& parabola, auto& rest) {
        Point3DC from, to;
        double gradeIn = 0, gradeOut = 0;
        if (!Stream::Take(rest, static_cast<VertexC&>(from)) || !Stream::Take(rest, static_cast<VertexC&>(to)) ||
            !Stream::TakeAll(rest, gradeIn, gradeOut))
            return false;
        parabola.SetEnds(from, to);
        return std::isnan(gradeIn) || parabola.Create(from, to, gradeIn, gradeOut) == 0;
    });
}
} // namespace GMP
