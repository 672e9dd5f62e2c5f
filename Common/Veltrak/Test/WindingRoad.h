#pragma once

#include "Shapecalc/Point3D.h"

#include <algorithm>
#include <complex>
#include <iomanip>
#include <numbers>
#include <sstream>
#include <vector>

// A road of straights and bends from chainage 0, which rises by 6 % from 100 m. Its edges lie 3.5 m beside it and
// 0.0875 m lower. Where a point lies beside it is found by walking along it, without the road calculation library.
struct WindingRoadT {
    struct PieceT {
        double length;
        double radius = 0; // to the right when positive; 0: straight
    };
    struct FootT {
        double chainage, offset;
    };
    using PlaceT = std::complex<double>; // north + i east: its argument is the azimuth

    std::vector<PieceT> pieces;

    friend void PrintTo(const WindingRoadT& road, std::ostream* out) { *out << road.GetLength() << " m"; }

    double GetLength() const
    {
        double length = 0;
        for (const PieceT& piece : pieces)
            length += piece.length;
        return length;
    }

    static double HeightAt(double chainage) { return 100 + 0.06 * chainage; }

    GMP::Point3DC Beside(double chainage, double offset, double height) const
    {
        const auto [at, ahead] = Walk(chainage);
        const PlaceT place = at + offset * ahead * PlaceT(0, 1);
        return {place.imag(), place.real(), height};
    }

    // In their order along the road
    std::vector<FootT> FindFeet(const GMP::Point3DC& point) const
    {
        constexpr double STEP = 0.25;
        const PlaceT pole(point.GetY(), point.GetX());
        const auto toPole = [&](double chainage) { // ahead of the place and, imaginary, to its right
            const auto [at, ahead] = Walk(chainage);
            return (pole - at) * std::conj(ahead);
        };
        std::vector<FootT> feet;
        for (double from = 0; from < GetLength(); from += STEP) {
            double low = from, high = std::min(from + STEP, GetLength());
            if (toPole(low).real() < 0 || toPole(high).real() >= 0)
                continue;
            for (int halving = 0; halving < 40; ++halving) {
                const double middle = (low + high) / 2;
                (toPole(middle).real() < 0 ? high : low) = middle;
            }
            feet.push_back({low, toPole(low).imag()});
        }
        return feet;
    }

    std::string MakeLandXml() const
    {
        std::ostringstream xml;
        const auto end = [](const char* tag, PlaceT place) {
            std::ostringstream text;
            text << std::fixed << std::setprecision(7) << "<" << tag << ">" << place.real() << " " << place.imag()
                 << "</" << tag << ">";
            return text.str();
        };
        xml << std::setprecision(14) << "<LandXML><Units><Metric linearUnit='meter'/></Units><Alignments>"
            << "<Alignment name='Axis' staStart='0'><CoordGeom>";
        double from = 0;
        for (const auto& [length, radius] : pieces) {
            const auto [at, ahead] = Walk(from);
            const std::string ends = end("Start", at) + end("End", Walk(from += length).first);
            if (radius == 0)
                xml << "<Line>" << ends << "</Line>";
            else
                xml << "<Curve rot='" << (radius > 0 ? "cw" : "ccw") << "'>"
                    << end("Center", at + radius * ahead * PlaceT(0, 1)) << ends << "</Curve>";
        }
        xml << "</CoordGeom><Profile><ProfAlign><PVI>0 100</PVI><PVI>" << from << " " << HeightAt(from)
            << "</PVI></ProfAlign></Profile><CrossSects>";
        for (const double chainage : {0.0, from}) {
            const double edge = HeightAt(chainage) - 0.0875;
            xml << "<CrossSect name='Standard' sta='" << chainage << "'><CrossSectSurf name='Surface'><PntList2D>-3.5 "
                << edge << " 0 " << HeightAt(chainage) << " 3.5 " << edge
                << "</PntList2D><Feature code='VK Vertex Name'>Left Edge,CL,Right Edge</Feature></CrossSectSurf>"
                   "</CrossSect>";
        }
        xml << "</CrossSects></Alignment></Alignments></LandXML>";
        return xml.str();
    }

private:
    // The place, and a metre ahead there
    std::pair<PlaceT, PlaceT> Walk(double distance) const
    {
        PlaceT at(1000, 2000), ahead = std::polar(1.0, 0.3);
        for (const auto& [length, radius] : pieces) {
            const double way = std::min(distance, length);
            if (radius == 0) {
                at += way * ahead;
            } else {
                const PlaceT toCentre = radius * ahead * PlaceT(0, 1), turn = std::polar(1.0, way / radius);
                at += toCentre - toCentre * turn;
                ahead *= turn;
            }
            distance -= way;
        }
        return {at, ahead};
    }
};

namespace WindingRoads {
constexpr double PI = std::numbers::pi;

// Half round
inline const WindingRoadT HAIRPIN{{{120}, {25 * PI, 25}, {120}}};

// Three quarters round, over its own beginning
inline const WindingRoadT LOOP{{{100}, {30 * PI, 40}, {30 * PI, 40}, {120}}};

// Two thirds round, so that it crosses its beginning at 60 degrees
inline const WindingRoadT SKEW_LOOP{{{100}, {80 * PI / 3, 40}, {80 * PI / 3, 40}, {120}}};

// Two and a half times round, each time 6 m higher
inline const WindingRoadT SPIRAL{
    {{20}, {16 * PI, 16}, {16 * PI, 16}, {16 * PI, 16}, {16 * PI, 16}, {16 * PI, 16}, {20}}};

// Up a slope, with bends to both sides
inline const WindingRoadT SERPENTINE{{{80}, {15 * PI, 15}, {90}, {20 * PI, -20}, {90}, {12 * PI, 12}, {100}}};
} // namespace WindingRoads
