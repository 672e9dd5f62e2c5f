#pragma once

#include <optional>
#include <string>

namespace BSS::HAL {
// Where the antenna is, in WGS 84
struct GnssFixT {
    double dLatitude = 0;  // degrees
    double dLongitude = 0; // degrees
    double dHeight = 0;    // above the ellipsoid
    double dQuality = 0;   // 3D standard deviation

    // Id of the point whose corrections it gets, without blanks; empty: none
    std::string strReference{};
};

// Stands in for a GNSS antenna on the instrument: no satellites, no radio, no noise. It is kept in the simulator's
// settings. For any thread.
class GnssAntennaC {
public:
    // Event of SimulationC's subject
    static constexpr unsigned short ATTACHED_OR_TAKEN_OFF = 5;

    static constexpr double MAX_HEIGHT = 20000, MIN_QUALITY = 0.001, MAX_QUALITY = 100;

    // Fits the side cover with hot shoe where that is missing.
    static void Attach(bool bAttached);
    static bool IsAttached();

    // None: the sky is hidden. False, and unchanged: there is no such place, or the settings cannot be written.
    static bool SetFix(const std::optional<GnssFixT>&);

    // The fields of a fix, parted by blanks; the last one may be missing
    static bool SetFixText(const std::string& strFields);

    static std::optional<GnssFixT> GetFix();
    static std::string ToText(const GnssFixT&);
};
} // namespace BSS::HAL
