#include "Common/Veltrak/Plot/PlotDrawCtrl.h"

#include "Baselink/Resources.h"
#include "Common/Veltrak/Setout/SetoutModel.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/WmxInformation.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Screenkit/Keys.h"
#include "Shapecalc/MultipointCurve.h"

namespace VK {
using GMP::VertexC;

namespace {
enum BitmapT : unsigned short {
    BMP_Station = 194,
    BMP_Pole = 196,
    BMP_GnssPole = 197,
    BMP_ExtraNode = 377,
    BMP_MarkedNode = 378,
    BMP_Marker = 379,
    BMP_Node = 380
};

constexpr unsigned char GREY = 8, WHITE = 15;
constexpr double MARGIN_X = 6, MARGIN_Y = 12; // pixels; the marker stands above its node
constexpr double MAX_SCALE = 1200, PAN_PIXELS = 20, LEAST_EXTENT = 0.0001;

bool HasPlace(const VertexC& point)
{
    return !std::isnan(point.GetX() + point.GetY());
}

void Include(GMP::EnvelopeC& extent, const VertexC& point)
{
    if (HasPlace(point))
        extent.Union(point);
}

GMP::EnvelopeC GetEnvelope(const GMP::GeometryC& geometry)
{
    GMP::EnvelopeC envelope;
    geometry.GetEnvelope(envelope);
    return envelope;
}

BitmapT GetPoleBitmap()
{
    return IsGnssInstrument() ? BMP_GnssPole : BMP_Pole;
}

GUI::PointT GetBitmapSize(BitmapT bitmap)
{
    const auto& bitmaps = *RSC::BitmapManagerC::Instance();
    return {static_cast<short>(bitmaps.GetWidth(bitmap)), static_cast<short>(bitmaps.GetHeight(bitmap))};
}

// Null for the check of a terrain model
RCL::LayerC::StringlineT GetCentreline()
{
    const auto* const task = Configs().GetActiveObjectWizardModel();
    const auto layer = task && Configs().GetActiveSetoutType() != ST_CheckDtm ? task->GetSelectedLayer() : nullptr;
    return layer ? layer->GetCentreline() : nullptr;
}

// The one that the user wants to see; null: none
GMP::RefCountPtrC<GMP::TerrainModelC> GetTerrain()
{
    const auto* const values = Configs().GetActiveSetoutModel();
    const auto* const task = Configs().GetActiveObjectWizardModel();
    if (!values || !task)
        return nullptr;
    const HeightSourcesT& heights = values->m_oHeights;
    const bool isDesign = heights.displayInfo == DTMDisplayInfoT::Design && heights.isDtmActive;
    const bool isSecond = heights.displayInfo == DTMDisplayInfoT::Second && heights.is2ndDtmActive;
    const auto dtm = task->GetDTM(values->GetLong(isDesign ? VAL::DesignDtmIndex : VAL::SecondDtmIndex));
    return dtm && (isDesign || isSecond) ? dtm->GetTerrainModel() : nullptr;
}

// A line that was cut, or a point that a method has added
GMP::RefCountPtrC<CrossSectionNodeC> AsDrawn(const RCL::SectionC::NodeT& node)
{
    const RCL::ExtStatusT status = node->GetExtStatus(RCL::ALIGNMENT_HZ);
    const bool isDrawn = (status == RCL::EXT_ON_PATH || status == RCL::EXT_NONE) &&
                         status == node->GetExtStatus(RCL::ALIGNMENT_VT) && HasPlace(node->GetGeometry()) &&
                         IsInCorridor(node->GetOffset(), GetHzWorkingCorridor());
    return isDrawn ? node.Cast<CrossSectionNodeC>() : nullptr;
}

bool IsInCorridor(const GMP::SegmentC& edge)
{
    const double corridor = GetHzWorkingCorridor();
    return VK::IsInCorridor(edge.GetFromPoint().GetX(), corridor) &&
           VK::IsInCorridor(edge.GetToPoint().GetX(), corridor);
}

GMP::EnvelopeC GetSectionExtent(const CrossSectionC& section)
{
    GMP::EnvelopeC extent;
    for (const auto& nodes : {section.GetNodes(), section.GetAdditionalNodes()}) {
        for (const auto& node : nodes) {
            if (AsDrawn(node))
                extent.Union(node->GetGeometry());
        }
    }
    for (const auto& edges : {section.GetEdges(), section.GetAdditionalEdges()}) {
        for (const auto& edge : edges) {
            const auto own = edge.Cast<CrossSectionEdgeC>();
            if (own && own->GetWidth() > 0 && own->GetGeometry() && IsInCorridor(*own->GetGeometry()))
                extent.Union(GetEnvelope(*own->GetGeometry()));
        }
    }
    return extent;
}
} // namespace

double GetArcStepLength(double radius, double tolerance)
{
    return radius < 1e-6 || tolerance <= 0 ? 0 : 2 * radius * std::acos(std::max(1 - tolerance / radius, 0.0));
}

double GetSpiralStepLength(double tolerance, double length, double gradeIn, double gradeOut)
{
    const double change = std::abs(gradeIn - gradeOut);
    return change < 1e-10 || length <= 0 || tolerance <= 0 ? 0 : std::sqrt(8 * tolerance * length / change);
}

PlotDrawCtrlC::PlotDrawCtrlC()
{
    if (auto* const settings = Configs().GetActiveRoadConfigModel()) {
        m_ePlotType = settings->m_ePlotType;
        m_ePoleGraphic = settings->m_ePoleGraphic;
        m_eExaggeration = settings->m_eExaggeration;
        m_oSettingsObserver.Attach(settings->GetSubject());
    }
    if (auto* const values = Configs().GetActiveSetoutModel())
        m_oValuesObserver.Attach(values->GetSubject());
}

void PlotDrawCtrlC::ShowSectionOnly()
{
    SetPlotType(PlotT::CrossSection);
    SetPoleShown(false);
    m_bSectionOnly = true;
}

void PlotDrawCtrlC::SetPlotType(PlotT type)
{
    if (std::exchange(m_ePlotType, type) != type)
        m_dScale = GMP::GetQuietNAN4Double();
}

// --- The view

double PlotDrawCtrlC::GetVerticalExg() const
{
    constexpr double FACTORS[] = {0.5, 1, 2, 5, 10};
    return m_ePlotType == PlotT::Plan ? 1 : FACTORS[static_cast<int>(m_eExaggeration)];
}

double PlotDrawCtrlC::ScreenX(double x) const
{
    return GetWidth() / 2.0 + (x - m_oCentre.GetX()) * (IsDrawReversed() ? -m_dScale : m_dScale);
}

double PlotDrawCtrlC::ScreenY(double y) const
{
    return GetHeight() / 2.0 - (y - m_oCentre.GetY()) * m_dScale * GetVerticalExg();
}

double PlotDrawCtrlC::GetWorldX(double pixel) const
{
    return m_oCentre.GetX() + (pixel - GetWidth() / 2.0) / (IsDrawReversed() ? -m_dScale : m_dScale);
}

double PlotDrawCtrlC::GetWorldY(double pixel) const
{
    return m_oCentre.GetY() - (pixel - GetHeight() / 2.0) / (m_dScale * GetVerticalExg());
}

// Empty when it lies far outside
std::optional<GUI::PointT> PlotDrawCtrlC::ToPixel(const VertexC& point) const
{
    constexpr double FAR = 10000;
    const double x = ScreenX(point.GetX()), y = ScreenY(point.GetY());
    if (!(std::abs(x) < FAR && std::abs(y) < FAR))
        return std::nullopt;
    return GUI::PointT{static_cast<short>(std::lround(x)), static_cast<short>(std::lround(y))};
}

bool PlotDrawCtrlC::IsInView(const GMP::EnvelopeC& envelope) const
{
    return envelope.Overlaps({GetWorldX(0), GetWorldY(0), GetWorldX(GetWidth()), GetWorldY(GetHeight())});
}

void PlotDrawCtrlC::Zoom(double factor)
{
    const bool isAtLimit = std::abs(factor) >= 1 ? m_dScale >= MAX_SCALE : m_dScale <= 1 / MAX_SCALE;
    if (!isAtLimit && factor != 0)
        m_dScale *= std::abs(factor);
}

void PlotDrawCtrlC::Pan(PanDirectionT direction)
{
    using D = PanDirectionT;
    const double right = direction == D::Right ? PAN_PIXELS : direction == D::Left ? -PAN_PIXELS : 0;
    const double down = direction == D::Down ? PAN_PIXELS : direction == D::Up ? -PAN_PIXELS : 0;
    Center(GetWorldX(GetWidth() / 2.0 + right), GetWorldY(GetHeight() / 2.0 + down));
}

void PlotDrawCtrlC::Center(const RCL::DoubleC& x, const RCL::DoubleC& y)
{
    if (x.IsValid() && y.IsValid())
        m_oCentre = {x.GetDbl(), y.GetDbl()};
}

bool PlotDrawCtrlC::MoveByKey(wchar_t key, const GMP::VertexC& place)
{
    using enum PanDirectionT;
    constexpr double ZOOM = 1.5;
    constexpr PanDirectionT PANS[] = {Up, Right, Down, Left};
    const bool isIn = key == GUI::KEY_SIGN || key == L'-';
    if (key >= GUI::KEY_UP && key <= GUI::KEY_LEFT) {
        Pan(PANS[key - GUI::KEY_UP]);
    } else if (isIn || key == L'.' || key == L',') {
        Center(place.GetX(), place.GetY());
        Zoom(isIn ? ZOOM : 1 / ZOOM);
    } else {
        return false;
    }
    Draw();
    return true;
}

GMP::EnvelopeC PlotDrawCtrlC::GetExtent() const
{
    GMP::EnvelopeC extent;
    if (m_ePlotType == PlotT::CrossSection)
        extent = m_poSection ? GetSectionExtent(*m_poSection) : extent;
    else if (const auto line = GetCentreline())
        extent = m_ePlotType == PlotT::Plan ? GetEnvelope(*line->GetPolyline())
                                            : GetEnvelope(*line->GetPolyline()->GetVerticalAlignment());
    if (const auto terrain = m_ePlotType == PlotT::Plan ? GetTerrain() : nullptr)
        extent.Union(GetEnvelope(*terrain));
    Include(extent, GetPolePosition());
    return extent;
}

void PlotDrawCtrlC::Fit()
{
    const GMP::EnvelopeC extent = GetExtent();
    m_oCentre = {extent.GetXCenter(), extent.GetYCenter()};
    m_dScale = GMP::GetQuietNAN4Double();
    if (extent.IsEmpty() || GetWidth() <= 2 * MARGIN_X || GetHeight() <= 2 * MARGIN_Y)
        return;
    m_dScale = std::min((GetWidth() - 2 * MARGIN_X) / std::max(extent.GetWidth(), LEAST_EXTENT),
                        (GetHeight() - 2 * MARGIN_Y) / (std::max(extent.GetHeight(), LEAST_EXTENT) * GetVerticalExg()));
    m_dScale = std::min(m_dScale, MAX_SCALE);

    // The pole stands on its point, and must not reach over the top.
    const double room = GetHeight() / 2.0 - GetBitmapSize(GetPoleBitmap()).y;
    const double needed = GetHeight() / 2.0 - ScreenY(GetPolePosition().GetY());
    if (room > 0 && needed > room)
        m_dScale *= room / needed;
}

// --- Where things are

bool PlotDrawCtrlC::GetChainageAlongCentreline(RCL::ChainageC& chainage) const
{
    const auto* const task = Configs().GetActiveObjectWizardModel();
    return task && task->GetSelectedLayer() && task->GetSelectedLayer()->GetChainageAlongCentreline(chainage);
}

VertexC PlotDrawCtrlC::GetOnProfile(long chainageId, long heightId) const
{
    const auto* const values = Configs().GetActiveSetoutModel();
    const auto line = GetCentreline();
    RCL::ChainageC chainage = values->GetChainage(chainageId);
    RCL::DoubleC distance;
    if (!line || !GetChainageAlongCentreline(chainage) || !line->GetDistance(chainage, distance))
        return {};
    return {line->GetDistAlongVtAlignment(distance).GetDbl(), values->GetDouble(heightId).GetDbl()};
}

VertexC PlotDrawCtrlC::GetPolePosition() const
{
    const auto* const values = Configs().GetActiveSetoutModel();
    if (!values || !m_bPoleShown)
        return {};
    if (m_ePlotType == PlotT::CrossSection)
        return {values->GetDouble(VAL::CentrelineOffset).GetDbl(), values->GetDouble(VAL::MeasuredHeight).GetDbl()};
    return m_ePlotType == PlotT::Plan ? values->GetPt3D(VAL::MeasuredPoint).GetVertex()
                                      : GetOnProfile(VAL::CurrentChainage, VAL::MeasuredHeight);
}

VertexC PlotDrawCtrlC::GetDesignPosition() const
{
    const auto* const values = Configs().GetActiveSetoutModel();
    if (!values || !GetCentreline())
        return {};
    if (m_ePlotType == PlotT::Profile)
        return GetOnProfile(VAL::DefinedChainage, VAL::DesignHeight);
    return {values->GetDouble(VAL::DesignEasting).GetDbl(), values->GetDouble(VAL::DesignNorthing).GetDbl()};
}

// --- Drawing

void PlotDrawCtrlC::Draw()
{
    if (!IsShown())
        return;
    if (std::isnan(m_dScale))
        Fit();
    BeginDraw();
    Clear();
    m_oDrawnPole = {};
    if (m_ePlotType == PlotT::CrossSection) {
        DrawSection();
    } else {
        if (m_ePlotType == PlotT::Plan)
            DrawPlan();
        else if (const auto line = GetCentreline())
            DrawPolyline(*line->GetPolyline()->GetVerticalAlignment(), 1, 0);
        DrawSetoutPoint();
    }
    DrawPole();
    EndDraw();
}

void PlotDrawCtrlC::OnSetoutModelChanged(unsigned short event, unsigned long)
{
    if (event != EV_AllValues || !IsShown())
        return;
    if (m_ePlotType == PlotT::CrossSection || std::isnan(m_dScale))
        return Draw();
    const VertexC design = GetDesignPosition();
    if (!RCL::IsEqualOrBothInvalid(design.GetX(), m_oDrawnDesignPoint.GetX()) ||
        !RCL::IsEqualOrBothInvalid(design.GetY(), m_oDrawnDesignPoint.GetY()))
        return Draw();
    BeginDraw();
    DrawPole();
    EndDraw();
}

void PlotDrawCtrlC::OnRoadConfigModelChanged(unsigned short event, unsigned long)
{
    const auto* const settings = Configs().GetActiveRoadConfigModel();
    if (!settings || (event != EV_Plot && event != EV_OffsetRange))
        return;
    if (!m_bSectionOnly)
        SetPlotType(settings->m_ePlotType);
    m_ePoleGraphic = settings->m_ePoleGraphic;
    m_eExaggeration = settings->m_eExaggeration;
    if (event == EV_OffsetRange && m_ePlotType == PlotT::CrossSection && m_poSection) {
        m_poSection->RemoveEdges();
        m_poSection->CreateEdges();
        Fit();
    }
    Draw();
}

void PlotDrawCtrlC::DrawLine(const VertexC& from, const VertexC& to, GUI::ColorT colour, short width, bool isXor)
{
    short x1, y1, x2, y2;
    if (!GUI::DeviceContextC::ProjectGeometryPointsToSigned(ScreenX(from.GetX()), ScreenY(from.GetY()),
                                                            ScreenX(to.GetX()), ScreenY(to.GetY()), x1, y1, x2, y2))
        return;
    if (isXor)
        LineXOR(x1, y1, x2, y2, colour, width);
    else
        Line(x1, y1, x2, y2, colour, width);
}

// Never less than a pixel; 0: straight. However near one looks, a point stays on its side of the curve.
double PlotDrawCtrlC::GetStepLength(const GMP::SegmentC& segment) const
{
    const double pixel = 1 / (m_dScale * std::max(GetVerticalExg(), 1.0));
    const double accuracy = std::min(m_dArcAccuracy, pixel / 2);
    const double radius = std::fmin(std::abs(segment.GetFromRadius()), std::abs(segment.GetToRadius()));
    const double step = segment.GetGeometryType() == GMP::GeometryC::GT_PARABOLA2
                            ? GetSpiralStepLength(accuracy, segment.GetLength(), std::tan(segment.GetFromDir()),
                                                  std::tan(segment.GetToDir()))
                            : GetArcStepLength(radius, accuracy);
    return step > 0 ? std::max(step, pixel) : 0;
}

void PlotDrawCtrlC::DrawSegment(const GMP::SegmentC& segment, short width, unsigned char colour)
{
    if (width < 1 || colour == WHITE || segment.IsEmpty())
        return;
    VertexC last = segment.GetFromPoint();
    const auto drawTo = [&](const VertexC& point) { DrawLine(std::exchange(last, point), point, {colour}, width); };
    GMP::Point3DC point;
    if (const auto* const chords = dynamic_cast<const GMP::MultipointCurveC*>(&segment)) {
        for (unsigned i = 0; chords->GetPoint(i, point) == 0; ++i)
            drawTo(point);
    } else if (const double step = GetStepLength(segment); step > 0) {
        for (double along = step; along < segment.GetLength(); along += step) {
            segment.ComputePointAlongCurve(along, 0, point);
            drawTo(point);
        }
    }
    drawTo(segment.GetToPoint());
}

// Of a long road few elements are in view, or many share a pixel.
void PlotDrawCtrlC::DrawPolyline(const GMP::PolycurveC& curve, short width, unsigned char colour)
{
    const double pixel = 1 / (m_dScale * std::max(GetVerticalExg(), 1.0));
    for (unsigned p = 0; p < curve.GetPathCount(); ++p) {
        const GMP::PathC& path = *curve.GetPath(p);
        for (unsigned first = 0, next = 0; first < path.GetSegmentCount(); first = next) {
            const double start = path.GetStartDistance(first);
            for (++next; next < path.GetSegmentCount() && path.GetStartDistance(next + 1) - start < 2 * pixel;)
                ++next;
            const VertexC& from = path[first].GetFromPoint();
            const double reach = path.GetStartDistance(next) - start;
            if (!IsInView({from.GetX() - reach, from.GetY() - reach, from.GetX() + reach, from.GetY() + reach}))
                continue;
            if (next == first + 1)
                DrawSegment(path[first], width, colour);
            else
                DrawLine(from, path[next - 1].GetToPoint(), {colour}, width);
        }
    }
}

void PlotDrawCtrlC::DrawSection()
{
    if (!m_poSection)
        return;
    for (const auto& edge : m_poSection->GetEdges())
        DrawEdge(edge, false);
    for (const auto& edge : m_poSection->GetAdditionalEdges())
        DrawEdge(edge, true);
    for (const auto& nodes : {m_poSection->GetNodes(), m_poSection->GetAdditionalNodes()}) {
        for (const auto& node : nodes)
            DrawNode(node);
    }
}

void PlotDrawCtrlC::DrawNode(const RCL::SectionC::NodeT& node)
{
    using S = CrossSectionNodeC::SymbolT;
    const auto own = AsDrawn(node);
    const auto at = ToPixel(node->GetGeometry());
    if (!own || !at || own->GetSymbol() == S::Hidden)
        return;
    const S symbol = own->GetSymbol();
    if (symbol == S::Selected)
        Bitmap(at->x, at->y - GetBitmapSize(BMP_Marker).y, BMP_Marker, true);
    Bitmap(at->x, at->y, symbol == S::Normal ? BMP_Node : symbol == S::Extra ? BMP_ExtraNode : BMP_MarkedNode, true);
}

void PlotDrawCtrlC::DrawEdge(const RCL::SectionC::EdgeT& edge, bool isAdditional)
{
    const auto own = edge.Cast<CrossSectionEdgeC>();
    const auto geometry = own ? own->GetGeometry() : nullptr;
    if (!geometry || (!isAdditional && !IsInCorridor(*geometry)))
        return;
    DrawSegment(*geometry, own->GetWidth(), own->GetColour());
    GMP::Point3DC middle;
    geometry->ComputePointAlongCurve(geometry->GetLength() / 2, 0, middle);
    if (const auto at = own->HasMarker() ? ToPixel(middle) : std::nullopt)
        Bitmap(at->x, at->y - GetBitmapSize(BMP_Marker).y / 2 - 1, BMP_Marker, true);
}

void PlotDrawCtrlC::DrawPlan()
{
    DrawDTM();
    const auto centreline = GetCentreline();
    if (!centreline)
        return;
    if (const auto second = Configs().GetActiveObjectWizardModel()->GetSelectedLine(LineT::Second))
        DrawPolyline(*second->GetPolyline(), 1, GREY);
    DrawPolyline(*centreline->GetPolyline(), 1, 0);
    if (const auto at = IsGnssInstrument() ? std::nullopt : ToPixel(WmxInformationC::GetInstrumentPosition()))
        Bitmap(at->x, at->y, BMP_Station, true);
}

void PlotDrawCtrlC::DrawDTM()
{
    const auto terrain = GetTerrain();
    if (!terrain)
        return;
    if (Configs().GetActiveSetoutModel()->m_oHeights.displayKind == DTMDisplayKindT::Boundary) {
        GMP::Area2DC boundary;
        if (terrain->HasTriangleTopology() && terrain->GetBoundary(boundary) == 0)
            DrawPolyline(boundary, 1, GREY);
        return;
    }
    GMP::TriangleC triangle;
    GMP::Point3DC a, b, c;
    for (std::uint32_t i = 0; terrain->GetTriangle(i, triangle) == 0 && triangle.GetNodes(a, b, c) == 0; ++i) {
        GMP::EnvelopeC box(a.GetX(), a.GetY(), b.GetX(), b.GetY());
        box.Union(c.GetVertex());
        if (!IsInView(box))
            continue;
        DrawLine(a, b, {GREY});
        DrawLine(a, c, {GREY});
        DrawLine(b, c, {GREY});
    }
}

void PlotDrawCtrlC::DrawSetoutPoint()
{
    constexpr short ARM = 3;
    m_oDrawnDesignPoint = GetDesignPosition();
    if (const auto at = ToPixel(m_oDrawnDesignPoint)) {
        Line(at->x - ARM, at->y, at->x + ARM, at->y, {});
        Line(at->x, at->y - ARM, at->x, at->y + ARM, {});
    }
}

void PlotDrawCtrlC::DrawPoleBitmap(const VertexC& foot, bool isXor)
{
    const auto at = ToPixel(foot);
    if (!at)
        return;
    const GUI::PointT size = GetBitmapSize(GetPoleBitmap());
    const short left = at->x - size.x / 2, top = at->y - size.y + 1;
    if (isXor)
        BitmapXOR(left, top, GetPoleBitmap());
    else
        Bitmap(left, top, GetPoleBitmap());
}

void PlotDrawCtrlC::FlipPole()
{
    DrawPoleBitmap(m_oDrawnPole.foot, true);
    for (const VertexC& end : m_oDrawnPole.guides)
        DrawLine(m_oDrawnPole.foot, end, {GREY}, 1, true);
}

void PlotDrawCtrlC::DrawPole()
{
    const VertexC foot = GetPolePosition();
    if (m_ePlotType != PlotT::CrossSection) {
        FlipPole();
        m_oDrawnPole = {foot, {}};
        if (m_ePlotType == PlotT::Plan && HasPlace(foot) && GetCentreline()) {
            const auto& values = *Configs().GetActiveSetoutModel();
            m_oDrawnPole.guides = {values.GetPt3D(VAL::CentrelinePoint), values.GetPt3D(VAL::SecondLinePoint)};
        }
        return FlipPole();
    }
    if (m_ePoleGraphic == PoleGraphicT::Symbol)
        return DrawPoleBitmap(foot, false);
    constexpr double PRISM_RADIUS = 0.05;
    const VertexC prism(foot.GetX(), foot.GetY() + WmxInformationC::GetReflectorHeight());
    DrawLine(foot, prism);
    if (const auto at = ToPixel(prism))
        Circle(at->x, at->y, static_cast<short>(std::max(3.0, m_dScale * PRISM_RADIUS)), {0, 0, 1});
}
} // namespace VK
