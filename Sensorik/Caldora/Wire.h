#pragma once

#include "Sensorik/Caldora/Members.h"
#include "Sensorik/Caldora/Plausible.h"

#include <Caldora.hh>
#include <algorithm>
#include <cmath>
#include <vector>

// Values of the sensor interface to and from those of the stubs.
namespace CMH {
template <class T>
concept Record = requires
{
    sizeof(Members<T>);
};

template <class T>
concept Array = std::is_array_v<T> || std::is_same_v<T, MotEnCoderT>;

// Calls fn(member of ours, the same member of the board's) until it answers false.
template <class Ours, class Wire>
bool ForEachMember(Ours& oOurs, Wire& oWire, auto fn)
{
    using MembersT = Members<std::remove_const_t<Ours>>;
    const auto oOur = MembersT::Of(oOurs);
    const auto oTheir = MembersT::Of(oWire);
    return [&]<std::size_t... I>(std::index_sequence<I...>)
    {
        return (fn(std::get<I>(oOur), std::get<I>(oTheir)) && ...);
    }
    (std::make_index_sequence<std::tuple_size_v<decltype(oOur)>>());
}

// False when the value cannot be sent as it is.
template <class Ours, class Wire>
bool ToWire(const Ours& oOurs, Wire& oWire)
{
    if constexpr (Record<Ours>) {
        return CountsFit(oOurs) && ForEachMember(oOurs, oWire, [](auto& o, auto& w) { return ToWire(o, w); });
    } else if constexpr (Array<Ours>) {
        static_assert(sizeof oOurs == sizeof oWire);
        std::ranges::copy(oOurs, std::begin(oWire));
    } else if constexpr (std::is_same_v<Ours, std::string>) {
        oWire = oOurs.c_str();
        return oOurs.find('\0') == std::string::npos;
    } else if constexpr (std::is_same_v<Ours, std::vector<std::uint8_t>>) {
        oWire.length(static_cast<CORBA::ULong>(oOurs.size()));
        std::ranges::copy(oOurs, oWire.get_buffer());
    } else {
        static_assert(sizeof oOurs == sizeof oWire);
        oWire = static_cast<Wire>(oOurs);
    }
    return true;
}

// False when no sound board sends such a value.
template <class Ours, class Wire>
bool FromWire(Ours& oOurs, const Wire& oWire)
{
    if constexpr (Record<Ours>) {
        return ForEachMember(oOurs, oWire, [](auto& o, auto& w) { return FromWire(o, w); }) && CountsFit(oOurs) &&
               IsPlausible(oOurs);
    } else if constexpr (Array<Ours>) {
        static_assert(sizeof oOurs == sizeof oWire);
        return std::ranges::equal(oOurs, oWire, [](auto& o, auto& w) { return FromWire(o, w); });
    } else if constexpr (std::is_same_v<Ours, std::string>) {
        oOurs = oWire.in();
        return true;
    } else if constexpr (std::is_same_v<Ours, std::vector<std::uint8_t>>) {
        oOurs.assign(oWire->get_buffer(), oWire->get_buffer() + oWire->length());
        return true;
    } else {
        static_assert(sizeof oOurs == sizeof oWire);
        oOurs = static_cast<Ours>(oWire);
        if constexpr (std::is_floating_point_v<Ours>)
            return std::isfinite(oOurs);
        return IsPlausible(oOurs);
    }
}

// What a stub takes for a parameter of this type, and which way it travels.
template <class Parameter>
struct WireT {
    using ValueT = std::remove_cvref_t<Parameter>;
    static constexpr bool IS_OUT = std::is_same_v<Parameter, ValueT&>;
    static constexpr bool IS_IN = !IS_OUT || std::is_same_v<ValueT, CALDORA::GENERIC_DATA>;
};
template <class Value, bool Out>
struct HeldWireT {
    using ValueT = Value;
    static constexpr bool IS_OUT = Out, IS_IN = !Out;
};
template <>
struct WireT<const char*> : HeldWireT<CORBA::String_var, false> {};
template <>
struct WireT<CORBA::String_out> : HeldWireT<CORBA::String_var, true> {};
template <>
struct WireT<CALDORA::SEN::UNBOUND_BUFFER_out> : HeldWireT<CALDORA::SEN::UNBOUND_BUFFER_var, true> {};
template <>
struct WireT<CALDORA::MotEnCoderT_slice*> : HeldWireT<CALDORA::MotEnCoderT, true> {};

// One argument of a remote call. The caller's variable changes only with Hand.
template <class Parameter, class Ours>
class ArgumentC {
public:
    explicit ArgumentC(Ours& oOurs) : m_oOurs(oOurs) {}

    bool Pack()
    {
        if constexpr (WireT<Parameter>::IS_IN)
            return ToWire(m_oOurs, m_oWire);
        return true;
    }
    auto& Get() { return m_oWire; }
    bool Unpack()
    {
        if constexpr (WireT<Parameter>::IS_OUT)
            return FromWire(m_oReceived, m_oWire);
        return true;
    }
    void Hand()
    {
        if constexpr (WireT<Parameter>::IS_OUT)
            m_oOurs = std::move(m_oReceived);
    }

private:
    Ours& m_oOurs;
    typename WireT<Parameter>::ValueT m_oWire{};
    std::remove_const_t<Ours> m_oReceived{};
};
} // namespace CMH
