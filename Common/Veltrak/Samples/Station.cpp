#include "Common/Samples/Sample.h"
#include "Common/Veltrak/Samples/Steps.h"

namespace VK {
namespace {
// Beside the sample road
const SMP::StepC s_oStation("road-station", [] { SetSampleStation({2000, 1015, 101}, 1.5F); });
} // namespace
} // namespace VK
