#include "Appframe/Settings/ConfigSets.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Baselink/Files/Archive.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Screenkit/Controls/ComboLine.h"

namespace WBL {
namespace {
constexpr unsigned long KEY_KeyPanels = 1;

struct PanelT {
    unsigned long command;
    short controller;
    bool isKeyPanel = false;
};

// The screens of a configuration set, in the order in which editing walks through them
// clang-format off
constexpr PanelT Panels[] = {
    {CMD::ConfigSetInfo, CTR::ConfigSetInfo, true},
    {CMD::UnitsAndFormats, CTR::UnitsAndFormats},
    {CMD::DisplaySettings, CTR::DisplaySettings},
    {CMD::Coding, CTR::Coding, true},
    {CMD::IdTemplates, CTR::IdTemplates},
    {CMD::Corrections, CTR::Corrections, true},
    {CMD::EdmSettings, CTR::EdmSettings, true},
    {CMD::AutomaticSearch, CTR::AutomaticSearch},
    {CMD::SearchWindows, CTR::SearchWindows},
    {CMD::TargetCheck, CTR::TargetCheck},
    {CMD::Offsets, CTR::Offsets, true},
    {CMD::LightsAndBeeps, CTR::LightsAndBeeps},
    {CMD::PowerUpAndDown, CTR::PowerUpAndDown},
    {CMD::RealTimeMode, CTR::RealTimeMode},
    {CMD::RawLoggingOnPole, CTR::RawLoggingOnPole},
    {CMD::RawLoggingOnStation, CTR::RawLoggingOnStation},
    {CMD::OccupationOnPole, CTR::OccupationOnPole},
    {CMD::OccupationOnStation, CTR::OccupationOnStation},
    {CMD::SatelliteSettings, CTR::SatelliteSettings},
    {CMD::LocalTimeZone, CTR::LocalTimeZone},
    {CMD::QualityControl, CTR::QualityControl}};
// clang-format on
constexpr short NO_PANEL = -1;

// Passes over what the instrument does not have, and over the less important screens when the set says so.
class WmxConfigPanelFlowC : public ABL::ConfigPanelFlowC, public GUI::ModelHandlerC {
public:
    bool SetModel(GUI::ModelC* model) override
    {
        return (!model || dynamic_cast<ABL::ConfigSetModelC*>(model)) && ModelHandlerC::SetModel(model);
    }

    bool IsPanelHidden(short) const override { return false; }

    short GetFirstPanel() override
    {
        if (!GetModel())
            return NO_PANEL;
        ReadKeyPanelsOnly();
        m_nIndex = 0;
        return Panels[0].controller;
    }

    short GetNextPanel() override
    {
        if (GetModel() && m_nIndex == 0)
            ReadKeyPanelsOnly();
        return Walk(1);
    }

    short GetPreviousPanel() override { return Walk(-1); }

    unsigned short GetPanelMenuTok() const override
    {
        return ABL::CommandFactoryContainerC::GetMenuTok(Panels[m_nIndex].command);
    }

    std::unique_ptr<ConfigPanelFlowC> Clone() const override
    {
        auto copy = std::make_unique<WmxConfigPanelFlowC>();
        copy->SetModel(GetModel());
        return copy;
    }

private:
    // The set says on its first screen whether only the important ones follow.
    void ReadKeyPanelsOnly()
    {
        auto* const set = GetModelAs<ABL::ConfigSetModelC>();
        bool keyPanelsOnly = false;
        CPI::ConfigSetArchiveC archive(0, KEY_KeyPanels);
        if (archive.SetConfigSetProxy(set->GetConfigSetProxy()) && archive.Load())
            archive >> keyPanelsOnly;
        set->SetShowKeyPanelsOnly(keyPanelsOnly);
    }

    bool IsShown(const PanelT& panel) const
    {
        const auto* const factory = ABL::CommandFactoryContainerC::GetFactory(panel.command);
        return factory && factory->IsAvailable() &&
               (panel.isKeyPanel || !GetModelAs<ABL::ConfigSetModelC>()->IsShowKeyPanelsOnly());
    }

    short Walk(short step)
    {
        if (!GetModel())
            return NO_PANEL;
        for (m_nIndex += step; m_nIndex >= 0 && m_nIndex < std::ssize(Panels); m_nIndex += step) {
            if (IsShown(Panels[m_nIndex]))
                return Panels[m_nIndex].controller;
        }
        return NO_PANEL;
    }

    short m_nIndex = 0;
};

class WmxConfigManagementAppC : public ABL::ConfigManagementAppC {
public:
    WmxConfigManagementAppC() : ConfigManagementAppC(std::make_unique<WmxConfigPanelFlowC>()) {}

protected:
    void DestroyPanelControllers() override
    {
        for (const auto& panel : Panels)
            DestroyController(panel.controller);
    }
};

class WmxQuickAccessControllerC : public ABL::QuickAccessControllerC {
public:
    WmxQuickAccessControllerC() : QuickAccessControllerC(std::make_unique<WmxConfigPanelFlowC>()) {}
};

// Its list is the management of the sets.
class WmxConfigSetComboBoxCtrlC : public ABL::ConfigSetComboBoxCtrlC {
public:
    WmxConfigSetComboBoxCtrlC()
        : m_oSelection(&WmxConfigSetComboBoxCtrlC::OnSelection, this),
          m_oManagementClosed(&ConfigSetComboBoxCtrlC::OnConfigSetManagementClosed, this)
    {
        m_oSelection.Attach(GetSubject());
    }

private:
    void OnSelection(unsigned short event, unsigned long)
    {
        auto* const set = GetModelAs<ABL::ConfigSetModelC>();
        if (set && event == GUI::NC_ON_SELECTION_CHANGED)
            set->SetSelectedInfoConfig(GetSelectedStr());
        if (set && event == GUI::NC_ON_LIST_REQUESTED)
            OpenManagement(*set);
    }

    void OpenManagement(ABL::ConfigSetModelC& set)
    {
        set.SetSelectedInfoConfig(GetSelectedStr());
        auto management = std::make_unique<WmxConfigManagementAppC>();
        management->SetModel(&set);
        management->SetType(CMD::ConfigSetManagement);
        management->SetInComboBoxMode();
        m_oManagementClosed.Attach(management->GetOnApplicationClosedSubject());
        GUI::AppMgntC::SetActiveApp(std::move(management));
    }

    OBS::ObserverC m_oSelection;
    OBS::ObserverC m_oManagementClosed;
};

// "Config Set"
class ConfigSetComboLineCtrlC : public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    ConfigSetComboLineCtrlC() : ComboLineCtrlC(IC_ComboBox)
    {
        GetTextCtrl()->SetTextTok(TXT::ConfigSet, 0);
        auto box = std::make_unique<WmxConfigSetComboBoxCtrlC>();
        SetModel(box->GetModel());
        SetInputCtrl(std::move(box), IC_ComboBox);
    }
};

ABL::ApplicationCommandFactoryC<WmxConfigManagementAppC, CMD::ConfigSetManagement, ABL::CT_Plain,
                                TXT::MGMTConfigurationSets, TXT::ConfigurationSetManagement, 0,
                                ABL::CnfSetMgmtExecTesterC>
    s_oManagementCommand;
ABL::ControllerFactoryC<WmxQuickAccessControllerC, CTR::QuickAccess> s_oQuickAccess;
ABL::ComboLineFactoryC<ConfigSetComboLineCtrlC, LIN::ConfigSet, TXT::ConfigSet> s_oConfigSetLine;
} // namespace
} // namespace WBL
