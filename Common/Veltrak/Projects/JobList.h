#pragma once

#include "Common/Veltrak/Projects/JobConfig.h"
#include "Screenkit/Controls/ComboLine.h"

namespace ABL {
class JobComboBoxC;
}

namespace VK {
class ConfigI;

// A line that chooses one of a project's jobs. A job that is not there, as on a card that is out, keeps its place
// until the user chooses another, and so does one that is renamed meanwhile.
class JobComboLineC : public GUI::ComboLineCtrlC {
public:
    // For the design of a variant: its list also deletes jobs and shows their data.
    JobComboLineC(ConfigI& variant, const JobT&);

    // With one of the instrument's usual choices
    JobComboLineC(std::unique_ptr<ABL::JobComboBoxC>, const StringC& label, const JobT&);

    JobT GetJob() const;

    // By the name that it has now
    void ShowJob();

private:
    void TakeSelection();
    std::optional<StringC> FindName() const;
    void OnChoice(unsigned short event, unsigned long code);

    ABL::JobComboBoxC* m_poJobs;
    JobT m_oJob;

    // As it was when it was chosen; none for a job that was never seen
    std::optional<ODM::DbDatabaseInfoC> m_oDatabase;
    OBS::ObserverC m_oObserver{&JobComboLineC::OnChoice, this, OBS::UM_IMMEDIATE};
};
} // namespace VK
