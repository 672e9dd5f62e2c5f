#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Toolbox/Text.h"

#include <memory>

namespace ODM {
class DbDatabaseC;
class DbDatabaseInfoC;
} // namespace ODM

namespace ABL {
struct OpenJobT;

// Holds a job open
class JobHelperC {
public:
    enum JobUsageT { JUT_None = 0, JUT_MeasJob = 1, JUT_DataJob = 2, JUT_DTMJob = 3 };

    // Closed; copies share the open database
    JobHelperC() = default;

    // Close()
    ~JobHelperC();

    // The active job of that usage; nullptr: none
    ODM::DbDatabaseC* Open(int usage);

    ODM::DbDatabaseC* Open(const ODM::DbDatabaseInfoC&, AppSystemInfoC::eDevicesT, long jobKind = 0);
    ODM::DbDatabaseC* Open(const StringC& jobName, AppSystemInfoC::eDevicesT, long jobKind = 0);

    // The job of a database that is open; another database stays its owner's
    void AttachDatabase(ODM::DbDatabaseC*);

    void Close();

    // Nullptr while closed
    ODM::DbDatabaseC* GetDatabase() const;

    // Null while closed
    JobIdT GetJobId() const;

    // Job name, database name; nullptr while closed
    const ODM::DbDatabaseInfoC* GetDatabaseInfo() const;

    AppSystemInfoC::eDevicesT GetDatabaseDevice() const;

    static bool DoesExist(const StringC& jobName, AppSystemInfoC::eDevicesT, long subKind = 0);
    static bool GetFirstDatabaseInfo(AppSystemInfoC::eDevicesT, ODM::DbDatabaseInfoC&);

    // False: no more
    static bool GetNextDatabaseInfo(ODM::DbDatabaseInfoC&);

    // Job files were added or removed from outside
    static void ForceDatabaseInfoRefresh(AppSystemInfoC::eDevicesT);

private:
    void Use(std::shared_ptr<OpenJobT> job);

    std::shared_ptr<OpenJobT> m_poJob;
    ODM::DbDatabaseC* m_poAttached = nullptr;
};
} // namespace ABL
