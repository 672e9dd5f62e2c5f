#pragma once

#include "Common/StationBase/CheckAdjust/Procedures.h"
#include "Screenkit/StandardDialog.h"
#include "Screenkit/TableDialog.h"

namespace WBL {
class CheckAndAdjustModelC;

// What to aim at, with the live angles; for the compensator, the live tilts
class CheckAndAdjustMeasureDlgC : public GUI::StandardDialogC {
public:
    // Only before the first set can target recognition be taken in or left out.
    enum class StepT { VeryFirst, FirstFace, SecondFace };

    CheckAndAdjustMeasureDlgC(const ProcedureT&, CheckAndAdjustModelC&, StepT);

private:
    void AddTilts(CheckAndAdjustModelC&);

    OBS::ObserverC m_oTiltObserver{[this](unsigned short, unsigned long) { RefreshControls(); }};
};

// How many sets there are, and how well they agree
class CheckAndAdjustAccuracyDlgC : public GUI::StandardDialogC {
public:
    CheckAndAdjustAccuracyDlgC(const ProcedureT&, const DeterminationC&);
    void OnDialogActivated() override;

private:
    const unsigned short m_unNote;
};

// The new errors beside those in force. In the combined procedure USE leaves one out.
class CheckAndAdjustResultsDlgC : public GUI::TableDialogC {
public:
    CheckAndAdjustResultsDlgC(const ProcedureT&, DeterminationC&);
    void OnDialogActivated() override;

private:
    void ToggleUse();
    void ShowUse();
    void OfferUseKey();

    DeterminationC& m_oDetermination;
    const unsigned short m_unNote;
    OBS::ObserverC m_oTableObserver{&CheckAndAdjustResultsDlgC::OfferUseKey, this};
};

// The errors in force, with the date, the accuracy and the temperature of their determination
class CheckAndAdjustCurrentValuesDlgC : public GUI::TableDialogC {
public:
    CheckAndAdjustCurrentValuesDlgC();
};
} // namespace WBL
