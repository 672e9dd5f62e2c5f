#pragma once

#include "Applications/Common/DXFImport/Geometry.h"
#include "Applications/Common/DXFImport/Settings.h"
#include "Common/Converters/DrawingUnit.h"

#include <functional>
#include <istream>

namespace DXF {
// A point or line of a drawing, in world coordinates and metres
struct EntityT {
    enum class KindT { Point, Insert, Line };
    KindT kind;
    StringC layer;
    StringC block{};          // of an insert
    VertexC place{};          // of a point or insert
    SegmentsT segments{};     // of a line
    bool isClosed = false;    // it ends on its first vertex
    unsigned long colour = 0; // a display colour
};

struct BadFileT {
    enum FaultT { Binary, NoGroupCode, NoNumber, CutOff };
    FaultT fault;
    unsigned long line; // from 1
};

struct ReceiverT {
    std::function<void(const EntityT&)> take = [](const EntityT&) {};

    // Every few lines, with the bytes read so far
    std::function<void(std::uint64_t)> poll = [](std::uint64_t) {};
};

// The unit that the drawing declares; null: none
const EXP::DrawingUnitT* ReadUnit(std::istream&);

// Reads a drawing in the text form of DXF. Answers how many of its entities gave neither a point nor a line: texts,
// splines, arcs without a radius … Throws BadFileT.
unsigned long ReadDrawing(std::istream&, const SettingsT&, const ReceiverT&);
} // namespace DXF
