#pragma once

#include "Applications/WMX/RefPlane/Model.h"
#include "Screenkit/Opener.h"
#include "Screenkit/TabbedController.h"

namespace REP {
class OffsetPageC;
class OriginPageC;
class PointsPageC;
class RepMapControllerC;

// Defines a plane: name, points, origin and side, offset, map. It closes with CONT when the plane is in the job.
class PlaneNewEditTabbedControllerC : public GUI::OpenerC<GUI::TabbedControllerC> {
public:
    // Of a stored plane, or a new one
    explicit PlaneNewEditTabbedControllerC(const RefPlaneModelC&, PlaneDefinitionT = {});

    const PlaneDefinitionT& GetDefinition() const { return m_oPlane; }

private:
    enum PageT : unsigned char { PG_General, PG_Points, PG_Origin, PG_Offset, PG_Map };

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    bool ConfirmClose(bool byUser) override;
    bool OnPreSelectTab(unsigned char page) override;
    void OnTabChange(unsigned char page, unsigned char oldPage) override;

    // Leaving the survey is no reason to lose the plane.
    void OnChildQuit() override {}

    void TakePages();
    void ChoosePoint();
    void SurveyPoints();
    void AddPoint(const ODM::DbTechnicalPointRefC&);
    void MarkUsedPoints();

    void Store();
    bool CheckName();
    bool CheckPlane();
    bool CheckOffset(const REP_PlaneC&);

    // Always false
    bool ReturnTo(PageT);

    const RefPlaneModelC& m_oModel;
    PlaneDefinitionT m_oPlane;
    const std::vector<DefPointT> m_vecFirstPoints;
    PointsPageC* m_poPoints;
    OriginPageC* m_poOrigin;
    OffsetPageC* m_poOffset;
    RepMapControllerC* m_poMap;
    bool m_bPointsHintPending = true;

    // While the survey screen is open
    std::optional<OBS::ObserverC> m_oSurveyObserver;
};
} // namespace REP
