#pragma once

#include "Screenkit/Controller.h"
#include "Toolbox/Observer.h"

namespace WBL {
class CalibrationCrossCtrlC;

// Shows the crosses that the firmware asks for. An instrument with two screens calibrates one after the other, and
// turns in between. Closes with CONT when it is done, with ESC when it failed or was broken off. Controller 16.
class ConfDisplayCalibrationControllerWblC : public GUI::ControllerC {
public:
    // For the screens that the instrument has
    ConfDisplayCalibrationControllerWblC();
    explicit ConfDisplayCalibrationControllerWblC(short screens);

    // The screen to begin with, 1 or 2; 0 counts as 1
    void SetKeyboardDevice(long device) { m_iFirstScreen = device == 2 ? 2 : 1; }

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnControllerClosed(long code) override;

private:
    void Start(int screen);
    void OnKeyboardEvent(unsigned short event, unsigned long datum);
    void OnFailed();
    void OnCalibrated();

    const short m_nScreens;
    int m_iFirstScreen = 1;
    int m_iScreen = 1;
    CalibrationCrossCtrlC* m_poCross;
    OBS::ObserverC m_oKeyboardObserver{&ConfDisplayCalibrationControllerWblC::OnKeyboardEvent, this};
};
} // namespace WBL
