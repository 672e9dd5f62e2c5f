#pragma once

#include "Sensorik/Nimbo/Field/Field.h"

// The field in words, as key sequences and the settings have it: gon and metres (docs/field.md).
namespace SEN {

constexpr double MAX_DISTANCE = 20000;

// A line taken apart at its blanks.
class WordsC {
public:
    explicit WordsC(std::string_view strLine);

    // Empty beyond the last one.
    std::string_view operator[](std::size_t unIndex) const;
    std::size_t size() const { return m_vecWords.size(); }

    // The words from that one on; empty unless all are finite numbers.
    std::vector<double> GetNumbers(std::size_t unFirst) const;

    // Whether the second of two words is on or off; else none.
    std::optional<bool> GetSwitch() const;

private:
    std::vector<std::string_view> m_vecWords;
};

// Any Hz, V from 0 to 400 gon.
std::optional<DirectionT> DirectionFromGon(double dHz, double dV);

// Places, moves or removes what a line "prism …", "wall …" or "tube …" says. The answer is empty, or tells why the
// field is unchanged.
[[nodiscard]] std::string ChangeField(FieldT&, std::string_view strLine);

// With ten decimals, less the zeros at their end.
std::string ToText(double);

// The lines that place the field, parted by semicolons.
std::string ToText(const FieldT&);

// Passes over impossible lines; the first one is told in the fault.
FieldT FieldFromText(std::string_view strText, std::string* pstrFault = nullptr);

} // namespace SEN
