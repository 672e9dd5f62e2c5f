#include "Screenkit/Icons.h"

#include "Screenkit/Canvas.h"

namespace GUI {

void PaintIcon(CanvasC& oCanvas, const RectT& oPlace, short, unsigned short)
{
    oCanvas.Frame(oPlace, Theme::RULE);
}
} // namespace GUI
