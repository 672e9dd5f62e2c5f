#include "Screenkit/Drawing/MapPainter.h"

#include "Screenkit/Drawing/Bitmap.h"
#include "Screenkit/Drawing/Canvas.h"
#include "Screenkit/Drawing/Map.h"
#include "Screenkit/Drawing/Symbol.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Multipoint.h"
#include "Shapecalc/Polycurve.h"
#include "Shapecalc/TerrainModel.h"

#include <QPainterPath>

namespace GUI {
namespace {
constexpr int MAX_DEPTH = 14;
constexpr double SMOOTH = 0.3; // pixels between a curve and its chord
constexpr double FAR = 2000;   // pixels beyond the map that lines are followed to
constexpr unsigned char GREYED = 8;

QColor Grey(unsigned char level)
{
    return QColor::fromRgba(Theme::Grey(level));
}

// Lengths of the set and unset pixels in turn, beginning with set ones
QList<qreal> Dashes(unsigned long pattern, short width)
{
    QList<qreal> dashes;
    pattern &= LineSymbolC::PLAIN;
    for (int turns = 0; turns < 32 && !((pattern & 1) && !(pattern >> 31 & 1)); ++turns)
        pattern = (pattern >> 1) | (pattern & 1) << 31;
    bool former = false;
    for (int bit = 0; bit < 32; ++bit) {
        const bool isSet = pattern >> bit & 1;
        if (isSet != former || dashes.isEmpty())
            dashes.append(0);
        dashes.back() += 1.0 / width;
        former = isSet;
    }
    if (dashes.size() % 2)
        dashes.append(0);
    return dashes;
}

QPen Pen(ColorT color, short width, unsigned long pattern)
{
    width = std::max<short>(width, 1);
    QPen pen(Grey(color.fore), width, Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin);
    if ((pattern & LineSymbolC::PLAIN) != LineSymbolC::PLAIN)
        pen.setDashPattern(Dashes(pattern, width));
    return pen;
}

QPolygonF ToQt(const PathT& path)
{
    QPolygonF polygon;
    for (const PixelT& pixel : path)
        polygon << QPointF(pixel.x, pixel.y);
    return polygon;
}

// Upright and level lines lie on whole pixels, so that they stay sharp
PathT Sharpen(PathT path)
{
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        if (std::abs(path[i].x - path[i + 1].x) < 0.1)
            path[i].x = path[i + 1].x = std::round(path[i].x);
        if (std::abs(path[i].y - path[i + 1].y) < 0.1)
            path[i].y = path[i + 1].y = std::round(path[i].y);
    }
    return path;
}

// Painting with smooth edges until the scope ends; pixels have their numbers in their middle
class SmoothC {
public:
    explicit SmoothC(QPainter& painter) : m_oPainter(painter)
    {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.translate(0.5, 0.5);
    }
    ~SmoothC() { m_oPainter.restore(); }

private:
    QPainter& m_oPainter;
};

RectT GetTextBox(const PixelT& leftMiddle, const StringC& text, short font)
{
    const short height = TextCtrlC::GetMaxCharacterHeight(font);
    const short left = static_cast<short>(std::lround(leftMiddle.x));
    const short top = static_cast<short>(std::lround(leftMiddle.y) - height / 2);
    return {left, top, static_cast<short>(left + CanvasC::TextWidth(text, font)), static_cast<short>(top + height - 1)};
}
} // namespace

MapPainterC::MapPainterC(PictureT& picture, const DisplayTransformationC& display, GMP::SpatialReferencePtrT reference)
    : m_oPicture(picture),
      m_oDisplay(display),
      m_poReference(std::move(reference)),
      m_poCanvas(std::make_unique<CanvasC>(picture))
{}

MapPainterC::~MapPainterC() = default;

void MapPainterC::SetLayer(const LayerC* layer)
{
    m_poLayer = layer;
}

bool MapPainterC::IsGreyed() const
{
    return m_poLayer && m_poLayer->GetSymbolColor() && m_poLayer->GetSymbolColor()->fore == GREYED;
}

short MapPainterC::GetWidth() const
{
    return static_cast<short>(m_oPicture.image.width());
}

short MapPainterC::GetHeight() const
{
    return static_cast<short>(m_oPicture.image.height());
}

bool MapPainterC::GetPixel(const GMP::VertexC& vertex, PixelT& pixel) const
{
    GMP::Point3DC device;
    if (m_oDisplay.TransformCoords(GMP::Point3DC(vertex), device, DisplayTransformationC::World,
                                   DisplayTransformationC::Device) != 0)
        return false;
    pixel = {device.GetX(), device.GetY()};
    return std::isfinite(pixel.x) && std::isfinite(pixel.y);
}

