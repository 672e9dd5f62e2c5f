#pragma once

#include "Screenkit/StandardDialog.h"

namespace WBL {
class DistAvgDlgC;
class SurveyModelC;
} // namespace WBL

namespace WBL {
// Shown in state 3; closed with 2: AbortDistAveraging
class DistAvgDlgC : public GUI::StandardDialogC {
public:
    explicit DistAvgDlgC(SurveyModelC*);
};
} // namespace WBL
