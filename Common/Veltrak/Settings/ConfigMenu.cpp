#include "Common/Veltrak/Settings/ConfigMenu.h"

#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/SystemState.h"
#include "Common/Veltrak/Settings/Choices.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/PanelInfo.h"
#include "Common/Veltrak/Shell/Screens.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Screenkit/MenuDialog.h"

namespace VK {
namespace {
class ConfigMenuDlgC : public GUI::MenuDialogC {
public:
    ConfigMenuDlgC()
    {
        SetPanel(*this, PANEL_ConfigMenu);
        AddItemTok(T::ProjectSettings, APPL_Road, CTL_ProjectConfig);
        for (const auto& config : Configs().GetConfigs()) {
            for (const MenuItemT& item : config->GetConfigMenuConfig())
                AddItemTok(item.token, item.applId, static_cast<unsigned short>(item.id));
        }
        m_oState.LoadLastSelected();
    }

private:
    void OnSelectionDone() override
    {
        GUI::Open(*GetOwner(), GetSelected(), ABL::ControllerFactoryContainerC::CreateController(GetSelected()));
    }

    void OnDialogClosed(long) override { m_oState.StoreLastSelected(); }

    ABL::MenuStateC m_oState{this, APPL_Road, 0};
};

// A line has the check type as its id.
struct MethodT {
    unsigned short label;
    long check, stake;
};

constexpr MethodT METHODS[] = {{T::UseStringline, ST_CheckStringline, ST_StakeStringline},
                               {T::UseIndivLine, ST_CheckIndivStringline, ST_StakeIndivStringline},
                               {T::UseXSlope, ST_CheckXSlope, ST_StakeXSlope},
                               {T::UseManualSlope, ST_CheckManualSlope, ST_StakeManualSlope},
                               {T::UseSlope, ST_CheckSlope, ST_StakeSlope},
                               {T::UseCrown, ST_CheckCrown, ST_StakeCrown},
                               {T::UseLayer, ST_CheckLayer, ST_StakeLayer},
                               {T::UseDtm, ST_CheckDtm, ST_None}};
} // namespace

ConfigMenuControllerC::ConfigMenuControllerC()
{
    SetTxtApplicationId(APPL_Road);
    AddDialog(CTL_ConfigMenu, std::make_unique<ConfigMenuDlgC>(), true);
}

void ConfigMenuControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    Close(code);
}

MethodsConfigControllerC::MethodsConfigControllerC()
{
    auto* const dialog = AddDialog(PANEL_Methods, std::make_unique<GUI::StandardDialogC>(), true);
    SetPanel(*dialog, PANEL_Methods);
    const auto available = LoadSetoutMethodsConfig();
    for (const MethodT& method : METHODS) {
        L* const line = AddLine(*dialog, {.id = method.check,
                                          .kind = L::IC_ComboBox,
                                          .label = method.label,
                                          .choices = {{T::MethodOff, false}, {T::MethodOn, true}}});
        line->SetSelectedId(available.contains(method.check));
    }
    SetFunctionKey(F1, TXT::CONT, [this, dialog] { Store(*dialog); });
}

void MethodsConfigControllerC::Store(const GUI::StandardDialogC& dialog)
{
    std::set<long> available;
    for (const MethodT& method : METHODS) {
        if (GetLine(dialog, method.check)->GetSelectedId())
            available.insert({method.check, method.stake});
    }
    if (available.empty())
        ABL::ShowMessage(M::NoMethodLeft);
    else if (ABL::TellIfNotStored(StoreSetoutMethodsConfig(available)))
        Close(EC_KEY_CONT);
}
} // namespace VK
