// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Sensorik/Common/RetCode.h"

namespace Offers {
void Use(std::uint16_t unCode)
{
    COV::FromProtocolRc(unCode);
}
} // namespace Offers
