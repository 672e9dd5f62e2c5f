#pragma once

#include "Appframe/Settings/Config.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Baselink/CommonRecords.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TabbedDialog.h"
#include "Screenkit/Timer.h"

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
class GnssConfigControllerC;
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
// A record of the configuration set as a model: the set given, else the one with the name, else the active one
template <class RecordT>
class ConfigRecordModelC : public ConfigModelC {
public:
    bool LoadConfigData() override { return m_oRecord.get(GetConfigSetProxy()) == CPI::RC_OK; }
    bool StoreConfigData() override { return m_oRecord.activate(GetConfigSetProxy()) == CPI::RC_OK; }
    RecordT& GetRecord() { return m_oRecord; }
    const RecordT& GetRecord() const { return m_oRecord; }

private:
    RecordT m_oRecord;
};

// Settings of a GNSS receiver. The instrument has none: it says so and closes
class GnssConfigControllerC : public ConfigControllerC {
public:
    using ConfigControllerC::ConfigControllerC;
    void OnControllerActivated() override;
};

// The lines that the survey pages show
class ConfigDisplayTabbedControllerC : public ConfigTabbedControllerC {
public:
    ConfigDisplayTabbedControllerC();

    // The pages store their masks themselves
    bool LoadConfigData() override;
    bool StoreConfigData() override { return true; }
};
class ConfigAntennaControllerC : public GnssConfigControllerC {};
class ConfigRealTimeModeControllerC : public GnssConfigControllerC {};
class ConfigPointOccupationControllerC : public GnssConfigControllerC {};
class ConfigZephStnPointOccupationControllerC : public GnssConfigControllerC {};
class QualityControlControllerC : public GnssConfigControllerC {};
class ConfigSatSettingsControllerC : public GnssConfigControllerC {};
class ConfigNmeaGgaSendControllerC : public GnssConfigControllerC {};
class ConfigRoverCtrlC : public GnssConfigControllerC {};

// Local time zone
class ConfigTimeInitPosControllerC : public ConfigControllerC {
public:
    ConfigTimeInitPosControllerC();
};

// Start-up choice between instruments; only its type is asked for
class ConfigInstrSelectionControllerC : public GUI::ControllerC {};

// Refuses while there is no real-time link
class ConfigRoverExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

enum RealTimeModeT { RTM_Rover = 0, RTM_Reference = 1, RTM_None = 2 };
class ConfigRealTimeModeModelC : public ConfigRecordModelC<CCF::RtmeInConfigC> {
public:
    // None while no interface is in use
    RealTimeModeT GetRealTimeMode() const;
    void SetRealTimeMode(long);

    // 13 = satellite augmentation
    long GetRealTimeData() const;

    void SetPort(unsigned char);
    CCF::RtmeInConfigC& GetRoverConfigData();
    bool IsPredictionUsed() const { return false; }

private:
    CCF::RtmeInItemC& GetItem();
};
class ConfigZephAntennaModelC : public ConfigModelC {
public:
    bool m_bOn = false;
    unsigned char m_ucPort = 2;
    bool LoadConfigData() override;
    bool StoreConfigData() override;
};
class ConfigExportToJobModelC : public ConfigModelC {
public:
    bool m_bOn = false;
    unsigned char m_ucPort = 1;
    bool LoadConfigData() override;
    bool StoreConfigData() override;
};
class SerialNetConfModelC : public ConfigRecordModelC<CCF::SerialNetConfigC> {
public:
    CCF::InterfConfigItemC GetConfig() const;
    void SetConfig(const CCF::InterfConfigItemC&);
};

// The remote-control unit's share, and values kept for the derived model
class ConfLightsBeepModelC : public ConfigModelC {
public:
    bool m_bRemoteUnitInUse = false;
    bool m_bRemoteTouch = false;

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
    void OnInitController() override;
    void OnF1Pressed() override;
    void OnSHF6Pressed() override;
};

