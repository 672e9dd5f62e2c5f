#include "Applications/WMX/HiddenPointSurvey/Map.h"

#include "Applications/WMX/HiddenPointSurvey/THPModel.h"

namespace THP {
namespace {
GMP::Point3DC ToPoint(const PlaceT& place)
{
    return {place.east, place.north, place.height};
}
} // namespace

void DrawHiddenPointGraphics(ABL::MapDialogC& map, const THPModelC& model)
{
    ABL::SubdueJobPoints(*map.GetSurveyPointLayer());
    auto& layer = *map.GetGraphicsLayer();
    layer.RemoveAllElements();
    const auto reflectors = model.GetReflectors();
    if (reflectors.size() >= 2)
        ABL::DrawLine(layer, ToPoint(reflectors[0].place), ToPoint(reflectors[1].place));
    for (const auto& reflector : reflectors)
        ABL::DrawPoint(layer, ToPoint(reflector.place), reflector.id, {.right = 8.852, .down = -15.852});
    if (model.IsRodMeasured()) {
        const auto tip = ToPoint(model.GetHiddenPoint());
        ABL::DrawLine(layer, ToPoint(reflectors[1].place), tip, {.hasArrow = true});
        ABL::DrawPoint(layer, tip, model.GetPointId());
    }
    map.Draw();
}
} // namespace THP
