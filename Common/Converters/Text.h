#pragma once

#include "Toolbox/Text.h"

// Numbers and names in exchanged files
namespace EXP {
// With a decimal point whatever the locale, and never as "-0.0"
std::string Fixed(double value, int decimals = 6);

// How many decimals a length needs in a unit of `unit` metres to be as fine as one in metres with `inMetres` decimals
int GetDecimals(double unit, int inMetres = 6);

// Bytes in UTF-8, or else in Latin-1
StringC DecodeText(std::string_view);

bool IsControlCharacter(wchar_t);

// The name of a file with that ending, which is added when it is missing: ".dxf"
StringC WithEnding(const StringC& name, const StringC& ending);
} // namespace EXP
