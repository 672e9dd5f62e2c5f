#pragma once

#include "Common/RCL/Double.h"
#include "Screenkit/Controls/ComboLine.h"

namespace VK {
class SetoutModelC;

// A line that shows one value of the active set-out model, and follows it and the settings
class RoadComboLineC : public GUI::ExtendedComboLineCtrlC {
public:
    // Ground: a length in plan, which the road scale changes. Height: any other length. Integer: counted from 1.
    enum class KindT {
        Ground,
        Height,
        Chainage,
        Number,
        Azimuth,
        Angle,
        XSlope,
        Slope,
        Text,
        Element,
        Integer,
        Fraction
    };

    // What is not below the limit is not shown.
    RoadComboLineC(KindT, long valueId, const GUI::TextT& caption, double limit = 1e10);

    // Makes it an entry line. `take` gets what was typed as a grid value; no value: it was emptied. While a point is
    // being measured, it gets that for the next one.
    void AllowEntry(double range, std::function<void(const RCL::DoubleC&)> take);

    // For an arrow behind the value; before the line is added
    void KeepRoomForArrow() { m_bArrowRoom = true; }

    void Load() override;
    void Store() override;

protected:
    static SetoutModelC& GetValues();
    short GetSignWidth() const override { return m_bArrowRoom ? ExtendedComboLineCtrlC::GetSignWidth() : 0; }
    void SetKind(KindT);
    void ShowValue(const RCL::DoubleC& grid);

    // Behind the value that is shown, unless that is empty or reads zero
    void ShowArrow(const StringC& arrow);

private:
    KindT m_eKind;
    bool m_bArrowRoom = false;
    const long m_lValueId;
    const double m_dLimit;
    std::function<void(const RCL::DoubleC&)> m_fnTake;
    OBS::MultipleObserverC m_oObserver{&RoadComboLineC::Load, this};
};

// The lines of the stake page that tell how to move. Which value each shows, and its caption and arrow, follow stake
// mode, guidance and orientation.
class DeltaLineC : public RoadComboLineC {
public:
    // A crown has a height for either side.
    enum class WhichT { First, Second, Height, RightHeight };

    explicit DeltaLineC(WhichT);
    void Load() override;

private:
    const WhichT m_eWhich;
};

// The line of a value of the road; null: it has none
std::unique_ptr<RoadComboLineC> CreateRoadLine(long valueId);
} // namespace VK
