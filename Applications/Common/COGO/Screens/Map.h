#pragma once

#include "Appframe/Map/MapController.h"
#include "Applications/Common/COGO/Geometry/Boundary.h"
#include "Applications/Common/COGO/Geometry/Segments.h"
#include "Applications/Common/COGO/Screens/Fields.h"
#include "Applications/Common/COGO/Shell/Model.h"

namespace COG {
// What a function draws its construction with. Positions without a place on the map are left out.
class DrawingC {
public:
    enum StyleT { Plain, Arrow, Dashed, DashedArrow, Dotted };

    // What is drawn on the second layer does not count when the view is fitted.
    DrawingC(ABL::GraphicsLayerC& layer, ABL::GraphicsLayerC& unbounded) : m_oLayer(layer), m_oUnbounded(unbounded) {}

    // A point of the job that the construction stands on
    void Given(const PointRefT&);

    void Mark(const PositionC&);
    void NewPoint(const PositionC&, unsigned short label = T::NewPointLabel);
    void NewPoint(const PositionC&, const StringC& label);
    void Rover(const PositionC&);
    void Line(const PositionC& from, const PositionC& to, StyleT = Plain);

    // Dashed, beyond the edge of the map
    void Ray(const PositionC& from, double azimuth);

    void Arc(const PositionC& from, const PositionC& to, const PositionC& centre, bool clockwise, StyleT = Plain);
    void Circle(const PositionC& centre, double radius);
    void Curve(const CurveT&);
    void Radii(const ArcT&);
    void Outline(const BoundaryT&);

    // The perpendicular, and the curve's extension when the foot lies beyond an end
    void Foot(const CurveT&, const FootT&);

    const std::vector<unsigned long>& GetGivenIds() const { return m_aulGiven; }

private:
    void Icon(const PositionC&, unsigned short bitmap, short hotSpot = GUI::PointSymbolIconC::Centre);

    ABL::GraphicsLayerC& m_oLayer;
    ABL::GraphicsLayerC& m_oUnbounded;
    std::vector<unsigned long> m_aulGiven;
};

using DrawT = std::function<void(DrawingC&)>;

// A page with a map that is fitted to a drawing. A FaultT ends the drawing where it is.
class COGOMapViewControllerC : public ABL::MapControllerC {
public:
    void Redraw();

protected:
    explicit COGOMapViewControllerC(DrawT, ODM::DbDatabaseC* job = nullptr);

    void OnTabActivated() override;
    void FitResults();

    // FIT shows the job, FIT R the drawing.
    void OnMapSHF3Pressed() override;
    void OnMapSHF4Pressed() override { FitResults(); }
    void RefreshApplicationData() override;
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;
    virtual void OnDrawn(const DrawingC&) {}

private:
    const DrawT m_fnDraw;
    const GMP::RefCountPtrC<ABL::GraphicsLayerC> m_poUnbounded;
    bool m_bFitsDrawing = true;
};

// The plot of a result: the points that it stands on are black, the rest of the job is grey.
class PlotControllerC : public COGOMapViewControllerC {
public:
    explicit PlotControllerC(DrawT, ODM::DbDatabaseC* job = GetJob());

private:
    void OnDrawn(const DrawingC&) override;

    const GMP::RefCountPtrC<ABL::SurveyPointLayerC> m_poGiven;
};

// The map beside an input page: the points picked on it fill the page's point fields in turn.
class InputMapControllerC : public COGOMapViewControllerC {
public:
    // The last function hears of every point picked or edited.
    InputMapControllerC(FieldPageC&, DrawT, std::function<void()> onChanged);

    // Waits for the point that belongs to the page's focus, and fits the view.
    void Begin();

    // Picks go on filling the same field.
    void StayOnField() { m_bAdvances = false; }

private:
    void OnTabActivated() override;
    void OnEventArrived(unsigned short event, unsigned long datum) override;
    void OnMapF3Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

    long FindPointOfFocus() const;
    long FindNextPoint() const;
    void Prompt();
    void Select(const PointRefT&);

    FieldPageC& m_oPage;
    const std::function<void()> m_fnOnChanged;
    bool m_bAdvances = true;
    long m_lField = NO_FIELD;
    PointRefT m_oSelected;
};
} // namespace COG
