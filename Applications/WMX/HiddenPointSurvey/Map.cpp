#include "Applications/WMX/HiddenPointSurvey/Map.h"

#include "Applications/WMX/HiddenPointSurvey/THPModel.h"
#include "Registry/Texts10160.h"
#include "Shapecalc/Line.h"

namespace THP {
namespace {
GMP::Point3DC ToPoint(const PlaceT& place)
{
    return {place.east, place.north, place.height};
}

// The id stands so many pixels to the right and below.
void DrawPoint(ABL::GraphicsLayerC& layer, const PlaceT& place, const StringC& id, double right, double down)
{
    constexpr unsigned short ICON_Target = 230;
    const auto icon = UTL::MakeRef<GUI::PointSymbolIconC>();
    icon->SetBitmap(ICON_Target);
    const auto label = UTL::MakeRef<GUI::TextSymbolC>();
    label->SetTextStr(id);
    label->SetOffset(right, down);
    const auto point = UTL::MakeRef<GMP::Point3DC>(ToPoint(place));
    layer.AddElement(point, icon);
    layer.AddElement(point, label);
}

void DrawLine(ABL::GraphicsLayerC& layer, const PlaceT& from, const PlaceT& to, bool hasArrow)
{
    constexpr short OPEN_HEAD = 2;
    constexpr short AT_END = 3;
    const auto symbol = UTL::MakeRef<GUI::LineSymbolC>();
    if (hasArrow) {
        const auto arrow = UTL::MakeRef<GUI::ArrowDefC>();
        arrow->SetStyle(OPEN_HEAD);
        symbol->SetArrow(arrow, AT_END);
    }
    layer.AddElement(UTL::MakeRef<GMP::LineC>(ToPoint(from), ToPoint(to)), symbol);
}

void SubdueJobPoints(ABL::SurveyPointLayerC& points)
{
    constexpr GUI::ColorT GREY{8, 8, 1};
    constexpr short SMALL_ICONS = 1;
    points.SetSelectable(false);
    points.SetTextColor(GREY);
    points.SetSymbolColor(GREY);
    points.SetIconType(SMALL_ICONS);
    points.ShowStationIcon(true);
}
} // namespace

void DrawHiddenPointGraphics(ABL::MapDialogC& map, const THPModelC& model)
{
    SubdueJobPoints(*map.GetSurveyPointLayer());
    auto& layer = *map.GetGraphicsLayer();
    layer.RemoveAllElements();
    const auto reflectors = model.GetReflectors();
    if (reflectors.size() >= 2)
        DrawLine(layer, reflectors[0].place, reflectors[1].place, false);
    for (const auto& reflector : reflectors)
        DrawPoint(layer, reflector.place, reflector.id, 8.852, -15.852);
    if (model.IsRodMeasured()) {
        const auto tip = model.GetHiddenPoint();
        DrawLine(layer, reflectors[1].place, tip, true);
        DrawPoint(layer, tip, model.GetPointId(), 4, -7);
    }
    map.Draw();
}

void AddMargin(GMP::EnvelopeC& extent)
{
    if (extent.IsEmpty())
        return;
    const double margin = 0.15 * std::max({extent.GetWidth(), extent.GetHeight(), 1.0});
    extent = {extent.GetXMin() - margin, extent.GetYMin() - margin, extent.GetXMax() + margin,
              extent.GetYMax() + margin};
}

MapViewControllerC::MapViewControllerC(const THPModelC& model) : MapControllerC(0), m_oModel(model)
{
    HideMapFunctionKeys(F2);
    HideMapFunctionKeys(SHF3);
    SetMapFunctionKey(SHF2, {TXT10160::CONF, APPLICATION});
    SetMapFunctionKey(SHF4, {TXT10160::FIT, APPLICATION});
}

void MapViewControllerC::OnControllerActivated()
{
    RefreshApplicationData();
    GetMapDialog()->SetInitialRect();
    MapControllerC::OnControllerActivated();
}

// The point may have got another id.
void MapViewControllerC::OnTabActivated()
{
    RefreshApplicationData();
    MapControllerC::OnTabActivated();
}

void MapViewControllerC::RefreshApplicationData()
{
    DrawHiddenPointGraphics(*GetMapDialog(), m_oModel);
}

void MapViewControllerC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    bool isIncomplete = false;
    GetMapDialog()->GetGraphicsLayer()->GetExtent(extent, isIncomplete);
    AddMargin(extent);
}
} // namespace THP
