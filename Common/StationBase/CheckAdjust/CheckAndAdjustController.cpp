#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/Properties.h"
#include "Baselink/SensorTypeProperties.h"
#include "Common/StationBase/CheckAdjust/Model.h"
#include "Common/StationBase/CheckAdjust/ProcedureController.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/MenuDialog.h"

namespace WBL {
namespace {
// The hint, then the menu, to which every procedure returns
class CheckAndAdjustControllerC : public GUI::ControllerC {
public:
    CheckAndAdjustControllerC()
    {
        SetModel(new CheckAndAdjustModelC);
        auto* const menu = AddDialog(MD_Menu, std::make_unique<GUI::MenuDialogC>(), true);
        menu->SetCaptionTok(TXT::TOOLS);
        menu->SetTitleTok(TXT::CheckAdjustMenu);
        menu->SetHelpTok(TXT::AdjustMenuHelp);
        menu->AddItemTok(HasTargetRecognition() ? TXT::CombinedLTICQTK : TXT::CombinedLTIC, 0, MI_Combined);
        menu->AddItemTok(TXT::TiltingAxisA, 0, MI_TiltAxis);
        menu->AddItemTok(TXT::CompensatorLT, 0, MI_Compensator);
        menu->AddItemTok(TXT::ViewCurrentValues, 0, MI_CurrentValues);
        menu->AddItemTok(TXT::EndCheckAdjust, 0, MI_End);
        menu->SetFunctionKey(F2, TXT::CONF, [this] {
            Open(std::make_unique<CheckAndAdjustConfigControllerC>(this, Model().GetConfigModel()));
        });
        m_oMenuObserver.Attach(menu->GetSubject());
    }

    void OnInitController() override { ABL::ShowMessage(MSG::Acclimatise); }

private:
    enum : long { MD_Menu = 0, MC_Chosen = 0 };
    enum ItemT : unsigned short { MI_Combined, MI_TiltAxis, MI_Compensator, MI_CurrentValues, MI_End };

    CheckAndAdjustModelC& Model() const { return *GetModelAs<CheckAndAdjustModelC>(); }

    void OnMenu(unsigned short event, unsigned long item)
    {
        if (event != GUI::NC_ON_SELECTION_DONE)
            return;
        switch (item) {
        case MI_Combined:
            return OpenProcedure(MODE_Combined);
        case MI_TiltAxis:
            return OpenProcedure(MODE_TiltAxis);
        case MI_Compensator:
            return OpenProcedure(MODE_Compensator);
        case MI_CurrentValues:
            return OpenCurrentValues();
        default:
            Close(EC_KEY_QUIT);
        }
    }

    void OpenProcedure(AdjustModeT mode) { Open(std::make_unique<CheckAndAdjustProcedureControllerC>(mode, Model())); }

    void OpenCurrentValues()
    {
        auto controller = std::make_unique<GUI::ControllerC>();
        controller->AddDialog(0, std::make_unique<CheckAndAdjustCurrentValuesDlgC>(), true);
        Open(std::move(controller));
    }

    // Made anew each time, so nothing of an earlier run is left in it.
    void Open(std::unique_ptr<GUI::ControllerC> controller)
    {
        DestroyController(MC_Chosen);
        AddController(MC_Chosen, std::move(controller));
        SetActiveController(MC_Chosen);
    }

    OBS::ObserverC m_oMenuObserver{&CheckAndAdjustControllerC::OnMenu, this};
};

// Not under an application program, and not from the controller of a remote total station
class CheckAndAdjustExecTesterC : public ABL::CnfSetMgmtExecTesterC {
public:
    bool CanExecute() const override
    {
        constexpr unsigned long TOTAL_STATION = 0;
        return CnfSetMgmtExecTesterC::CanExecute() &&
               !(CCF::HasProperty(CCF::PROP_REMOTE) && ABL::AppSystemInfoC::GetInstrumentType() == TOTAL_STATION);
    }
};

ABL::ControllerCommandFactoryC<CheckAndAdjustControllerC, CMD::CheckAndAdjust, ABL::CT_Controller, TXT::TOOLCheckAdjust,
                               TXT::CheckAdjust, 0, CheckAndAdjustExecTesterC>
    s_oCommand;
ABL::ControllerFactoryC<CheckAndAdjustControllerC, CTR::CheckAndAdjust> s_oController;
} // namespace
} // namespace WBL
