#pragma once

#include "Appframe/Map/MapController.h"

namespace WBL {
class SetupModelC;
struct SetupTargetT;

// Page "Plot": the computed station and the directions measured from it, over the job's points
class SetupMapViewControllerC : public ABL::MapControllerC {
public:
    explicit SetupMapViewControllerC(SetupModelC*);

    void OnControllerActivated() override;
    void OnTabActivated() override;

    // Draws the model's result anew; only the first time the view is fitted to it
    void Rebuild();

protected:
    void OnMapSHF4Pressed() override;
    void RefreshApplicationData() override { Rebuild(); }
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;

private:
    void AddPoint(const GMP::Point3DC&, unsigned short icon, const StringC& label);
    void AddTarget(const SetupTargetT&, double rayLength);

    // Of directions without a distance
    double GetRayLength() const;

    const SetupModelC& m_oModel;
    ABL::GraphicsLayerC& m_oLayer;
    bool m_bFitPending = true;
};
} // namespace WBL
