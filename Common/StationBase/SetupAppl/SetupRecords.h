#pragma once

#include "Common/StationBase/MeasCtrl/KnownPoint.h"
#include "Jobstore/Fwd.h"
#include "NimboCore/Sensor/Config.h"
#include "Obsrecords/WMXMeasData.h"
#include "Toolbox/Text.h"

#include <functional>
#include <optional>
#include <vector>

namespace ODM {
class DbDatabaseC;
}
namespace WBL {
class SetupModelC;
struct SetupTargetT;
} // namespace WBL

// How a finished setup comes into the measurement job: whole or not at all.
namespace WBL {
// Puts the setup that was in force when this was made back into force, unless Keep was called
class FormerSetupC {
public:
    FormerSetupC();
    ~FormerSetupC();
    FormerSetupC(const FormerSetupC&) = delete;
    FormerSetupC& operator=(const FormerSetupC&) = delete;
    void Keep() { m_bKeep = true; }

private:
    WPI::InstrumentSetupC m_oSetup;
    bool m_bKeep = false;
};

// The records of one setup while they are being written
struct SetupRecordsT {
    ODM::DbDatabaseC* job = nullptr;
    double time = 0;
    ODM::DbApplicationRefC application{};
    ODM::DbTechnicalPointRefC station{};
    ODM::DbWMXInstrumentSetupRefC setup{};
    ODM::DbWMXCorrectionRefC correction{};
    ODM::DbWMXCalibrationRefC calibration{};
};

// What a setup by one backsight stores of it
struct BacksightRecordsT {
    StringC id;

    // With the azimuth as horizontal angle
    SDI::WMXMeasDataC meas;

    // Of the point, beside "setup point"
    unsigned long status = 0;

    // The measured position, when there is a distance; its quality
    bool withPosition = true;
    SDI::CoordinateQualityC quality{};
};

// Application record of that type, station point and instrument setup, then what the method adds, in one transaction.
// The setup is then the job's current one, and the log file has it. A station of that id moves to where the setup has
// it: ask before, see EnsureStationId. False: nothing was stored; the user has been told of a database error
bool StoreSetup(SetupModelC&, unsigned long applicationType, std::optional<double> enteredAzimuth,
                const std::function<bool(SetupRecordsT&)>& addBacksight);

// The same without the log file, for a setup whose result is still to come
bool CreateSetupRecords(SetupModelC&, unsigned long applicationType, std::optional<double> enteredAzimuth,
                        const std::function<bool(SetupRecordsT&)>& add);

// Asks for another station id while the job has that of the setup at another place. False: refused
bool EnsureStationId(SetupModelC&, bool quitAllowed);

// The measured point, its measurement and the result "Backsight". Null: a distance was measured that gives no position
ODM::DbPointResultRefC AddBacksight(SetupRecordsT&, const SetupModelC&, const BacksightRecordsT&);

// For a setup that may go on later: its targets, their known points and uses
void StoreDynamicTargets(SetupModelC&);

// All of them inside the transaction that stores the setup. The known point as control point of the measurement job.
// Null: it was not stored
ODM::DbTechnicalPointRefC StoreKnownPoint(const SetupRecordsT&, const SetupModelC&, const KnownPointT&);

// Where the station's coordinates come from. False: it was not stored
bool StoreSourceStation(const SetupRecordsT&, const SetupModelC&);

// The targets, with their known points in the job. None: one was not stored
std::optional<std::vector<SetupTargetT>> StoreTargetPoints(const SetupRecordsT&, const SetupModelC&);
} // namespace WBL
