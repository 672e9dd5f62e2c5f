#include "Common/Veltrak/Picking/RoadMap.h"

#include "Appframe/Map/MapDrawing.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Screenkit/HourGlas.h"

namespace VK {
namespace {
constexpr unsigned short CHAINAGE_MARKER = 235;
constexpr double BESIDE_NORTH_ARROW = 22;
constexpr GUI::ColorT GREY{8, 15, 0};
} // namespace

RoadMapDialogC::RoadMapDialogC(long panelId, RoadLayerPtrT layer, ChoiceT choice,
                               std::function<void(unsigned long)> onPicked)
    : MapDialogC(new ABL::MapModelC, false),
      m_poLayer(std::move(layer)),
      m_eChoice(choice),
      m_fnOnPicked(std::move(onPicked))
{
    SetPanel(*this, panelId);
    SetInitialRect();
    ABL::SubdueJobPoints(*GetSurveyPointLayer());
    SetFunctionKey(F2, T::PickPrevKey, [this] { Step(-1); });
    SetFunctionKey(F3, T::PickNextKey, [this] { Step(1); });
    SetFunctionKey(SHF4, TXT::CENTR, [this] { CenterOnLine(); });
    for (const short key : {F2, F3})
        EnableFunctionKey(key, choice != ChoiceT::Nothing);
}

void RoadMapDialogC::ShowLine(unsigned long id)
{
    m_ulLine = id;
    DrawLines();
}

void RoadMapDialogC::ShowMarker(const GMP::Point3DC& point)
{
    m_oMarker = point;
    DrawLines();
}

void RoadMapDialogC::DrawLines()
{
    ABL::GraphicsLayerC& graphics = *GetGraphicsLayer();
    graphics.RemoveAllElements();
    const auto grey = UTL::MakeRef<GUI::LineSymbolC>();
    grey->SetColor(GREY);
    for (const auto& line : m_poLayer->GetStringlines())
        graphics.AddElement(line->GetPolyline(), grey);
    const auto chosen = m_poLayer->GetStringlineById(m_ulLine);
    if (chosen)
        ABL::DrawCurve(graphics, chosen->GetPolyline(), {.width = 2});
    if (!m_oMarker.IsEmpty())
        ABL::DrawPoint(graphics, m_oMarker, {}, {.icon = CHAINAGE_MARKER});

    const auto text = UTL::MakeRef<GUI::TextSymbolC>();
    text->SetTextStr(Text(T::PickedLine) + L": " + (chosen ? chosen->GetStringlineName() : Text(T::NoLine)));
    text->SetFill(true);
    text->SetOffset(BESIDE_NORTH_ARROW, 0);
    const auto label = UTL::MakeRef<ABL::StaticGraphicsSimpleElementC>();
    label->SetSymbol(text);
    GetStaticGraphicsLayer()->RemoveAllElements();
    GetStaticGraphicsLayer()->AddElement(label);
    Draw();
}

bool RoadMapDialogC::GetFitExtent(GMP::EnvelopeC& extent)
{
    bool isIncomplete = false;
    GetGraphicsLayer()->GetExtent(extent, isIncomplete);
    ABL::AddMargin(extent);
    return !extent.IsEmpty();
}

void RoadMapDialogC::Pick(unsigned long id)
{
    ShowLine(id);
    m_fnOnPicked(id);
}

void RoadMapDialogC::Step(int step)
{
    std::vector<unsigned long> ids(m_eChoice == ChoiceT::LineOrNone, 0);
    for (const auto& line : m_poLayer->GetStringlines())
        ids.push_back(line->GetUniqueId());
    if (!ids.empty())
        Pick(ids[(std::ranges::find(ids, m_ulLine) - ids.begin() + ids.size() + step) % ids.size()]);
}

void RoadMapDialogC::OnMapTapped(const GUI::PointT& pixel)
{
    const GUI::HourGlasC busy;
    GMP::Point3DC place;
    const auto& display = *GetMapView()->GetScreenDisplay()->GetDisplayTransformation();
    if (m_eChoice == ChoiceT::Nothing || display.DevicePtToMapPt({double(pixel.x), double(pixel.y)}, place) != 0)
        return;

    // What lies out of sight is not meant.
    GMP::EnvelopeC seen;
    GetMapView()->GetVisibleExtent(seen);
    double least = std::numeric_limits<double>::infinity();
    unsigned long nearest = 0;
    for (const auto& line : m_poLayer->GetStringlines()) {
        if (GMP::EnvelopeC box; line->GetPolyline()->GetEnvelope(box) != 0 || !box.Overlaps(seen))
            continue;
        const auto foot = GetFootOn(*line, place);
        if (foot && std::abs(foot->GetOffset(RCL::ALIGNMENT_HZ).GetDbl()) < least) {
            least = std::abs(foot->GetOffset(RCL::ALIGNMENT_HZ).GetDbl());
            nearest = line->GetUniqueId();
        }
    }
    if (nearest != 0)
        Pick(nearest);
}

void RoadMapDialogC::CenterOnLine()
{
    const auto line = m_poLayer->GetStringlineById(m_ulLine);
    if (const auto middle = line ? GetPlaceAt(*line, line->GetLength2D(RCL::ALIGNMENT_HZ) / 2) : nullptr) {
        const GMP::VertexC point = middle->GetBasePt(RCL::BASE_PROJ_HZ);
        GetMapView()->Center(point.GetX(), point.GetY());
        Draw();
    }
}
} // namespace VK
