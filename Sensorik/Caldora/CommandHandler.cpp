#include "Sensorik/Caldora/CommandHandler.h"

#include "Baselink/System.h"
#include "Sensorik/Caldora/Remote.h"

namespace CMH {

namespace {
constexpr unsigned long CYCLE = 1000; // ms
constexpr unsigned MAX_FAILURES = 3;
} // namespace

CommandHandlerControllerC::CommandHandlerControllerC(std::function<void()> fnConnected,
                                                     std::function<void(RetCodeT)> fnEnded)
    : m_fnConnected(std::move(fnConnected)), m_fnEnded(std::move(fnEnded))
{}

// The broker lets go of the callback object before that ends.
CommandHandlerControllerC::~CommandHandlerControllerC()
{
    m_oBoard.shutdown();
}

RetCodeT CommandHandlerControllerC::init(BSS::TSK::StartModeT)
{
    if (!m_oBoard.init(&m_oCallBack))
        return CPI::RC_FAILED;
    m_bStopping = false;
    const CallTimeC oFirstLook(GetTimeLimit() / 3); // the start waits for it; the task goes on looking
    Connect();
    if (!m_bConnected)
        OAL::TellUser("No sensor board answers yet, so nothing can be measured. Without one, take away the tick at "
                      "Simulator › Sensor board instead of simulated sensor.");
    return RC_OK;
}

RetCodeT CommandHandlerControllerC::start(BSS::TSK::StartModeT eMode)
{
    const RetCodeT lCode = m_oTask.start(eMode);
    if (lCode == RC_OK)
        m_oTimer.start(CYCLE, CYCLE);
    return lCode;
}

// A call that the task is in ends by its time limit.
RetCodeT CommandHandlerControllerC::stop(BSS::TSK::StopModeT eMode)
{
    m_bStopping = true;
    m_oBoard.dropAll();
    m_oTimer.stop();
    m_oTask.stop(eMode);
    m_oTask.waitForStop(eMode);
    m_oBoard.shutdown();
    m_bConnected = false;
    m_fnEnded(CPI::RC_STOPPED);
    return RC_OK;
}

void CommandHandlerControllerC::Tick()
{
    if (m_bConnected)
        AskBoard();
    else
        Connect();
    TellIfLost();
}

void CommandHandlerControllerC::Connect()
{
    if (!m_oBoard.resolveAll([this] { return !m_bStopping; }))
        return;
    m_bConnected = true;
    m_uiFailures = 0;
    m_oSubjects.attachAgain();
    m_fnConnected();
    m_oConnectionSubject.Notify(STATE_CHANGED, 1);
}

void CommandHandlerControllerC::AskBoard()
{
    using ServicesT = ProxyC<CALDORA::SEN::CentralServicesCaldoraC>;
    std::uint32_t ulCounter = 0;
    if (ServicesT(m_oBoard).Remote(&ServicesT::Stub::getSensorActivityCounter)(ulCounter) == RC_OK) {
        m_uiFailures = 0;
        m_oConnectionSubject.Notify(HEARTBEAT, 0);
    } else if (++m_uiFailures == MAX_FAILURES) {
        m_oBoard.dropAll();
    }
}

// The cause is told before the jobs fail.
void CommandHandlerControllerC::TellIfLost()
{
    if (!m_bConnected || m_bStopping || m_oBoard.isResolved())
        return;
    m_bConnected = false;
    m_oConnectionSubject.Notify(STATE_CHANGED, 0);
    m_fnEnded(CPI::RC_FAILED);
}

} // namespace CMH
