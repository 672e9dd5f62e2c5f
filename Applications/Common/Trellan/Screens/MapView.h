#pragma once

#include "Appframe/Map/MapController.h"
#include "Applications/Common/Trellan/Screens/Editor.h"
#include "Applications/Common/Trellan/Shell/Model.h"
#include "Screenkit/TabbedDialog.h"

namespace VKE {
// The base of the editors: pages, of which the last is a drawing.
class MapViewControllerC : public EditorC<ABL::MapControllerC> {
public:
    // Of the drawing, again
    void Redraw();

protected:
    MapViewControllerC(VKEditorModelC&, bool hasMapSettings);

    template <class PageT>
    PageT& AddPage(std::unique_ptr<PageT> page, const GUI::TextT& tab)
    {
        return *m_poTabs->AddPage(std::move(page), tab);
    }
    void AddMapPage(const GUI::TextT& tab, unsigned short help);

    // Onto an empty map
    virtual void Draw() = 0;

    // An element that is being edited stands out, and fills the view.
    void DrawChain(ChainT, const SegmentPtrT& edited = nullptr);

    // False: the page stays
    virtual bool MayLeavePage() { return true; }

    void RefreshApplicationData() override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;

    const RoadT& GetRoad() const { return m_oModel.GetRoad(); }
    SettingsT& GetSettings() const { return m_oModel.GetConfig(); }

    VKEditorModelC& m_oModel;
    GUI::TabbedDialogC* m_poTabs;

    // What FIT shows; empty: the whole drawing
    GMP::EnvelopeC m_oFocus;

private:
    class TabsC;
};

// A drawing that is no plan: without the job's lines and the north arrow, and never upside down
void ShowAsDiagram(ABL::MapDialogC&);
} // namespace VKE
