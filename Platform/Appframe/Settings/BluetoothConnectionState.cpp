#include "Appframe/Settings/BluetoothConnectionState.h"

#include "Appframe/Settings/CommonPortCheck.h"
#include "Baselink/Interface.h"

namespace ABL {
namespace {
constexpr unsigned char BLUETOOTH_MODULE = 5;
std::unique_ptr<BluetoothConnectionStateC> s_poInstance;
} // namespace

BluetoothConnectionStateC::BluetoothConnectionStateC()
{
    auto* const ports = DevicesModelC::GetPorts();
    if (!ports)
        return;
    m_oDeviceObserver.Attach(ports->getDeviceSubject());
    for (std::size_t port = 0; port < m_abDetected.size(); ++port)
        m_abDetected[port] = ports->getDeviceIdConnected(static_cast<unsigned char>(port)) == BLUETOOTH_MODULE;
}

BluetoothConnectionStateC* BluetoothConnectionStateC::Instance()
{
    if (!s_poInstance)
        s_poInstance.reset(new BluetoothConnectionStateC);
    return s_poInstance.get();
}

void BluetoothConnectionStateC::Cleanup()
{
    s_poInstance.reset();
}

void BluetoothConnectionStateC::OnDevice(unsigned short event, unsigned long isAttached)
{
    m_abDetected[event & 0xFF] = isAttached && event >> 8 == BLUETOOTH_MODULE;
}
} // namespace ABL
