#pragma once

#include "Appframe/Settings/Config.h"
#include "Appframe/Settings/Interfaces.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Baselink/CommonRecords.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TabbedDialog.h"
#include "Screenkit/Timer.h"

#include <memory>

namespace ABL {
// A record of the configuration set as a model: the set given, else the one with the name, else the active one
template <class RecordT>
class ConfigRecordModelC : public ConfigModelC {
public:
    bool LoadConfigData() override { return m_oRecord.get(GetConfigSetProxy()) == CPI::RC_OK; }
    bool StoreConfigData() override { return m_oRecord.activate(GetConfigSetProxy()) == CPI::RC_OK; }
    RecordT& GetRecord() { return m_oRecord; }

private:
    RecordT m_oRecord;
};

// Settings of the GNSS receiver. Without an antenna it says so and closes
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
class ConfigAntennaControllerC : public GnssConfigControllerC {
public:
    ConfigAntennaControllerC();
};
class ConfigRealTimeModeControllerC : public InterfaceControllerC {
public:
    ConfigRealTimeModeControllerC();
};
class ConfigPointOccupationControllerC : public GnssConfigControllerC {
public:
    ConfigPointOccupationControllerC();
};
class ConfigZephStnPointOccupationControllerC : public ConfigPointOccupationControllerC {};
class QualityControlControllerC : public GnssConfigControllerC {
public:
    QualityControlControllerC();
};
class ConfigSatSettingsControllerC : public GnssConfigControllerC {
public:
    ConfigSatSettingsControllerC();
};
class ConfigNmeaGgaSendControllerC : public InterfaceControllerC {
public:
    ConfigNmeaGgaSendControllerC();
};
class ConfigRoverCtrlC : public GnssConfigControllerC {
public:
    ConfigRoverCtrlC();
};

// Local time zone
class ConfigTimeInitPosControllerC : public ConfigControllerC {
public:
    ConfigTimeInitPosControllerC();
};

// The clock shows the time of the active set's zone.
void UseTimeZoneOfSet();

// Start-up choice between instruments; only its type is asked for
class ConfigInstrSelectionControllerC : public GUI::ControllerC {};

// Refuses while there is no real-time link
class ConfigRoverExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

// When and how often raw GNSS observations are logged
class ConfLogModelC : public ConfigModelC {
public:
    enum KindT { LK_OnPole = 1, LK_OnInstrument = 2 };
    enum WhenT { LW_Never = 0, LW_Static = 1, LW_StaticAndMoving = 2, LW_IfRadioDown = 3 };

    // Where the antenna is; each place has its own settings
    explicit ConfLogModelC(KindT kind) : m_eKind(kind) {}
    KindT GetKind() const { return m_eKind; }

    WhenT m_eWhen = LW_Never;
    unsigned long m_ulIntervalMs = 1000;

    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    template <class RecordT>
    bool Load();
    template <class RecordT>
    bool Store() const;

    const KindT m_eKind;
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

// A tab page; ValidateInput: both entries equal. The PIN is the instrument's, so for a configuration set that is not in
// force it is only shown.
class ConfigPinDlgC : public GUI::StandardDialogC, public GUI::ModelHandlerC {
public:
    ConfigPinDlgC();
    bool SetModel(GUI::ModelC*) override;
    void RefreshControls() override;
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& failed) override;

    // Digits go into the line that has the focus
    bool OnKeyPress(wchar_t key, bool pressed) override;

private:
    // Null: the focus is elsewhere
    StringC* GetTyped() const;

    // The entry that the next digit continues; in another one it begins anew
    const StringC* m_poEntry = nullptr;
};
} // namespace ABL
