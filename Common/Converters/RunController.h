#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Settings/AppConfig.h"
#include "Appframe/Shell/Message.h"
#include "Common/Converters/Run.h"
#include "Registry/Commands.h"
#include "Screenkit/Application.h"
#include "Screenkit/Lines.h"

#include <filesystem>

namespace EXP {
// Whose table has the texts that all three applications share
inline constexpr unsigned long TEXTS = CMD::DxfExport;

SDI::VersionInfoC GetVersion();

// Gives settings their archive, and the name, version and date that INFO shows.
void Identify(ABL::AppConfigModelC&, unsigned long application, unsigned long key);

// The card's folder Data; empty without a card
std::filesystem::path GetDataFolder();

// The screen of an export or import: a job, CONT to run with a progress bar, CONF, and the messages of a run
class RunControllerC : public GUI::ControllerC {
protected:
    struct TextsT {
        unsigned long application;
        unsigned short title, job, progress, cardInUse;
        ABL::MessageIdT fileFailed, noSpace, askStop;
    };
    enum class TargetT { Card, Job };

    // Success is a question: YES stays for another run.
    struct OutcomeT {
        bool isDone;
        ABL::MsgDefC message;
    };

    explicit RunControllerC(const TextsT&);

    virtual std::unique_ptr<GUI::ControllerC> CreateConfigController() = 0;

    GUI::StandardDialogC& GetPage() const { return *m_poPage; }
    GUI::ComboLineCtrlC* AddJobLine();
    void AddProgressLine();
    ABL::JobComboBoxC& GetJobs() const { return *m_poJobs; }

    // False: there is none, and the user has been told
    static bool CheckCard();
    bool CheckJob() const;

    // Makes the chosen job the measurement job, works on it and tells how that ended. The work may throw FailureT and
    // ODM::DbErrorC.
    void Perform(TargetT, const std::function<OutcomeT(ODM::DbDatabaseC&, RunC&)>& work);

    void OnF2Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    std::optional<OutcomeT> TryToPerform(TargetT, const std::function<OutcomeT(ODM::DbDatabaseC&, RunC&)>& work);
    RunC::HostT GetHost(TargetT);
    bool UsesCard() const;
    void TellCardInUse() const;
    bool ConfirmStop() const;

    const TextsT m_oTexts;
    GUI::StandardDialogC* m_poPage;
    ABL::JobComboBoxC* m_poJobs = nullptr;
    GUI::ProgressBarCtrlC* m_poProgress = nullptr;
};

// An application that is this one screen
template <class ControllerT, unsigned long Number, unsigned short Caption>
class BaseApplicationC : public GUI::ApplicationC {
    void OnInitApplication() override
    {
        SetTxtApplicationId(Number);
        SetCaptionTok(Caption);
        AddController(1, std::make_unique<ControllerT>(), true);
    }

    void OnActiveControllerClosed(long, long code) override { Close(code); }
};
} // namespace EXP
