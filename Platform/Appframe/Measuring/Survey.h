#pragma once

#include "Appframe/Codes/QuickCodePages.h"
#include "Appframe/Settings/EditMaskController.h"
#include "Screenkit/Application.h"
#include "Screenkit/Model.h"
#include "Toolbox/Observer.h"

#include <memory>

namespace ABL {
class AppConfigModelC;
class MapControllerC;
class SurveyModelC;

// The survey application: command and type 10000, application number 10002 in job records
class SurveyC : public GUI::ApplicationC, public GUI::ModelHandlerC {
public:
    // From controller 115; null when that is missing
    AppConfigModelC* GetConfigModel() const;

    void OnInitApplication() override;
    void OnActiveControllerClosed(long id, long code) override;
};

// The pages of the survey screen
class SurveyTabbedDlgC : public QuickCodePagesC, public GUI::ModelHandlerC {
public:
    // A page per visible display mask, then the map
    SurveyTabbedDlgC(SurveyModelC* model, MapControllerC* controller);

    // An application's own page, the display mask that its settings name, then the map
    SurveyTabbedDlgC(SurveyModelC* model, MapControllerC* controller, const AppConfigModelC& settings,
                     std::unique_ptr<GUI::BaseDialogC> page, const GUI::TextT& tab);
    ~SurveyTabbedDlgC() override;

    void OnDialogActivated() override;

    // Behind the application's other pages, before the display mask
    void AddOwnPage(std::unique_ptr<GUI::BaseDialogC> page, const GUI::TextT& tab);

    // After the settings have named another mask
    void ReplaceMaskPages();

private:
    void InsertMaskPages();
    void OnConfigChanged(unsigned short record, unsigned long data);

    const AppConfigModelC* m_poSettings = nullptr;
    short m_nOwnPages = 0;
    short m_nMaskPages = 0;
    OBS::ObserverC m_oConfigObserver;
};

// Which lines the auto-logging page shows
class EditAutoMaskControllerC : public EditMaskControllerC {
public:
    EditAutoMaskControllerC();
};
} // namespace ABL
