#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

namespace GUI {
class BaseDialogC;
}

namespace ABL {
// "CTRL", "MEAS", …
StringC GetClassText(long coordinateClass);

// What lists show of a point; inside a transaction
StringC GetCodeText(const ODM::DbTechnicalPointRefC&);
StringC GetQualityText(const ODM::DbTechnicalPointRefC&);

// Nothing was typed, or the user agrees to lose it
bool MayLoseInput(const GUI::BaseDialogC&);
} // namespace ABL
