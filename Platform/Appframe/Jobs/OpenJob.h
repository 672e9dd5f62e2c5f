#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Jobstore/DbDatabase.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>

namespace ABL {
// A point of a job by its number, and when it was stored; 0, 0: there is none
struct PointStampT {
    unsigned long id = 0;
    double time = 0;
    bool operator==(const PointStampT&) const = default;
};

// A job that is open; it closes when its last user lets go.
struct OpenJobT {
    ODM::DbDatabaseInfoC info;
    AppSystemInfoC::eDevicesT device;
    ODM::DbDatabaseC database;
    bool isDamageTold = false;
    long long timeWhenPulled = 0; // of its file; 0: the card is in

    // Each file in which it was open, as that was when its card was pulled; by ODM::DbDatabaseC::GetOpening
    struct VersionT {
        long long time = 0;
        PointStampT newest;
    };
    std::map<unsigned long, VersionT> versions;

    JobIdT GetId() const { return {device, info.GetDatabaseName()}; }
};
using OpenJobPtrT = std::shared_ptr<OpenJobT>;

// Held while jobs are opened or switched: background tasks open jobs too.
std::recursive_mutex& JobsMutex();

// Everyone who opens the same job gets the same object. A job whose file was replaced meanwhile is opened anew in it,
// and the programs read anew (GUI::AppMgntC::Interrupt).
// Throws ODM::DbErrorC when it cannot be opened.
OpenJobPtrT OpenJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device);

// Another file has taken the place of the job's, and can be opened now.
bool IsReplaced(const OpenJobT& job);

// After the card was pulled or put back: jobs that were replaced on it are opened anew.
void FollowCardOfJobs();

// Asks the user what shall follow from the new contents of the measurement job, after he has been told of them. Whoever
// knows registers it when the program starts.
using AskAboutReplacedT = std::function<void(ODM::DbDatabaseC*)>;
AskAboutReplacedT& AskAboutReplaced();

// When it is open: the job, also by its database or one of its records
OpenJobPtrT FindOpenJob(const JobIdT& id);
OpenJobPtrT FindOpenJob(const ODM::DbDatabaseC* database);
OpenJobPtrT FindOpenJob(const ODM::DbRefAnyC& record);

// After this thread has failed to open the job: tells the user so, and whether it is damaged or its card is out.
void TellNotOpened(const StringC& jobName, AppSystemInfoC::eDevicesT device);

// After SetActiveJob has failed: the same, unless that has told already that a program keeps the active job
void TellNotActivated(int usage, const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device);

// True, after a message, when it is damaged
bool TellIfDamaged(OpenJobT&);

// Of the open jobs whose damage the user has not heard of, and of logs that did not fit their job
void TellOfDamagedJobs();

// Nothing lies beside the files of the jobs any more. After each program or screen, and before a card may go
void EmptyLogsOfJobs();

// The active job of the usage, opened when it is closed; empty: none, or it cannot be opened
OpenJobPtrT OpenActiveJob(int usage);

// The job has got another name or description: who has it open, and the active jobs, know it by that one.
void RenameOpenJob(const ODM::DbDatabaseInfoC& job, AppSystemInfoC::eDevicesT device);

// Connects to the folder of the device's jobs; throws ODM::DbErrorC without the device.
void ConnectToJobs(ODM::DbConnectionC& connection, AppSystemInfoC::eDevicesT device);
} // namespace ABL
