#include "Appframe/Map/MapDrawing.h"

#include "Registry/Texts.h"
#include "Shapecalc/Line.h"

namespace ABL {
void DrawPoint(GraphicsLayerC& layer, const GMP::Point3DC& place, const StringC& id, const PointLookT& look)
{
    const auto icon = UTL::MakeRef<GUI::PointSymbolIconC>();
    icon->SetBitmap(look.icon);
    const auto label = UTL::MakeRef<GUI::TextSymbolC>();
    label->SetTextStr(id);
    label->SetOffset(look.right, look.down);
    const auto point = UTL::MakeRef<GMP::Point3DC>(place);
    layer.AddElement(point, icon);
    layer.AddElement(point, label);
}

void DrawLine(GraphicsLayerC& layer, const GMP::Point3DC& from, const GMP::Point3DC& to, const LineLookT& look)
{
    DrawCurve(layer, UTL::MakeRef<GMP::LineC>(from, to), look);
}

void DrawCurve(GraphicsLayerC& layer, const GeometryPtrT& curve, const LineLookT& look)
{
    constexpr short OPEN_HEAD = 2;
    constexpr short AT_END = 3;
    constexpr unsigned long DASHED = 0x33333333, DOTTED = 0x11111111;
    const auto symbol = UTL::MakeRef<GUI::LineSymbolC>();
    symbol->SetWidth(look.width);
    if (look.isDashed || look.isDotted)
        symbol->SetLinePattern(look.isDashed ? DASHED : DOTTED);
    if (look.hasArrow) {
        const auto arrow = UTL::MakeRef<GUI::ArrowDefC>();
        arrow->SetStyle(OPEN_HEAD);
        symbol->SetArrow(arrow, AT_END);
    }
    layer.AddElement(curve, symbol);
}

void SubdueJobPoints(SurveyPointLayerC& points)
{
    constexpr GUI::ColorT GREY{8, 8, 1};
    constexpr short SMALL_ICONS = 1;
    points.SetSelectable(false);
    points.SetTextColor(GREY);
    points.SetSymbolColor(GREY);
    points.SetIconType(SMALL_ICONS);
    points.ShowStationIcon(true);
}

void AddMargin(GMP::EnvelopeC& extent)
{
    if (extent.IsEmpty())
        return;
    const double margin = 0.15 * std::max({extent.GetWidth(), extent.GetHeight(), 1.0});
    extent = {extent.GetXMin() - margin, extent.GetYMin() - margin, extent.GetXMax() + margin,
              extent.GetYMax() + margin};
}

DrawingMapControllerC::DrawingMapControllerC(std::function<void(MapDialogC&)> draw)
    : MapControllerC(0), m_fnDraw(std::move(draw))
{
    HideMapFunctionKeys(F2);
    HideMapFunctionKeys(SHF3);
    SetMapFunctionKey(SHF2, {TXT::CONF, 0});
    SetMapFunctionKey(SHF4, {TXT::FITR, 0});
}

void DrawingMapControllerC::OnControllerActivated()
{
    RefreshApplicationData();
    GetMapDialog()->SetInitialRect();
    MapControllerC::OnControllerActivated();
}

void DrawingMapControllerC::OnTabActivated()
{
    RefreshApplicationData();
    MapControllerC::OnTabActivated();
}

void DrawingMapControllerC::RefreshApplicationData()
{
    GetMapDialog()->GetGraphicsLayer()->RemoveAllElements();
    m_fnDraw(*GetMapDialog());
    GetMapDialog()->Draw();
}

void DrawingMapControllerC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    bool isIncomplete = false;
    GetMapDialog()->GetGraphicsLayer()->GetExtent(extent, isIncomplete);
    AddMargin(extent);
}
} // namespace ABL
