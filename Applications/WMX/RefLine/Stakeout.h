#pragma once

#include "Applications/WMX/RefLine/ReferenceMap.h"
#include "Applications/WMX/RefLine/StakeoutModel.h"

namespace REF {
class SlopePageDialogC;

// Stakes the model's stake point, and closes when that is stored or skipped; with EC_ToSurvey to measure instead.
class RefStakeoutControllerC : public StakeScreenC {
public:
    explicit RefStakeoutControllerC(StakeoutModelC&);

protected:
    void OnControllerActivated() override;
    void OnStakeoutConfigChanged() override;
    void ShowReadyKeys() override;
    bool Store() override;
    void PrepareMeasurement() override;
    void OnPointDone(OutcomeT) override;
    void OnSHF6Pressed() override;

    // The difference check has left the point out: its id is passed over, too.
    void SkipPointId();

    StakeoutModelC& m_oModel;

private:
    void OnInitController() override;
    std::unique_ptr<STO::StakePageDialogC> CreateStakePage() override;
    bool StorePointResults(ODM::DbPointResultC&) override;
    void OnPointStored() override;
    void RefreshResultControls() override;
    void RefreshTrackPos() override;
    void RefreshApplicationData() override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    void Leave(long code);

    // Pressed while the point was measured that closes the screen
    std::optional<long> m_olExitCode;

    SlopePageDialogC* m_poSlopePage = nullptr;
    std::optional<ReferenceMapC> m_oMap;
};

// Stakes the points of the grid that has been entered, from its begin, until the user leaves.
class GridStakeoutControllerC : public RefStakeoutControllerC {
public:
    explicit GridStakeoutControllerC(StakeoutModelC&);

private:
    void OnControllerActivated() override;
    void ShowReadyKeys() override;
    bool Store() override { return StakeScreenC::Store(); }
    void OnPointDone(OutcomeT) override;
    void ProposeId() override;

    void TakeGridPoint();
    void Step(bool turns);

    GridWalkC m_oWalk;
};
} // namespace REF
