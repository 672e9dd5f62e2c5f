#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <cstdint>
#include <string>

namespace OBS {
class SubjectC;
}
namespace ODM {
class DbDatabaseC;
class DbDatabaseInfoC;
class DbTransformationSetC;
} // namespace ODM

namespace ABL {
struct JobIdT;

// The instrument as applications see it: its memory, active jobs, coordinate system and configuration set
class AppSystemInfoC {
public:
    enum eDevicesT : unsigned long { DEV_None = 0, DEV_Internal = 1, DEV_Card = 2 };

    // Events of its subject
    static constexpr unsigned short NC_ON_MEAS_JOB_CHANGED = 1;
    static constexpr unsigned short NC_ON_DATA_JOB_CHANGED = 2;
    static constexpr unsigned short NC_ON_DTM_JOB_CHANGED = 3;

    // The measurement job is still the same, but has got another coordinate system, or none
    static constexpr unsigned short NC_ON_COORD_SYS_CHANGED = 4;

    static AppSystemInfoC* Instance();
    static OBS::SubjectC* GetSubject();

    // Sensor platform: 0 total station, 1 GNSS rover
    static unsigned long GetInstrumentType();

    // Bit value d for device d (1, 2)
    static unsigned long GetAvailableDevices();

    // Card when present, else internal
    static eDevicesT GetDefaultDevice();

    // Bytes
    static unsigned long long GetFreeSpaceOnDevice(eDevicesT device);

    // Ends in a folder name of three characters and '/'
    static std::string GetDatabasePath(eDevicesT device, unsigned long jobKind);

    // The active jobs; usage as in JobHelperC: 1 measurement, 2 data (stake-out, control), 3 terrain model
    // Not owned; false: opens the active job when it is closed
    static ODM::DbDatabaseC* GetMeasJobDatabase(bool onlyIfOpen);

    static ODM::DbDatabaseC* GetDataJobDatabase(bool onlyIfOpen);
    static ODM::DbDatabaseC* GetDTMJobDatabase(bool onlyIfOpen);

    // Which job is active, opened or not; null: none
    static JobIdT GetActiveJobId(int usage);

    // Its names, for the user. Null without a job
    static const ODM::DbDatabaseInfoC* GetMeasJobDbInfo();

    static const ODM::DbDatabaseInfoC* GetDataJobDbInfo();
    static const ODM::DbDatabaseInfoC* GetDTMJobDbInfo();

    // The one way to switch a job; on failure the old one stays. Refused, with a message, while a program runs below
    // the one in front: that stands on its jobs
    static bool SetActiveJob(int usage, const ODM::DbDatabaseInfoC& job, eDevicesT device);

    static unsigned long GetMeasJobCount();

    // terrain-model layer of the DTM job; null reference without one
    static ODM::DbFeatureRefC GetDTMLayerFeatureRef();

    // The global coordinate-system database, always open
    static ODM::DbDatabaseC* GetCoordSysDatabase();

    static const ODM::DbTransformationSetC* GetCurrentTransformationSet();
    static bool SetCurrentTransformationSet(const ODM::DbTransformationSetC& set, bool storeInJob);

    // "<None>": the measurement job loses its coordinate system, and none is in force
    static bool ClearCurrentTransformationSet();

    // Asks the user when the job already holds converted points
    static bool CheckIfTrfSetChangeIsAllowed();

    static StringC GetCurrentConfigurationSet();

    // 0 changed, 1 was active already, 2 unknown set, 3 refused (an application program runs), below 0 error
    static std::int32_t SetCurrentConfigurationSet(const StringC& name, bool showMessages, bool activate);

    // After the card was pulled or put back: jobs that were replaced on it are opened anew, and all lists of jobs read
    static void FollowCard();

    // After it was opened anew from another file: where it is active, its name and coordinate system hold
    static void FollowJob(const JobIdT&);

    // Before a suspend; the next getter opens again
    static void Release(bool closeJobs);

private:
    friend class MeasJobLoanC;
    static bool PutIntoForce(int usage, const ODM::DbDatabaseInfoC& job, eDevicesT device);

    // The measurement job's own coordinate system comes into force; with a job that has none, none is
    static void UseTransformationSetOfJob();
    static void ReleaseCoordSys();
};

// One job: a memory and a file in it. Names don't tell: another job may have the same, even in the same memory.
struct JobIdT {
    AppSystemInfoC::eDevicesT device = AppSystemInfoC::DEV_None;
    std::string file; // the database name

    bool IsNull() const { return file.empty(); }
    auto operator<=>(const JobIdT&) const = default;
};
} // namespace ABL
