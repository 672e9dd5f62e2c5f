#pragma once

#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"

#include <bit>
#include <cstring>
#include <type_traits>

// The stored form of geometry: little-endian values one after the other.
namespace GMP {
class SegmentC;
}

namespace GMP::Stream {
static_assert(std::endian::native == std::endian::little);

template <class T>
requires std::is_arithmetic_v<T>
void Put(std::vector<std::byte>& out, T value)
{
    const auto* bytes = reinterpret_cast<const std::byte*>(&value);
    out.insert(out.end(), bytes, bytes + sizeof value);
}

template <class T>
requires std::is_arithmetic_v<T>
bool Take(std::span<const std::byte>& in, T& value)
{
    if (in.size() < sizeof value)
        return false;
    if constexpr (std::is_same_v<T, bool>)
        value = in[0] != std::byte(0);
    else
        std::memcpy(&value, in.data(), sizeof value);
    in = in.subspan(sizeof value);
    return true;
}

template <class... T>
bool TakeAll(std::span<const std::byte>& in, T&... values)
{
    return (Take(in, values) && ...);
}

inline void Put(std::vector<std::byte>& out, const VertexC& vertex)
{
    Put(out, vertex.GetX());
    Put(out, vertex.GetY());
    Put(out, vertex.GetZ());
    Put(out, vertex.GetID());
}
inline bool Take(std::span<const std::byte>& in, VertexC& vertex)
{
    double x = 0, y = 0, z = 0;
    std::uint32_t id = 0;
    if (!TakeAll(in, x, y, z, id))
        return false;
    vertex.SetCoords(x, y, z);
    vertex.SetID(id);
    return true;
}
inline constexpr std::size_t VERTEX_SIZE = 28;

// A count, each of whose items takes at least `itemSize` of the bytes left
inline bool TakeCount(std::span<const std::byte>& in, std::uint32_t& count, std::size_t itemSize)
{
    return Take(in, count) && count <= in.size() / itemSize;
}

// Version, type and spatial reference
void PutHeader(std::vector<std::byte>& out, const GeometryC& geometry);
inline constexpr std::size_t HEADER_SIZE = 5;
bool TakeHeader(std::span<const std::byte>& in, GeometryBaseC::TypeT type, SpatialReferencePtrT& reference);

// An element of any kind; null when the data are not valid
RefCountPtrC<SegmentC> TakeSegment(std::span<const std::byte>& in);

// Runs a class's own reading on a copy, so that bad data leave the object and the bytes as they were.
template <class Self, class Read>
ResultT LoadInto(Self& self, std::span<const std::byte>& in, Read read)
{
    auto rest = in;
    SpatialReferencePtrT reference;
    Self loaded;
    if (!TakeHeader(rest, loaded.Self::GetGeometryType(), reference) || !read(loaded, rest))
        return E_DEGENERATE;
    loaded.SetSpatialReference(reference);
    self = std::move(loaded);
    in = rest;
    return 0;
}
} // namespace GMP::Stream
