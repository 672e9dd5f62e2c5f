#pragma once

namespace NSC {
// What an instrument may be fitted with, as bits: see WPI::SensorC::IsDeviceAvailable
enum DeviceT : unsigned long {
    DEV_REFLECTORLESS = 4,
    DEV_MOTORS = 8,
    DEV_TARGET_RECOGNITION = 16,
    DEV_GUIDE_LIGHT = 32,
    DEV_LASER_GUIDE = 64,
    DEV_OWN_INSTRUMENT = 128,
    DEV_LASER_POINTER = 512,
    DEV_FAST_SEARCH = 2048
};
} // namespace NSC
