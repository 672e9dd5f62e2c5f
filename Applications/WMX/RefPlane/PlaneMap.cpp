#include "Applications/WMX/RefPlane/PlaneMap.h"

#include "Appframe/Map/MapDrawing.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Resources.h"
#include "Registry/Texts.h"
#include "Registry/Texts10035.h"
#include "Screenkit/Controls/NumberFormat.h"
#include "Screenkit/Units.h"

namespace REP {
namespace {
namespace T = TXT10035;
using K = GUI::FunctionKeyI;

bool IsPlaneViewChosen()
{
    bool isChosen = false;
    CPI::TemporaryArchiveC archive(APPLICATION, KEY_PlaneView);
    if (archive.Load())
        archive >> isChosen;
    return isChosen;
}

FKDef MakeKey(const GUI::TextT& label, std::function<void()> action)
{
    FKDef key(label);
    key.action = std::move(action);
    return key;
}

// At the upper edge; offset: pixels from its corner
GMP::RefCountPtrC<GUI::TextSymbolC> AddText(ABL::StaticGraphicsLayerC& layer, short corner, double offset)
{
    constexpr short SMALL_FONT = 4;
    const auto text = GMP::MakeRef<GUI::TextSymbolC>();
    text->SetFont(SMALL_FONT);
    text->SetFill(true);
    text->SetOffset(offset, -7);
    const auto element = GMP::MakeRef<ABL::StaticGraphicsSimpleElementC>();
    element->SetSymbol(text);
    element->SetAnchorPosition(corner);
    layer.AddElement(element);
    return text;
}
} // namespace

PlaneMapC::PlaneMapC(ABL::MapControllerC& controller, const RefPlaneModelC& model, MapLayersT layers)
    : m_oController(controller), m_oLayers(std::move(layers))
{
    constexpr double SLICE_OF_ALL = 100;
    constexpr GUI::ColorT GREY{8, 8, 1};
    auto& dialog = *controller.GetMapDialog();
    dialog.SetDatabase(&model.GetJob());
    dialog.GetSurveyPointLayer()->SetSelectable(m_oLayers.arePointsSelectable);
    dialog.GetSurveyPointLayer()->ShowStationIcon(true);
    dialog.GetFeatureLayer()->SetSelectable(false);
    if (m_oLayers.arePointsSelectable || m_oLayers.getResult)
        dialog.GetFeatureLayer()->SetSymbolColor(GREY);
    if (m_oLayers.hasOffsets)
        AddOffsetTexts();
    if (m_oLayers.getResult)
        AddResultLayer(model.GetJob());
    if (!m_oLayers.arePointsSelectable)
        controller.HideMapFunctionKeys(K::F2);
    controller.SetMapFunctionKey(K::SHF5, {});
    const SettingsT& settings = model.GetSettings();
    controller.SetSliceWidth(settings.m_eDisplay == DisplayT::Slice ? settings.m_dSliceWidth : SLICE_OF_ALL);
}

void PlaneMapC::AddOffsetTexts()
{
    constexpr short TOP_LEFT = 0, TOP_RIGHT = 1;
    auto& layer = *m_oController.GetMapDialog()->GetStaticGraphicsLayer();
    m_poDistance = AddText(layer, TOP_LEFT, 22);      // beside the north arrow
    m_poHeightDiff = AddText(layer, TOP_RIGHT, -120); // before the touch icons
    ShowOffsets({});
}

void PlaneMapC::AddResultLayer(ODM::DbDatabaseC& job)
{
    auto& all = *m_oController.GetMapDialog()->GetSurveyPointLayer();
    ABL::SubdueJobPoints(all);
    all.GetFilterSetting()->SetSortOrder(ABL::DMPointFilterSettingC::SO_None);
    m_poResult = GMP::MakeRef<ABL::SurveyPointLayerC>(&job);
    m_poResult->SetSelectable(false);
    m_poResult->ShowStationIcon(true);
    GetResultFilter().SetSortOrder(ABL::DMPointFilterSettingC::SO_None);
    m_oController.AddLayer(m_poResult);
    m_oController.SetMapFunctionKey(K::SHF4, MakeKey(TXT::FITR, [this] { FitResult(); }));
}

void PlaneMapC::Refresh()
{
    const auto plane = IsPlaneViewChosen() ? m_oLayers.getPlane() : std::nullopt;
    const VecT zero = plane ? plane->Convert2PlaneCoords({}) : m_oZero;
    if (!plane || (zero - m_oZero).Length() > 0)
        m_oController.UseTrafo(false); // with other coordinates it is another view
    if (plane)
        m_oController.SetTrafo(plane->GetMapViewTrafo());
    m_oZero = zero;
    m_oController.SetMapFunctionKey(K::SHF1,
                                    MakeKey({plane ? T::PLAN : T::FACE, APPLICATION}, [this] { SwitchView(); }));
}

void PlaneMapC::SwitchView()
{
    CPI::TemporaryArchiveC archive(APPLICATION, KEY_PlaneView, 1);
    archive << (!m_oController.IsTrafoUsed() && m_oLayers.getPlane().has_value());
    archive.Store();
    Refresh();
}

void PlaneMapC::ShowOffsets(const std::optional<OffsetsT>& offsets)
{
    const auto distance = offsets ? std::optional(offsets->distance) : std::nullopt;
    const auto heightDiff = offsets ? offsets->heightDiff : std::nullopt;
    m_poDistance->SetTextStr(FormatMapOffset(RSC::LoadTxt(APPLICATION, T::MapDistance), distance));
    m_poHeightDiff->SetTextStr(FormatMapOffset(RSC::LoadTxt(APPLICATION, T::MapHeightDiff), heightDiff));
    m_oController.GetMapDialog()->RedrawChanges();
}

void PlaneMapC::AddResultExtent(GMP::EnvelopeC& extent) const
{
    if (!m_oLayers.getResult)
        return;
    const auto& display = m_oController.GetMapView()->GetDisplay().GetTransformation();
    for (const VecT& place : m_oLayers.getResult()) {
        GMP::Point3DC seen;
        if (display.TransformCoords({place.x, place.y, place.z}, seen, display.World, display.Map) == 0)
            extent.Union(seen.GetVertex());
    }
}

void PlaneMapC::FitResult()
{
    GMP::EnvelopeC extent;
    AddResultExtent(extent);
    ABL::AddMargin(extent);
    m_oController.GetMapView()->SetVisibleExtent(extent, true);
    m_oController.RefreshMap();
}

void RepMapControllerC::OnTabActivated()
{
    m_oMap.Refresh();
    MapControllerC::OnTabActivated();
}

// A scan has its area before it has points.
void RepMapControllerC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    MapControllerC::GetApplicationDataExtent(extent);
    m_oMap.AddResultExtent(extent);
}

StringC FormatMapOffset(StringC label, std::optional<double> metres)
{
    using U = GUI::UnitDistanceC;
    label.resize(std::max<std::size_t>(label.size(), 4), L' ');
    if (!metres)
        return label + L":     -----";
    const auto unit = GUI::ConfigC::Instance()->GetUnitDistance();
    const double value = U::IsMetric(unit) ? *metres : *metres / U::GetFoot(unit);
    const bool fits = value >= -99999.5 && value < 999999.5;
    return label + (fits ? UTL::Format(L":%10s", GUI::FixedText(value, 3)) : L":XXXXXX.XXX");
}
} // namespace REP
