#pragma once

#include "Common/RCL/Chainage.h"
#include "Common/Veltrak/Setout/Values.h"
#include "Shapecalc/Line.h"
#include "Toolbox/Text.h"

#include <functional>
#include <map>
#include <optional>
#include <variant>

namespace VK {
using SetoutValueT = std::variant<RCL::DoubleC, RCL::ChainageC, long, bool, StringC, GMP::LineC, GMP::Point3DC>;

// A group of set-out values. A value keeps the type with which it is declared: one of another type is not taken.
class SetoutDataI {
public:
    explicit SetoutDataI(long dataType) : m_lDataType(dataType) {}
    virtual ~SetoutDataI() = default;
    SetoutDataI(const SetoutDataI&) = delete;
    SetoutDataI& operator=(const SetoutDataI&) = delete;

    long GetSetoutDataType() const { return m_lDataType; }

    // Values that begin with `initial`, and come back to it
    void Declare(std::initializer_list<long> ids, const SetoutValueT& initial = RCL::DoubleC());

    // One that Init and InitValue treat apart; none: they leave it
    void Declare(long id, const SetoutValueT& initial, std::optional<SetoutValueT> afterInit,
                 std::optional<SetoutValueT> afterInitValue);

    // One that is computed when it is asked for, and cannot be set
    void DeclareComputed(long id, std::function<SetoutValueT()> compute);

    // Empty and false: not of this group
    virtual std::optional<SetoutValueT> Get(long id) const;
    virtual bool Set(long id, const SetoutValueT&);
    virtual bool InitValue(long id);

    // For a new set-out
    virtual void Init();

private:
    struct EntryT {
        SetoutValueT value;
        std::optional<SetoutValueT> afterInit, afterInitValue;
        std::function<SetoutValueT()> compute;
    };

    const long m_lDataType;
    std::map<long, EntryT> m_mapValues;
};

// The road's groups
enum SetoutDataTypeT : long {
    SD_Stringline = 1,
    SD_Centreline = 2,
    SD_Coordinate = 3,
    SD_Bullseye = 4,
    SD_Dtm = 5,
    SD_SecondDtm = 6,
    SD_DesignDtm = 7,
    SD_Slope = 8,
    SD_XSlope = 9,
    SD_Crown = 10,
    SD_Layer = 11,
    SD_Error = 12,
    SD_Box = 13,
    SD_SecondLine = 14
};

std::unique_ptr<SetoutDataI> MakeSetoutData(SetoutDataTypeT);
} // namespace VK
