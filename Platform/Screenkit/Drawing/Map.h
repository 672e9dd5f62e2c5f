#pragma once

#include "Screenkit/Dialog.h"
#include "Screenkit/Geometry.h"
#include "Screenkit/Model.h"
#include "Shapecalc/Envelope.h"
#include "Shapecalc/Geometry.h"
#include "Shapecalc/Point3D.h"
#include "Shapecalc/Transformation.h"

#include <optional>
#include <vector>

namespace GUI {
class MapModelC;
class MapPainterC;
class MapViewC;
struct PictureT;

// Where things lie on the map
class DisplayTransformationC {
public:
    // Pixels; map plane; coordinates of the data
    enum SpaceT { Device = 1, Map = 2, World = 3 };

    // Negative: no numbers, or left out by the plane's slice
    GMP::ResultT TransformCoords(const GMP::Point3DC& in, GMP::Point3DC& out, SpaceT from, SpaceT to) const;
    GMP::ResultT DevicePtToMapPt(const GMP::Point3DC& pixel, GMP::Point3DC& out, bool toWorld = true) const;

    // Follows the south azimuth format until set
    void SetRotateMap180Deg(bool rotate) { m_oRotated = rotate; }
    bool IsRotated() const;

    // A view onto another plane: its x and y are the map's, z the distance from it. Points farther than half the slice
    // width are left out; 0: none is
    void SetPlane(const GMP::TransformationC& plane) { m_oPlane = plane; }
    void ResetPlane() { m_oPlane.reset(); }
    bool HasPlane() const { return m_oPlane.has_value(); }
    void SetSliceWidth(double metres) { m_dSlice = metres; }

    // Kept by the view: the centre of the map, and pixels for a metre
    void SetPlace(double x, double y, double scale, short width, short height);
    double GetScale() const { return m_dScale; }

private:
    std::optional<bool> m_oRotated;
    std::optional<GMP::TransformationC> m_oPlane;
    double m_dSlice = 0;
    double m_dX = 0;
    double m_dY = 0;
    double m_dScale = 1;
    double m_dMiddleX = 160;
    double m_dMiddleY = 83;
};

class ScreenDisplayC {
public:
    DisplayTransformationC* GetDisplayTransformation() { return &m_oTransformation; }
    const DisplayTransformationC& GetTransformation() const { return m_oTransformation; }

private:
    DisplayTransformationC m_oTransformation;
};

// One kind of things on a map
class LayerC : public GMP::RefCountC {
public:
    // Given by the view, unique within it
    unsigned short GetId() const { return m_unId; }

    void SetVisible(bool);
    bool IsVisible() const { return m_bVisible; }
    void SetSelectable(bool selectable) { m_bSelectable = selectable; }
    bool IsSelectable() const { return m_bSelectable; }

    // Does not count when the view is fitted
    void IgnoreExtent(bool ignore) { m_bIgnoreExtent = ignore; }
    bool IsExtentIgnored() const { return m_bIgnoreExtent; }

    // Each: of all its symbols and texts, as these say until set. {8,0,0} greys symbols
    void SetSymbolColor(ColorT);
    void SetTextColor(ColorT);
    void SetInvTextColor(ColorT);
    const std::optional<ColorT>& GetSymbolColor() const { return m_oSymbolColor; }
    const std::optional<ColorT>& GetTextColor() const { return m_oTextColor; }
    const std::optional<ColorT>& GetInvTextColor() const { return m_oInvTextColor; }

    // 0 full, 1 small
    void SetIconType(short);
    short GetIconType() const { return m_nIconType; }

    void SetSpatialReference(const GMP::RefCountPtrC<GMP::SpatialReferenceC>&);
    const GMP::RefCountPtrC<GMP::SpatialReferenceC>& GetSpatialReference() const { return m_poReference; }

    // False and empty without data; incomplete: reading was broken off
    virtual bool GetExtent(GMP::EnvelopeC&, bool& incomplete) const;

    // With the view's painter
    virtual void Draw(MapViewC&) = 0;

    // Things that move are painted over the others, so that a move draws nothing else
    virtual bool IsMoving() const { return false; }

    // What must be read is read here, before painting: it may take long
    virtual void Read() {}

    // Before drawing: may move the view after something. True: it did
    virtual bool Follow(MapViewC&) { return false; }

    // Something is drawn differently next time. Asking takes the mark away
    bool TakeChanged() { return std::exchange(m_bChanged, false); }

    // The view that it is in; null outside
    MapViewC* GetView() const { return m_poView; }

protected:
    void Changed();

private:
    friend class MapViewC;

    MapViewC* m_poView = nullptr;
    unsigned short m_unId = 0;
    bool m_bVisible = true;
    bool m_bSelectable = true;
    bool m_bIgnoreExtent = false;
    bool m_bChanged = true;
    std::optional<ColorT> m_oSymbolColor;
    std::optional<ColorT> m_oTextColor;
    std::optional<ColorT> m_oInvTextColor;
    short m_nIconType = 0;
    GMP::RefCountPtrC<GMP::SpatialReferenceC> m_poReference;
};

class MapViewC {
public:
    ~MapViewC();

    ScreenDisplayC* GetScreenDisplay() { return &m_oDisplay; }
    const ScreenDisplayC& GetDisplay() const { return m_oDisplay; }

