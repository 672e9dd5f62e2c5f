#pragma once

#include "Baselink/Config.h"
#include "Screenkit/Application.h"
#include "Screenkit/BaseCtrl.h"
#include "Screenkit/ComboBox.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Toolbox/Text.h"

#include <memory>

namespace ABL {
class ConfigManagementAppC;
class ConfigPanelFlowC;
class ConfigSetComboBoxCtrlC;
class ConfigSetModelC;
class QuickAccessControllerC;
} // namespace ABL

namespace ABL {
class ConfigSetModelC : public GUI::ModelC {
public:
    void SetSelectedInfoConfig(const StringC& setName);
    const StringC& GetSelectedInfoConfig() const;

    // Of the selected set
    CCF::ConfigSetPtrT GetConfigSetProxy() const;

    void SetShowKeyPanelsOnly(bool);
    bool IsShowKeyPanelsOnly() const;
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

// Command 602
class ConfigManagementAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {
public:
    explicit ConfigManagementAppC(std::unique_ptr<ConfigPanelFlowC> flow);

protected:
    // The panels' controllers, after a walk
    virtual void DestroyPanelControllers() = 0;
};

// Controller 3: choose one panel of the active set
class QuickAccessControllerC : public GUI::ControllerC {
public:
    explicit QuickAccessControllerC(std::unique_ptr<ConfigPanelFlowC> flow);
};
class ConfigSetComboBoxCtrlC : public GUI::ComboBoxCtrlC, public GUI::ModelHandlerC, public GUI::ActivateSelectionI {
public:
    // May the chosen set become active now
    bool ValidateActivate() override;

    // AppSystemInfoC::SetCurrentConfigurationSet
    bool Activate() override;

    // re-reads the list, selects what was chosen there
    void OnConfigSetManagementClosed(unsigned short, unsigned long code);
};
} // namespace ABL
