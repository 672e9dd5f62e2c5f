#include "Screenkit/Controls/Azimuth.h"

#include "Screenkit/Controls/EditUnits.h"

namespace GUI {
StringC AzimuthText(double azimuth, bool withUnit)
{
    struct TextOnlyC : EditBearingCtrlC {
        using EditBearingCtrlC::Format;
    };
    return TextOnlyC().Format(azimuth, withUnit);
}
} // namespace GUI
