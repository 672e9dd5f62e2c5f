#include "Common/Converters/Colour.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

namespace EXP {
namespace {
struct RowT {
    int number;
    unsigned char red, green, blue;

    unsigned long GetDisplay() const { return red | green << 8 | blue << 16; }
};

// Number 255 stands for two greys; the first is what it gives. Of several numbers for one colour the first is written.
constexpr RowT COLOURS[] = {
    {1, 255, 0, 0},       {2, 255, 255, 0},     {4, 0, 255, 255},   {5, 0, 0, 255},       {6, 224, 0, 255},
    {7, 255, 255, 255},   {10, 255, 32, 0},     {20, 255, 64, 0},   {30, 255, 96, 0},     {40, 255, 128, 0},
    {41, 255, 160, 0},    {50, 255, 224, 0},    {51, 255, 192, 0},  {60, 191, 255, 0},    {61, 223, 255, 0},
    {70, 127, 255, 0},    {71, 159, 255, 0},    {80, 63, 255, 0},   {81, 95, 255, 0},     {90, 0, 255, 0},
    {91, 31, 255, 0},     {100, 0, 255, 64},    {101, 0, 255, 32},  {110, 0, 255, 96},    {120, 0, 255, 160},
    {121, 0, 255, 128},   {130, 0, 255, 192},   {131, 0, 255, 224}, {140, 0, 191, 255},   {141, 0, 223, 255},
    {150, 0, 127, 255},   {151, 0, 159, 255},   {160, 0, 63, 255},  {161, 0, 95, 255},    {162, 0, 31, 255},
    {170, 32, 0, 255},    {180, 64, 0, 255},    {190, 96, 0, 255},  {191, 128, 0, 255},   {200, 160, 0, 255},
    {201, 192, 0, 255},   {251, 32, 32, 32},    {252, 96, 96, 96},  {253, 128, 128, 128}, {254, 160, 160, 160},
    {255, 192, 192, 192}, {255, 224, 224, 224}, {3, 0, 255, 0},     {8, 128, 128, 128},   {9, 192, 192, 192}};

// The other numbers are shades: tens for the hue, ones for how dark it is, and odd ones for half mixed with grey.
constexpr int FIRST_SHADE = 10, LAST_SHADE = 249;

unsigned long CalcShade(int number)
{
    constexpr int BRIGHTEST[] = {255, 165, 127, 76, 38};
    constexpr int CIRCLE = 24; // hues, from red by green and blue
    const int hue = number / 10 - 1, brightest = BRIGHTEST[number % 10 / 2];
    const auto calc = [&](int pure) {
        const int away = std::abs(hue - pure), steps = std::min(away, CIRCLE - away);
        const int part = brightest * std::clamp(CIRCLE / 3 - steps, 0, CIRCLE / 6) / (CIRCLE / 6);
        return static_cast<unsigned char>(number % 2 == 0 ? part : (part + brightest) / 2);
    };
    return RowT{number, calc(0), calc(CIRCLE / 3), calc(2 * CIRCLE / 3)}.GetDisplay();
}
} // namespace

unsigned long ColourC::ToDisplay(int number)
{
    const auto* const row = std::ranges::find(COLOURS, number, &RowT::number);
    if (row != std::end(COLOURS))
        return row->GetDisplay();
    return number >= FIRST_SHADE && number <= LAST_SHADE ? CalcShade(number) : 0;
}

int ColourC::ToNumber(unsigned long display)
{
    const auto* const row = std::ranges::find(COLOURS, display, &RowT::GetDisplay);
    if (row != std::end(COLOURS))
        return row->number;
    const auto shades = std::views::iota(FIRST_SHADE, LAST_SHADE + 1);
    const auto shade = std::ranges::find(shades, display, ToDisplay);
    return shade == shades.end() ? +ByBlock : *shade;
}
} // namespace EXP
