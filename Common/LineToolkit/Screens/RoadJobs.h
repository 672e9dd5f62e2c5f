#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Screenkit/Controls/ComboLine.h"

namespace GTK {
// The sub-kind of road jobs
inline constexpr long ROAD_JOB = 1;

// What a new road job is made with
struct RoadJobT {
    StringC name{};
    StringC description{};
    StringC creator{};
    StringC client{};
};

// On the card, whole or not at all. Empty: the user has been told why not
std::optional<ODM::DbDatabaseInfoC> CreateRoadJob(const RoadJobT&, long subKind);

// False: the job is still there. The user has been told, unless that is because the card is out.
bool RemoveRoadJob(const ODM::DbDatabaseInfoC&);

// What an application adds to the list of road jobs
struct RoadJobOptionsT {
    // NEW is offered, and begins with this.
    std::optional<RoadJobT> proposal{};
    bool canEdit = true;

    // Empty: the toolkit's own
    StringC listTitle{};
    StringC listHelp{};
    StringC newTitle{};
    StringC editTitle{};
    StringC editHelp{};
    StringC theJob{};
};

// The jobs of one sub-kind on either device, with EDIT and DEL. CONT leaves the chosen one as the current entry. F5 is
// an application's own key for the selected job.
class RoadJobManagementControllerC : public GUI::ControllerC {
public:
    // The list stays with the caller, and is of that sub-kind.
    RoadJobManagementControllerC(ABL::DatabaseListIteratorC&, long subKind, RoadJobOptionsT = {});
    void OnActiveControllerClosed(long id, long code) override;

protected:
    // Reads the list again and selects that job.
    void ShowJobs(const StringC& selected);

    // False: the job is still there
    virtual bool DeleteSelected();

    ABL::DatabaseListIteratorC& m_oJobs;
    const long m_lSubKind;

private:
    void Edit(bool isNew);
    void Delete();
    void SwitchDevice();

    const RoadJobOptionsT m_oOptions;
    GUI::ListDynCtrlC* m_poTable;
};

// A line that chooses such a job. It notifies NC_ON_LIST_REQUESTED when its list opens: a job that is held open cannot
// be deleted there.
class RoadJobComboLineC : public GUI::ComboLineCtrlC {
public:
    explicit RoadJobComboLineC(long subKind = ROAD_JOB, const RoadJobOptionsT& = {});

    // Chooses the job by its file, else by its name. False: there is no such job, the choice stays
    bool SetInitJob(const ODM::DbDatabaseInfoC&, ABL::AppSystemInfoC::eDevicesT);

    // A text stands for a job that is still to be made, or none, until the user chooses one.
    void ShowUnchosen(const StringC&);
    bool IsUnchosen() const;

    // Null: none
    const ODM::DbDatabaseInfoC* GetSelectedDbInfo() const;
    ABL::AppSystemInfoC::eDevicesT GetSelectedDevice() const;

private:
    class BoxC;
    BoxC* m_poBox;
};

// The two lines of 16 characters in which a job's comment is edited
std::array<StringC, 2> SplitDescription(const StringC& comment);
} // namespace GTK
