#pragma once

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
class StatusRealTimeCtrlC : public GUI::ControllerC {};
class GPSStatusPositionControllerC : public GUI::ControllerC {};
class GPSSatelliteControllerC : public GUI::ControllerC {};

// 0 other, 1 phone, 2 packet data
class StatusInternetModelC : public GUI::ModelC {
public:
    void SetDataType(long);
};

class StatusInternetControllerC : public GUI::ControllerC {};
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

    // Line "File", for the derived page to add
protected:
    std::unique_ptr<GUI::ComboLineCtrlC> m_poCLFile;
};

// Without pages
class SystemInfoTabbedDialogBaseC : public GUI::TabbedDialogC {};

// Lines with ids 1 to 3, read-only, empty
class InstrumentInfoDialogC : public GUI::StandardDialogC {
protected:
    GUI::ComboLineCtrlC *m_poCLInstrType, *m_poCLSerialNo, *m_poCLEquipmentNo;
};

// Likewise
class VersionDialogC : public GUI::StandardDialogC {
protected:
    GUI::ComboLineCtrlC *m_poCLFirmwareVersion, *m_poCLFixedNumber, *m_poCLBuild;
};

// One line per loaded application with its version
class ApplVersionDialogC : public GUI::StandardDialogC {
protected:
    GUI::ComboLineCtrlC *m_poCLFirst, *m_poCLSecond;
};
} // namespace ABL
