// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Applications/WMX/Brinmor/Envelope.h"

namespace Offers {
void Use(const BMR::ComProtocolC& message)
{
    BMR::GetLB2MessageBlock(message);
    BMR::CreateLB2Ping();
    BMR::CreateFromLB2("");
}
} // namespace Offers
