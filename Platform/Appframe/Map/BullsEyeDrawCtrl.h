#pragma once

#include "Screenkit/Drawing/Draw.h"

namespace ABL {
// Design point in the centre, the reflector at its offset. Setters keep the value; Draw shows it.
class BullsEyeDrawCtrlC : public GUI::DrawCtrlC {
public:
    // False: rings only
    void SetValid(bool valid) { m_bValid = valid; }
    bool IsValid() const { return m_bValid; }

    // From the design point to the reflector; metres, x right, y up
    void SetPointDistances(double x, double y);
    double GetPointDistX() const { return m_dX; }
    double GetPointDistY() const { return m_dY; }

    // Clockwise from up
    void SetOrientationAngle(double angle) { m_dOrientation = angle; }
    void SetArrowAngle(double angle) { m_dArrow = angle; }

    // A reference line or arc that passes the design point at that distance to its right, and runs in that direction
    void SetOriLine(double offset, double angle);
    void SetOriArc(double offset, double tangentAngle, double radius);
    void ShowOriLine(bool show) { m_bShowLine = show; }
    bool ShowOriLine() const { return m_bShowLine; }
    void ShowOriArc(bool show) { m_bShowArc = show; }
    bool ShowOriArc() const { return m_bShowArc; }

    short GetCenterX() const { return static_cast<short>(GetWidth() / 2); }
    short GetCenterY() const { return static_cast<short>(GetHeight() / 2); }

    // Pixels of the outer ring's radius
    short GetScaleLen() const;

    // Metres that the outer ring stands for
    double GetScaleFactor() const;

    // 0 to 7: 0.5, 1, 2, 5, 10, 50, 100, 500 m, the smallest that holds the reflector; 8: farther
    short GetScaleFactorType() const;

    // Clears the area; the figures are the derived class's
    void Draw() override;

protected:
    virtual void DrawScale();
    virtual void DrawBullsEye();
    virtual void DrawBullsEyeDashes();
    virtual void DrawDesignPoint();
    virtual void DrawOriLine();
    virtual void DrawOriArc();
    virtual void DrawCompass();
    virtual void DrawNorthSymbol(bool up);
    virtual void DrawSunSymbol();
    virtual void DrawOriPointSymbol();
    virtual void DrawArrow();

private:
    // From the centre, clockwise from up
    GUI::PointT At(double radius, double angle) const;

    // A curve in metres, right and up of the design point; what leaves the rings is left out
    void DrawCurve(const std::function<std::pair<double, double>(double along)>&);

    bool m_bValid = false;
    double m_dX = 0;
    double m_dY = 0;
    double m_dOrientation = 0;
    double m_dArrow = 0;
    bool m_bShowLine = false;
    bool m_bShowArc = false;
    double m_dLineOffset = 0;
    double m_dLineAngle = 0;
    double m_dArcOffset = 0;
    double m_dArcAngle = 0;
    double m_dArcRadius = 0;
};
} // namespace ABL
