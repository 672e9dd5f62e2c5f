#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Jobstore/DbDatabase.h"

namespace ABL {
class JobHelperC;

// While it lives, points are measured into another job. The user's measurement job is back afterwards, and after a
// power failure. One at a time.
class MeasJobLoanC {
public:
    explicit MeasJobLoanC(const JobHelperC& job);
    ~MeasJobLoanC();
    MeasJobLoanC(const MeasJobLoanC&) = delete;
    MeasJobLoanC& operator=(const MeasJobLoanC&) = delete;

    // The user's job is back while something is open above the application.
    void Suspend();
    void Resume();

private:
    struct {
        ODM::DbDatabaseInfoC info;
        AppSystemInfoC::eDevicesT device = AppSystemInfoC::DEV_None;
    } m_oJob;
};
} // namespace ABL
