#include "Shapecalc/Plan.h"
#include "Shapecalc/Segment.h"

#include <variant>

namespace GMP {
using namespace Plan;

// Finds all places that two elements have in common. Coordinates count from the first element's start point.
class IntersectionC {
public:
    struct HitC {
        double along;
        VecC place;
    };

    IntersectionC(const SegmentC& a, const SegmentC& b, int extension)
        : m_rA(a), m_rB(b), m_oShift(Between(a.GetFromPoint(), b.GetFromPoint())), m_iExtension(extension)
    {
        const auto& from = a.GetFromPoint();
        m_dTolerance = SNAP + 4e-16 * (std::abs(from.GetX()) + std::abs(from.GetY()));
    }

    std::vector<HitC> Find()
    {
        const auto partsA = GetParts(m_rA, {}), partsB = GetParts(m_rB, m_oShift);
        for (const auto& a : partsA) {
            for (const auto& b : partsB)
                std::visit([this](const auto& x, const auto& y) { Cross(x, y); }, a, b);
        }
        std::sort(m_aHits.begin(), m_aHits.end(), [](auto& a, auto& b) { return a.along < b.along; });
        const auto isSame = [&](auto& a, auto& b) { return b.along - a.along < 4 * m_dTolerance; };
        m_aHits.erase(std::unique(m_aHits.begin(), m_aHits.end(), isSame), m_aHits.end());
        return m_aHits;
    }

private:
    struct RangeC {
        double low;
        double high;
    };
    struct StraightC {
        VecC origin; // where the distance is 0
        VecC way;
        RangeC range;
    };
    struct RoundC {
        const SegmentC* element;
        VecC start;
        VecC centre;
        VecC tangent; // at the start
        double radius;
        double sense; // 1 to the left
        RangeC range;
    };
    struct FreeC {
        const SegmentC* element;
        VecC start;
        RangeC range;
    };
    using PartT = std::variant<StraightC, RoundC, FreeC>;

    static SegmentC::PlaceC PlaceOn(const FreeC& part, double s)
    {
        SegmentC::PlaceC place = part.element->GetPlace(s);
        place.x += part.start.x, place.y += part.start.y;
        return place;
    }

    // The element and its extension as parts that are straight, round or bent otherwise
    std::vector<PartT> GetParts(const SegmentC& element, VecC start) const
    {
        constexpr double FAR = std::numeric_limits<double>::infinity();
        std::vector<PartT> parts;
        const double length = element.GetLength();
        const bool bBefore = element.Reaches(-FAR, m_iExtension), bAfter = element.Reaches(FAR, m_iExtension);
        const auto addStraight = [&](double at, double low, double high) {
            const SegmentC::PlaceC place = element.GetPlace(at);
            const VecC way = Unit(place.direction);
            parts.push_back(StraightC{start + VecC{place.x, place.y} - way * at, way, {low, high}});
        };
        if (element.GetGeometryType() == GeometryBaseC::GT_LINE) {
            if (length > 0)
                addStraight(0, bBefore ? -FAR : 0, bAfter ? FAR : length);
            return parts;
        }
        if (element.ContinuesOn()) {
            const SegmentC::PlaceC place = element.GetPlace(0);
            const double radius = std::abs(1 / place.curvature), sense = place.curvature > 0 ? 1 : -1;
            const VecC tangent = Unit(place.direction);
            RangeC range{0, length};
            if (m_iExtension >= SE_CURVE_BOTH) {
                const double rest = TWO_PI * radius - length;
                range.low -= bBefore ? (bAfter ? rest / 2 : rest) : 0;
                range.high += bAfter ? (bBefore ? rest / 2 : rest) : 0;
            }
            parts.push_back(
                RoundC{&element, start, start + tangent.Left() * (sense * radius), tangent, radius, sense, range});
            if (m_iExtension >= SE_CURVE_BOTH)
                return parts;
        } else if (const auto corners = element.GetCorners(); !corners.empty()) {
            for (std::size_t i = 1; i < corners.size(); ++i)
                addStraight((corners[i - 1] + corners[i]) / 2, corners[i - 1], corners[i]);
        } else {
            parts.push_back(FreeC{&element, start, {0, length}});
        }
        if (bBefore)
            addStraight(0, -FAR, 0);
        if (bAfter)
            addStraight(length, length, FAR);
        return parts;
    }

    bool Lies(double s, const RangeC& range) const
    {
        return s >= range.low - m_dTolerance && s <= range.high + m_dTolerance;
    }

    // Takes a place whose distance lies on both parts; `swapped` when the first element's part came second.
    void Take(double s, const RangeC& onFirst, double t, const RangeC& onSecond, VecC place)
    {
        if (Lies(s, onFirst) && Lies(t, onSecond))
            m_aHits.push_back({s, place});
    }

    static double DistanceTo(const StraightC& part, VecC place) { return part.way.Dot(place - part.origin); }