bool MapPainterC::IsOnMap(const PixelT& pixel, double margin) const
{
    return pixel.x >= -margin && pixel.y >= -margin && pixel.x < GetWidth() + margin && pixel.y < GetHeight() + margin;
}

// Geometry in another system is drawn where it lies in the view's
void MapPainterC::Geometry(const GMP::GeometryBaseC& geometry, const SymbolC& symbol)
{
    const auto* const placed = dynamic_cast<const GMP::GeometryC*>(&geometry);
    GMP::SpatialReferencePtrT reference = placed ? placed->GetSpatialReference() : nullptr;
    if (!reference && m_poLayer)
        reference = m_poLayer->GetSpatialReference();
    // Heights of another kind change nothing in plan
    if (!reference || !m_poReference ||
        (reference->GetSystemKind() == m_poReference->GetSystemKind() &&
         reference->GetDatumKind() == m_poReference->GetDatumKind()))
    {
        DrawGeometry(geometry, symbol);
        return;
    }
    const auto copy = geometry.Clone().Cast<GMP::GeometryC>();
    if (!copy)
        return;
    copy->SetSpatialReference(reference);
    if (copy->Project(m_poReference, nullptr) == 0)
        DrawGeometry(*copy, symbol);
}

void MapPainterC::Symbol(const PixelT& pixel, const SymbolC& symbol)
{
    if (const auto* const icon = dynamic_cast<const PointSymbolIconC*>(&symbol))
        Icon(pixel, *icon);
    else if (const auto* const text = dynamic_cast<const TextSymbolC*>(&symbol))
        Text(pixel, *text);
}

void MapPainterC::DrawGeometry(const GMP::GeometryBaseC& geometry, const SymbolC& symbol)
{
    PixelT pixel;
    if (const auto* const point = dynamic_cast<const GMP::Point3DC*>(&geometry)) {
        if (GetPixel(*point, pixel))
            Symbol(pixel, symbol);
        return;
    }
    if (const auto* const points = dynamic_cast<const GMP::MultipointC*>(&geometry)) {
        GMP::Point3DC point;
        for (unsigned i = 0; i < points->GetPointCount(); ++i)
            if (points->GetPoint(i, point) == 0 && GetPixel(point, pixel))
                Symbol(pixel, symbol);
        return;
    }
    if (const auto* const model = dynamic_cast<const GMP::TerrainModelC*>(&geometry)) {
        GMP::Area2DC boundary;
        if (model->GetBoundary(boundary) == 0)
            DrawGeometry(boundary, symbol);
        return;
    }
    const std::vector<PathT> paths = GetPaths(geometry);
    if (paths.empty())
        return;
    const auto* const line = dynamic_cast<const LineSymbolC*>(&symbol);
    if (!line)
        Symbol(paths.front()[paths.front().size() / 2], symbol); // a text or icon in the middle of the line
    else if (dynamic_cast<const GMP::Area2DC*>(&geometry))
        Area(paths, *line);
    else
        for (const PathT& path : paths)
            Line(path, *line);
}

std::vector<PathT> MapPainterC::GetPaths(const GMP::GeometryBaseC& geometry) const
{
    PixelT pixel;
    std::vector<PathT> paths;
    if (const auto* const curve = dynamic_cast<const GMP::PolycurveC*>(&geometry)) {
        for (unsigned i = 0; i < curve->GetPathCount(); ++i)
            paths.push_back(GetPath(*curve->GetPath(i)));
    } else if (const auto* const segment = dynamic_cast<const GMP::SegmentC*>(&geometry)) {
        GMP::PathC path;
        path.AddSegment(*segment);
        paths.push_back(GetPath(path));
    } else if (const auto* const box = dynamic_cast<const GMP::EnvelopeC*>(&geometry); box && !box->IsEmpty()) {
        PathT& ring = paths.emplace_back();
        for (const auto& [x, y] : {std::pair(box->GetXMin(), box->GetYMin()),
                                   {box->GetXMax(), box->GetYMin()},
                                   {box->GetXMax(), box->GetYMax()},
                                   {box->GetXMin(), box->GetYMax()},
                                   {box->GetXMin(), box->GetYMin()}})
            if (GetPixel({x, y, 0}, pixel))
                ring.push_back(pixel);
    }
    std::erase_if(paths, [](const PathT& path) { return path.empty(); });
    return paths;
}

PathT MapPainterC::GetPath(const GMP::SegmentCollectionC& segments) const
{
    PathT path;
    GMP::RefCountPtrC<GMP::SegmentC> segment;
    PixelT start;
    PixelT end;
    for (unsigned i = 0; i < segments.GetSegmentCount(); ++i) {
        if (segments.GetSegment(i, segment) != 0 || segment->IsEmpty() || !GetPixel(segment->GetFromPoint(), start) ||
            !GetPixel(segment->GetToPoint(), end))
            continue;
        if (path.empty())
            path.push_back(start);
        if (segment->GetGeometryType() != GMP::GeometryBaseC::GT_LINE)
            AddCurve(*segment, 0, segment->GetLength(), start, end, 0, path);
        path.push_back(end);
    }
    return path;
}

