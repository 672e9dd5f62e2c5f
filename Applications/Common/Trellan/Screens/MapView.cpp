#include "Applications/Common/Trellan/Screens/MapView.h"

namespace VKE {
namespace {
constexpr GUI::ColorT GREY{8, 15, 0}, BLACK{0, 15, 0};

void DrawElement(ABL::GraphicsLayerC& layer, const GMP::SegmentC& element, GUI::ColorT colour, short width)
{
    const auto symbol = UTL::MakeRef<GUI::LineSymbolC>();
    symbol->SetColor(colour);
    symbol->SetWidth(width);
    layer.AddElement(element.Clone().Cast<GMP::SegmentC>(), symbol);
}
} // namespace

class MapViewControllerC::TabsC : public GUI::TabbedDialogC {
public:
    explicit TabsC(MapViewControllerC& owner) : TabbedDialogC(APPLICATION), m_oOwner(owner) {}

    bool OnPreSelectTab(unsigned char) override { return m_oOwner.MayLeavePage(); }

    void OnTabChange(unsigned char page, unsigned char) override
    {
        if (GetDialogAtTabIndex(page) == m_oOwner.GetMapDialog())
            m_oOwner.Redraw();
    }

private:
    MapViewControllerC& m_oOwner;
};

MapViewControllerC::MapViewControllerC(VKEditorModelC& model, bool hasMapSettings)
    : m_oModel(model), m_poTabs(AddDialog(0, std::make_unique<TabsC>(*this), true))
{
    SetMapDialog(std::make_unique<ABL::MapDialogC>(GetMapModel(), hasMapSettings));
    GetMapDialog()->SetTxtApplicationId(APPLICATION);
    GetMapDialog()->GetSurveyPointLayer()->SetVisible(false);
    const auto features = GetMapDialog()->GetFeatureLayer();
    features->SetSymbolColor({8, 8, 0});
    features->SetTextColor(GREY);
    features->SetIconType(1);
    features->SetSelectable(false);
    HideMapFunctionKeys(F2); // nothing can be selected
}

void MapViewControllerC::AddMapPage(const GUI::TextT& tab, unsigned short help)
{
    GetMapDialog()->SetHelpTok(help);
    m_poTabs->AddPage(*GetMapDialog(), tab);
}

void MapViewControllerC::Redraw()
{
    RefreshApplicationData();
    GetMapDialog()->Fit();
    RefreshMap();
}

void MapViewControllerC::RefreshApplicationData()
{
    GetMapDialog()->GetGraphicsLayer()->RemoveAllElements();
    GetMapDialog()->GetStaticGraphicsLayer()->RemoveAllElements();
    m_oFocus.SetEmpty();
    Draw();
}

void MapViewControllerC::DrawChain(ChainT chain, const SegmentPtrT& edited)
{
    if (chain == ChainT::Profile)
        ShowAsDiagram(*GetMapDialog());
    auto& layer = *GetMapDialog()->GetGraphicsLayer();
    const auto& elements = GetRoad().Get(chain);
    for (std::size_t i = 0; i < elements.GetSegmentCount(); ++i)
        DrawElement(layer, *elements.GetSegment(i), edited ? GREY : BLACK, 1);
    if (!edited)
        return;
    DrawElement(layer, *edited, BLACK, 2);
    edited->GetEnvelope(m_oFocus);
}

void MapViewControllerC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    bool isIncomplete = false;
    extent = m_oFocus;
    if (extent.IsEmpty())
        GetMapDialog()->GetGraphicsLayer()->GetExtent(extent, isIncomplete);
    if (extent.IsEmpty())
        return;
    const double margin = (m_oFocus.IsEmpty() ? 0.1 : 0.2) * std::max(extent.GetWidth(), extent.GetHeight());
    extent = {extent.GetXMin() - margin, extent.GetYMin() - margin / 2, extent.GetXMax() + margin,
              extent.GetYMax() + margin / 2};
}

void ShowAsDiagram(ABL::MapDialogC& map)
{
    map.GetFeatureLayer()->SetVisible(false);
    map.GetStaticGraphicsLayer()->ShowNorthArrow(false);
    map.GetMapView()->GetScreenDisplay()->GetDisplayTransformation()->SetRotateMap180Deg(false);
}
} // namespace VKE
