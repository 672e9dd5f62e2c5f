#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Jobstore/DbDatabase.h"

#include <memory>
#include <mutex>

namespace ABL {
// A job that is open; it closes when its last user lets go.
struct OpenJobT {
    ODM::DbDatabaseInfoC info;
    AppSystemInfoC::eDevicesT device;
    ODM::DbDatabaseC database;
    bool isDamageTold = false;
};
using OpenJobPtrT = std::shared_ptr<OpenJobT>;

// Held while jobs are opened or switched: background tasks open jobs too.
std::recursive_mutex& JobsMutex();

// Everyone who opens the same job gets the same object. Throws ODM::DbErrorC when it cannot be opened.
OpenJobPtrT OpenJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device);

// After this thread has failed to open the job: tells the user so, and whether it is damaged.
void TellNotOpened(const StringC& jobName);

// True, after a message, when it is damaged
bool TellIfDamaged(OpenJobT&);

// Of the open jobs whose damage the user has not heard of
void TellOfDamagedJobs();

// The active job of the usage, opened when it is closed; empty: none, or it cannot be opened
OpenJobPtrT OpenActiveJob(int usage);

// The job has got another name or description: who has it open, and the active jobs, know it by that one.
void RenameOpenJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device);

// Connects to the folder of the device's jobs; throws ODM::DbErrorC without the device.
void ConnectToJobs(ODM::DbConnectionC& connection, AppSystemInfoC::eDevicesT device);
} // namespace ABL
