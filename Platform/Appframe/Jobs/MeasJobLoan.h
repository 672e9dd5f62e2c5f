#pragma once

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
};
} // namespace ABL
