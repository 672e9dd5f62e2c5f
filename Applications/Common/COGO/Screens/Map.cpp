#include "Applications/Common/COGO/Screens/Map.h"

#include "Appframe/Data/DMPointEditController.h"
#include "Appframe/Map/MapDrawing.h"
#include "Shapecalc/CircularArc.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/MultipointCurve.h"

namespace COG {
namespace {
constexpr unsigned short ICON_Rover = 197, ICON_Target = 230, ICON_NewPoint = 263;
constexpr long CTL_Editor = 99;

std::optional<GMP::Point3DC> ToPlace(const PositionC& position)
{
    return Try([&] {
        const auto grid = ToGrid(position);
        return GMP::Point3DC(grid.GetEast(), grid.GetNorth(), 0);
    });
}

ABL::LineLookT ToLook(DrawingC::StyleT style)
{
    return {.hasArrow = style == DrawingC::Arrow || style == DrawingC::DashedArrow,
            .isDashed = style == DrawingC::Dashed || style == DrawingC::DashedArrow,
            .isDotted = style == DrawingC::Dotted};
}

void AddLine(ABL::GraphicsLayerC& layer, const PositionC& from, const PositionC& to, DrawingC::StyleT style)
{
    const auto a = ToPlace(from), b = ToPlace(to);
    if (a && b && CalcDistance(from, to) > 0)
        ABL::DrawLine(layer, *a, *b, ToLook(style));
}

bool IsPickable(const FieldT& field)
{
    return field.point && field.prompt != 0;
}
} // namespace

void DrawingC::Icon(const PositionC& position, unsigned short bitmap, short hotSpot)
{
    const auto place = ToPlace(position);
    if (!place)
        return;
    const auto icon = UTL::MakeRef<GUI::PointSymbolIconC>();
    icon->SetBitmap(bitmap, hotSpot);
    m_oLayer.AddElement(UTL::MakeRef<GMP::Point3DC>(*place), icon);
}

void DrawingC::Given(const PointRefT& point)
{
    constexpr unsigned short NO_ICON = 0; // the job's layer draws it; here it counts for the extent
    if (point.IsNull())
        return;
    m_aulGiven.push_back(point.GetUniqueId());
    Icon(GetPosition(point), NO_ICON);
}

void DrawingC::Mark(const PositionC& position)
{
    Icon(position, ICON_Target);
}

void DrawingC::NewPoint(const PositionC& position, unsigned short label)
{
    NewPoint(position, LoadText(label));
}

void DrawingC::NewPoint(const PositionC& position, const StringC& label)
{
    if (const auto place = ToPlace(position))
        ABL::DrawPoint(m_oLayer, *place, label, {.icon = ICON_NewPoint, .right = 7, .down = 9});
}

void DrawingC::Rover(const PositionC& position)
{
    Icon(position, ICON_Rover, GUI::PointSymbolIconC::BottomCentre);
}

void DrawingC::Line(const PositionC& from, const PositionC& to, StyleT style)
{
    AddLine(m_oLayer, from, to, style);
}

void DrawingC::Ray(const PositionC& from, double azimuth)
{
    constexpr double FAR = 20'000;
    AddLine(m_oUnbounded, from, CalcTraverse(from, azimuth, FAR), Dashed);
}

void DrawingC::Arc(const PositionC& from, const PositionC& to, const PositionC& centre, bool clockwise, StyleT style)
{
    constexpr double TOLERANCE = 0.001;
    const auto a = ToPlace(from), b = ToPlace(to), middle = ToPlace(centre);
    const auto arc = UTL::MakeRef<GMP::CircularArcC>();
    if (a && b && middle && arc->Create(*a, *b, *middle, clockwise, TOLERANCE) >= 0)
        ABL::DrawCurve(m_oLayer, arc, ToLook(style));
}

void DrawingC::Circle(const PositionC& centre, double radius)
{
    const auto north = CalcTraverse(centre, 0, radius);
    Arc(north, north, centre, true);
}

void DrawingC::Curve(const CurveT& curve)
{
    if (const auto* const line = std::get_if<LineT>(&curve))
        Line(line->start, line->end, Arrow);
    else if (const auto* const arc = std::get_if<ArcT>(&curve))
        Arc(arc->start, arc->end, arc->centre, arc->IsClockwise(), Arrow);
}

void DrawingC::Radii(const ArcT& arc)
{
    Line(arc.centre, arc.start);
    Line(arc.centre, arc.end);
}

void DrawingC::Outline(const BoundaryT& boundary)
{
    GMP::Point3DCollectionC places;
    for (size_t i = 0; i <= boundary.vertices.size() && !boundary.vertices.empty(); ++i) {
        const auto place = boundary.vertices[i % boundary.vertices.size()].place;
        places.emplace_back(place.real(), place.imag(), 0);
    }
    if (const auto outline = UTL::MakeRef<GMP::MultipointCurveC>(); outline->Create(places) >= 0)
        ABL::DrawCurve(m_oLayer, outline, {.width = 2});
}

void DrawingC::Foot(const CurveT& curve, const FootT& foot)
{
    constexpr double ON_THE_END = 0.001;
    const bool isBefore = foot.along < -ON_THE_END;
    const bool isOutside = isBefore || foot.along > GetLength(curve) + ON_THE_END;
    const auto* const arc = std::get_if<ArcT>(&curve);
    const auto end = std::visit([=](const auto& any) { return isBefore ? any.start : any.end; }, curve);
    if (isOutside && arc)
        Arc(end, foot.base, arc->centre, arc->IsClockwise() != isBefore, Dashed);
    else if (isOutside)
        Line(end, foot.base, Dashed);
    Line(foot.base, foot.point, isOutside || arc ? Dashed : Plain);
}

COGOMapViewControllerC::COGOMapViewControllerC(DrawT draw, ODM::DbDatabaseC* job)
    : MapControllerC(0, job), m_fnDraw(std::move(draw)), m_poUnbounded(UTL::MakeRef<ABL::GraphicsLayerC>())
{
    SetTxtApplicationId(APPLICATION);
    SetMapFunctionKey(SHF4, {TXT::FITR});
    m_poUnbounded->IgnoreExtent(true);
    AddLayer(m_poUnbounded);
}

void COGOMapViewControllerC::Redraw()
{
    RefreshApplicationData();
    RefreshMap();
}

void COGOMapViewControllerC::OnTabActivated()
{
    RefreshApplicationData();
    FitResults();
    MapControllerC::OnTabActivated();
}

void COGOMapViewControllerC::FitResults()
{
    GetMapDialog()->Fit();
}

void COGOMapViewControllerC::OnMapSHF3Pressed()
{
    m_bFitsDrawing = false;
    MapControllerC::OnMapSHF3Pressed();
    m_bFitsDrawing = true;
}

void COGOMapViewControllerC::RefreshApplicationData()
{
    auto& layer = *GetMapDialog()->GetGraphicsLayer();
    layer.RemoveAllElements();
    m_poUnbounded->RemoveAllElements();
    DrawingC drawing(layer, *m_poUnbounded);
    try {
        m_fnDraw(drawing);
    } catch (const FaultT&) {
        // The map shows as much as the input allows.
    }
    OnDrawn(drawing);
}

void COGOMapViewControllerC::GetApplicationDataExtent(GMP::EnvelopeC& extent)
{
    bool isIncomplete = false;
    if (!m_bFitsDrawing || !GetMapDialog()->GetGraphicsLayer()->GetExtent(extent, isIncomplete))
        MapControllerC::GetApplicationDataExtent(extent);
    ABL::AddMargin(extent);
}

PlotControllerC::PlotControllerC(DrawT draw, ODM::DbDatabaseC* job)
    : COGOMapViewControllerC(std::move(draw), job), m_poGiven(UTL::MakeRef<ABL::SurveyPointLayerC>(job))
{
    HideMapFunctionKeys(F2);
    HideMapFunctionKeys(F3);
    ABL::SubdueJobPoints(*GetMapDialog()->GetSurveyPointLayer());
    GetMapDialog()->GetFeatureLayer()->SetSelectable(false);
    m_poGiven->SetSelectable(false);
    m_poGiven->GetFilterSetting()->SetFunctionalityMode(ABL::DFM_References);
    AddLayer(m_poGiven);
}

void PlotControllerC::OnDrawn(const DrawingC& drawing)
{
    m_poGiven->GetFilterSetting()->SetReferencesToShow(drawing.GetGivenIds());
}

InputMapControllerC::InputMapControllerC(FieldPageC& page, DrawT draw, std::function<void()> onChanged)
    : COGOMapViewControllerC(std::move(draw)), m_oPage(page), m_fnOnChanged(std::move(onChanged))
{
    SetMapFunctionKey(F3, {TXT::EDIT});
    GetMapDialog()->GetFeatureLayer()->SetSelectable(false);
}

void InputMapControllerC::OnTabActivated()
{
    Begin();
    Prompt();
}

void InputMapControllerC::Begin()
{
    m_lField = FindPointOfFocus();
    const auto* const field = m_oPage.GetField(m_lField);
    GetMapDialog()->GetSurveyPointLayer()->SetSelectable(field != nullptr);
    Select(field ? *field->point : PointRefT());
    COGOMapViewControllerC::OnTabActivated();
}

// The field with the focus; for a value the first point of its group, else the first of the page
long InputMapControllerC::FindPointOfFocus() const
{
    long first = NO_FIELD, firstOfGroup = NO_FIELD;
    for (const auto& field : m_oPage.GetFields()) {
        if (field.kind == FieldT::Gap)
            firstOfGroup = NO_FIELD;
        if (IsPickable(field) && first == NO_FIELD)
            first = field.line.id;
        if (IsPickable(field) && firstOfGroup == NO_FIELD)
            firstOfGroup = field.line.id;
        if (&field == m_oPage.GetField(m_oPage.GetFocusId()) && firstOfGroup != NO_FIELD)
            return IsPickable(field) ? field.line.id : firstOfGroup;
    }
    return first;
}

long InputMapControllerC::FindNextPoint() const
{
    std::vector<long> order;
    for (const auto& field : m_oPage.GetFields() | std::views::filter(IsPickable))
        order.push_back(field.line.id);
    return order[(std::ranges::find(order, m_lField) - order.begin() + 1) % order.size()];
}

void InputMapControllerC::Prompt()
{
    if (const auto* const awaited = m_oPage.GetField(m_lField))
        GetMapDialog()->ShowMsgStr(LoadText(awaited->prompt));
}

void InputMapControllerC::Select(const PointRefT& point)
{
    m_oSelected = point;
    GetSelection()->RemoveAll();
    GetSelection()->AddSelObject(point);
}

// A tap on the marked point takes its mark away, yet it is a pick like any other.
void InputMapControllerC::OnEventArrived(unsigned short event, unsigned long)
{
    const auto* const field = m_oPage.GetField(m_lField);
    if (event != ME_PointSelected || !field)
        return;
    const auto count = GetSelection()->GetSelCount();
    Select(count > 0 ? GetMain(PointRefT(GetSelection()->GetSelObject(count - 1))) : m_oSelected);
    *field->point = m_oSelected;
    if (m_bAdvances)
        m_lField = FindNextPoint();
    Prompt();
    m_fnOnChanged();
    m_oPage.Rebuild(m_lField);
    Redraw();
}

void InputMapControllerC::OnMapF3Pressed()
{
    if (m_oSelected.IsNull())
        return;
    const auto point = UTL::MakeRef<ABL::DMPointEditModelC>();
    point->SetTechnicalPointRef(m_oSelected);
    AddController(CTL_Editor, std::make_unique<ABL::DMPointEditControllerC>(point.Get()));
    SetActiveController(CTL_Editor);
}

void InputMapControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id != CTL_Editor)
        return COGOMapViewControllerC::OnActiveControllerClosed(id, code);
    DestroyController(id);
    m_fnOnChanged();
    m_oPage.Rebuild();
    RefreshApplicationData();
    FitResults();
}
} // namespace COG
