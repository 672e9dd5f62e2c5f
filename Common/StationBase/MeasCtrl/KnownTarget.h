#pragma once

#include "Jobstore/Fwd.h"
#include "Obsrecords/WMXMeasData.h"
#include "Toolbox/Text.h"

#include <optional>

namespace CCF {
class LoanC;
}

// For measuring a target again as it was measured before.
namespace WBL {
class SurveyModelC;

// What belongs to a target rather than to the instrument
struct TargetSettingsT {
    using MeasT = SDI::WMXMeasDataC;

    // EK_None: distance meter, reflector and target recognition stay as they are
    MeasT::EDMKindT kind = MeasT::EK_None;
    MeasT::EDMModeT mode{};
    MeasT::QTKModeEnumT recognition{};
    StringC reflector;

    float reflectorHeight = 0;
    MeasT::DataSourceKindT heightSource{};
    double offsetRight = 0;
    double offsetLength = 0;
    double offsetUp = 0;

    // None: stays as it is
    std::optional<MeasT::LowVisModeT> lowVisMode;
    std::optional<MeasT::TargetViewModeT> targetViewMode;

    static TargetSettingsT Of(const MeasT&);
    static TargetSettingsT InForce();

    // The loan gives the user's settings back.
    void PutIntoForce(SurveyModelC&, CCF::LoanC&) const;

    bool operator==(const TargetSettingsT&) const = default;
};

// Inside a transaction. The code goes with the id, else the next store would change it.
void TakeIdAndCode(SurveyModelC&, const ODM::DbTechnicalPointRefC&);
} // namespace WBL
