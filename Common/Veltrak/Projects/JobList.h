#pragma once

#include "Common/Veltrak/Projects/JobConfig.h"
#include "Screenkit/ComboLine.h"

namespace ABL {
class JobComboBoxC;
}

namespace VK {
class ConfigI;

// A line that chooses one of a project's jobs. A job that is not there, as on a card that is out, keeps its place
// until the user chooses another.
class JobComboLineC : public GUI::ComboLineCtrlC {
public:
    // For the design of a variant: its list also deletes jobs and shows their data.
    JobComboLineC(ConfigI& variant, const JobT&);

    // With one of the instrument's usual choices
    JobComboLineC(std::unique_ptr<ABL::JobComboBoxC>, const StringC& label, const JobT&);

    JobT GetJob() const;

private:
    ABL::JobComboBoxC* m_poJobs;
    std::optional<JobT> m_oMissing;
};
} // namespace VK
