#pragma once

#include "Screenkit/DesktopTask.h"

namespace WBL {
// How the screen toolkit stops, powers off, suspends and restarts the firmware.
class StopFirmwareC : public GUI::StopFirmwareI {
public:
    // Without force only from the main menu, and after a question when the user wants one
    void StopFirmware(bool force) override;

    void PowerOff() override;

    // Both only where the firmware runs beside another system
    void Suspend() override;
    void OnRestart() override;

private:
    void CloseEverything();

    bool m_bAsking = false;
};
} // namespace WBL