// Halves the curve until it looks smooth. The first cuts are always made, as an arc's ends may lie together.
void MapPainterC::AddCurve(const GMP::SegmentC& curve, double from, double to, const PixelT& start, const PixelT& end,
                           int depth, PathT& path) const
{
    const double half = (from + to) / 2;
    GMP::Point3DC point;
    PixelT middle;
    if (depth > MAX_DEPTH || curve.ComputePointAlongCurve(half, 0, point) != 0 || !GetPixel(point, middle))
        return;
    const double away = std::hypot(middle.x - (start.x + end.x) / 2, middle.y - (start.y + end.y) / 2);
    const double size = std::hypot(end.x - start.x, end.y - start.y) + away;
    if (depth > 2 && (away < SMOOTH || !IsOnMap(middle, size + FAR)))
        return;
    AddCurve(curve, from, half, start, middle, depth + 1, path);
    path.push_back(middle);
    AddCurve(curve, half, to, middle, end, depth + 1, path);
}

// Lines are cut to the neighbourhood of the map, so that a road of 100 km costs no more than what is seen of it
void MapPainterC::Line(const PathT& exact, const LineSymbolC& symbol)
{
    const PathT path = Sharpen(exact);
    QPainter& painter = m_poCanvas->Painter();
    ColorT color = symbol.GetColor();
    if (IsGreyed())
        color.fore = GREYED;
    {
        std::optional<SmoothC> smooth;
        if (symbol.GetLinePattern() == LineSymbolC::PLAIN)
            smooth.emplace(painter);
        painter.setPen(Pen(color, symbol.GetWidth(), symbol.GetLinePattern()));
        QPolygonF piece;
        const auto draw = [&] {
            if (piece.size() > 1)
                painter.drawPolyline(piece);
            piece.clear();
        };
        for (size_t i = 0; i + 1 < path.size(); ++i) {
            const QLineF part(path[i].x, path[i].y, path[i + 1].x, path[i + 1].y);
            const QRectF box = QRectF(part.p1(), part.p2()).normalized();
            if (box.right() < -2 || box.bottom() < -2 || box.left() > GetWidth() + 2 || box.top() > GetHeight() + 2) {
                draw();
                continue;
            }
            if (piece.isEmpty())
                piece << part.p1();
            piece << part.p2();
        }
        draw();
    }
    if (symbol.GetArrow() && symbol.GetArrowPosition() > 0)
        Arrow(path, symbol);
}

void MapPainterC::Arrow(const PathT& path, const LineSymbolC& symbol)
{
    double length = 0;
    for (size_t i = 0; i + 1 < path.size(); ++i)
        length += std::hypot(path[i + 1].x - path[i].x, path[i + 1].y - path[i].y);
    if (length < 4)
        return;
    // The head's tip; an arrow at the start points away from the line
    const bool atStart = symbol.GetArrowPosition() == 1;
    double left = atStart ? 0 : symbol.GetArrowPosition() == 2 ? length / 2 : length;
    for (size_t i = 0; i + 1 < path.size(); ++i) {
        const double dx = path[i + 1].x - path[i].x;
        const double dy = path[i + 1].y - path[i].y;
        const double part = std::hypot(dx, dy);
        if (part == 0 || (left > part && i + 2 < path.size())) {
            left -= part;
            continue;
        }
        const double along = std::min(left / part, 1.0);
        const PixelT tip{path[i].x + along * dx, path[i].y + along * dy};
        const double ux = (atStart ? -dx : dx) / part;
        const double uy = (atStart ? -dy : dy) / part;
        const double size = 7 + symbol.GetWidth();
        const PixelT right{tip.x - size * ux - size / 2 * uy, tip.y - size * uy + size / 2 * ux};
        const PixelT other{tip.x - size * ux + size / 2 * uy, tip.y - size * uy - size / 2 * ux};
        ColorT color = symbol.GetArrow()->GetColor().value_or(symbol.GetColor());
        if (symbol.GetArrow()->GetStyle() == 2) {
            Line(tip, right, color, symbol.GetWidth());
            Line(tip, other, color, symbol.GetWidth());
        } else {
            Polygon({tip, right, other}, {color.fore, color.fore, 1});
        }
        return;
    }
}

