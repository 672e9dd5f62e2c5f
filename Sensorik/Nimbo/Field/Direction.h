#pragma once

namespace SEN {

// Circle reading and zenith angle, radians, 0 … 2π. Beyond V = π the telescope is in face II.
struct DirectionT {
    double dHz = 0, dV = 0;

    bool IsFace2() const;
};

// Into 0 … 2π.
double WrapAngle(double);

// The shorter way from one reading to another, 0 … π.
double AngleApart(double dFrom, double dTo);

// The same line of sight in the other face, in face I, and in the face of another direction.
DirectionT OtherFace(DirectionT);
DirectionT InFace1(DirectionT);
DirectionT InFaceOf(DirectionT, DirectionT oOther);

// Both readings agree as far as the instrument resolves them.
bool IsSameReading(DirectionT, DirectionT);

// The readings from the begin upwards to the end, through 0 where the end is the smaller one; both belong to it.
struct SectorT {
    double dBegin, dEnd;

    static SectorT Around(double dCentre, double dWidth) { return {dCentre - dWidth / 2, dCentre + dWidth / 2}; }
    bool Holds(double dAngle) const;
};

} // namespace SEN