    double DistanceTo(const RoundC& part, VecC place) const
    {
        const VecC out = place - part.start;
        const double ahead = part.tangent.Dot(out), inwards = part.sense * part.tangent.Cross(out);
        double s = part.radius * std::atan2(ahead, part.radius - inwards);
        if (s < part.range.low - m_dTolerance)
            s += TWO_PI * part.radius;
        else if (s > part.range.high + m_dTolerance)
            s -= TWO_PI * part.radius;
        return s;
    }

    void Cross(const StraightC& a, const StraightC& b)
    {
        const double sine = a.way.Cross(b.way);
        if (std::abs(sine) < 1e-12)
            return;
        const VecC between = b.origin - a.origin;
        const double s = between.Cross(b.way) / sine;
        const VecC place = a.origin + a.way * s;
        Take(s, a.range, between.Cross(a.way) / sine, b.range, place);
    }

    // Both places where a straight line cuts a circle; a tangent has none.
    template <class Taker>
    void CutCircle(const StraightC& line, const RoundC& arc, Taker take) const
    {
        const VecC toCentre = arc.centre - line.origin;
        const double aside = line.way.Cross(toCentre), middle = line.way.Dot(toCentre);
        const double inside = arc.radius - std::abs(aside);
        if (inside <= std::max(1e-9, 1e-14 * arc.radius))
            return;
        const double half = std::sqrt(inside * (arc.radius + std::abs(aside)));
        for (const double s : {middle - half, middle + half})
            take(s, line.origin + line.way * s);
    }

    void Cross(const StraightC& a, const RoundC& b)
    {
        CutCircle(a, b, [&](double s, VecC place) { Take(s, a.range, DistanceTo(b, place), b.range, place); });
    }
    void Cross(const RoundC& a, const StraightC& b)
    {
        CutCircle(b, a, [&](double t, VecC place) { Take(DistanceTo(a, place), a.range, t, b.range, place); });
    }

    void Cross(const RoundC& a, const RoundC& b)
    {
        const VecC between = b.centre - a.centre;
        const double distance = between.Length();
        const double touch = std::max(1e-9, 1e-14 * (a.radius + b.radius));
        if (distance >= a.radius + b.radius - touch || distance <= std::abs(a.radius - b.radius) + touch)
            return;
        const double ahead = (distance + (a.radius - b.radius) * (a.radius + b.radius) / distance) / 2;
        const double aside = std::sqrt((a.radius - ahead) * (a.radius + ahead));
        const VecC way = between * (1 / distance);
        for (const double side : {-aside, aside}) {
            const VecC place = a.centre + way * ahead + way.Left() * side;
            Take(DistanceTo(a, place), a.range, DistanceTo(b, place), b.range, place);
        }
    }

    // All places where a curve crosses a straight line
    template <class Taker>
    void CutCurve(const StraightC& line, const FreeC& curve, Taker take) const
    {
        const auto aside = [&](double s) {
            const auto place = PlaceOn(curve, s);
            return std::pair(line.way.Cross(VecC{place.x, place.y} - line.origin),
                             line.way.Cross(Unit(place.direction)));
        };
        const auto turn = [&](double s) {
            const auto place = PlaceOn(curve, s);
            return std::pair(line.way.Cross(Unit(place.direction)),
                             line.way.Dot(Unit(place.direction)) * place.curvature);
        };
        const auto search = [&](double low, double high) {
            const double fLow = aside(low).first, fHigh = aside(high).first;
            double s = 0;
            if (std::abs(fLow) <= m_dTolerance / 10)
                s = low;
            else if (std::abs(fHigh) <= m_dTolerance / 10)
                s = high;
            else if ((fLow > 0) != (fHigh > 0))
                s = FindRoot(aside, low, high);
            else
                return;
            const auto place = PlaceOn(curve, s);
            if (std::abs(line.way.Cross(Unit(place.direction))) > 1e-9)
                take(s, VecC{place.x, place.y});
        };
        const unsigned count = curve.element->GetPieceCount();
        const double length = curve.range.high;
        for (unsigned i = 0; i < count; ++i) {
            const double low = length * i / count, high = i + 1 == count ? length : length * (i + 1) / count;
            if (turn(low).first * turn(high).first < 0) {
                const double middle = FindRoot(turn, low, high);
                search(low, middle), search(middle, high);
            } else {
                search(low, high);
            }
        }
    }

    void Cross(const StraightC& a, const FreeC& b)
    {
        CutCurve(a, b, [&](double t, VecC place) { Take(DistanceTo(a, place), a.range, t, b.range, place); });
    }
    void Cross(const FreeC& a, const StraightC& b)
    {
        CutCurve(b, a, [&](double s, VecC place) { Take(s, a.range, DistanceTo(b, place), b.range, place); });
    }
    void Cross(const FreeC& a, const RoundC& b) { Cross(a, FreeC{b.element, b.start, b.range}); }
    void Cross(const RoundC& a, const FreeC& b) { Cross(FreeC{a.element, a.start, a.range}, b); }

