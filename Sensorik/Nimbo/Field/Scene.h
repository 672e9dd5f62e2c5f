#pragma once

#include "Sensorik/Nimbo/Field/Field.h"

#include <vector>

// Where the telescope points and what stands around it, in section "Settings" of the simulator's settings. Any task may
// call; none sees half a change. Who writes answers false when the settings cannot be saved.
namespace SEN {

struct SceneT {
    DirectionT oTelescope; // the oriented circle reading, as the user sees it
    FieldT oField;
};
SceneT ReadScene();

// What else decides how the instrument measures.
struct ConditionsT {
    double dTyped = 10;                                // slope distance to the target while the field is empty
    bool bInSight = true;                              // else nothing reflects, whatever is placed
    double dSignal = 65;                               // percent of the light that comes back
    double dInclineLong = 1e-5, dInclineCross = -1e-5; // tilt of the standing axis
    bool bConnected = true;                            // the sensor answers
};
ConditionsT ReadConditions();

// Empty, or what is impossible in the field of the settings and is passed over.
std::string FindFaultInField();

bool WriteDirection(DirectionT);
bool WriteField(const FieldT&);

// Points the telescope to the prism, in the face that it has. False also when the prism is gone.
bool CentreOn(std::string_view strPrism);

// A new orientation: all circle readings grow by the angle.
bool TurnCircle(double dAngle);

// Does what a line of a key sequence says: "target", "prism", "wall", "tube", "field", "distance", "signal", "tilt" or
// "sensor" (docs/field.md). The answer is empty, or tells why nothing was changed.
[[nodiscard]] std::string ChangeScene(std::string_view strLine);

// The lines that bring all of it to where it is now.
std::vector<std::string> DescribeScene();

} // namespace SEN
