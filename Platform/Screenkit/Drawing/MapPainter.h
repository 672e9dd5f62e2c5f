#pragma once

#include "Screenkit/Geometry.h"
#include "Shapecalc/Geometry.h"
#include "Toolbox/Text.h"

#include <vector>

namespace GMP {
class SegmentC;
class SegmentCollectionC;
} // namespace GMP
namespace GUI {
class CanvasC;
class DisplayTransformationC;
class LayerC;
class LineSymbolC;
class PointSymbolIconC;
class SymbolC;
class TextSymbolC;
struct PictureT;

// A place on the map in pixels, (0,0) its top left corner
struct PixelT {
    double x = 0, y = 0;
};
using PathT = std::vector<PixelT>;

// What layers draw with, while the map asks them to.
class MapPainterC {
public:
    MapPainterC(PictureT&, const DisplayTransformationC&, GMP::SpatialReferencePtrT);
    ~MapPainterC();

    // Colours, and the reference of geometry without its own, are those of the layer
    void SetLayer(const LayerC*);

    // Points, lines and areas in coordinates of the data. Nothing for what has no place on the map
    void Geometry(const GMP::GeometryBaseC&, const SymbolC&);

    // As lines on the map: those of a line, the rings of an area. None for points
    std::vector<PathT> GetPaths(const GMP::GeometryBaseC&) const;

    // False: no number, or left out by the view's plane
    bool GetPixel(const GMP::VertexC&, PixelT&) const;
    bool IsOnMap(const PixelT&, double margin = 0) const;

    void Line(const PathT&, const LineSymbolC&);
    void Area(const std::vector<PathT>& rings, const LineSymbolC&);
    void Icon(const PixelT&, const PointSymbolIconC&);
    void Text(const PixelT&, const TextSymbolC&);

    // Without symbol: texts have a light border, so that they can be read above lines
    void Icon(const PixelT&, unsigned short bitmap, bool bottomCentre = false, short rotation = 0);
    void Text(const PixelT& leftMiddle, const StringC&, unsigned char grey = 0, short font = 4);

    // The text of what is selected: in the layer's inverse colours when it has some
    void SelectedText(const PixelT& leftMiddle, const StringC&);
    void Line(const PixelT&, const PixelT&, ColorT, short width = 1);
    void Polygon(const PathT&, ColorT);
    void Circle(const PixelT&, double radius, ColorT, short width = 1);

    short GetWidth() const;
    short GetHeight() const;

private:
    void DrawGeometry(const GMP::GeometryBaseC&, const SymbolC&);
    PathT GetPath(const GMP::SegmentCollectionC&) const;
    void AddCurve(const GMP::SegmentC&, double from, double to, const PixelT& start, const PixelT& end, int depth,
                  PathT&) const;
    void Arrow(const PathT&, const LineSymbolC&);
    void Symbol(const PixelT&, const SymbolC&);
    bool IsGreyed() const;

    PictureT& m_oPicture;
    const DisplayTransformationC& m_oDisplay;
    const GMP::SpatialReferencePtrT m_poReference;
    const std::unique_ptr<CanvasC> m_poCanvas;
    const LayerC* m_poLayer = nullptr;
};
} // namespace GUI
