#pragma once

#include "Toolbox/Observer.h"

#include <array>
#include <atomic>

namespace ABL {
// Follows which ports have a Bluetooth module, while the instrument is awake. For the screen thread.
class BluetoothConnectionStateC {
public:
    static BluetoothConnectionStateC* Instance();
    static void Cleanup();

    bool IsDetected(unsigned char port) const { return m_abDetected[port]; }

private:
    BluetoothConnectionStateC();
    void OnDevice(unsigned short event, unsigned long isAttached);

    std::array<std::atomic<bool>, 256> m_abDetected{};
    OBS::ObserverC m_oDeviceObserver{&BluetoothConnectionStateC::OnDevice, this, OBS::UM_DIRECT};
};
} // namespace ABL
