#include "Applications/WMX/RefLine/Polyline/PolylineMap.h"

#include "Appframe/Map/MapDrawing.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Applications/WMX/RefLine/ReferenceMap.h"

namespace REF {
void DrawPolyline(ABL::GraphicsLayerC& layer, const StakePolyLineModelC& model)
{
    ABL::DrawCurve(layer, model.GetDrawing(), {.hasArrow = true, .width = 2});
}

void DrawHelperLine(ABL::GraphicsLayerC& layer, const GMP::LineC& line)
{
    if (line.GetLength() >= GTK::TOLERANCE)
        ABL::DrawCurve(layer, UTL::MakeRef<GMP::LineC>(line), {.isDashed = true});
}

void DrawDesignPoint(ABL::GraphicsLayerC& layer, const GMP::Point3DC& point)
{
    constexpr unsigned short ICON_DesignPoint = 263;
    if (!point.IsEmpty())
        ABL::DrawPoint(layer, point, {}, {.icon = ICON_DesignPoint});
}

StakePolyLineMapCtrlC::StakePolyLineMapCtrlC(StakePolyLineModelC& model) : MapControllerC(0), m_oModel(model)
{
    auto& map = *GetMapDialog();
    SetModel(&model);
    map.SetTxtApplicationId(APPLICATION);
    map.SetHelpTok(T::PolylineMapHelp);
    map.SetInitialRect();
    map.GetFeatureLayer()->SetSelectable(false);
    map.GetFeatureLayer()->SetSymbolColor({8, 0, 0});
    ABL::SubdueJobPoints(*map.GetSurveyPointLayer());
    m_poTopLine = AddCaption(map);
    for (const unsigned short key : {F2, SHF4, SHF5})
        HideMapFunctionKeys(key);
}

void StakePolyLineMapCtrlC::ShowPoint(const PointT& point)
{
    auto& layer = *GetMapDialog()->GetGraphicsLayer();
    layer.RemoveAllElements();
    DrawPolyline(layer, m_oModel);
    if (point.foot) {
        DrawHelperLine(layer,
                       {GMP::Point3DC(point.position.GetVertex()), GMP::Point3DC(point.foot->position.GetVertex())});
        DrawHelperLine(layer, point.foot->extension);
    }
    DrawDesignPoint(layer, point.position);

    const auto format = [](ValueC value, ChainageFormatT as) {
        return value ? FormatCoarse(*value, as) : Text(T::KindNone);
    };
    StringC text = Text(T::TopChainage) + L":" + format(point.chainage, m_oModel.GetConfigModel().m_eChainageFormat) +
                   L" " + Text(T::TopOffset) + L":" + format(point.offset, GUI::EditDistanceCtrlC::DF_Distance);
    if (point.fill)
        text += L" " + Text(*point.fill > 0 ? T::TopFill : T::TopCut) + L":" +
                FormatHeightDifference(std::abs(*point.fill));
    m_poTopLine->SetTextStr(text);
    RefreshMap();
}

void StakePolyLineMapCtrlC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    bool isIncomplete = false;
    GetMapDialog()->GetGraphicsLayer()->GetExtent(extent, isIncomplete);
    ABL::AddMargin(extent);
}
} // namespace REF
