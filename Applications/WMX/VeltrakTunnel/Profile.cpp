#include "Applications/WMX/VeltrakTunnel/Profile.h"

#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Line.h"

#include <complex>

namespace VKT {
using enum ProfileResultT;
using GMP::CircularArcC;
using GMP::Point3DC;

namespace {
constexpr double PI = std::numbers::pi, NOISE = 1e-7, JOINED = 0.001;

using PlaceT = std::complex<double>;

PlaceT ToPlace(const GMP::VertexC& point)
{
    return {point.GetX(), point.GetY()};
}

Point3DC ToPoint(PlaceT place)
{
    return {place.real(), place.imag()};
}

// An element without what follows from it
struct ShapeT {
    PlaceT from, to;

    // None for a line
    std::optional<PlaceT> centre{};
    bool isClockwise = false;
};

bool IsLineOrArc(const ElementT& element)
{
    return element && (element.Cast<GMP::LineC>() || element.Cast<CircularArcC>());
}

bool IsLong(const CircularArcC& arc)
{
    return arc.GetCentralAngle() > PI + NOISE;
}

// Of the two arcs of that radius the long or the short one; empty when the ends are too far apart
std::optional<ShapeT> MakeArc(PlaceT from, PlaceT to, double radius, bool isClockwise, bool isLong)
{
    const double half = std::abs(to - from) / 2;
    if (half < NOISE || half > radius + JOINED)
        return std::nullopt;
    const double toLeft = std::sqrt(std::max(radius * radius - half * half, 0.0)) * (isClockwise == isLong ? 1 : -1);
    return ShapeT{from, to, (from + to) / 2.0 + (to - from) * PlaceT(0, toLeft / (2 * half)), isClockwise};
}

// No radius leads from an arc of less than half a circle to one of more, so there the angle changes evenly.
std::optional<ShapeT> MakeArcByAngle(PlaceT from, PlaceT to, double angle, bool isClockwise)
{
    return MakeArc(from, to, std::abs(to - from) / (2 * std::sin(angle / 2)), isClockwise, angle > PI);
}

std::optional<ShapeT> Interpolate(const ElementT& before, const ElementT& after, double fraction)
{
    constexpr double LEAST_CURVATURE = 1e-5;
    const auto between = [=](const Point3DC& a, const Point3DC& b) {
        return ToPlace(a) + fraction * (ToPlace(b) - ToPlace(a));
    };
    const PlaceT from = between(before->GetFromPoint(), after->GetFromPoint()),
                 to = between(before->GetToPoint(), after->GetToPoint());
    const auto first = before.Cast<CircularArcC>(), second = after.Cast<CircularArcC>();
    if (!first && (!second || fraction == 0))
        return ShapeT{from, to};
    const bool isClockwise = (first ? first : second)->IsClockwise();
    if (fraction == 0 || (first && second && std::abs(to - from) < NOISE))
        return ShapeT{from, to, between(first->GetCenterPoint(), (second ? second : first)->GetCenterPoint()),
                      isClockwise};
    if ((first && IsLong(*first)) != (second && IsLong(*second)))
        return MakeArcByAngle(from, to, std::lerp(std::abs(before->GetTurn()), std::abs(after->GetTurn()), fraction),
                              isClockwise);
    if (first && second)
        return MakeArc(from, to, std::lerp(std::abs(first->GetRadius()), std::abs(second->GetRadius()), fraction),
                       isClockwise, IsLong(*first));
    const double curvature =
        std::sqrt(first ? 1 - fraction : fraction) / std::abs((first ? first : second)->GetRadius());
    return MakeArc(from, to, 1 / std::max(curvature, LEAST_CURVATURE), isClockwise, false);
}

// Null when there is no such element
ElementT MakeElement(const ShapeT& shape, const ProfileRotationT& rotation)
{
    const auto turned = [pivot = PlaceT(rotation.x, rotation.y), turn = std::polar(1.0, -rotation.angle)](
                            PlaceT place) { return ToPoint(pivot + (place - pivot) * turn); };
    if (!shape.centre) {
        const auto line = GMP::MakeRef<GMP::LineC>(turned(shape.from), turned(shape.to));
        return line->GetLength() > 0 ? line : nullptr;
    }
    const auto arc = GMP::MakeRef<CircularArcC>();
    return arc->Create(turned(shape.from), turned(shape.to), turned(*shape.centre), shape.isClockwise, JOINED) == 0
               ? arc
               : nullptr;
}
} // namespace

ProfileT InterpolateProfile(const GMP::PolycurveC& before, const GMP::PolycurveC& after, double fraction,
                            const std::optional<ProfileRotationT>& rotation)
{
    const unsigned count = before.GetSegmentCount();
    if (count != after.GetSegmentCount())
        return {CountsDiffer};
    ProfileT profile{count > 0 ? Ok : NoElements, {}, rotation ? rotation->angle : RCL::DoubleC()};
    for (unsigned i = 0; i < count; ++i) {
        ElementT first, second;
        before.GetSegment(i, first);
        after.GetSegment(i, second);
        if (!IsLineOrArc(first) || !IsLineOrArc(second))
            return {WrongKind};
        const auto shape = Interpolate(first, second, fraction);
        profile.elements.push_back(shape ? MakeElement(*shape, rotation.value_or(ProfileRotationT())) : nullptr);
        if (!profile.elements.back())
            return {ElementsDoNotFit};
    }
    return profile;
}

std::pair<double, double> GetWidthRange(const ProfileT& profile)
{
    GMP::EnvelopeC all;
    for (const ElementT& element : profile.elements) {
        GMP::EnvelopeC envelope;
        element->GetEnvelope(envelope);
        all.Union(envelope);
    }
    return {all.GetXMin(), all.GetXMax()};
}

ProfileCalcC::ProfileCalcC(ProfileT profile, bool isOffsetSignReversed)
    : m_oProfile(std::move(profile)), m_dSense(isOffsetSignReversed ? 1 : -1)
{
    for (const ElementT& element : m_oProfile.elements)
        m_adStarts.push_back(m_adStarts.back() + element->GetLength());
    m_oCrown = FindCrown();
}

// A joint on the axis is taken as it is: an intersection may miss it from both sides.
std::optional<ProfileCalcC::CrownT> ProfileCalcC::FindCrown() const
{
    constexpr double FAR = 1000;
    const PlaceT up = std::polar(1.0, PI / 2 - (m_oProfile.rotation.IsValid() ? m_oProfile.rotation.GetDbl() : 0));
    const GMP::LineC axis(ToPoint(-FAR * up), ToPoint(FAR * up));

    // Height on the axis, and distance along the profile
    std::vector<std::pair<double, double>> crossings;
    const auto add = [&](const Point3DC& point, double along) {
        if (const PlaceT onAxis = ToPlace(point) / up; std::abs(onAxis.imag()) < NOISE)
            crossings.emplace_back(onAxis.real(), along);
    };
    for (std::size_t i = 0; const ElementT& element : m_oProfile.elements) {
        GMP::Point3DCollectionC points;
        std::vector<double> alongs;
        element->Intersect(axis, points, GMP::SE_NONE, &alongs);
        alongs.insert(alongs.end(), {0, element->GetLength()});
        for (const double along : alongs) {
            Point3DC point;
            element->ComputePointAlongCurve(along, 0, point);
            add(point, m_adStarts[i] + along);
        }
        ++i;
    }
    if (crossings.empty())
        return std::nullopt;
    const auto [bottom, top] = std::ranges::minmax(crossings);
    const bool isClosed = std::abs(ToPlace(m_oProfile.elements.front()->GetFromPoint()) -
                                   ToPlace(m_oProfile.elements.back()->GetToPoint())) < JOINED;
    if (!isClosed || top.first - bottom.first < JOINED)
        return CrownT{top.second, top.second, GetLength() - top.second};
    const double ahead = std::fmod(bottom.second - top.second + GetLength(), GetLength());
    return CrownT{top.second, GetLength() - ahead, ahead};
}

ProfilePointT ProfileCalcC::PointInElement(long element, double fraction, double offset) const
{
    if (element < 1 || element > GetElementCount())
        return {NoSuchElement};
    const GMP::SegmentC& segment = *m_oProfile.elements[element - 1];
    Point3DC point;
    if (segment.ComputePointAlongCurve(segment.GetLength() * fraction, -m_dSense * offset, point) != 0)
        return {BeyondProfile};
    return {Ok, point};
}

ProfilePointT ProfileCalcC::PointAtDistance(double along, double offset) const
{
    if (!(along > -NOISE && along < GetLength() + NOISE))
        return {BeyondProfile};
    const long element =
        std::clamp<long>(std::ranges::upper_bound(m_adStarts, along) - m_adStarts.begin(), 1, GetElementCount());
    const double start = m_adStarts[element - 1];
    return PointInElement(element, std::clamp((along - start) / (m_adStarts[element] - start), 0.0, 1.0), offset);
}

double ProfileCalcC::FromTopLimit(double fromTop) const
{
    return m_dSense * std::clamp(m_dSense * fromTop, -m_oCrown->back, m_oCrown->ahead);
}

ProfilePointT ProfileCalcC::PointFromTop(double fromTop, double offset) const
{
    if (!m_oCrown)
        return {NoTop};
    if (std::abs(FromTopLimit(fromTop) - fromTop) > NOISE)
        return {BeyondProfileFromTop};
    const double along = m_oCrown->along + m_dSense * fromTop;
    return PointAtDistance(along + (along < -NOISE                ? GetLength()
                                    : along > GetLength() + NOISE ? -GetLength()
                                                                  : 0),
                           offset);
}

// At a corner halfway between those of its two elements, so that the side is right however sharp it is
double ProfileCalcC::GetDirectionAtEnd(std::size_t index, bool isStart) const
{
    const auto& elements = m_oProfile.elements;
    const GMP::SegmentC& before = *elements[isStart ? (index + elements.size() - 1) % elements.size() : index];
    const GMP::SegmentC& after = *elements[isStart ? index : (index + 1) % elements.size()];
    if (std::abs(ToPlace(before.GetToPoint()) - ToPlace(after.GetFromPoint())) > JOINED)
        return isStart ? after.GetFromDir() : before.GetToDir();
    return std::arg(std::polar(1.0, before.GetToDir()) + std::polar(1.0, after.GetFromDir()));
}

ProfileCalcC::FootT ProfileCalcC::ProjectToElement(std::size_t index, const Point3DC& point) const
{
    const GMP::SegmentC& element = *m_oProfile.elements[index];
    const PlaceT fromStart = ToPlace(point) - ToPlace(element.GetFromPoint()),
                 fromEnd = ToPlace(point) - ToPlace(element.GetToPoint());
    const bool isStart = std::abs(fromStart) < std::abs(fromEnd);
    const PlaceT fromNearer = isStart ? fromStart : fromEnd;
    FootT foot;
    foot.index = index;
    if (element.ProjectPointToCurve(point, GMP::PT_CURVE, foot.point, GMP::SE_NONE, &foot.along, &foot.right) == 0 &&
        std::abs(foot.right) < std::abs(fromNearer) - NOISE * NOISE)
        return foot;
    const double left = (fromNearer * std::polar(1.0, -GetDirectionAtEnd(index, isStart))).imag();
    return {index, isStart ? 0 : element.GetLength(), std::copysign(std::abs(fromNearer), -left),
            isStart ? element.GetFromPoint() : element.GetToPoint()};
}

ProfilePositionT ProfileCalcC::ProfilePosition(double x, double y) const
{
    FootT nearest = ProjectToElement(0, {x, y});
    for (std::size_t index = 1; index < m_oProfile.elements.size(); ++index) {
        if (const FootT foot = ProjectToElement(index, {x, y}); std::abs(foot.right) < std::abs(nearest.right))
            nearest = foot;
    }
    const double along = m_adStarts[nearest.index] + nearest.along;
    RCL::DoubleC fromTop;
    if (m_oCrown) {
        const double beyond = along - m_oCrown->along;
        fromTop = m_dSense * (beyond + (beyond > m_oCrown->ahead + NOISE   ? -GetLength()
                                        : -beyond > m_oCrown->back + NOISE ? GetLength()
                                                                           : 0));
    }
    return {static_cast<long>(nearest.index) + 1,
            nearest.along / m_oProfile.elements[nearest.index]->GetLength(),
            along,
            -m_dSense * nearest.right,
            fromTop,
            nearest.point};
}

GMP::VertexC ProfileCalcC::RotatedAxisOffsets(double x, double y) const
{
    const double angle = m_oProfile.rotation.GetDbl();
    return {x * std::cos(angle) - y * std::sin(angle), x * std::sin(angle) + y * std::cos(angle)};
}
} // namespace VKT