void MapPainterC::Area(const std::vector<PathT>& rings, const LineSymbolC& symbol)
{
    if (symbol.GetColor().fill) {
        QPainter& painter = m_poCanvas->Painter();
        const SmoothC smooth(painter);
        QPainterPath path; // odd-even: further rings are holes
        for (const PathT& ring : rings) {
            path.addPolygon(ToQt(ring));
            path.closeSubpath();
        }
        painter.fillPath(path, Grey(symbol.GetColor().back));
    }
    for (const PathT& ring : rings)
        Line(ring, symbol);
}

void MapPainterC::Icon(const PixelT& pixel, const PointSymbolIconC& symbol)
{
    Icon(pixel, symbol.GetBitmap(), symbol.GetHotSpot() == PointSymbolIconC::BottomCentre, symbol.GetRotation());
}

void MapPainterC::Icon(const PixelT& pixel, unsigned short bitmap, bool bottomCentre, short rotation)
{
    const QImage& image = LoadBitmap(bitmap);
    if (image.isNull() || !IsOnMap(pixel, std::max(image.width(), image.height())))
        return;
    QPainter& painter = m_poCanvas->Painter();
    const double opacity = painter.opacity();
    if (IsGreyed())
        painter.setOpacity(0.45);
    const QPointF corner(-image.width() / 2, bottomCentre ? 1 - image.height() : -image.height() / 2);
    const QPointF place(std::round(pixel.x), std::round(pixel.y));
    if (rotation == 0) {
        painter.drawImage(place + corner, image);
    } else {
        painter.save();
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.translate(place);
        painter.rotate(rotation);
        painter.drawImage(corner, image);
        painter.restore();
    }
    painter.setOpacity(opacity);
}

void MapPainterC::Text(const PixelT& pixel, const TextSymbolC& symbol)
{
    const StringC text = symbol.GetTextStr();
    const PixelT place{pixel.x + symbol.GetOffsetX(), pixel.y + symbol.GetOffsetY()};
    if (symbol.GetColor().fill) {
        const short width = CanvasC::TextWidth(text, symbol.GetFont());
        const short height = TextCtrlC::GetMaxCharacterHeight(symbol.GetFont());
        const double top = place.y - height / 2;
        if (IsOnMap(place, width))
            m_poCanvas->Fill({static_cast<short>(place.x - 1), static_cast<short>(top),
                              static_cast<short>(place.x + width), static_cast<short>(top + height - 1)},
                             Theme::Grey(symbol.GetColor().back));
    }
    Text(place, text, symbol.GetColor().fore, symbol.GetFont());
}

void MapPainterC::Text(const PixelT& place, const StringC& text, unsigned char grey, short font)
{
    const short width = CanvasC::TextWidth(text, font);
    if (text.empty() || !IsOnMap(place, width))
        return;
    if (m_poLayer && m_poLayer->GetTextColor())
        grey = m_poLayer->GetTextColor()->fore;
    const RectT box = GetTextBox(place, text, font);
    m_poCanvas->Border(box, text, font, Theme::PAPER);
    m_poCanvas->Text(box, text, font, TA_LEFT, Theme::Grey(grey));
}

void MapPainterC::SelectedText(const PixelT& place, const StringC& text)
{
    constexpr short FONT = 4;
    if (!m_poLayer || !m_poLayer->GetInvTextColor())
        return Text(place, text);
    if (text.empty() || !IsOnMap(place, CanvasC::TextWidth(text, FONT)))
        return;
    const RectT box = GetTextBox(place, text, FONT);
    m_poCanvas->Fill(box, Theme::Grey(m_poLayer->GetInvTextColor()->back));
    m_poCanvas->Text(box, text, FONT, TA_LEFT, Theme::Grey(m_poLayer->GetInvTextColor()->fore));
}

void MapPainterC::Line(const PixelT& from, const PixelT& to, ColorT color, short width)
{
    QPainter& painter = m_poCanvas->Painter();
    const SmoothC smooth(painter);
    painter.setPen(Pen(color, width, LineSymbolC::PLAIN));
    painter.drawLine(QPointF(from.x, from.y), QPointF(to.x, to.y));
}

void MapPainterC::Polygon(const PathT& path, ColorT color)
{
    QPainter& painter = m_poCanvas->Painter();
    const SmoothC smooth(painter);
    painter.setPen(Pen(color, 1, LineSymbolC::PLAIN));
    painter.setBrush(color.fill ? QBrush(Grey(color.back)) : QBrush(Qt::NoBrush));
    painter.drawPolygon(ToQt(path));
}

void MapPainterC::Circle(const PixelT& centre, double radius, ColorT color, short width)
{
    QPainter& painter = m_poCanvas->Painter();
    const SmoothC smooth(painter);
    painter.setPen(Pen(color, width, LineSymbolC::PLAIN));
    painter.setBrush(color.fill ? QBrush(Grey(color.back)) : QBrush(Qt::NoBrush));
    painter.drawEllipse(QPointF(centre.x, centre.y), radius, radius);
}
} // namespace GUI
