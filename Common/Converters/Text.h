#pragma once

#include "Toolbox/Text.h"

// Numbers and names in exchanged files
namespace EXP {
// With a decimal point whatever the locale, and never as "-0.0"
std::string Fixed(double value, int decimals = 6);

// So many that a length in a unit of so many metres tells as much as one in metres with these
int GetDecimals(double unit, int inMetres = 6);

// Bytes in UTF-8, or else in Latin-1
StringC DecodeText(std::string_view);

bool IsControlCharacter(wchar_t);

// The name of a file with that ending, which is added when it is missing: ".dxf"
StringC WithEnding(const StringC& name, const StringC& ending);
} // namespace EXP
