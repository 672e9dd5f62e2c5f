#include "NimboCore/Ncf/NimboInterfController.h"

namespace NCF::ITF {

namespace {
constexpr unsigned char SERIAL_PORTS = 6, NET_PORTS = 3;
}

void NimboPortControllerC::setupPorts()
{
    for (unsigned char ucPort = 0; ucPort < SERIAL_PORTS; ++ucPort)
        addPort(std::make_unique<CCF::ITF::RealSerialPortDataC>(ucPort, ucPort));
    for (unsigned char ucPort = 0; ucPort < NET_PORTS; ++ucPort)
        addPort(std::make_unique<CCF::ITF::NetPortDataC>(static_cast<unsigned char>(SERIAL_PORTS + ucPort)));
}

void NimboPortControllerC::enablePorts()
{
    for (unsigned char ucPort = 0; ucPort < SERIAL_PORTS + NET_PORTS; ++ucPort)
        enablePort(ucPort, 0);
}

void NimboInterfControllerC::createPortController()
{
    setPortController(std::make_unique<NimboPortControllerC>());
}

} // namespace NCF::ITF
