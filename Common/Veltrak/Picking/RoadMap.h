#pragma once

#include "Appframe/Map/MapController.h"
#include "Common/Veltrak/Design/RoadLayer.h"

namespace VK {
// The lines of a layer in plan, of which the user picks one by pen, F2 and F3
class RoadMapDialogC : public ABL::MapDialogC {
public:
    // What can be picked. OrNone: also no line, between the last and the first
    enum class ChoiceT { Nothing, Line, LineOrNone };

    // `onPicked` gets the id of the user's choice, 0 for none.
    RoadMapDialogC(long panelId, RoadLayerPtrT, ChoiceT, std::function<void(unsigned long)> onPicked);

    // Highlights and names it.
    void ShowLine(unsigned long id);

    // An empty point shows none.
    void ShowMarker(const GMP::Point3DC&);

protected:
    void OnMapTapped(const GUI::PointT&) override;
    bool GetFitExtent(GMP::EnvelopeC&) override;

private:
    void DrawLines();
    void Pick(unsigned long id);
    void Step(int step);
    void CenterOnLine();

    const RoadLayerPtrT m_poLayer;
    const ChoiceT m_eChoice;
    const std::function<void(unsigned long)> m_fnOnPicked;
    unsigned long m_ulLine = 0;
    GMP::Point3DC m_oMarker;
};
} // namespace VK
