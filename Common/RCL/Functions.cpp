#include "Common/RCL/Functions.h"

#include <limits>
#include <numbers>

namespace RCL {
using std::numbers::pi;

DoubleC RCL_Abs(const DoubleC& value)
{
    return value.IsValid() && value.GetDbl() < 0 ? -value : value;
}

std::string RCL_WCharToAscii(const std::wstring& text)
{
    std::string ascii;
    for (const wchar_t character : text)
        ascii += character < 255 ? static_cast<char>(character) : ' ';
    return ascii;
}

double RCL_RectToPolar(const GMP::VertexC& a, const GMP::VertexC& b, double* direction, double* distance,
                       double tolerance)
{
    const double dx = a.GetX() - b.GetX(), dy = a.GetY() - b.GetY(), length = std::hypot(dx, dy);
    const double smallest = std::isnan(tolerance) ? std::numeric_limits<double>::min() : std::abs(tolerance);
    if (direction) {
        *direction = length >= smallest && length > 0 ? std::atan2(dy, dx) : GMP::GetQuietNAN4Double();
        RCL_RectifyAngleZeroToTwoPi(*direction);
    }
    if (distance)
        *distance = length;
    return length;
}

void RCL_Traverse(const GMP::VertexC& from, double direction, double along, double across, GMP::VertexC& to)
{
    const double c = std::cos(direction), s = std::sin(direction), x = from.GetX(), y = from.GetY();
    to.SetX(x + along * c + across * s);
    to.SetY(y + along * s - across * c);
}

void RCL_RectifyAngleZeroToTwoPi(double& angle)
{
    angle = std::fmod(angle, 2 * pi);
    if (angle < 0)
        angle += 2 * pi;
    if (angle >= 2 * pi)
        angle = 0; // a tiny negative angle was rounded up
}

void RCL_RectifyAngleMinusPiToPi(double& angle)
{
    angle = std::fmod(angle, 2 * pi);
    if (angle > pi)
        angle -= 2 * pi;
    else if (angle < -pi)
        angle += 2 * pi;
}

double RCL_DeflectionAngle(double from, double to)
{
    double angle = to - from;
    RCL_RectifyAngleMinusPiToPi(angle);
    return angle;
}

double RCL_ZenithAngleFromGrade(double grade)
{
    return pi / 2 - std::atan(grade);
}
double RCL_GradeFromZenithAngle(double zenithAngle)
{
    return std::tan(pi / 2 - zenithAngle);
}

double RCL_GetSmallestRadius(const GMP::RefCountPtrC<GMP::SegmentC>& segment)
{
    return segment ? std::fmin(std::abs(segment->GetFromRadius()), std::abs(segment->GetToRadius()))
                   : GMP::GetQuietNAN4Double();
}
} // namespace RCL
