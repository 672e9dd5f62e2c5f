#include "Screenkit/OpenMessages.h"

#include "Screenkit/MessageDialog.h"
#include "Screenkit/Screen.h"

namespace GUI {
void AbortOpenMessages()
{
    for (auto* poDialog : std::vector<BaseDialogC*>(ScreenC::Instance().GetMessages()))
        if (auto* poMessage = dynamic_cast<MessageDialogC*>(poDialog))
            poMessage->AbortExecute();
}
} // namespace GUI
