#pragma once

#include "Applications/WMX/VeltrakTunnel/Records.h"
#include "Common/RCL/JobWriter.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"

#include <algorithm>
#include <complex>
#include <map>
#include <numbers>

namespace VKT {
using ShapeT = std::vector<GMP::RefCountPtrC<GMP::SegmentC>>;

// Two walls that stand on the height of the centreline, and two quarter circles that meet above it
inline ShapeT MakeHorseshoe(double radius, bool isClockwise = true, bool hasFloor = false, double wall = 2)
{
    const double first = isClockwise ? -radius : radius;
    const GMP::Point3DC corners[] = {{first, 0},     {first, wall}, {0, wall + radius},
                                     {-first, wall}, {-first, 0},   {first, 0}};
    ShapeT shape;
    for (int i = 0; i < (hasFloor ? 5 : 4); ++i) {
        if (const auto arc = GMP::MakeRef<GMP::CircularArcC>();
            (i == 1 || i == 2) && arc->Create(corners[i], corners[i + 1], radius, isClockwise) == 0)
            shape.push_back(arc);
        else
            shape.push_back(GMP::MakeRef<GMP::LineC>(corners[i], corners[i + 1]));
    }
    return shape;
}

// A tunnel of 300 m from chainage 500 and a height of 100 m: straight 200, then an arc to the right in which it widens
struct HillTunnelT {
    struct RotationT {
        double chainage, angle, right, up;
    };

    static constexpr double BEGIN = 500, CURVE = 700, END = 800, CURVE_RADIUS = 300;
    double grade = 0.01;

    // A station equation: behind the first chainage, they go on from the second. All others here count on.
    std::optional<std::pair<double, double>> jump{};

    ProfileTypeT profileType = ProfileTypeT::Vertical;
    std::map<double, ShapeT> profiles{{BEGIN, MakeHorseshoe(5)}, {CURVE, MakeHorseshoe(5)}, {END, MakeHorseshoe(6)}};
    std::vector<RotationT> rotations{};

    double GetAzimuth(double chainage) const
    {
        return std::numbers::pi / 4 + std::max(chainage - CURVE, 0.0) / CURVE_RADIUS;
    }

    // So far right of the centreline, and so far vertically above it
    GMP::Point3DC GetPlace(double chainage, double right = 0, double above = 0) const
    {
        using NorthEastT = std::complex<double>;
        const NorthEastT first = std::polar(1.0, GetAzimuth(BEGIN)), here = std::polar(1.0, GetAzimuth(chainage));
        const NorthEastT place = NorthEastT(2000, 3000) + (std::min(chainage, CURVE) - BEGIN) * first +
                                 NorthEastT(0, CURVE_RADIUS) * (first - here) + NorthEastT(0, right) * here;
        return {place.imag(), place.real(), 100 + grade * (chainage - BEGIN) + above};
    }

    // The chainage that is read there
    double GetStation(double chainage) const
    {
        return jump && chainage > jump->first ? chainage - jump->first + jump->second : chainage;
    }

    // As the layer "Excavation"; inside a transaction
    void Write(ODM::DbDatabaseC& job) const
    {
        const auto inPlan = [this](double chainage, double right = 0) {
            return GMP::Point3DC(GetPlace(chainage, right).GetX(), GetPlace(chainage, right).GetY());
        };
        const auto axis = GMP::MakeRef<GMP::Polyline3DC>();
        GMP::CircularArcC curve;
        curve.Create(inPlan(CURVE), inPlan(END), CURVE_RADIUS, true);
        axis->AddSegment(GMP::LineC(inPlan(BEGIN), inPlan(CURVE)));
        axis->AddSegment(curve);
        axis->GetVerticalAlignment()->AddSegment(GMP::LineC({0, 100}, {END - BEGIN, GetPlace(END).GetZ()}));
        std::vector<RCL::LayerLineT> lines{
            {RCL::WriteStringline(job, L"Axis", axis, BEGIN), ODM::DbFeatureRelationC::FR_Centreline}};
        if (jump) {
            ODM::DbRoadStationEquationC* const equation = ODM::DbRoadStationEquationC::CreateRoadStationEquation(&job);
            equation->SetCentreline(lines.front().feature);
            equation->SetStationScopeId(1);
            equation->SetStationBack(std::lround(jump->first * 10000));
            equation->SetStationAhead(std::lround(jump->second * 10000));
        }

        for (const auto& [chainage, shape] : profiles) {
            const auto line = GMP::MakeRef<GMP::Polyline3DC>();
            line->AddSegment(GMP::LineC(inPlan(chainage), inPlan(chainage, 1)));
            for (const auto& element : shape)
                line->GetVerticalAlignment()->AddSegment(*element);
            const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job);
            feature->SetFeatureId(L"Profile " + std::to_wstring(lines.size()));
            feature->SetGeometry(line);
            ODM::DbRoadStationingC* const stationing = ODM::DbRoadStationingC::CreateRoadStationing(&job);
            stationing->SetPolyline(feature);
            stationing->SetStationFrom(std::lround(GetStation(chainage) * 10000));
            stationing->SetStationTo(stationing->GetStationFrom());
            lines.push_back({feature});
        }

        const ODM::DbFeatureRefC layer = RCL::WriteLayer(job, L"Excavation", lines);
        TunnelLayerRecordC record(layer->GetGenericResult(""));
        record.ProfileType = profileType;
        record.RotateProfile = !rotations.empty();
        for (const RotationT& rotation : rotations) {
            ODM::DbRoadSuperElevationC* const stored = ODM::DbRoadSuperElevationC::CreateRoadSuperElevation(&job);
            stored->SetFeature(layer);
            stored->SetStation(rotation.chainage);
            stored->SetSuperElevation(rotation.angle);
            stored->SetShiftRight(rotation.right);
            stored->SetShiftHeight(rotation.up);
        }
    }
};
} // namespace VKT
