#pragma once

#include "Appframe/Measuring/MeasCtrlBase.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/StationBase/MeasCtrl/SurveyModel.h"
#include "Screenkit/Controls/ComboLine.h"

#include <functional>
#include <optional>

// Lines of measuring screens. Each shows one value of the survey model and follows it; screens make them by number, see
// Appframe/Shell/ComboLineFactory.h.
namespace WBL {
// What tells of new values
using MeasLineSubjectT = OBS::SubjectC* (SurveyModelC::*)();

class MeasLineC : public GUI::ComboLineCtrlC, public ABL::MeasCtrlBaseC {
public:
    // The subject is that of the current measurement unless another is given.
    MeasLineC(unsigned short id, int labelTok, InputControlT, MeasLineSubjectT = &SurveyModelC::GetMeasSubject);

    // False: no survey model of a measuring screen
    bool SetModel(GUI::ModelC*) override;

    // Null: none
    SurveyModelC* GetSurvey() const { return GetModelAs<SurveyModelC>(); }

protected:
    // Model to line
    virtual void Show(const SurveyModelC&) = 0;
    void ModelMessage(unsigned short code, unsigned long value) override;

    // Writes only what looks different; without a value the line is empty.
    void ShowValue(std::optional<double>, int digits);
    bool IsShown(double, int digits) const;
    void ShowText(const StringC&);

private:
    const MeasLineSubjectT m_fnSubject;
};

// A number that cannot be changed here. Empty: the measurement does not have it
class ValueLineC : public MeasLineC {
public:
    using ValueT = std::optional<double>;
    struct DefT {
        unsigned short id;
        int label;
        InputControlT kind;

        // What is compared before it is written again: 5 for lengths, 7 for angles
        int digits;

        std::function<ValueT(const SurveyModelC&)> value;
        MeasLineSubjectT subject = &SurveyModelC::GetMeasSubject;
        short decimals = -1;
    };
    explicit ValueLineC(const DefT&);

protected:
    void Show(const SurveyModelC&) override;

private:
    const std::function<ValueT(const SurveyModelC&)> m_fnValue;
    const int m_nDigits;
};

// "Last PtID": its owner writes the text
class LastPointIdCtrlC : public GUI::ComboLineCtrlC, public ABL::MeasCtrlBaseC {
public:
    LastPointIdCtrlC();
    bool SetModel(GUI::ModelC*) override;
};
} // namespace WBL
