#include "Screenkit/Controls/VerticalAngle.h"

#include "Screenkit/Controls/EditUnits.h"

namespace GUI {
StringC VerticalAngleText(double zenith, bool withUnit)
{
    struct TextOnlyC : EditAngleVCtrlC {
        using EditAngleVCtrlC::Format;
    };
    return TextOnlyC().Format(zenith, withUnit);
}
} // namespace GUI
