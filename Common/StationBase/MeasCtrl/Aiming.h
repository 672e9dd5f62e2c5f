#pragma once

#include <memory>

namespace ABL {
class MapDialogC;
}
namespace GUI {
class ControllerC;
}
namespace SDI {
class PositionC;
}
namespace WPI {
class MeasDataC;
}

// Where the telescope of a measuring screen points, and where it is to turn
namespace WBL {
class SurveyModelC;

// The circle reading of an azimuth in face I, under the setup in force; 0 … 2π. GetCircles has both angles of the face
// that the telescope is in.
double ConvertAz2Hz(double azimuth);

// The vertical angle tells the face that the circle was read in.
double ConvertHz2Az(double hz, double v);

double ConvertVAngle2Face1(double v);

// What the circles read; a vertical angle beyond π is one of face II.
struct CirclesT {
    double hz = 0;
    double v = 0;
};

// The readings in that direction, in the face that the telescope is in
CirclesT GetCircles(double azimuth, double zenith);

// What the circles would read if the horizontal one were oriented: both angles of the face that was measured, for
// records that have them side by side
CirclesT GetOrientedCircles(const WPI::MeasDataC&);

// The line of sight as that tracked object, from the station to beyond the edge of the map. It shows while a tap turns
// the telescope and the station is in view.
void ShowTelescopeLine(ABL::MapDialogC&, const SurveyModelC&, unsigned long id);

// The screen that turns to a reflector at that position, in the face that the telescope is in; in Hz only when the
// position has no height. Null: there is no direction to it
std::unique_ptr<GUI::ControllerC> MakeTurnTo(const SurveyModelC&, const SDI::PositionC&, bool withV = true);

// With the settings in force a prism is measured by a distance that ends by itself.
bool CanMeasurePrismInTwoFaces(const SurveyModelC&);
} // namespace WBL
