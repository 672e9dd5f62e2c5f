#include "Common/Samples/Sample.h"
#include "NimboCore/Wpi/Config.h"
#include "Obsrecords/Position.h"

namespace VK {
namespace {
// Beside the sample road at E 2000, N 1015, 101 m high, with the circle on north. Instrument and pole are 1.5 m high,
// and the telescope is aimed by hand.
const SMP::StepC s_oStation("road-station", [] {
    WPI::InstrumentSetupC setup;
    setup.Get();
    setup.SetStationPosition({SDI::LOCAL_GRID, {1015, 2000, 101}});
    setup.SetInstrumentHeight(1.5F);
    setup.SetDeltaAzimuthCorrection(0);
    WPI::MeasConfigC config;
    config.Get();
    config.SetQTKMode(SDI::WMXMeasDataC::AM_Off);
    config.SetEDMMode(SDI::WMXMeasDataC::EM_Fast);
    config.SetReflectorHeight(1.5F, SDI::WMXMeasDataC::DS_Entered);
    if (!setup.Activate() || !config.Activate())
        throw std::runtime_error("The station of the sample \"road\" cannot be set.");
});
} // namespace
} // namespace VK
