#pragma once

#include "Appframe/Jobs/OpenJob.h"
#include "Common/Veltrak/Records/ProjectRecords.h"
#include "Common/Veltrak/Shell/Ids.h"

namespace VK {
// The devices that are in the instrument now, internal memory first
std::vector<DeviceT> GetDevices();

// Among the jobs of that kind on its device; empty: it is not there
std::optional<ODM::DbDatabaseInfoC> FindJob(const JobT&, long subKind);

// Null when it is not there, or cannot be opened, which is told
ABL::OpenJobPtrT OpenJob(const JobT&, long subKind);

// The job with a variant's design: which one the project names, and its database while it is worked with
class JobConfigI {
public:
    virtual ~JobConfigI() = default;

    // Of its JobComboLineC
    virtual StringC GetJobLabel() const = 0;
    virtual long GetJobSubKind() const = 0;
    virtual std::unique_ptr<DbJobInfoAccessorC> CreateJobInfoAccessor() const = 0;

    // Its label within a sentence
    StringC GetJobNoun() const { return UTL::ToLower(GetJobLabel()); }

    const JobT& GetJob() const { return m_oJob; }

    // Closes another one.
    void SetJob(const JobT&);

    // True also where there is no job to open
    bool Open();
    void Close() { m_poOpen.reset(); }

    // Null while closed
    const ABL::OpenJobPtrT& GetOpenJob() const { return m_poOpen; }
    ODM::DbDatabaseC* GetJobDatabase() const { return m_poOpen ? &m_poOpen->database : nullptr; }

private:
    JobT m_oJob;
    ABL::OpenJobPtrT m_poOpen;
};

class RoadJobConfigC : public JobConfigI {
public:
    StringC GetJobLabel() const override;
    long GetJobSubKind() const override { return JOB_Road; }
    std::unique_ptr<DbJobInfoAccessorC> CreateJobInfoAccessor() const override;
};
} // namespace VK
