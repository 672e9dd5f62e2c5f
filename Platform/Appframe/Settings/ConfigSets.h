#pragma once

#include "Baselink/Config.h"
#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/Controls/ComboBox.h"
#include "Screenkit/Model.h"
#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <memory>

namespace GUI {
class MenuDialogC;
}

namespace ABL {
class ConfigModelC;

// Which set is being looked at or edited
class ConfigSetModelC : public GUI::ModelC {
public:
    void SetSelectedInfoConfig(const StringC& setName);
    const StringC& GetSelectedInfoConfig() const;

    // Of the selected set
    CCF::ConfigSetPtrT GetConfigSetProxy() const;

    void SetShowKeyPanelsOnly(bool);
    bool IsShowKeyPanelsOnly() const;

    // Makes a screen's settings those of the selected set
    void HandTo(ConfigModelC& settings) const;

private:
    StringC m_strSelected;
    mutable CCF::ConfigSetPtrT m_oSets;
    bool m_bKeyPanelsOnly = false;
};

// Which screens editing a set walks through; panels are controller ids
class ConfigPanelFlowC {
public:
    virtual ~ConfigPanelFlowC();
    virtual bool SetModel(GUI::ModelC* configSetModel) = 0;

    // Default flow: false
    virtual bool IsPanelHidden(short panel) const = 0;

    virtual short GetFirstPanel() = 0;

    // -1 after the last
    virtual short GetNextPanel() = 0;

    // -1 before the first
    virtual short GetPreviousPanel() = 0;

    // Title of the current panel
    virtual unsigned short GetPanelMenuTok() const = 0;

    virtual std::unique_ptr<ConfigPanelFlowC> Clone() const = 0;
};

// Command 602: the list of the sets, and the walk through the screens of one
class ConfigManagementAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {
public:
    explicit ConfigManagementAppC(std::unique_ptr<ConfigPanelFlowC> flow);
    void OnInitApplication() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnSHF6Pressed() override;

protected:
    // The panels' controllers, after a walk
    virtual void DestroyPanelControllers() = 0;

private:
    void StartWalk();

    // The panel, or the next in that direction that can be shown; else the walk ends
    void ShowPanel(short panel, short (ConfigPanelFlowC::*step)());
    void EndWalk();
    void SaveSelectedSet();

    std::unique_ptr<ConfigPanelFlowC> m_poFlow;
};

// Controller 3: choose one panel of the active set
class QuickAccessControllerC : public GUI::ControllerC {
public:
    explicit QuickAccessControllerC(std::unique_ptr<ConfigPanelFlowC> flow);
    void OnInitController() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnSHF6Pressed() override;

private:
    void OnChosen(unsigned short event, unsigned long panel);

    std::unique_ptr<ConfigPanelFlowC> m_poFlow;
    GUI::MenuDialogC* m_poMenu;
    OBS::ObserverC m_oChosen;
};

// Choice of a set
class ConfigSetComboBoxCtrlC : public GUI::ComboBoxCtrlC, public GUI::ModelHandlerC, public GUI::ActivateSelectionI {
public:
    ConfigSetComboBoxCtrlC();

    // May the chosen set become active now
    bool ValidateActivate() override;

    // AppSystemInfoC::SetCurrentConfigurationSet
    bool Activate() override;

    // re-reads the list, selects what was chosen there
    void OnConfigSetManagementClosed(unsigned short, unsigned long code);

private:
    void ReadSets(const StringC& selected);
};
} // namespace ABL
