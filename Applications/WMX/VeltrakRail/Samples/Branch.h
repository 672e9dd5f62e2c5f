#pragma once

#include "Common/RCL/JobWriter.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"

namespace VKR {
// A branch line of 200 m from chainage 1000: 100 m north from E 2010, N 1000, then an arc of 500 m to the right. It
// rises from 100 m by 1 % and is level from 50 m on. Its chainage line runs 5 m to the left, from chainage 5000.
struct BranchT {
    // Of the rails; the gauge under a cant of 0.12
    double halfSpacing = 0.7175 * std::sqrt(1 - 0.08 * 0.08);
    double leftAbove = 0.12, rightAbove = 0;

    // Along the centreline; at least 100 m
    double rightRailEnd = 200, chainageLineEnd = 200, centrelineEnd = 200;

    bool hasHeights = true;

    // Beside the centreline, with heights unless `above` is NaN
    static GMP::RefCountPtrC<GMP::Polyline3DC> MakeLine(double offset, double above, double end)
    {
        const double radius = 500 - offset, turn = (end - 100) / 500;
        const auto line = GMP::MakeRef<GMP::Polyline3DC>();
        const GMP::Point3DC bend(2010 + offset, 1100);
        line->AddSegment(GMP::LineC({2010 + offset, 1000}, bend));
        if (GMP::CircularArcC arc;
            turn > 0 &&
            arc.Create(bend, {2510 - radius * std::cos(turn), 1100 + radius * std::sin(turn)}, radius, true) == 0)
            line->AddSegment(arc);
        if (std::isnan(above))
            return line;
        const GMP::Point3DC top(50, 100.5 + above);
        line->GetVerticalAlignment()->AddSegment(GMP::LineC({0, 100 + above}, top));
        line->GetVerticalAlignment()->AddSegment(GMP::LineC(top, {100 + radius * turn, 100.5 + above}));
        return line;
    }

    // Inside a write transaction
    void AddLayer(ODM::DbDatabaseC& job, const StringC& name, bool withRails, bool withChainageLine) const
    {
        using R = ODM::DbFeatureRelationC;
        const double none = GMP::GetQuietNAN4Double();
        std::vector<RCL::LayerLineT> lines;
        const auto add = [&](const wchar_t* id, const auto& line, unsigned long roles, double start = 1000) {
            lines.push_back({RCL::WriteStringline(job, id, line, start), roles});
        };
        add(L"Axis", MakeLine(0, hasHeights ? 0 : none, centrelineEnd), R::FR_Centreline | R::FR_OutsideSurface);
        if (withRails) {
            add(L"Inner Rail", MakeLine(halfSpacing, rightAbove, rightRailEnd), 0);
            add(L"Outer Rail", MakeLine(-halfSpacing, leftAbove, 200), 0);
        }
        if (withChainageLine)
            add(L"Route", MakeLine(-5, none, chainageLineEnd), R::FR_OutsideSurface, 5000);
        RCL::WriteLayer(job, name, lines);
    }
};
} // namespace VKR
