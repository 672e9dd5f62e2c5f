#pragma once

#include "Applications/WMX/RefLine/Polyline/PolylineMap.h"
#include "Applications/WMX/RefLine/Polyline/StakedPoints.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TabbedController.h"

namespace ABL {
class CodeLineC;
}

namespace REF {
// A point that has just been staked: general, details and map. Its id and code can be changed, and it can be stored
// once more with another design height; the screen then shows that duplicate.
class StakePolyLineStakeoutResultsTabCtrlC : public GUI::TabbedControllerC {
public:
    StakePolyLineStakeoutResultsTabCtrlC(StakePolyLineModelC&, const ODM::DbPointResultRefC&);

private:
    using PageT = GUI::StandardDialogC;
    using RecordT = StakePolyLinePointResultAccessorC;

    PageT* AddGeneralPage();
    PageT* AddDetailsPage();
    void AddIdLine(PageT&);
    void AddDesignHeightLines(PageT&);

    void OnF1Pressed() override;
    bool ConfirmClose(bool byUser) override;
    void OnEntered(PageT&, unsigned short event, long id);

    // As the job has it; what has been entered is dropped.
    void ShowPoint(const ODM::DbPointResultRefC&);
    void ShowState();
    void ShowMap();

    void BeginDuplicate();
    void StoreDuplicate();
    void SaveChanges();
    bool IsEdited() const;
    bool CheckIdIsFree();
    ValueC GetDeltaHeight() const;

    StakePolyLineModelC& m_oModel;
    StakedPointT m_oPoint;
    const RecordT m_oRecord{&m_oPoint.record};

    // As entered
    StringC m_strId;
    ValueC m_oCorrection;

    // Only while a duplicate is entered
    std::optional<StringC> m_oProposedId;

    ABL::CodeLineC* m_poCode = nullptr;
    PageT* m_poGeneral = nullptr;
    PageT* m_poDetails = nullptr;
    StakePolyLineMapCtrlC* m_poMap = nullptr;
    OBS::MultipleObserverC m_oGeneralObserver{
        [this](unsigned short event, unsigned long id) { OnEntered(*m_poGeneral, event, static_cast<long>(id)); },
        OBS::UM_IMMEDIATE};
    OBS::MultipleObserverC m_oDetailsObserver{
        [this](unsigned short event, unsigned long id) { OnEntered(*m_poDetails, event, static_cast<long>(id)); },
        OBS::UM_IMMEDIATE};
};
} // namespace REF
