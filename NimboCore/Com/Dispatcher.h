#pragma once

#include "Baselink/ReturnCode.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace COM {
class ParamReaderC;
class ParamWriterC;
struct ProcedureEntryT;
} // namespace COM

namespace COM {
// Reads the parameters of one request in order
class ParamReaderC {
public:
    explicit ParamReaderC(std::string_view line);

    // False: missing or not of that kind
    bool read(std::int32_t&);
    bool read(double&);
    bool read(bool&);
    bool read(std::wstring&, std::size_t nMaxLength);

    bool atEnd() const;
};
class ParamWriterC {
public:
    void write(std::int32_t), write(double), write(bool), write(const std::wstring&);
    const std::string& text() const;
};

using ProcedureT = RetCodeT (*)(ParamReaderC&, ParamWriterC&);
struct ProcedureEntryT {
    std::uint16_t unNumber;
    ProcedureT pFunction;
};

// Whole reply line; used by the controller and by tests
std::string Dispatch(std::string_view requestLine);
} // namespace COM
