#pragma once

#include "Screenkit/Dialog.h"
#include "Screenkit/Geometry.h"
#include "Screenkit/Model.h"
#include "Shapecalc/Geometry.h"
#include "Toolbox/RefCounter.h"

namespace GMP {
class EnvelopeC;
class Point3DC;
class SpatialReferenceC;
} // namespace GMP
namespace GUI {
class DisplayTransformationC;
class LayerC;
class MapDialogC;
class MapModelC;
class MapViewC;
class ScreenDisplayC;
} // namespace GUI

namespace GUI {
class DisplayTransformationC {
public:
    // Pixels; map plane; coordinates of the data
    enum SpaceT { Device = 1, Map = 2, World = 3 };

    GMP::ResultT TransformCoords(const GMP::Point3DC& in, GMP::Point3DC& out, SpaceT from, SpaceT to) const;
    GMP::ResultT DevicePtToMapPt(const GMP::Point3DC& pixel, GMP::Point3DC& out, bool toWorld = true) const;

    // Follows the south azimuth format until set
    void SetRotateMap180Deg(bool);
};
class ScreenDisplayC {
public:
    DisplayTransformationC* GetDisplayTransformation();
};

class LayerC : public GMP::RefCountC {
public:
    unsigned short GetId() const;
    void SetVisible(bool);
    bool IsVisible() const;
    void SetSelectable(bool);
    bool IsSelectable() const;

    // Does not count when the view is fitted
    void IgnoreExtent(bool);

    void SetSymbolColor(ColorT);
    void SetTextColor(ColorT);
    void SetInvTextColor(ColorT);

    // 0 full, 1 small
    void SetIconType(short);

    void SetSpatialReference(const GMP::RefCountPtrC<GMP::SpatialReferenceC>&);

    // False and empty without data; incomplete: reading was broken off
    virtual bool GetExtent(GMP::EnvelopeC&, bool& incomplete) const;

    virtual void Draw(class MapViewC&) = 0;
};

class MapViewC {
public:
    ScreenDisplayC* GetScreenDisplay();
    bool GetVisibleExtent(GMP::EnvelopeC&) const;

    // True: widened to the screen's proportions
    bool SetVisibleExtent(const GMP::EnvelopeC&, bool fitToScreen);

    // Of all layers that do not ignore their extent
    bool GetFullExtent(GMP::EnvelopeC&) const;

    // Layers read nothing outside it
    void SetFilterExtent(const GMP::EnvelopeC&);

    bool GetFilterExtent(GMP::EnvelopeC&) const;
    GMP::RefCountPtrC<GMP::SpatialReferenceC> GetSpatialReference() const;
    void SetSpatialReference(const GMP::RefCountPtrC<GMP::SpatialReferenceC>&);
    unsigned short GetLayerCount() const;
    GMP::RefCountPtrC<LayerC> GetLayer(unsigned short index) const;

    // The next tap turns the telescope
    bool GetPositioningState() const;

    // 0 off, 1 first corner, 2 second corner of a zoom window
    short GetWindowingState() const;

    // Metres
    double GetScaleBarValue() const;
};

class MapModelC : public ModelC {
public:
    void SetFocusPos(const GMP::Point3DC&);
    const GMP::Point3DC& GetFocusPos() const;
};

// The screen with a map
class MapDialogC : public GeneralDialogC, public ModelHandlerC {
public:
    MapViewC* GetMapView();

    // Everything
    virtual void Draw();

    // Only what moved since the last drawing; 0 = done
    GMP::ResultT RedrawChanges();

    // GetFullExtent, widened by 5 %
    virtual void Fit();

    bool CheckTouchIconClicked(const PointT&) const;
};
using MapDialogBaseC = MapDialogC;
} // namespace GUI
