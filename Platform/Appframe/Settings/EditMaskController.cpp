#include "Appframe/Settings/EditMaskController.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Registry/Texts.h"

namespace ABL {
EditMaskControllerC::EditMaskControllerC(short maskNumber)
{
    AddDialog(0, std::make_unique<DisplayMaskEditDialogC>(maskNumber), true);
    SetFunctionKey(F1, {TXT::CONT});
}

void EditMaskControllerC::OnF1Pressed()
{
    if (GetDialog(0)->TakeInput())
        Close(EC_KEY_CONT);
}
} // namespace ABL
