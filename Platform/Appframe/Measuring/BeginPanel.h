#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Baselink/Config.h"
#include "Screenkit/Controller.h"
#include "Screenkit/StandardDialog.h"
#include "Toolbox/Observer.h"
#include "Toolbox/Text.h"

#include <memory>
#include <optional>

namespace GUI {
class ApplicationC;
}

namespace ABL {
class BeginPanelDialogC;

// Where an application begins: jobs, configuration set and what the derived panel adds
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
    void SetStakeoutJobLastUsed(const JobChoiceT&);
    const JobChoiceT& GetStakeoutJobLastUsed() const;

    void SetDtmJobLastUsed(const JobChoiceT&);
    const JobChoiceT& GetDtmJobLastUsed() const;

    // CONT: checks and takes over the lines; does not close
    void OnF1Pressed() override;

protected:
    // Puts job, data job, terrain job and set into force
    virtual bool Activate();

    // The line of the measurement job may stay empty, unless a job is in force.
    virtual bool MayBeginWithoutJob() const { return false; }

    // Makes the dialog 0 when a derived class has not
    void OnControllerActivated() override;

    void OnActiveControllerClosed(long id, long code) override;
    void OnSHF2Pressed() override;
    void OnSHF6Pressed() override;

private:
    void Init();
    BeginPanelDialogC* GetPanelDialog() const;

    // A terrain-model job is asked for
    bool IsDtmJobShown() const;

    // Puts the choice of one line into force; false: the user was told and the line has the focus
    bool ActivateLine(long id);
    friend class BeginPanelDialogC;

    unsigned long m_ulItems = CI_MeasJob;
    bool m_bRefused = false;
    JobChoiceT m_oDataJob;
    JobChoiceT m_oDtmJob;
};

// The lines of the panel
class BeginPanelDialogC : public GUI::StandardDialogC {
public:
    // 8 to 10 are the derived panel's
    enum { ID_DataJob = 1, ID_DtmJob = 2, ID_MeasJob = 3, ID_ConfigSet = 7 };

    explicit BeginPanelDialogC(BeginPanelControllerC* panel);
    JobChoiceT GetStakeoutJobSelection() const;
    void SetStakeoutJobSelection(const JobChoiceT&);

    // What line 7 shows; empty: the active set
    CCF::ConfigSetPtrT GetSelectedConfigSet() const;

    // Of line 7: another set selected, list closed
    virtual void OnConfigSetChanged(unsigned short event, unsigned long data);

    void OnDialogActivated() override;

private:
    friend class BeginPanelControllerC;
    JobChoiceT GetSelection(long id) const;
    void SetSelection(long id, const JobChoiceT&);

    BeginPanelControllerC* m_poPanel;
    OBS::ObserverC m_oConfigSetObserver;
};
} // namespace ABL
