#pragma once

#include "Appframe/Map/MapController.h"

#include <functional>

// What an application draws on its maps. Points are (east, north, height).
namespace ABL {
struct PointLookT {
    // A target
    unsigned short icon = 230;

    // Pixels from the point to its id
    double right = 4;
    double down = -7;
};
void DrawPoint(GraphicsLayerC&, const GMP::Point3DC&, const StringC& id, const PointLookT& = {});

struct LineLookT {
    // At the end
    bool hasArrow = false;

    bool isDashed = false;
    bool isDotted = false;
    short width = 1;
};
void DrawLine(GraphicsLayerC&, const GMP::Point3DC& from, const GMP::Point3DC& to, const LineLookT& = {});
void DrawCurve(GraphicsLayerC&, const GeometryPtrT&, const LineLookT& = {});

// The job's points stand back: small, grey and not to be picked
void SubdueJobPoints(SurveyPointLayerC&);

// Room for ids, and some ground around what is a single point in plan
void AddMargin(GMP::EnvelopeC&);

// The map page of a result. Each time it shows, its graphics layer is emptied and drawn by the function; it opens
// fitted to that drawing, and SHIFT F4 fits it again.
class DrawingMapControllerC : public MapControllerC {
public:
    explicit DrawingMapControllerC(std::function<void(MapDialogC&)> draw);
    void OnControllerActivated() override;
    void OnTabActivated() override;

protected:
    void RefreshApplicationData() override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    void OnMapSHF4Pressed() override { GetMapDialog()->Fit(); }

private:
    const std::function<void(MapDialogC&)> m_fnDraw;
};
} // namespace ABL
