#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Resources.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Lines.h"

namespace WBL {
namespace {
// Controller 104: a horizontal distance that cannot be measured is typed in.
class DistInputPanelControllerC : public GUI::ControllerC {
public:
    DistInputPanelControllerC()
    {
        auto dialog = std::make_unique<GUI::StandardDialogC>();
        dialog->SetTitleTok(TXT::EnterHorizontalDistance);
        dialog->SetHelpTok(TXT::NoHelpAvailable);
        for (int i = 0; i < 3; ++i)
            dialog->InsertEmptyLine();
        m_poDistance = GUI::AddLine(*dialog, {.id = 1,
                                              .kind = GUI::ComboLineCtrlC::IC_Distance,
                                              .label = TXT::HorizDist,
                                              .min = 0.001,
                                              .emptyAllowed = true,
                                              .startsEmpty = true});
        AddDialog(0, std::move(dialog), true);
        SetFunctionKey(F1, TXT::SET, [this] { Set(); });
        SetFunctionKey(SHF6, TXT::QUIT, [this] { Close(EC_KEY_QUIT); });
    }

private:
    void Set()
    {
        if (m_poDistance->IsEmpty()) {
            ABL::ShowMessage(MSG::InputMissing, RSC::LoadTxt(0, TXT::HorizDist));
            return;
        }
        WPI::Sensor()->SetHorizontalDistance(m_poDistance->GetValueStd());
        Close(EC_KEY_CONT);
    }

    GUI::ComboLineCtrlC* m_poDistance;
};
const ABL::ControllerFactoryC<DistInputPanelControllerC, CTR::DistanceInput> s_oDistanceInput;
} // namespace
} // namespace WBL
