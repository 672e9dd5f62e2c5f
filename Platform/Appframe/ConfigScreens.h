#pragma once

#include "Appframe/Config.h"
#include "Appframe/ExecuteTester.h"
#include "Baselink/CommonRecords.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TabbedDialog.h"

#include <memory>

namespace ABL {
class ConfBeepsDlgC;
class ConfDisplayCalibrationControllerC;
class ConfDisplayDlgC;
class ConfLightsBeepControllerC;
class ConfLightsBeepModelC;
class ConfLightsBeepTabbedDlgC;
class ConfLogControllerC;
class ConfLogDlgC;
class ConfLogModelC;
class ConfigAntennaControllerC;
class ConfigDisplayTabbedControllerC;
class ConfigExportToJobModelC;
class ConfigInstrSelectionControllerC;
class ConfigNmeaGgaSendControllerC;
class ConfigPinDlgC;
class ConfigPinModelC;
class ConfigPointOccupationControllerC;
class ConfigRealTimeModeControllerC;
class ConfigRealTimeModeModelC;
class ConfigRoverCtrlC;
class ConfigRoverExecuteTesterC;
class ConfigSatSettingsControllerC;
class ConfigTimeInitPosControllerC;
class ConfigZephAntennaModelC;
class ConfigZephStnPointOccupationControllerC;
class QualityControlControllerC;
class SerialNetConfModelC;
class UnitsFormatsControllerC;
class UnitsFormatsModelC;
} // namespace ABL
namespace GUI {
class ComboLineCtrlC;
}
namespace OBS {
class SubjectC;
}

namespace ABL {
class ConfigDisplayTabbedControllerC : public ConfigTabbedControllerC {};
class ConfigAntennaControllerC : public ConfigControllerC {};
class ConfigRealTimeModeControllerC : public ConfigControllerC {};
class ConfigPointOccupationControllerC : public ConfigControllerC {};
class ConfigZephStnPointOccupationControllerC : public ConfigControllerC {};
class QualityControlControllerC : public ConfigControllerC {};
class ConfigSatSettingsControllerC : public ConfigControllerC {};
class ConfigTimeInitPosControllerC : public ConfigControllerC {};
class ConfigNmeaGgaSendControllerC : public ConfigControllerC {};
class ConfigRoverCtrlC : public ConfigControllerC {};
class ConfigInstrSelectionControllerC : public GUI::ControllerC {};
class ConfigRoverExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};
} // namespace ABL

namespace ABL {
enum RealTimeModeT { RTM_Rover = 0, RTM_Reference = 1, RTM_None = 2 };
class ConfigRealTimeModeModelC : public ConfigModelC {
    // 13 = satellite augmentation
public:
    RealTimeModeT GetRealTimeMode() const;
    void SetRealTimeMode(long);
    long GetRealTimeData() const;

    void SetPort(unsigned char);
    CCF::RtmeInConfigC& GetRoverConfigData();
    bool IsPredictionUsed() const;
};
class ConfigZephAntennaModelC : public ConfigModelC {
public:
    bool m_bOn = false;
    unsigned char m_ucPort = 2;
};
class ConfigExportToJobModelC : public ConfigModelC {
public:
    bool m_bOn = false;
    unsigned char m_ucPort = 1;
};
class SerialNetConfModelC : public ConfigModelC {
public:
    CCF::InterfConfigItemC GetConfig() const;
    void SetConfig(const CCF::InterfConfigItemC&);
};
} // namespace ABL

namespace ABL {
// The remote-control unit's share, and values kept for the derived model
class ConfLightsBeepModelC : public ConfigModelC {
public:
    bool m_bRemoteUnitInUse = false, m_bRemoteTouch = false;

    // Brightness 1..5; second value carried unchanged
    short m_sBrightness = 3;
    short m_sDisplayValue = 0;

    // Archive 416
    short m_sArchiveValue1 = 0;
    unsigned short m_usArchiveValue2 = 0;
};

// Starts without pages
class ConfLightsBeepTabbedDlgC : public GUI::TabbedDialogC, public GUI::ModelHandlerC {};

// OnInitController makes the tabbed dialog as dialog 0
class ConfLightsBeepControllerC : public ConfigControllerC {
public:
    void OnF1Pressed() override;
    void OnSHF6Pressed() override;
};
class ConfDisplayDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
    // The derived page
public:
    virtual void OnScreenIllumChanged(unsigned short, unsigned long),
        OnTouchScreenChanged(unsigned short, unsigned long),
        // Binds them
        OnKeyIllumChanged(unsigned short, unsigned long), OnContrastChanged(unsigned short, unsigned long),
        // To its lines
        OnBrightnessChanged(unsigned short, unsigned long);
};

class ConfBeepsDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {};

// touch-screen calibration
class ConfDisplayCalibrationControllerC : public GUI::ControllerC {
    // 0 counts as 1
public:
    void SetKeyboardDevice(long);
    long GetKeyboardDevice() const;

    bool IsSingleCalibMode() const;
    void SetSingleCalibMode(bool);

    // 2 done, 1 not done
    void SetCalibrationResult(long);

    // Closes the controller with 1 for result 2, else 2
    void EndCalibration();
};
class ConfLogModelC : public ConfigModelC {
public:
    long m_lLoggingKind = 1;
    unsigned short m_unSwitchOffZephAntennaDelay = 5;
    bool m_bSwitchOffZephAntenna = true;
};
class ConfLogDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    explicit ConfLogDlgC(GUI::ControllerC*);
    OBS::SubjectC* GetRawObsSubject();
    virtual void OnLogRawObsChanged(unsigned short, unsigned long);

    // The first is added (empty), the second made for the derived page to add
protected:
    GUI::ComboLineCtrlC* m_poCLLogRawObs = nullptr;
    std::unique_ptr<GUI::ComboLineCtrlC> m_poCLRate;
};

class ConfLogControllerC : public ConfigControllerC {
public:
    virtual void OnLogRawObsChanged(unsigned short, unsigned long);
    virtual void UpdateData();
};
class UnitsFormatsModelC : public ConfigModelC {
public:
    long m_lVAngleHold = 0, m_lFace1Definition = 0; /* and the unit and format settings of GUI::ConfigC */
};

// Pages units, angle, time, format; LoadConfigData, StoreConfigData overridable
class UnitsFormatsControllerC : public ConfigControllerC {};

void ToggleTouchScreen();
void ToggleScreenIllum();
unsigned short GetTouchScreenMenuTok();
unsigned short GetScreenIllumMenuTok();

// Use PIN, PIN 4 to 6 digits; through the system's PIN controller
class ConfigPinModelC : public ConfigModelC {};

// A tab page; ValidateInput: both entries equal
class ConfigPinDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {};
} // namespace ABL
