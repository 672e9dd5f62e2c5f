#pragma once

#include "Screenkit/StandardDialog.h"

namespace WBL {
class DistAvgDlgC;
class SurveyModelC;
} // namespace WBL

namespace WBL {
// The distances that are averaged so far. ESC gives them up: the owner calls AbortDistAveraging
class DistAvgDlgC : public GUI::StandardDialogC {
public:
    explicit DistAvgDlgC(SurveyModelC*);

    // Opens the owner's dialog of that id while distances are averaged, and closes it afterwards.
    static void ShowWhile(bool isAveraging, GUI::AppBaseC& owner, long id);
};
} // namespace WBL
