#pragma once

#include "Baselink/Config.h"

namespace NCF {
class OffsetConfigC;
class PowerConfigC;
class PrismSearchConfigC;
struct BeepsConfigC;
} // namespace NCF

namespace NCF {
// 2211
struct BeepsConfigC : CCF::UserConfigC<BeepsConfigC> {
    unsigned long m_ulWarningBeeps = 2, m_ulKeyBeeps = 2, m_ulSectorBeep = 0;
    double m_dSectorAngle = 1.5707963267948966;
};

// 2212
class PowerConfigC : public CCF::UserConfigC<PowerConfigC> {
public:
    enum PowerDownModeT { PD_TurnOff = 0, PD_Sleep = 1, PD_RemainOn = 2 };
    enum PowerSourceModeT { PS_Internal = 0, PS_External = 1 };
    PowerDownModeT getPowerDownMode() const;
    void setPowerDownMode(PowerDownModeT);
    PowerSourceModeT getPowerSourceMode() const;
    void setPowerSourceMode(PowerSourceModeT);

    // 10
    unsigned short getPowerDownTime() const;
    void setPowerDownTime(unsigned short unMinutes);

    // 5
    unsigned short getGpsModePowerOffDelay() const;
    void setGpsModePowerOffDelay(unsigned short unMinutes);

    bool getPowerDownWithConfirmation() const;
    void setPowerDownWithConfirmation(bool);
    bool isGpsModePowerOffEnabled() const;
    void enableGpsModePowerOff(bool);
    bool getSwitchKBXComDevicePortViaZA() const;
    void setSwitchKBXComDevicePortViaZA(bool);
};

// 2216
class PrismSearchConfigC : public CCF::UserConfigC<PrismSearchConfigC> {
public:
    enum SearchKindT { SK_None = 0, SK_Qtk = 1, SK_Zenscan = 2, SK_LastPoint = 3 };
    SearchKindT GetLossOfLockSearchKind() const;
    void SetLossOfLockSearchKind(SearchKindT);
    unsigned char GetLossOfLockPredictionDuration() const;
    void SetLossOfLockPredictionDuration(unsigned char);
    bool GetWorkingAreaMode() const;
    void SetWorkingAreaMode(bool);
    double GetSearchWindowRangeHz() const;
    void SetSearchWindowRangeHz(double);
    double GetSearchWindowRangeV() const;
    void SetSearchWindowRangeV(double);
    double GetWorkingAreaCenterHz() const;
    void SetWorkingAreaCenterHz(double);
    double GetWorkingAreaCenterV() const;
    void SetWorkingAreaCenterV(double);
    double GetWorkingAreaRangeHz() const;
    void SetWorkingAreaRangeHz(double);
    double GetWorkingAreaRangeV() const;
    void SetWorkingAreaRangeV(double);
    double GetWorkingAreaDistMin() const;
    void SetWorkingAreaDistMin(double);
    double GetWorkingAreaDistMax() const;
    void SetWorkingAreaDistMax(double);

    // On: keeps the search window and sets it to 0; off: brings it back
    void showTargetView(bool bOn);
};

// 2217
class OffsetConfigC : public CCF::UserConfigC<OffsetConfigC> {
public:
    double GetOffsetRight() const;
    void SetOffsetRight(double);
    double GetOffsetUp() const;
    void SetOffsetUp(double);
    double GetOffsetLength() const;
    void SetOffsetLength(double);
    long GetOffsetMode() const;
    void SetOffsetMode(long);

    // Mode 1: three zeros, activated
    bool isZero() const;
    void onRecord();
};
} // namespace NCF
