#pragma once

#include "Common/RCL/Dtm.h"
#include "Common/Veltrak/Design/CrossSection.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Screenkit/Drawing/Draw.h"
#include "Shapecalc/Envelope.h"

namespace VK {
enum class PanDirectionT { Up, Down, Left, Right };

// Draws a cross section, or plan or profile of the task's road, with the design point and the reflector, called the
// pole. It follows the road settings and the active set-out model. World coordinates are offset and height, east and
// north, or distance and height; pixels count from its own top left corner.
class PlotDrawCtrlC : public GUI::SelectableDrawCtrlC {
public:
    PlotDrawCtrlC();

    // For screens that pick in a cross section: no pole, and no other plot, whatever the settings say
    void ShowSectionOnly();

    PlotT GetPlotType() const { return m_ePlotType; }
    void SetPlotType(PlotT);
    void SetPoleShown(bool shown) { m_bPoleShown = shown; }

    const GMP::RefCountPtrC<CrossSectionC>& GetCrossSection() const { return m_poSection; }
    void SetCrossSection(const GMP::RefCountPtrC<CrossSectionC>& section) { m_poSection = section; }

    // The cross section as seen against the chainage
    void SetDrawReversed(bool reversed) { m_bReversed = reversed; }

    // These change the view; Draw shows it.
    void Fit();
    void Zoom(double factor);
    void Pan(PanDirectionT);
    void Center(const RCL::DoubleC& x, const RCL::DoubleC& y);

    // The arrows pan; the sign and the point zoom about the place, or about the middle if that is empty. Draws.
    // False: another key
    bool MoveByKey(wchar_t key, const GMP::VertexC& place);

    // Fits first, unless it has a view.
    void Draw() override;

    // In the world; empty without a measured point
    virtual GMP::VertexC GetPolePosition() const;

    // NaN without a view
    double GetWorldX(double pixel) const;
    double GetWorldY(double pixel) const;
    double ScreenX(double x) const;
    double ScreenY(double y) const;

protected:
    virtual void DrawSection();
    virtual void DrawPole();
    virtual void OnSetoutModelChanged(unsigned short event, unsigned long data);
    virtual void OnRoadConfigModelChanged(unsigned short event, unsigned long data);

    // Turns a chainage of the task into one of the centreline. False: it cannot.
    virtual bool GetChainageAlongCentreline(RCL::ChainageC&) const;

    bool IsDrawReversed() const { return m_bReversed && m_ePlotType == PlotT::CrossSection; }
    double GetVerticalExg() const;

    // How far chords may lie from a curve, if that is less than half a pixel; 5 cm at first
    void SetAccuracyForDrawingArcs(double metres) { m_dArcAccuracy = metres; }

    // In the world. What has no value is not drawn.
    void DrawLine(const GMP::VertexC& from, const GMP::VertexC& to, GUI::ColorT = {}, short width = 1,
                  bool isXor = false);
    void DrawSegment(const GMP::SegmentC&, short width, unsigned char colour);
    void DrawPolyline(const GMP::PolycurveC&, short width, unsigned char colour);
    void DrawNode(const RCL::SectionC::NodeT&);
    void DrawEdge(const RCL::SectionC::EdgeT&, bool isAdditional);

private:
    // The pole with its lines to the road, which drawing again takes away
    struct PoleT {
        GMP::VertexC foot;
        std::vector<GMP::VertexC> guides;
    };

    GMP::EnvelopeC GetExtent() const;
    GMP::VertexC GetDesignPosition() const;
    GMP::VertexC GetOnProfile(long chainageId, long heightId) const;
    std::optional<GUI::PointT> ToPixel(const GMP::VertexC&) const;
    bool IsInView(const GMP::EnvelopeC&) const;
    double GetStepLength(const GMP::SegmentC&) const;
    void DrawPlan();
    void DrawDTM();
    void DrawSetoutPoint();
    void DrawPoleBitmap(const GMP::VertexC& foot, bool isXor);
    void FlipPole();

    PlotT m_ePlotType = PlotT::CrossSection;
    PoleGraphicT m_ePoleGraphic = PoleGraphicT::Symbol;
    VerticalExaggerationT m_eExaggeration = VerticalExaggerationT::Two;
    bool m_bSectionOnly = false;
    bool m_bPoleShown = true;
    bool m_bReversed = false;
    double m_dArcAccuracy = 0.05;
    GMP::RefCountPtrC<CrossSectionC> m_poSection;

    // Pixels per metre across; NaN: no view
    double m_dScale = GMP::GetQuietNAN4Double();
    GMP::VertexC m_oCentre;

    PoleT m_oDrawnPole;
    GMP::VertexC m_oDrawnDesignPoint;
    OBS::ObserverC m_oSettingsObserver{&PlotDrawCtrlC::OnRoadConfigModelChanged, this};
    OBS::ObserverC m_oValuesObserver{&PlotDrawCtrlC::OnSetoutModelChanged, this};
};

// The length of an arc, or the width of a vertical parabola, whose chord stays within the tolerance; 0: there is none
double GetArcStepLength(double radius, double tolerance);
double GetSpiralStepLength(double tolerance, double length, double gradeIn, double gradeOut);
} // namespace VK
