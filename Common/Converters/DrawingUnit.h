#pragma once

namespace EXP {
// A unit of length that the header of a drawing can declare
struct DrawingUnitT {
    short number; // of its variable $INSUNITS
    double metres;
    unsigned short name; // "metres", in TEXTS

    bool Is(double unitInMetres) const;

    // Null: none, or one that nobody draws the ground in
    static const DrawingUnitT* Find(short number);
    static const DrawingUnitT* FindByMetres(double);
};
} // namespace EXP
