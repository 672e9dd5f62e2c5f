#pragma once

#include "Appframe/Map/BullsEyeDrawCtrl.h"

namespace WBL {
class BullsEyeDrawCtrlC;
}

namespace WBL {
// Set-out graphic with reflector; values through the base
class BullsEyeDrawCtrlC : public ABL::BullsEyeDrawCtrlC {
public:
    enum OrientationT {
        OR_FromStation = 0,
        OR_ToStation = 1,
        OR_South = 2,
        OR_North = 3,
        OR_Sun = 4,
        OR_Point = 5,
        OR_Line = 6,
        OR_Arc = 7,
        OR_Arrow = 8
    };

    // North
    BullsEyeDrawCtrlC();

    virtual void SetOrientation(OrientationT);
    void Draw() override;

protected:
    virtual void DrawReflector();
    virtual void DrawStationSymbol(bool above);

private:
    void DrawOrientation();

    OrientationT m_eOrientation = OR_North;
};
} // namespace WBL
