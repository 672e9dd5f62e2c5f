#pragma once

#include "Appframe/Map/MapController.h"

namespace THP {
class THPModelC;

// The reflectors measured so far with their ids, the rod between them and, when all are there, the hidden point. The
// job's points stand back in grey.
void DrawHiddenPointGraphics(ABL::MapDialogC&, const THPModelC&);

// Room for the ids, and some ground around a rod that stands upright
void AddMargin(GMP::EnvelopeC&);

// The map page of the result, fitted to the rod
class MapViewControllerC : public ABL::MapControllerC {
public:
    explicit MapViewControllerC(const THPModelC&);
    void OnControllerActivated() override;
    void OnTabActivated() override;

private:
    void RefreshApplicationData() override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    void OnMapSHF4Pressed() override { GetMapDialog()->Fit(); }

    const THPModelC& m_oModel;
};
} // namespace THP
