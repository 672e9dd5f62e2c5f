#include "Common/StationBase/CheckAdjust/ProcedureController.h"

#include "Appframe/Shell/Message.h"
#include "Common/StationBase/CheckAdjust/Accept.h"
#include "Common/StationBase/CheckAdjust/Formats.h"
#include "Common/StationBase/CheckAdjust/Model.h"
#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "NimboCore/System/NimboSystemController.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Toolbox/Log.h"

#include <cmath>

namespace WBL {
namespace {
using NMN::NimboSystemAccessorC;

constexpr long DLG_Page = 0;
constexpr long CTL_ChangeFace = 1;

std::optional<double> ReadTemperature()
{
    const auto* const status = NimboSystemAccessorC::getNimboStatusController();
    double celsius = 0;
    if (!status || status->getInternalTemp(celsius) != CPI::RC_OK || !std::isfinite(celsius))
        return std::nullopt;
    return celsius;
}

void AdviseHzCollimationFirst()
{
    NCF::CalibrationConfigC calibration;
    if (calibration.get() == CPI::RC_OK && IsHzCollimationStale(calibration, GetLocalTime()))
        ABL::ShowMessage(MSG::HzCollimationFirst);
}
} // namespace

CheckAndAdjustProcedureControllerC::CheckAndAdjustProcedureControllerC(AdjustModeT mode, CheckAndAdjustModelC& model)
    : m_oProcedure(GetProcedure(mode)), m_oModel(model)
{
    SetSurveyModel(&model);
    AddController(CTL_ChangeFace, std::make_unique<ChangeFaceControllerC>(false, m_oProcedure.IsAimed()));
}

void CheckAndAdjustProcedureControllerC::OnControllerActivated()
{
    BorrowCompensator();
    UTL_VERIFY(LockOut());
    BeginSet();
    if (m_oProcedure.mode == MODE_TiltAxis)
        AdviseHzCollimationFirst();
}

void CheckAndAdjustProcedureControllerC::OnControllerClosed(long code)
{
    DeactivateMeasurement(code);
    m_oLoan.GiveBack();
    ControllerC::OnControllerClosed(code);
}

void CheckAndAdjustProcedureControllerC::BorrowCompensator()
{
    using RecordT = NCF::MeasurementConfigC;
    WPI::MeasConfigC config;
    if (!UTL_VERIFY(config.Get()) || config.GetCompensatorMode())
        return;
    m_oLoan.Borrow<RecordT>([](RecordT& now, const RecordT& users) { now.m_bCompensator = users.m_bCompensator; });
    config.SetCompensatorMode(true);
    UTL_VERIFY(config.Activate());
}

// --- Pages

// The procedure may have ended while a message was waited for.
void CheckAndAdjustProcedureControllerC::ShowPage(std::unique_ptr<GUI::BaseDialogC> page)
{
    DeactivateMeasurement(EC_KEY_CONT);
    if (!IsOpen())
        return;
    DestroyDialog(DLG_Page);
    AddDialog(DLG_Page, std::move(page));
    SetActiveDialog(DLG_Page);
}

void CheckAndAdjustProcedureControllerC::ShowMeasurePage(StepT step)
{
    auto page = std::make_unique<CheckAndAdjustMeasureDlgC>(m_oProcedure, m_oModel, step);
    page->SetFunctionKey(F1, TXT::MEAS, [this, step] {
        if (CheckSight())
            step == StepT::SecondFace ? OnSecondFace() : OnFirstFace();
    });
    ShowPage(std::move(page));
    if (!IsOpen())
        return;
    ActivateMeasurement();
    if (!m_oProcedure.IsAimed())
        UTL_VERIFY(WPI::Sensor()->ActivateIncline());
}

void CheckAndAdjustProcedureControllerC::ShowAccuracy()
{
    auto page = std::make_unique<CheckAndAdjustAccuracyDlgC>(m_oProcedure, m_oDetermination);
    page->SetFunctionKey(F1, TXT::CONT, [this] { FinishDetermination(); });
    page->SetFunctionKey(F5, TXT::MEAS, [this] { BeginSet(); });
    ShowPage(std::move(page));
}

void CheckAndAdjustProcedureControllerC::ShowResults()
{
    auto page = std::make_unique<CheckAndAdjustResultsDlgC>(m_oProcedure, m_oDetermination);
    page->SetFunctionKey(F1, TXT::CONT, [this] {
        if (AcceptAdjustment(m_oDetermination, *this, m_oModel.GetConfigModel()))
            Close(EC_KEY_CONT);
    });
    page->SetFunctionKey(F2, TXT::REDO, [this] {
        m_oDetermination = {};
        BeginSet();
    });
    ShowPage(std::move(page));
}

// --- A set

void CheckAndAdjustProcedureControllerC::BeginSet()
{
    ShowMeasurePage(m_oDetermination.GetNumOfMeas() == 0 ? StepT::VeryFirst : StepT::FirstFace);
}

// Without angles the measurement itself will say what is wrong.
bool CheckAndAdjustProcedureControllerC::CheckSight() const
{
    WPI::MeasDataC now;
    if (!m_oProcedure.IsAimed() || !WPI::Sensor()->GetMeasurementRunning(SEN::NEWEST, now) ||
        !now.IsVerticalAngleValid() || m_oProcedure.AllowsSight(now.GetVerticalAngle()))
        return true;
    ABL::ShowMessage(m_oProcedure.mode == MODE_Combined ? MSG::VAngleImpossible : MSG::VAngleNotHighOrLow,
                     FormatSightRanges(m_oProcedure.mode));
    return false;
}

void CheckAndAdjustProcedureControllerC::OnFirstFace()
{
    DeactivateMeasurement(EC_KEY_CONT);
    if (m_oDetermination.GetNumOfMeas() == 0) {
        GetActiveDialog()->UpdateData();
        m_oDetermination = {m_oProcedure.GetErrors(m_oModel.m_bQtkAdjust), ReadTemperature()};
    }
    if (IsDone(MeasureFirstFace(std::ranges::count(m_oDetermination.GetErrors(), ERR_QtkHz) != 0)))
        SetActiveController(CTL_ChangeFace);
}

// A turn that was stopped, or failed, costs only the set that was begun.
void CheckAndAdjustProcedureControllerC::OnActiveControllerClosed(long, long code)
{
    if (code == EC_KEY_CONT)
        return m_oProcedure.IsAimed() ? ShowMeasurePage(StepT::SecondFace) : OnSecondFace();
    if (m_oDetermination.GetNumOfMeas() > 0 && (code == EC_KEY_ESC || !CheckSensorConnection(false)))
        return ShowAccuracy();
    Close(code);
}

void CheckAndAdjustProcedureControllerC::OnSecondFace()
{
    DeactivateMeasurement(EC_KEY_CONT);
    if (!IsDone(MeasureSecondFace()))
        return;
    EvaluateSet();
    ShowAccuracy();
}

// When it is not, the set begins again or the procedure ends.
bool CheckAndAdjustProcedureControllerC::IsDone(CalibrationMeasT outcome)
{
    if (outcome == CalibrationMeasT::Retry)
        BeginSet();
    else if (outcome == CalibrationMeasT::Abort)
        Close(EC_KEY_ESC);
    return outcome == CalibrationMeasT::Done && IsOpen();
}

void CheckAndAdjustProcedureControllerC::EvaluateSet()
{
    auto* const system = NimboSystemAccessorC::getNimboSystemController();
    NSC::CalibrationT set{};
    if (!system || system->getCalibrationMeas(set) != CPI::RC_OK)
        ABL::ShowMessage(MSG::SetWithoutResult);
    else if (const auto limit = FindBrokenLimit(set, m_oDetermination.GetErrors()))
        ABL::ShowMessage(limit->message, FormatLimit(limit->radians));
    else
        m_oDetermination.AddSet(set);
}

void CheckAndAdjustProcedureControllerC::FinishDetermination()
{
    if (m_oDetermination.GetNumOfMeas() == 0) {
        ABL::ShowMessage(MSG::NoValidValues);
        return;
    }
    m_oDetermination.Finish(GetLocalTime(), m_oProcedure.checksTemperature ? ReadTemperature() : std::nullopt);
    if (m_oDetermination.HasTemperatureChanged())
        ABL::ShowMessage(MSG::TemperatureChanging);
    ShowResults();
}
} // namespace WBL