    // False: none was set yet
    bool GetVisibleExtent(GMP::EnvelopeC&) const;

    // True: widened to the screen's proportions. An empty extent is refused, one without width or height is widened
    bool SetVisibleExtent(const GMP::EnvelopeC&, bool fitToScreen);

    // Of all layers that do not ignore their extent
    bool GetFullExtent(GMP::EnvelopeC&) const;

    // What can be seen: layers read nothing outside it. False: there is no bound
    bool GetFilterExtent(GMP::EnvelopeC&) const;

    GMP::RefCountPtrC<GMP::SpatialReferenceC> GetSpatialReference() const { return m_poReference; }
    void SetSpatialReference(const GMP::RefCountPtrC<GMP::SpatialReferenceC>& reference) { m_poReference = reference; }

    // The map's; layers find the selection there. Null until set
    MapModelC* GetModel() const { return m_poModel; }
    void SetModel(MapModelC* model) { m_poModel = model; }

    // From the lowest
    unsigned short GetLayerCount() const { return static_cast<unsigned short>(m_oLayers.size()); }
    GMP::RefCountPtrC<LayerC> GetLayer(unsigned short index) const;

    // On top of the others; false: null, or in a map already. It takes the view's reference
    bool AddLayer(const GMP::RefCountPtrC<LayerC>&);
    bool RemoveLayer(const GMP::RefCountPtrC<LayerC>&);

    // The next tap turns the telescope
    bool GetPositioningState() const { return m_bPositioning; }
    void SetPositioningState(bool positioning) { m_bPositioning = positioning; }

    // 0 off, 1 first corner, 2 second corner of a zoom window
    short GetWindowingState() const { return m_nWindowing; }
    void SetWindowingState(short state) { m_nWindowing = state; }

    // Metres
    double GetScaleBarValue() const;

    // Above 1: nearer
    void Zoom(double factor);

    // Moves what is seen, in pixels
    void Pan(double right, double down);
    void Center(double x, double y);

    // Of the map on the screen
    void SetSize(short width, short height);
    short GetWidth() const { return m_nWidth; }
    short GetHeight() const { return m_nHeight; }

    // Only while a layer is drawn
    MapPainterC& GetPainter() { return *m_poPainter; }

    // Draws the layers that move, or the others
    void DrawLayers(PictureT&, bool moving);
    bool TakeChanged();

private:
    void Place();

    ScreenDisplayC m_oDisplay;
    std::vector<GMP::RefCountPtrC<LayerC>> m_oLayers;
    unsigned short m_unLastId = 0;
    GMP::EnvelopeC m_oExtent;
    bool m_bFit = true;
    GMP::RefCountPtrC<GMP::SpatialReferenceC> m_poReference;
    bool m_bPositioning = false;
    short m_nWindowing = 0;
    short m_nWidth = 320;
    short m_nHeight = 166;
    MapPainterC* m_poPainter = nullptr;
    MapModelC* m_poModel = nullptr;
};

class MapModelC : public ModelC {
public:
    void SetFocusPos(const GMP::Point3DC& position) { m_oFocus = position; }
    const GMP::Point3DC& GetFocusPos() const { return m_oFocus; }

private:
    GMP::Point3DC m_oFocus;
};

// The screen with a map. Arrow keys and the pen move it, F4 and F5 zoom, SHIFT F3 fits, ENTER or a tap selects.
class MapDialogC : public GeneralDialogC, public ModelHandlerC {
public:
    MapDialogC();
    ~MapDialogC() override;

    MapViewC* GetMapView() { return &m_oView; }

    // Everything, when the current handler has returned
    virtual void Draw();

    // Only what moved since the last drawing; 0 = done
    GMP::ResultT RedrawChanges();

    // GetFitExtent, widened by 5 %
    virtual void Fit();

    // Small pictures at the right edge that are tapped
    bool CheckTouchIconClicked(const PointT&) const;

    void OnShow() override;

protected:
    // A tap, or ENTER at the centre; in pixels of the map
    virtual void OnMapTapped(const PointT&) {}

    // Icon 1 zoom window, 2 fit, 3 station. An empty action removes it
    void SetTouchIcon(short place, short icon, std::function<void()> action);

    // The next two taps are the corners of what is to be seen; once more: they are not
    void SwitchZoomWindow();

    // False: there is nothing to show. Base: GetFullExtent
    virtual bool GetFitExtent(GMP::EnvelopeC&);

    void Layout() override;

private:
    // Has the focus, and gets keys and pen
    class SurfaceC;

    struct TouchIconT {
        short icon = 0;
        std::function<void()> action;
    };
    RectT GetTouchIconPlace(short place) const;
    void ReadLayers();
    void DrawPicture();
    void OnTap(const PointT&);
    void OnWindowCorner(const PointT&);

    MapViewC m_oView;
    std::vector<TouchIconT> m_oTouchIcons;

    // All but what moves, and with it
    std::unique_ptr<PictureT> m_poGround;
    std::unique_ptr<PictureT> m_poPicture;
    bool m_bDrawGround = true;
    bool m_bDrawMoving = true;

    // The layers are read one after the other, and the picture stays as it was.
    bool m_bReading = false;

    // The first corner of a zoom window
    PointT m_oCorner{};

    std::unique_ptr<SurfaceC> m_poSurface;
};
using MapDialogBaseC = MapDialogC;
} // namespace GUI
