#pragma once

#include "Screenkit/Application.h"
#include "Screenkit/Controller.h"
#include "Screenkit/Model.h"
#include "Screenkit/TabbedDialog.h"

namespace ABL {
class AppConfigModelC;
class EditAutoMaskControllerC;
class MapControllerC;
class SurveyC;
class SurveyModelC;
class SurveyTabbedDlgC;
} // namespace ABL
namespace OBS {
class SubjectC;
}

namespace ABL {
// Command and type 10000, application number 10002
class SurveyC : public GUI::ApplicationC, public GUI::ModelHandlerC {
    // From controller 115; null when that is missing
public:
    AppConfigModelC* GetConfigModel() const;
};

// The pages of the survey screen
class SurveyTabbedDlgC : public GUI::TabbedDialogC, public GUI::ModelHandlerC {
public:
    // A page per visible display mask, then the map
    SurveyTabbedDlgC(SurveyModelC* model, MapControllerC* controller);

    // (0, 0): a quick code was typed; it is in the model
    OBS::SubjectC* GetQuickCodeSubject();
};

// Which lines the auto-logging page shows
class EditAutoMaskControllerC : public GUI::ControllerC {
public:
    EditAutoMaskControllerC();
};
} // namespace ABL
