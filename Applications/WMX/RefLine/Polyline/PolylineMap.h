#pragma once

#include "Appframe/Map/MapController.h"
#include "Applications/WMX/RefLine/Polyline/PolylineModel.h"

namespace REF {
// With its direction
void DrawPolyline(ABL::GraphicsLayerC&, const StakePolyLineModelC&);

// Dashed; nothing for one without a length
void DrawHelperLine(ABL::GraphicsLayerC&, const GMP::LineC&);

// The icon of a design point; nothing for an empty one
void DrawDesignPoint(ABL::GraphicsLayerC&, const GMP::Point3DC&);

// The map page of the parameters and of the results: the polyline, one point and the way to its foot
class StakePolyLineMapCtrlC : public ABL::MapControllerC {
public:
    struct PointT {
        GMP::Point3DC position{};
        std::optional<GTK::GtkBasePointC> foot{};

        // For the top line
        ValueC chainage{}, offset{}, fill{};
    };

    explicit StakePolyLineMapCtrlC(StakePolyLineModelC&);
    void ShowPoint(const PointT&);

private:
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;

    const StakePolyLineModelC& m_oModel;
    GMP::RefCountPtrC<GUI::TextSymbolC> m_poTopLine;
};
} // namespace REF
