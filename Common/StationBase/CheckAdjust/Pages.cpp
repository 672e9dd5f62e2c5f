#include "Common/StationBase/CheckAdjust/Pages.h"

#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/StationBase/CheckAdjust/Formats.h"
#include "Common/StationBase/CheckAdjust/Model.h"
#include "NimboCore/Sensor/MeasData.h"
#include "Registry/Lines.h"
#include "Registry/Texts.h"
#include "Screenkit/Config.h"
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Lines.h"

#include <cmath>

namespace WBL {
namespace {
using L = GUI::ComboLineCtrlC;

// The deviations follow, each with its error added.
enum LineIdT : long { ID_Qtk = 1, ID_TiltL, ID_TiltT, ID_NoOfMeas, ID_StdDev };

enum ColumnT : short { COL_Component, COL_Value, COL_Date, COL_Accuracy, COL_IntTemp };
enum ResultColumnT : short { COL_Use = COL_Value + 1, COL_Old };

struct ErrorTextsT {
    ErrorT error;
    unsigned short name, stdDev;
};
constexpr ErrorTextsT ERROR_TEXTS[] = {
    {ERR_CompLength, TXT::LComp, TXT::SigmaLComp}, {ERR_CompCross, TXT::TComp, TXT::SigmaTComp},
    {ERR_VIndex, TXT::IVIndex, TXT::SigmaIVIndex}, {ERR_HzCollimation, TXT::CHzCol, TXT::SigmaCHzCol},
    {ERR_QtkHz, TXT::QTKHz, TXT::SigmaQTKHz},      {ERR_QtkV, TXT::QTKV, TXT::SigmaQTKV},
    {ERR_TiltAxis, TXT::ATAxis, TXT::SigmaATAxis}};

const ErrorTextsT& GetTexts(ErrorT error)
{
    return *std::ranges::find(ERROR_TEXTS, error, &ErrorTextsT::error);
}

struct HeadersT {
    unsigned short current, accuracy, determined, old;
};

const HeadersT& GetHeaders()
{
    static constexpr HeadersT BY_UNIT[] = {{TXT::CurrGon, TXT::AccGon, TXT::NewGon, TXT::OldGon},
                                           {TXT::Current, TXT::Accuracy, TXT::New, TXT::Old},
                                           {TXT::CurrDeg, TXT::AccDeg, TXT::NewDeg, TXT::OldDeg},
                                           {TXT::CurrMil, TXT::AccMil, TXT::NewMil, TXT::OldMil}};
    return BY_UNIT[GUI::ConfigC::Instance()->GetUnitAngle()];
}

void SetTexts(GUI::BaseDialogC& dialog, const ProcedureT::PageT& texts)
{
    dialog.SetCaptionTok(TXT::TOOLS);
    dialog.SetTitleTok(texts.title);
    dialog.SetHelpTok(texts.help);
}

void AddAngle(GUI::StandardDialogC& dialog, long id, unsigned short label, std::function<double()> get)
{
    AddLine(dialog, {.id = id,
                     .kind = L::IC_Angle,
                     .label = label,
                     .value = GUI::ValueT(std::move(get), [](double) {}),
                     .state = L::CS_FocusUnable,
                     .emptyAllowed = true});
}

// A row for each error. Every view has its name, its value and one of the further columns.
GUI::ListMultiColCtrlC& AddErrorTable(GUI::TableDialogC& dialog, const std::vector<ErrorT>& errors,
                                      const std::vector<GUI::TextT>& headers, const std::vector<short>& further)
{
    constexpr short WIDTH = 100;
    constexpr int RIGHT = GUI::ListConfigColsC::AL_RIGHT;
    std::vector<std::vector<GUI::ColT>> views;
    for (const short column : further)
        views.push_back({{COL_Component, WIDTH}, {COL_Value, WIDTH, RIGHT}, {column, WIDTH, RIGHT}});

    auto& table = *dialog.AddTable(std::make_unique<GUI::ListMultiColCtrlC>());
    table.DisableSearch();
    table.SetCols(headers, views);
    for (const ErrorT error : errors) {
        table.AddRow(error);
        table.SetCellTok(COL_Component, error, GetTexts(error).name);
    }
    return table;
}
} // namespace

CheckAndAdjustMeasureDlgC::CheckAndAdjustMeasureDlgC(const ProcedureT& procedure, CheckAndAdjustModelC& model,
                                                     StepT step)
{
    const bool isSecond = step == StepT::SecondFace;
    SetTexts(*this, isSecond ? procedure.secondFace : procedure.firstFace);
    const short height = static_cast<short>(GUI::TextCtrlC::GetMaxCharacterHeight() * 4);
    auto* const hint = AddCtrl(std::make_unique<GUI::TextBoxCtrlC>(300, height));
    if (!procedure.IsAimed()) {
        hint->SetTextTok(TXT::FirstTiltMeasurement);
        AddTilts(model);
        return;
    }

    if (isSecond)
        hint->SetTextTok(TXT::AimAtSameTarget);
    else
        hint->SetTextStr(FormatAimingHint(procedure.mode));
    ABL::AddNumberedLine(*this, LIN::HzAngle, &model);
    ABL::AddNumberedLine(*this, LIN::VAngle, &model);
    if (procedure.mode != MODE_Combined || !HasTargetRecognition())
        return;
    InsertEmptyLineHalf();
    AddLine(*this, {.id = ID_Qtk,
                    .kind = L::IC_ComboBox,
                    .label = TXT::AdjustQTK,
                    .value = &model.m_bQtkAdjust,
                    .state = step == StepT::VeryFirst ? L::CS_ReadWrite : L::CS_Disabled,
                    .choices = {{TXT::On, true}, {TXT::Off, false}}});
}

void CheckAndAdjustMeasureDlgC::AddTilts(CheckAndAdjustModelC& model)
{
    const auto tilt = [&model](double (SDI::WMXMeasDataC::*get)() const) {
        return [&model, get] { return model.GetMeas().IsVerticalAngleValid() ? (model.GetMeas().*get)() : NAN; };
    };
    AddAngle(*this, ID_TiltL, TXT::TiltL, tilt(&SDI::WMXMeasDataC::GetInclinationLength));
    AddAngle(*this, ID_TiltT, TXT::TiltT, tilt(&SDI::WMXMeasDataC::GetInclinationCross));
    m_oTiltObserver.Attach(model.GetMeasSubject());
}

CheckAndAdjustAccuracyDlgC::CheckAndAdjustAccuracyDlgC(const ProcedureT& procedure, const DeterminationC& determination)
    : m_unNote(procedure.accuracy.note)
{
    SetTexts(*this, procedure.accuracy);
    const unsigned short sets = determination.GetNumOfMeas();
    AddLine(*this, {.id = ID_NoOfMeas,
                    .kind = L::IC_Integer,
                    .label = TXT::NoOfMeas,
                    .value = GUI::ValueT([sets] { return sets; }, [](unsigned short) {}),
                    .state = L::CS_FocusUnable,
                    .min = 0,
                    .max = 1000});
    for (const ErrorT error : determination.GetErrors()) {
        const double stdDev = sets > 1 ? determination.GetErrorStdDev(error) : NAN;
        AddAngle(*this, ID_StdDev + static_cast<long>(error), GetTexts(error).stdDev, [stdDev] { return stdDev; });
    }
}

void CheckAndAdjustAccuracyDlgC::OnDialogActivated()
{
    ShowMsgTok(m_unNote);
    StandardDialogC::OnDialogActivated();
}

CheckAndAdjustResultsDlgC::CheckAndAdjustResultsDlgC(const ProcedureT& procedure, DeterminationC& determination)
    : m_oDetermination(determination), m_unNote(procedure.results.note)
{
    constexpr int MIL_DECIMALS = 4;
    SetTexts(*this, procedure.results);
    const bool hasUse = procedure.mode == MODE_Combined;
    auto& table = AddErrorTable(*this, determination.GetErrors(),
                                {TXT::Component, GetHeaders().determined, TXT::Use, GetHeaders().old},
                                hasUse ? std::vector<short>{COL_Use, COL_Old} : std::vector<short>{COL_Old});
    NCF::CalibrationConfigC old;
    const bool hasOld = old.get() == CPI::RC_OK;
    for (const ErrorT error : determination.GetErrors()) {
        table.SetCellStr(COL_Value, error, FormatError(determination.GetErrorAvg(error), MIL_DECIMALS));
        if (hasOld)
            table.SetCellStr(COL_Old, error, FormatError(GetError(old, error), MIL_DECIMALS));
    }
    if (!hasUse)
        return;
    ShowUse();
    OfferUseKey();
    m_oTableObserver.Attach(table.GetSubject());
}

void CheckAndAdjustResultsDlgC::OnDialogActivated()
{
    ShowMsgTok(m_unNote);
    TableDialogC::OnDialogActivated();
}

void CheckAndAdjustResultsDlgC::ToggleUse()
{
    m_oDetermination.ToggleUse(static_cast<ErrorT>(GetTable()->GetSelectedId()));
    ShowUse();
}

void CheckAndAdjustResultsDlgC::ShowUse()
{
    for (const ErrorT error : m_oDetermination.GetErrors())
        GetTable()->SetCellTok(COL_Use, error, m_oDetermination.IsErrorUsed(error) ? TXT::Yes : TXT::No);
}

void CheckAndAdjustResultsDlgC::OfferUseKey()
{
    constexpr short USE_VIEW = 0;
    if (GetTable()->GetConfig() == USE_VIEW)
        SetFunctionKey(F4, TXT::USE, [this] { ToggleUse(); });
    else
        HideFunctionKey(F4);
}

CheckAndAdjustCurrentValuesDlgC::CheckAndAdjustCurrentValuesDlgC()
{
    constexpr int MIL_DECIMALS = 3;
    SetTexts(*this, {TXT::CurrentValues, TXT::CurrentValuesHelp});
    SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
    const bool isCelsius = GUI::ConfigC::Instance()->GetUnitTemperature() == GUI::ConfigC::Celsius;
    const auto errors = GetInstrumentErrors(HasTargetRecognition());
    auto& table = AddErrorTable(*this, errors,
                                {TXT::Component, GetHeaders().current, TXT::Date, GetHeaders().accuracy,
                                 isCelsius ? TXT::TempDegC : TXT::TempDegF},
                                {COL_Date, COL_Accuracy, COL_IntTemp});
    NCF::CalibrationConfigC calibration;
    if (calibration.get() != CPI::RC_OK)
        return;
    for (const ErrorT error : errors) {
        const auto& info = GetErrorInfo(calibration, error);
        table.SetCellStr(COL_Value, error, FormatError(GetError(calibration, error), MIL_DECIMALS));
        table.SetCellStr(COL_Date, error, GUI::EditDateCtrlC::Date2String(info.m_Date.m_dMjd, false));
        table.SetCellStr(COL_IntTemp, error, FormatTemperature(info.m_dTemperature));
        if (info.m_dStdDev > 0)
            table.SetCellStr(COL_Accuracy, error, FormatError(info.m_dStdDev, MIL_DECIMALS));
        else
            table.SetCellTok(COL_Accuracy, error, TXT::NoValue);
    }
}
} // namespace WBL
