#include "Applications/Common/Trellan/Templates/TemplateView.h"

#include "Appframe/Map/MapDrawing.h"

namespace VKE {
namespace {
using K = GUI::FunctionKeyI;

constexpr double MAX_FACTOR = 64;

auto MakeText(const StringC& text, double right, double down)
{
    const auto symbol = UTL::MakeRef<GUI::TextSymbolC>();
    symbol->SetTextStr(text);
    symbol->SetOffset(right, down);
    return symbol;
}

void DrawLabel(ABL::MapDialogC& map, const StringC& text, short corner)
{
    const auto label = UTL::MakeRef<ABL::StaticGraphicsSimpleElementC>();
    label->SetSymbol(MakeText(text, -9, 0));
    label->SetAnchorPosition(corner);
    map.GetStaticGraphicsLayer()->AddElement(label);
}

// It stands over all heights, with the sign of the centreline below it.
void DrawAxis(ABL::GraphicsLayerC& layer, double low, double high)
{
    constexpr short DASH_DOT = 4;
    const double beyond = std::max(0.3, 0.3 * (high - low));
    const auto symbol = UTL::MakeRef<GUI::LineSymbolC>();
    symbol->SetColor({8, 15, 0});
    symbol->SetStyle(DASH_DOT);
    const auto foot = UTL::MakeRef<GMP::Point3DC>(0, low - beyond);
    layer.AddElement(UTL::MakeRef<GMP::LineC>(*foot, GMP::Point3DC(0, high + beyond)), symbol);
    layer.AddElement(foot, MakeText(L"C", -7, 7));
    layer.AddElement(foot, MakeText(L"L", -2, 11));
}

void SetKey(MapViewControllerC& screen, short key, unsigned short label, std::function<void()> change)
{
    FKDef definition(GUI::TextT(label, APPLICATION));
    definition.action = [&screen, change = std::move(change)] { change(), screen.Redraw(); };
    screen.SetMapFunctionKey(key, definition);
}
} // namespace

GMP::EnvelopeC DrawShape(ABL::MapDialogC& map, const ShapeViewT& view, double factor)
{
    constexpr short TOP_LEFT = 0, BOTTOM_LEFT = 2;
    ShowAsDiagram(map);
    map.GetStaticGraphicsLayer()->ShowScaleBar(false);
    DrawLabel(map, view.label, TOP_LEFT);
    DrawLabel(map,
              LoadText(T::VerticalFactor) +
                  (factor >= 1 ? UTL::Format(L":%.0f", factor) : UTL::Format(L":1/%.0f", 1 / factor)),
              BOTTOM_LEFT);

    auto& graphics = *map.GetGraphicsLayer();
    GMP::Plan::BoxC all, current;
    for (const bool isCurrent : {false, true}) {
        for (const LayerDataC& layer : isCurrent ? view.current : view.context) {
            GMP::Point3DC last;
            for (const VertexDataC& vertex : layer.vertices) {
                const GMP::Point3DC place(vertex.offset, vertex.height * factor);
                if (!last.IsEmpty())
                    ABL::DrawLine(graphics, last, place, {.isDashed = !isCurrent, .width = short(isCurrent ? 2 : 1)});
                all.Add(GMP::Plan::VecC{place.GetX(), place.GetY()});
                if (isCurrent)
                    current.Add(GMP::Plan::VecC{place.GetX(), place.GetY()});
                last = place;
            }
        }
    }
    const bool isEmpty = all.yMin > all.yMax;
    DrawAxis(graphics, isEmpty ? 0 : all.yMin, isEmpty ? 0 : all.yMax);
    const bool hasSize = current.xMax > current.xMin || current.yMax > current.yMin;
    return view.isFocused && hasSize ? GMP::EnvelopeC(current.xMin, current.yMin, current.xMax, current.yMax)
                                     : GMP::EnvelopeC();
}

void AddFactorKeys(MapViewControllerC& screen, SettingsT& settings)
{
    double& factor = settings.verticalFactor;
    SetKey(screen, K::SHF4, T::Stretch, [&factor] { factor = std::min(factor * 2, MAX_FACTOR); });
    SetKey(screen, K::SHF5, T::Shrink, [&factor] { factor = std::max(factor / 2, 1 / MAX_FACTOR); });
}

void AddStepKeys(MapViewControllerC& screen, RowsC& rows, unsigned short previous, unsigned short next)
{
    SetKey(screen, K::F2, previous, [&rows] { rows.Step(false); });
    SetKey(screen, K::F3, next, [&rows] { rows.Step(true); });
}
} // namespace VKE
