#pragma once

#include "Baselink/Config.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedController.h"
#include "Toolbox/Text.h"

namespace GUI {
class ApplicationC;
}

namespace ABL {
// One configuration record of a configuration set
class ConfigModelC : public GUI::ModelC {
public:
    virtual const StringC& GetConfigSetName() const;
    virtual void SetConfigSetName(const StringC&);

    // Empty: the active set
    virtual CCF::ConfigSetPtrT GetConfigSetProxy() const;

    virtual void SetConfigSetProxy(const CCF::ConfigSetPtrT&);

    bool IsActiveSet() const { return !GetConfigSetProxy() || GetConfigSetProxy()->isActive(); }

    // After a store into the active set; base: notifies the model's subject
    virtual void SendUpdateNotification();

    // Both false by default
    virtual bool LoadConfigData();

    virtual bool StoreConfigData();
    bool LoadData() { return LoadConfigData(); }
    bool SaveData() { return StoreConfigData(); }

private:
    StringC m_strConfigSet;
    CCF::ConfigSetPtrT m_oConfigSet;
};

class ConfigControllerI {
public:
    virtual ~ConfigControllerI();

    // Set -> model
    virtual bool LoadConfigData() = 0;

    // Model -> set, and into the running system when the set is the active one
    virtual bool StoreConfigData() = 0;

    // A model that is not marked modified is left alone unless told otherwise; false: storing failed
    bool SaveChanges(bool evenUnmodified);
};

// A screen of settings
class ConfigControllerC : public GUI::ControllerC, public ConfigControllerI {
public:
    explicit ConfigControllerC(GUI::ApplicationC* application = nullptr);
    explicit ConfigControllerC(GUI::ControllerC* parent);

    // The model's
    bool LoadConfigData() override;
    bool StoreConfigData() override;

    // Hands the parent's set to the model, LoadConfigData, dialogs refresh
    void OnControllerActivated() override;

    // CONT: active dialog TakeInput; IsChangedByUser marks the model; SaveChanges(false), Close(1)
    void OnF1Pressed() override;

    // QUIT: Close(3), nothing stored
    void OnSHF6Pressed() override;
};

// The same with pages instead of dialogs
class ConfigTabbedControllerC : public GUI::TabbedControllerC, public ConfigControllerI {
public:
    explicit ConfigTabbedControllerC(GUI::ApplicationC* application = nullptr);
    explicit ConfigTabbedControllerC(GUI::ControllerC* parent);
    bool LoadConfigData() override;
    bool StoreConfigData() override;
    void OnControllerActivated() override;
    void OnF1Pressed() override;
    void OnSHF6Pressed() override;
};
} // namespace ABL
