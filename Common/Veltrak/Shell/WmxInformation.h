#pragma once

#include "Shapecalc/Point3D.h"

namespace VK {
// How the instrument stands now
struct WmxInformationC {
    // Empty without a station on the grid
    static GMP::Point3DC GetInstrumentPosition();
    static double GetInstrumentHeight();
    static double GetReflectorHeight();
};

// Since midnight
double GetLocalTimeInSeconds();

// Between two such times, over one midnight
double DelayedForXSeconds(double now, double then);
} // namespace VK
