#pragma once

#include "Common/Veltrak/Records/ProjectRecords.h"

#include <map>

namespace VK {
struct DbHeaderAccessorBaseC;

// The jobs of a project, and what was last set out in it
struct ProjectInfoC {
    JobT dataJob, measJob, dtmJob;

    // By the application number of the variant
    std::map<unsigned long, JobT> designJobs;

    long lastSetoutType = 0;
    unsigned long lastApplId = 0;

    // The jobs in force, and no design
    static ProjectInfoC OfActiveJobs();

    // Both inside a transaction. What the project holds of variants that are not installed stays.
    static ProjectInfoC Read(ODM::DbDatabaseC& project);
    void Write(ODM::DbDatabaseC& project) const;

    // Null when the project names none, whichever is in force
    ODM::DbDatabaseC* GetDTMJobDatabase() const;
};

// The application record of a project, made when it is missing; inside a write transaction
ODM::DbApplicationRefC OpenProjectRecord(ODM::DbDatabaseC& project);

// The names of the open project, of its terrain-model job and of the design job of each variant
void WriteJobNames(DbHeaderAccessorBaseC&);

// Notes these names in the project's measurement job and in the log file. A failure of the job is told.
bool WriteRoadHeader();
} // namespace VK
