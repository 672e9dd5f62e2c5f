#pragma once

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Settings/AppConfig.h"
#include "Applications/WMX/Traverse/AdjustJob.h"

namespace TRA {
enum class DisplayModeT : short { Averages = 1, Deviations = 2, Spreads = 3 };
enum class BacksightLayoutT : short { Measured = 1, Differences = 2 };
enum class ReportFolderT : short { Data = 0, Root = 1 };

struct SettingsT : StoreOptionsT {
    // About 3"
    static constexpr double ANGLE_TOLERANCE = 0.00001454;

    MeasMethodT m_eSetMeasMethod = MeasMethodT::Reverse;
    bool m_bMultipleForesights = false;
    bool m_bAutomaticSurvey = true;
    bool m_bAskNextStep = true;
    ABL::JobChoiceT m_oControlJob;

    bool m_bCheckTolerances = true;
    double m_dHzTolerance = ANGLE_TOLERANCE;
    double m_dVTolerance = ANGLE_TOLERANCE;
    double m_dDistTolerance = 0.01;
    double m_dHeightTolerance = 0.01;

    // What the screens showed last
    DisplayModeT m_eForesightDisplayMode = DisplayModeT::Averages;
    DisplayModeT m_eBacksightDisplayMode = DisplayModeT::Averages;
    BacksightLayoutT m_eBacksightLayout = BacksightLayoutT::Measured;
    bool m_bShowDifferences = false;
    bool m_bShowSpreads = false;
    ResultKindT m_eDetailsResultKind = ResultKindT::Adjusted;
    ResultKindT m_eViewPointResultKind = ResultKindT::Adjusted;
    ReportFolderT m_eReportFolder = ReportFolderT::Data;
};

class ConfigModelC : public ABL::AppConfigModelC, public SettingsT {
public:
    ConfigModelC();

    // The traverse worked on last
    StringC m_oTraverseId;

    MethodsT m_oMethods;

    // Method, foresights and the question stay as they are while a station is at hand.
    bool m_bParamsEditable = true;

private:
    void SetDefaults() override;
    void Fields(ABL::FieldsC&) override;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
public:
    explicit ConfigControllerC(ConfigModelC&);
};
} // namespace TRA
