#pragma once

#include "Appframe/Jobs/JobHelper.h"
#include "Applications/WMX/Stakeout/StakeoutController.h"

namespace STO {
// Controller 1001: stakes the points of a job one after the other, a typed point, or one that the caller gives. The
// caller puts its wishes among the named values of the model before it runs the screen; see docs/stakeout.md.
class PointStakeoutControllerC : public StakeoutControllerC {
public:
    PointStakeoutControllerC();
    ~PointStakeoutControllerC() override;

private:
    class PageC;
    enum : long { CTL_Manual = CTL_Free };

    void OnInitController() override;
    void OnControllerActivated() override;
    void Resume() override;
    void OnActiveControllerClosed(long id, long code) override;
    std::unique_ptr<StakePageDialogC> CreateStakePage() override;
    void OnStakeoutConfigChanged() override;
    void UpdateDisplay(WBL::SurveyStateT) override;
    void ShowReadyKeys() override;
    bool Store() override;
    bool StorePointResults(ODM::DbPointResultC&) override;
    void OnPointStored() override;
    void OnPointDone(OutcomeT) override;
    void ProposeId() override;
    void OnChoiceDropped() override;
    void OnEventArrived(unsigned short event, unsigned long datum) override;

    bool Is(const char* key, bool byDefault = false) const;
    bool CanStore() const { return !Is("F1Cont") || !Is("HideFK3"); }
    bool IsPointFixed() const { return Is("ManStake") || Is("PtOutFld"); }
    void OpenDataJob();
    void TakeFirstPoint();
    void TakeJobPoint(const ODM::DbTechnicalPointRefC&);
    void TakePoint(const StringC& id, SDI::PositionC, bool isGiven);
    void Choose(const ODM::DbTechnicalPointRefC&);
    void TakeNextPoint();

    ABL::JobHelperC m_oDataJob;

    // The point of the job that is staked, or was before a given one
    ODM::DbTechnicalPointRefC m_oJobPoint;
    bool m_bGiven = false;

    // What was proposed last, so that an id of the user's is told from it
    StringC m_strProposedId;
};
} // namespace STO
