#pragma once

#include "Toolbox/Angles.h"

#include <cmath>
#include <complex>
#include <iomanip>
#include <sstream>

namespace VK {
// A road of 450 m from chainage 1000: straight 100, clothoid 60, arc 150, clothoid 60, straight 80. It rises from 100 m
// by 2 %, goes over a crest of 100 m around chainage 1200, and falls by 3 %. The carriageway of its layer "Surface" is
// 7 m wide and falls by 2.5 % to both sides; the banks fall by 2 m in 4 m. The layer "Subgrade" lies 0.4 m lower.
struct BypassT {
    double east = 1960, north = 1010;
    double azimuth = 60; // gon
    double radius = 200; // to the right when positive

    std::string MakeLandXml() const
    {
        std::ostringstream xml;
        xml << std::setprecision(14) << "<LandXML><Units><Metric linearUnit='meter'/></Units><Alignments>\n"
            << "<Alignment name='Axis' staStart='1000'>\n";
        WritePlan(xml);
        xml << "<Profile><ProfAlign><PVI>1000 100</PVI><ParaCurve length='100'>1200 104</ParaCurve><PVI>1450 96.5</PVI>"
               "</ProfAlign></Profile>\n<CrossSects>\n";
        WriteSection(xml, 1000, 100);
        WriteSection(xml, 1450, 96.5);
        xml << "</CrossSects>\n</Alignment></Alignments></LandXML>\n";
        return xml.str();
    }

private:
    // North + i east: its argument is the azimuth.
    using PlaceT = std::complex<double>;

    static std::string Point(const std::string& tag, PlaceT place)
    {
        return "<" + tag + ">" + std::to_string(place.real()) + " " + std::to_string(place.imag()) + "</" + tag + ">";
    }

    void WritePlan(std::ostream& xml) const
    {
        const double turn = 60 / (2 * radius), arc = 150 / radius, t2 = turn * turn;
        const PlaceT clothoid = 60.0 * PlaceT(1 - t2 / 10 + t2 * t2 / 216, turn * (1.0 / 3 - t2 / 42 + t2 * t2 / 1320));
        const char* const rot = radius > 0 ? "rot='cw'" : "rot='ccw'";
        PlaceT at(north, east), ahead = std::polar(1.0, azimuth * UTL::GON);
        const auto goTo = [&](PlaceT end) { return Point("Start", std::exchange(at, end)) + Point("End", end); };

        xml << "<CoordGeom>\n<Line>" << goTo(at + 100.0 * ahead) << "</Line>\n";
        xml << "<Spiral spiType='clothoid' length='60' radiusStart='INF' radiusEnd='" << std::abs(radius) << "' " << rot
            << ">" << goTo(at + clothoid * ahead) << "</Spiral>\n";
        ahead *= std::polar(1.0, turn);
        const PlaceT centre = at + PlaceT(0, radius) * ahead;
        xml << "<Curve " << rot << ">" << Point("Center", centre) << goTo(centre + (at - centre) * std::polar(1.0, arc))
            << "</Curve>\n";
        ahead *= std::polar(1.0, arc + turn);
        xml << "<Spiral spiType='clothoid' length='60' radiusStart='" << std::abs(radius) << "' radiusEnd='INF' " << rot
            << ">" << goTo(at + std::conj(clothoid) * ahead) << "</Spiral>\n";
        xml << "<Line>" << goTo(at + 80.0 * ahead) << "</Line>\n</CoordGeom>\n";
    }

    static void WriteSection(std::ostream& xml, double chainage, double height)
    {
        const auto surface = [&](const char* name, std::initializer_list<std::pair<double, double>> vertices,
                                 const char* names) {
            xml << "<CrossSectSurf name='" << name << "'><PntList2D>";
            for (const auto& [offset, above] : vertices)
                xml << offset << " " << height + above << " ";
            xml << "</PntList2D><Feature code='VK Vertex Name'>" << names << "</Feature></CrossSectSurf>\n";
        };
        xml << "<CrossSect name='Standard' sta='" << chainage << "'>\n";
        surface("Surface", {{-7.5, -2.0875}, {-3.5, -0.0875}, {0, 0}, {3.5, -0.0875}, {7.5, -2.0875}},
                "Left Toe,Left Edge,CL,Right Edge,Right Toe");
        surface("Subgrade", {{-4, -0.5}, {0, -0.4}, {4, -0.5}}, "Left Base,CL Base,Right Base");
        xml << "</CrossSect>\n";
    }
};
} // namespace VK
