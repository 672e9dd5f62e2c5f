#pragma once

#include "Baselink/ReturnCode.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace COM {
// Reads the parameters of one request in order.
class ParamReaderC {
public:
    explicit ParamReaderC(std::string_view strLine) : m_strRest(strLine) {}

    // False: missing or not of that kind. The text is UTF-8 in double quotes, with \" and \\.
    bool read(std::int32_t&);
    bool read(double&);
    bool read(bool&);
    bool read(std::wstring&, std::size_t nMaxLength);

    bool atEnd() const;

private:
    std::string_view NextWord();

    std::string_view m_strRest;
};

// Writes the values of one reply.
class ParamWriterC {
public:
    void write(std::int32_t);
    void write(double);
    void write(bool);
    void write(const std::wstring&);
    const std::string& text() const { return m_strText; }

private:
    std::string m_strText;
};

using ProcedureT = RetCodeT (*)(ParamReaderC&, ParamWriterC&);
struct ProcedureEntryT {
    std::uint16_t unNumber;
    ProcedureT pFunction;
};

// Codes of the protocol that no implementation gives.
constexpr std::uint16_t PROTOCOL_BAD_PARAMETERS = 2, PROTOCOL_NOT_ENABLED = 26, PROTOCOL_UNKNOWN_PROCEDURE = 3081;

// `<procedure> [<parameter> …]` → the whole reply line `<return code> [<value> …]` with its end.
std::string Dispatch(std::string_view strRequest);
std::string Reply(std::uint16_t unCode, std::string_view strValues = {});

// 0 when the line does not begin with a procedure number.
std::uint16_t ProcedureNumber(std::string_view strRequest);
} // namespace COM
