#pragma once

#include "Screenkit/Geometry.h"

namespace GUI {
class CanvasC;

// The picture of a status icon by its number and code, see DesktopC::IconStatusSet
void PaintIcon(CanvasC&, const RectT&, short sIcon, unsigned short unCode);
} // namespace GUI
