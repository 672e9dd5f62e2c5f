#pragma once

#include "Baselink/Task.h"
#include "Sensorik/Caldora/CallBack.h"
#include "Sensorik/Caldora/CorbaCmdIf.h"

#include <atomic>

namespace CMH {
// Keeps the connection to the board: looks for the server every second until it is there, then asks it every second
// whether it still is.
class CommandHandlerControllerC : public BSS::TSK::SysComponentC {
public:
    // Of the subject; the datum of a change is 1 for connected, 0 for lost.
    enum EventT : unsigned short { HEARTBEAT = 1, STATE_CHANGED = 2 };

    // fnConnected runs before a connection is told, fnEnded after its loss (RC_FAILED) and at the stop (RC_STOPPED).
    CommandHandlerControllerC(std::function<void()> fnConnected, std::function<void(RetCodeT)> fnEnded);
    ~CommandHandlerControllerC() override;

    // A server that runs already is connected when it returns.
    RetCodeT init(BSS::TSK::StartModeT) override;
    RetCodeT start(BSS::TSK::StartModeT) override;
    RetCodeT stop(BSS::TSK::StopModeT) override;

    CorbaCmdIfC& getBoard() { return m_oBoard; }
    SEN::BoardSubjectsC& getSubjects() { return m_oSubjects; }
    BSS::TSK::SubjectC& getConnectionSubject() { return m_oConnectionSubject; }

private:
    void Tick();
    void Connect();
    void AskBoard();
    void TellIfLost();

    const std::function<void()> m_fnConnected;
    const std::function<void(RetCodeT)> m_fnEnded;
    BSS::TSK::SubjectC m_oConnectionSubject;
    CorbaCmdIfC m_oBoard{[this] { m_oTask.Post([this] { TellIfLost(); }); }};
    SEN::BoardSubjectsC m_oSubjects{m_oBoard};
    SEN::CallBackCaldoraC_i m_oCallBack{m_oSubjects};
    bool m_bConnected = false; // as it was told
    unsigned m_uiFailures = 0;
    std::atomic<bool> m_bStopping = false;
    BSS::TSK::TaskC m_oTask{"SensorBoard"};
    BSS::TSK::TimeServiceRequestC m_oTimer{m_oTask, [this] { Tick(); }};
};
} // namespace CMH
