#pragma once

#include "Screenkit/Config.h"

#include <optional>
#include <string_view>

// Numbers as text and back, without settings: what the unit-aware inputs and all tables write.
// Rounding is half away from zero and carries over; nothing is ever shown as "-0.00", 60" or a full circle's 400.0000.
// Readers answer nothing for a text that is no such value.
namespace GUI {
inline constexpr wchar_t NO_VALUE[] = L"-----";

StringC FixedText(double value, int decimals);
std::optional<double> ReadFixed(std::wstring_view);

// 123°04'05"
StringC DegMinSecText(double degrees, ConfigC::ResolutionAngleT);

// Also 123.0405 (degrees, point, minutes, seconds) as it is typed in the field, and figures parted by blanks
std::optional<double> ReadDegMinSec(std::wstring_view);

// 12' 03 5/16"
inline constexpr int SIXTEENTHS_IN_FOOT = 192;
StringC FeetInchText(double feet);
std::optional<double> ReadFeetInch(std::wstring_view);

// The plus stands before the last whole digits: 1234+56.789 with two
StringC StationText(double value, int decimals, int wholeDigits);
std::optional<double> ReadStation(std::wstring_view, int wholeDigits);

// Number of the peg before the point and the rest: 61+14.567
StringC PegText(double value, int decimals, double pegDistance);
std::optional<double> ReadPeg(std::wstring_view, double pegDistance);

// A length has the same precision in each unit: kilometres and miles need three decimals more than metres and feet.
int LengthDecimals(UnitDistanceC::UnitT, int decimals);

// By the user's settings, for a message: rounded up, so that the least length is enough when it is typed like this
StringC LeastLengthText(double metres);

// The same number in less room, the longest text first: feet without sixteenths, then without inches; others with fewer
// decimals. Whole numbers and texts of another kind have none.
std::vector<StringC> ShorterTexts(const StringC& number);

// The value in [0, full), also after it has been rounded to the step
double WrapCircle(double value, double full, double step);
} // namespace GUI
