#pragma once

namespace WPI {
// Of the distance that the sensor holds: another one each time that it is dropped or typed
unsigned long GetDistanceNumber();
} // namespace WPI