// By itself the page of the remote-control unit. The derived page binds the handlers to its lines
class ConfDisplayDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    virtual void OnScreenIllumChanged(unsigned short, unsigned long) {}
    virtual void OnTouchScreenChanged(unsigned short, unsigned long) {}
    virtual void OnKeyIllumChanged(unsigned short, unsigned long) {}
    virtual void OnContrastChanged(unsigned short, unsigned long) {}
    virtual void OnBrightnessChanged(unsigned short, unsigned long) {}
};
class ConfBeepsDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {};

// Touch-screen calibration; the derived class makes the dialog
class ConfDisplayCalibrationControllerC : public GUI::ControllerC {
public:
    // 0 counts as 1
    void SetKeyboardDevice(long device) { m_lDevice = device == 0 ? 1 : device; }
    long GetKeyboardDevice() const { return m_lDevice; }

    bool IsSingleCalibMode() const { return m_bSingle; }
    void SetSingleCalibMode(bool value) { m_bSingle = value; }

    // 2 done, 1 not done
    void SetCalibrationResult(long result) { m_lResult = result; }

    // Closes the controller with 1 for result 2, else 2
    void EndCalibration();

private:
    long m_lDevice = 1;
    long m_lResult = 1;
    bool m_bSingle = false;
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
    ~ConfLogDlgC() override;
    OBS::SubjectC* GetRawObsSubject();
    virtual void OnLogRawObsChanged(unsigned short, unsigned long) {}

protected:
    // The first is added (empty), the second made for the derived page to add
    GUI::ComboLineCtrlC* m_poCLLogRawObs = nullptr;
    std::unique_ptr<GUI::ComboLineCtrlC> m_poCLRate;
};

class ConfLogControllerC : public ConfigControllerC {
public:
    virtual void OnLogRawObsChanged(unsigned short, unsigned long) {}
    virtual void UpdateData() {}
};

// The unit and format settings of GUI::ConfigC, as the configuration set keeps them
class UnitsFormatsModelC : public ConfigModelC {
public:
    long m_lVAngleHold = 0;
    long m_lFace1Definition = 0;

    long m_lUnitDistance = 0;
    long m_lDecimalsDistance = 3;
    long m_lUnitAngle = 0;
    long m_lDecimalsAngle = 4;
    long m_lResolutionAngle = 1;
    long m_lUnitTemperature = 0;
    long m_lUnitPressure = 0;
    long m_lFormatAngleVert = 0;
    long m_lFormatAngleHoriz = 0;
    long m_lFormatGrade = 0;
    long m_lFormatGrid = 0;
    long m_lFormatDate = 0;
    long m_lFormatTime = 0;

    // A set without own settings has those of the delivery
    bool LoadConfigData() override;

    // Comes into force at once in the active set
    bool StoreConfigData() override;

    // Brings the values into force
    void Apply() const;
};

// Pages units, angle, time, format; LoadConfigData, StoreConfigData overridable
class UnitsFormatsControllerC : public ConfigControllerC {
public:
    UnitsFormatsControllerC();
    UnitsFormatsModelC* GetModel() const { return GetModelAs<UnitsFormatsModelC>(); }
};

// Of the remote-control unit's display. No unit is connected: they do nothing, and the token is "Not available"
void ToggleTouchScreen();
void ToggleScreenIllum();
unsigned short GetTouchScreenMenuTok();
unsigned short GetScreenIllumMenuTok();

// Use PIN, PIN 4 to 6 digits; through the system's PIN controller
class ConfigPinModelC : public ConfigModelC {
public:
    bool m_bUsePin = false;

    // As typed; empty: the present one stays
    StringC m_strPin;
    StringC m_strRepeated;

    bool LoadConfigData() override;
    bool StoreConfigData() override;
};

// A tab page; ValidateInput: both entries equal
class ConfigPinDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    ConfigPinDlgC();
    bool SetModel(GUI::ModelC*) override;
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed) override;
};
} // namespace ABL
