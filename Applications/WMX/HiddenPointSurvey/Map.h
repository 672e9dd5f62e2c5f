#pragma once

#include "Appframe/Map/MapDrawing.h"

namespace THP {
class THPModelC;

// The reflectors measured so far with their ids, the rod between them and, when all are there, the hidden point. The
// job's points stand back in grey.
void DrawHiddenPointGraphics(ABL::MapDialogC&, const THPModelC&);
} // namespace THP
