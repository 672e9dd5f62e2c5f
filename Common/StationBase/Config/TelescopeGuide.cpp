#include "Common/StationBase/Config/TelescopeGuide.h"

#include "Common/StationBase/MeasCtrl/PositTelescope.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "NimboCore/Sensor/MeasData.h"
#include "NimboCore/Sensor/Sensor.h"
#include "Registry/Messages.h"
#include "Screenkit/ModalDelay.h"

namespace WBL {
namespace {
constexpr long CTL_Turn = 1;

bool IsConfirmed(const ABL::MsgDefC& question)
{
    return ABL::ShowMessage(question) == ABL::AnswerT::MBR_OK;
}
} // namespace

TelescopeGuideC::TelescopeGuideC(GUI::ControllerC& screen) : m_oScreen(screen)
{
    m_oSensor.Activate();
}

// The first measurement to arrive may have been begun while the user was still aiming.
std::optional<CirclesT> TelescopeGuideC::Take()
{
    constexpr long PATIENCE_S = 10;
    if (!CheckSensorConnection(true))
        return std::nullopt;
    std::optional<CirclesT> direction;
    GUI::ModalDelayC wait;
    OBS::ObserverC observer([&, isFirst = true](unsigned short handle, unsigned long) mutable {
        WPI::MeasDataC meas;
        if (!std::exchange(isFirst, false) && WPI::Sensor()->GetMeasurementRunning(handle, meas) &&
            meas.IsHorizontalAngleValid())
            direction = {meas.GetHorizontalAngle(), meas.GetVerticalAngle()};
        if (direction || !CheckSensorConnection(false))
            wait.AbortExecute();
    });
    observer.Attach(WPI::Sensor()->GetMeasSubject());
    wait.SetDelay(PATIENCE_S);
    wait.Execute();
    observer.Detach();
    if (!direction && !wait.IsESCPressed() && CheckSensorConnection(true))
        ABL::ShowMessage(MSG::NotPossibleNow);
    return direction;
}

std::optional<CirclesT> TelescopeGuideC::AskAndTake(const ABL::MsgDefC& request)
{
    return CheckSensorConnection(true) && IsConfirmed(request) ? Take() : std::nullopt;
}

void TelescopeGuideC::Show(std::deque<StopT> stops)
{
    m_deqStops = std::move(stops);
    TurnToNext();
}

void TelescopeGuideC::TurnToNext()
{
    if (m_deqStops.empty())
        return;
    const auto stop = std::move(m_deqStops.front());
    m_deqStops.pop_front();
    if ((stop.question && !IsConfirmed(*stop.question)) || !CheckSensorConnection(true))
        return;
    m_oScreen.DestroyController(CTL_Turn);
    auto* const turn = m_oScreen.AddController(CTL_Turn, std::make_unique<PositTelescopeControllerC>());
    if (stop.hz && stop.v)
        turn->SetDirection(*stop.hz, *stop.v);
    else if (stop.hz)
        turn->SetDirection(*stop.hz);
    else if (stop.v)
        turn->SetDirectionV(*stop.v);
    m_oTurnObserver.Attach(turn->GetSubject());
    m_oScreen.SetActiveController(CTL_Turn);
}

void TelescopeGuideC::OnTurned(unsigned short, unsigned long code)
{
    if (code == GUI::FunctionKeyI::EC_KEY_CONT)
        TurnToNext();
}
} // namespace WBL