    struct PieceC {
        double low;
        double high;
        SegmentC::PlaceC from;
        SegmentC::PlaceC to;
        double GetTurn() const
        {
            const double length = high - low, change = std::abs(NormaliseTurn(to.direction - from.direction));
            return std::max(change, length * std::max(std::abs(from.curvature), std::abs(to.curvature)));
        }
        BoxC GetBox() const
        {
            BoxC box;
            box.Add(VecC{from.x, from.y}), box.Add(VecC{to.x, to.y});
            const double bulge = GetTurn() * (high - low) / 2 + SNAP;
            return {box.xMin - bulge, box.yMin - bulge, box.xMax + bulge, box.yMax + bulge};
        }
    };
    static PieceC MakePiece(const FreeC& part, double low, double high)
    {
        return {low, high, PlaceOn(part, low), PlaceOn(part, high)};
    }

    void Cross(const FreeC& a, const FreeC& b)
    {
        // Curves that lie on each other never part: they get no more than this.
        m_iPairsLeft = 50000;
        const auto cut = [](const FreeC& part) {
            const unsigned count =
                part.element->GetPieceCount() *
                static_cast<unsigned>(std::ceil((part.range.high - part.range.low) / part.element->GetLength()));
            const double step = (part.range.high - part.range.low) / count;
            std::vector<PieceC> pieces;
            for (unsigned i = 0; i < count; ++i)
                pieces.push_back(MakePiece(part, part.range.low + i * step, part.range.low + (i + 1) * step));
            return pieces;
        };
        const auto piecesB = cut(b);
        for (const PieceC& pieceA : cut(a)) {
            for (const PieceC& pieceB : piecesB)
                Search(a, pieceA, b, pieceB);
        }
    }

    void Search(const FreeC& a, const PieceC& pieceA, const FreeC& b, const PieceC& pieceB)
    {
        const BoxC boxA = pieceA.GetBox(), boxB = pieceB.GetBox();
        if (boxA.xMax < boxB.xMin || boxB.xMax < boxA.xMin || boxA.yMax < boxB.yMin || boxB.yMax < boxA.yMin)
            return;
        const double angle = std::abs(std::sin(pieceA.from.direction - pieceB.from.direction));
        if (angle > 1.2 * (pieceA.GetTurn() + pieceB.GetTurn()))
            return Approach(a, pieceA, b, pieceB);
        const double lengthA = pieceA.high - pieceA.low, lengthB = pieceB.high - pieceB.low;
        if (std::max(lengthA, lengthB) < 1e-6 || --m_iPairsLeft < 0)
            return;
        const bool bCutA = lengthA >= lengthB;
        const PieceC& longer = bCutA ? pieceA : pieceB;
        const double middle = longer.low + (longer.high - longer.low) / 2;
        for (const PieceC& half :
             {MakePiece(bCutA ? a : b, longer.low, middle), MakePiece(bCutA ? a : b, middle, longer.high)}) {
            if (bCutA)
                Search(a, half, b, pieceB);
            else
                Search(a, pieceA, b, half);
        }
    }

    // Two pieces that cannot cross more than once: step along both tangents to where they meet.
    void Approach(const FreeC& a, const PieceC& pieceA, const FreeC& b, const PieceC& pieceB)
    {
        double s = (pieceA.low + pieceA.high) / 2, t = (pieceB.low + pieceB.high) / 2;
        for (int i = 0; i < 30; ++i) {
            const auto placeA = PlaceOn(a, s), placeB = PlaceOn(b, t);
            const VecC wayA = Unit(placeA.direction), wayB = Unit(placeB.direction);
            const VecC between = VecC{placeB.x, placeB.y} - VecC{placeA.x, placeA.y};
            const double sine = wayA.Cross(wayB), stepA = between.Cross(wayB) / sine,
                         stepB = between.Cross(wayA) / sine;
            if (!std::isfinite(stepA + stepB))
                return;
            s = std::clamp(s + stepA, pieceA.low - m_dTolerance, pieceA.high + m_dTolerance);
            t = std::clamp(t + stepB, pieceB.low - m_dTolerance, pieceB.high + m_dTolerance);
            if (std::abs(stepA) + std::abs(stepB) < m_dTolerance / 4) {
                const auto place = PlaceOn(a, s);
                return Take(s, a.range, t, b.range, {place.x, place.y});
            }
        }
    }

    const SegmentC& m_rA;
    const SegmentC& m_rB;
    VecC m_oShift;
    int m_iExtension;
    double m_dTolerance = SNAP;
    long m_iPairsLeft = 0;
    std::vector<HitC> m_aHits;
};

ResultT SegmentC::Intersect(const SegmentC& other, Point3DCollectionC& points, int extension,
                            std::vector<double>* along) const
{
    points.clear();
    if (along)
        along->clear();
    if (IsEmpty() || other.IsEmpty())
        return E_EMPTY;
    for (const auto& hit : IntersectionC(*this, other, extension).Find()) {
        Point3DC point(m_oFrom.GetX() + hit.place.x, m_oFrom.GetY() + hit.place.y);
        point.SetSpatialReference(GetSpatialReference());
        points.push_back(point);
        if (along)
            along->push_back(hit.along);
    }
    return points.empty() ? E_NO_RESULT : 0;
}
} // namespace GMP
