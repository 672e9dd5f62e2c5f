#include "Shapecalc/Line.h"

#include "Shapecalc/Plan.h"
#include "Shapecalc/Stream.h"

namespace GMP {
using namespace Plan;

ResultT LineC::Create()
{
    if (Refit())
        return 0;
    ClearShape();
    return E_EMPTY;
}

ResultT LineC::Create(const Point3DC& from, const Point3DC& to)
{
    const VecC way = Between(from, to);
    if (!std::isfinite(way.x) || !std::isfinite(way.y))
        return E_EMPTY;
    SetEnds(from, to);
    return Create();
}

ResultT LineC::Create(const Point3DC& from, double direction, double distance, double inclination)
{
    if (!std::isfinite(from.GetX() + from.GetY() + direction + distance) || std::isnan(inclination))
        return E_EMPTY;
    const VecC way = Unit(direction) * distance;
    return Create(from,
                  Point3DC(from.GetX() + way.x, from.GetY() + way.y, from.GetZ() + distance * std::tan(inclination)));
}

bool LineC::Refit()
{
    const VecC way = Between(GetFromPoint(), GetToPoint());
    const double length = way.Length();
    if (!std::isfinite(length))
        return false;
    const double direction = length > 0 ? Normalise(way.Direction()) : 3 * std::numbers::pi / 2;
    m_dUnitX = length > 0 ? way.x / length : 0;
    m_dUnitY = length > 0 ? way.y / length : -1;
    SetShape(length, direction, direction);
    return true;
}

SegmentC::PlaceC LineC::GetPlace(double along) const
{
    return {along * m_dUnitX, along * m_dUnitY, GetFromDir(), 0};
}

bool LineC::FindFoot(double x, double y, double& along, double& offset) const
{
    const double at = x * m_dUnitX + y * m_dUnitY;
    if (at < -SNAP || at > GetLength() + SNAP || GetLength() == 0)
        return false;
    along = at;
    offset = x * m_dUnitY - y * m_dUnitX;
    return true;
}

ResultT LineC::FindExtendedFoot(double x, double y, int extension, double& along, double& offset) const
{
    if (GetLength() == 0)
        return E_DEGENERATE;
    const double at = x * m_dUnitX + y * m_dUnitY;
    offset = x * m_dUnitY - y * m_dUnitX;
    if (!Reaches(at, extension))
        return E_NO_RESULT;
    along = at;
    return 0;
}

bool LineC::FindX(double x, double, double, double& along) const
{
    const double width = GetToPoint().GetX() - GetFromPoint().GetX();
    if (std::abs(x) <= SNAP)
        return along = 0, true;
    const double part = x / width;
    if (width == 0 || part < 0 || std::abs(x) > std::abs(width) + SNAP)
        return false;
    along = std::min(part, 1.0) * GetLength();
    return true;
}

ResultT LineC::Remap(const PointMapC& map)
{
    Point3DC from = GetFromPoint(), to = GetToPoint();
    if (IsEmpty())
        return E_EMPTY;
    if (const ResultT result = map.apply(from); result != 0)
        return result;
    if (const ResultT result = map.apply(to); result != 0)
        return result;
    return Create(from, to);
}

RefCountPtrC<GeometryBaseC> LineC::Clone() const
{
    return new LineC(*this);
}

void LineC::Save(std::vector<std::byte>& out) const
{
    Stream::PutHeader(out, *this);
    Stream::Put(out, GetFromPoint());
    Stream::Put(out, GetToPoint());
}

ResultT LineC::Load(std::span<const std::byte>& in)
{
    return Stream::LoadInto(*this, in, [](LineC& line, auto& rest) {
        VertexC from, to;
        if (!Stream::Take(rest, from) || !Stream::Take(rest, to))
            return false;
        line.SetEnds(Point3DC(from), Point3DC(to));
        line.Create();
        return true;
    });
}
} // namespace GMP
