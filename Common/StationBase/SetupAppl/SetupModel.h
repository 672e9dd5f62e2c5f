#pragma once

#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Toolbox/Text.h"

namespace WBL {
class SetupModelC;
}

namespace WBL {
// The setup being made; what other rooms use of it
class SetupModelC : public SurveyModelC {
public:
    // With the instrument's setup of now
    SetupModelC();

    // Method and jobs used last
    void LoadFromArchive();
    void StoreToArchive();

    StringC m_oFixpointJobName;
};
} // namespace WBL
