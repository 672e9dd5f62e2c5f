#pragma once

#include "Baselink/Config.h"
#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Text.h"

#include <memory>

namespace ABL {
class BeginPanelControllerC;
class BeginPanelDialogC;
} // namespace ABL
namespace GUI {
class ApplicationC;
}
namespace ODM {
class DbDatabaseInfoC;
}

namespace ABL {
class BeginPanelControllerC : public GUI::ControllerC {
public:
    enum ConfigItemT : unsigned long { CI_None = 0, CI_DataJob = 2, CI_Setup = 4, CI_DtmJob = 8, CI_MeasJob = 16 };
    explicit BeginPanelControllerC(GUI::ApplicationC* application = nullptr);
    explicit BeginPanelControllerC(GUI::ControllerC* parent);
    // Controller 100 with title, further items and settings; null when ShowBeginPanel(application) is false or
    // nobody registered it
    static std::unique_ptr<BeginPanelControllerC> Create(const GUI::ApplicationC* application, unsigned long textApplId,
                                                         unsigned short titleTok, unsigned long items = CI_None,
                                                         std::unique_ptr<GUI::ControllerC> settings = {});
    void SetTitleTok(unsigned long textApplId, unsigned short token);

    // At first CI_MeasJob
    void ModifyConfig(unsigned long set, unsigned long clear);
    unsigned long GetConfig() const;

    // Opened by SHIFT F2 CONF
    bool AddConfigPanelController(std::unique_ptr<GUI::ControllerC> settings);

    // Preselects; after CONT the choice
    void SetStakeoutJobLastUsed(const StringC& jobName);
    StringC GetStakeoutJobLastUsed() const;

    void SetDtmJobLastUsed(const StringC& jobName);
    StringC GetDtmJobLastUsed() const;

    // Null: none chosen
    const ODM::DbDatabaseInfoC* GetStakeoutJobInfo() const;

    // CONT: checks and takes over the lines; does not close
    void OnF1Pressed() override;

protected:
    // Puts job, data job, terrain job and set into force
    virtual bool Activate();

    // Makes the dialog 0 when a derived class has not
    void OnControllerActivated() override;
};
class BeginPanelDialogC : public GUI::StandardDialogC {
public:
    // 8 to 10 are the derived panel's
    enum { ID_DataJob = 1, ID_DtmJob = 2, ID_MeasJob = 3, ID_ConfigSet = 7 };

    explicit BeginPanelDialogC(BeginPanelControllerC* panel);
    StringC GetStakeoutJobSelection() const;
    void SetStakeoutJobSelection(const StringC& jobName);

    // What line 7 shows; empty: the active set
    CCF::ConfigSetPtrT GetSelectedConfigSet() const;

    // Of line 7: another set selected, list closed
    virtual void OnConfigSetChanged(unsigned short event, unsigned long data);
};
} // namespace ABL
