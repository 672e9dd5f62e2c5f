#pragma once

#include "Screenkit/Draw.h"

namespace ABL {
class BullsEyeDrawCtrlC;
}

namespace ABL {
// Design point in the centre, the reflector at its offset
class BullsEyeDrawCtrlC : public GUI::DrawCtrlC {
public:
    // False: rings only
    void SetValid(bool);
    bool IsValid() const;

    // Metres, x right, y up
    void SetPointDistances(double x, double y);

    double GetPointDistX() const;
    double GetPointDistY() const;

    // Clockwise from up
    void SetOrientationAngle(double);
    double GetOrientationAngle() const;

    void SetArrowAngle(double);
    double GetArrowAngle() const;
    void SetOriLine(double offset, double angle);
    void SetOriArc(double offset, double tangentAngle, double radius);
    void ShowOriLine(bool);
    bool ShowOriLine() const;
    void ShowOriArc(bool);
    bool ShowOriArc() const;
    short GetCenterX() const;
    short GetCenterY() const;

    // Pixels of the outer ring's radius
    short GetScaleLen() const;

    // Metres that the outer ring stands for
    double GetScaleFactor() const;

    // 0 to 8, from the distance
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
};
} // namespace ABL
