#pragma once

#include "Baselink/Device.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TabbedDialog.h"

#include <memory>

namespace ABL {
class ApplVersionDialogC;
class GPSSatelliteControllerC;
class GPSStatusPositionControllerC;
class InstrumentInfoDialogC;
class StatusInternetControllerC;
class StatusInternetModelC;
class StatusLoggingControllerC;
class StatusLoggingGeneralDlgC;
class StatusLoggingTabbedDlgC;
class StatusRealTimeCtrlC;
class SystemInfoTabbedDialogBaseC;
class VersionDialogC;
} // namespace ABL
namespace GUI {
class ComboLineCtrlC;
}

namespace ABL {
// State of the GNSS receiver. Without an antenna it says so and closes
class GnssStatusControllerC : public GUI::ControllerC {
public:
    using ControllerC::ControllerC;
    void OnControllerActivated() override;
};
class StatusRealTimeCtrlC : public GnssStatusControllerC {
public:
    StatusRealTimeCtrlC();
};
class GPSStatusPositionControllerC : public GnssStatusControllerC {
public:
    GPSStatusPositionControllerC();
};
class GPSSatelliteControllerC : public GnssStatusControllerC {
public:
    GPSSatelliteControllerC();
};

class StatusInternetModelC : public GUI::ModelC {
public:
    // On the port of the internet; empty: none
    void SetDevice(const CCF::ITF::DevicePtrT& device) { m_oDevice = device; }
    const CCF::ITF::DevicePtrT& GetDevice() const { return m_oDevice; }

    enum DataTypeT { DT_Other = 0, DT_Phone = 1, DT_PacketData = 2 };
    DataTypeT GetDataType() const;

private:
    CCF::ITF::DevicePtrT m_oDevice;
};

// Connection state, device and its kind
class StatusInternetControllerC : public GUI::ControllerC {
public:
    StatusInternetControllerC();
    void OnInitController() override;
};

// State of raw-data logging
class StatusLoggingControllerC : public GUI::ControllerC {
public:
    using GUI::ControllerC::ControllerC;
};
class StatusLoggingTabbedDlgC : public GUI::TabbedDialogC {
public:
    explicit StatusLoggingTabbedDlgC(StatusLoggingControllerC*);
    void AddReferencePage();
};
class StatusLoggingGeneralDlgC : public GUI::StandardDialogC {
public:
    explicit StatusLoggingGeneralDlgC(StatusLoggingControllerC*);
    ~StatusLoggingGeneralDlgC() override;

protected:
    // Line "File", for the derived page to add
    std::unique_ptr<GUI::ComboLineCtrlC> m_poCLFile;
};

// Without pages
class SystemInfoTabbedDialogBaseC : public GUI::TabbedDialogC {};

// Lines with ids 1 to 3, read-only, empty
class InstrumentInfoDialogC : public GUI::StandardDialogC {
public:
    InstrumentInfoDialogC();

protected:
    GUI::ComboLineCtrlC* m_poCLInstrType;
    GUI::ComboLineCtrlC* m_poCLSerialNo;
    GUI::ComboLineCtrlC* m_poCLEquipmentNo;
};

// Likewise
class VersionDialogC : public GUI::StandardDialogC {
public:
    VersionDialogC();

protected:
    GUI::ComboLineCtrlC* m_poCLFirmwareVersion;
    GUI::ComboLineCtrlC* m_poCLFixedNumber;
    GUI::ComboLineCtrlC* m_poCLBuild;
};

// One line per loaded application with its version
class ApplVersionDialogC : public GUI::StandardDialogC {
public:
    ApplVersionDialogC();

protected:
    // Null: none is loaded
    GUI::ComboLineCtrlC* m_poCLFirst = nullptr;
};
} // namespace ABL
