#include "Applications/WMX/RefLine/ReferenceMap.h"

#include "Appframe/Map/MapDrawing.h"
#include "Applications/WMX/Stakeout/StakeoutController.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Line.h"

namespace REF {
namespace {
GMP::RefCountPtrC<ABL::SurveyPointLayerC> AddListedLayer(ABL::MapControllerC& screen, ODM::DbDatabaseC* job)
{
    const auto layer = UTL::MakeRef<ABL::SurveyPointLayerC>(job);
    layer->GetFilterSetting()->SetFunctionalityMode(ABL::DFM_References);
    layer->SetSelectable(false);
    screen.AddLayer(layer);
    return layer;
}

void AddDataJob(ABL::MapControllerC& screen, ODM::DbDatabaseC* job)
{
    constexpr GUI::ColorT GREY{8, 0, 0};
    const auto features = UTL::MakeRef<ABL::FeatureLayerC>(job);
    features->SetSymbolColor(GREY);
    features->SetSelectable(false);
    screen.AddLayer(features);
    const auto points = UTL::MakeRef<ABL::SurveyPointLayerC>(job);
    ABL::SubdueJobPoints(*points);
    screen.AddLayer(points);
}
} // namespace

void ShowAmongListed(ABL::SurveyPointLayerC& layer, const ODM::DbTechnicalPointRefC& point)
{
    if (point.IsNull())
        return;
    auto& filter = *layer.GetFilterSetting();
    auto ids = filter.GetReferencesToShow();
    ids.push_back(point.GetUniqueId());
    filter.SetReferencesToShow(std::move(ids));
    filter.SetFunctionalityMode(ABL::DFM_References);
}

ReferenceMapC::ReferenceMapC(ABL::MapControllerC& screen, const RefLineModelC& model)
{
    auto* const measJob = ABL::AppSystemInfoC::GetMeasJobDatabase(false);
    auto* const dataJob = model.GetDataJob().GetDatabase();
    ABL::SubdueJobPoints(*screen.GetMapDialog()->GetSurveyPointLayer());
    screen.GetMapDialog()->GetFeatureLayer()->SetSelectable(false);
    if (dataJob != measJob)
        AddDataJob(screen, dataJob);
    const auto defining = AddListedLayer(screen, dataJob);
    for (const auto& point : {model.GetDefinition().start, model.GetDefinition().second, model.GetDefinition().end})
        ShowAmongListed(*defining, point);
    m_poStored = AddListedLayer(screen, measJob);
}

void DrawReference(ABL::GraphicsLayerC& layer, const ReferenceC& reference)
{
    constexpr double FAR = 10000;
    ABL::DrawCurve(layer, reference.GetElement(), {.hasArrow = true, .width = 2});
    const ValueC radius = reference.GetRadius();
    if (!radius)
        return ABL::DrawLine(layer, reference.GetEnd(), reference.GetPoint(reference.GetLength() + FAR, 0),
                             {.isDashed = true});
    const auto opposite = reference.GetPoint(std::numbers::pi * std::abs(*radius) + reference.GetLength() / 2, 0);
    if (const auto rest = UTL::MakeRef<GMP::CircularArcC>();
        rest->Create(reference.GetEnd(), opposite, reference.GetStart()) == 0)
        ABL::DrawCurve(layer, rest, {.isDashed = true});
}

void ShowWayToFoot(ABL::MapDialogC& map, const GMP::Point3DC& reflector, const GMP::Point3DC& foot)
{
    auto& track = *map.GetTrackLayer();
    if (reflector.IsEmpty() || foot.IsEmpty())
        return void(track.RemoveTrackingObject(STO::TO_Base));
    const auto way = UTL::MakeRef<GMP::LineC>(GMP::Point3DC(reflector.GetVertex()), GMP::Point3DC(foot.GetVertex()));
    track.SetTrackingObject(STO::TO_Base, way, UTL::MakeRef<GUI::LineSymbolC>());
}

void ShowWayToFoot(ABL::MapDialogC& map, const GMP::Point3DC& reflector, const ReferenceC& reference)
{
    const auto foot = reference.Project(reflector);
    ShowWayToFoot(map, reflector, foot ? foot->point : GMP::Point3DC());
}

GMP::EnvelopeC GetExtentOf(std::initializer_list<GMP::Point3DC> points, const ReferenceC* reference)
{
    GMP::EnvelopeC extent;
    if (reference)
        reference->GetElement()->GetEnvelope(extent);
    for (const auto& point : points)
        if (!point.IsEmpty())
            extent.Union(point.GetVertex());
    ABL::AddMargin(extent);
    return extent;
}

GMP::RefCountPtrC<GUI::TextSymbolC> AddCaption(ABL::MapDialogC& map, double pixelsDown)
{
    constexpr short SMALL_FONT = 4;
    const auto text = UTL::MakeRef<GUI::TextSymbolC>();
    text->SetFont(SMALL_FONT);
    text->SetFill(true);
    text->SetOffset(14, pixelsDown - 4);
    const auto caption = UTL::MakeRef<ABL::StaticGraphicsSimpleElementC>();
    caption->SetGeometry(UTL::MakeRef<GMP::Point3DC>(0, 0));
    caption->SetSymbol(text);
    map.GetStaticGraphicsLayer()->AddElement(caption);
    return text;
}
} // namespace REF
