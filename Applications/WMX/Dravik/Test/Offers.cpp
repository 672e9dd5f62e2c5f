// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Applications/WMX/Dravik/ComSerial.h"

namespace Offers {
void Use(DVK::ComSerialC& port)
{
    port.Open("/dev/ttyS0", true);
    port.GetLastError();
    port.Setup(9600, 8, port.PAR_None, port.STOP_One);
    port.SetupHandshaking(port.GetHandshaking());
    port.SetupReadTimeouts(DVK::ComSerialC::ReadTimeoutT::Blocking);
    port.SetEventChar(port.GetEventChar(), true);
    port.SetMask(port.GetEventMask());
    port.GetBaudrate();
    port.GetDataBits();
    port.GetParity();
    port.GetStopBits();
    port.Write("");
}

void Use(DVK::ComReceiveParamsT& parameters)
{
    DVK::ComReceiveThreadProc(parameters);
}
} // namespace Offers
