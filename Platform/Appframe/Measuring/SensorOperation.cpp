#include "Appframe/Measuring/SensorOperation.h"

namespace ABL {
SensorOperationI::SensorOperationI(unsigned long id)
    : m_ulId(id), m_oObserver([this](unsigned short event, unsigned long data) {
          if (m_bStarted && (m_unExecutionId == 0 || m_unExecutionId == event))
              ProcessSensorNotification(event, static_cast<RetCodeT>(data));
      })
{}

SensorOperationI::~SensorOperationI() = default;

void SensorOperationI::Begin(void (SensorOperationI::*begin)())
{
    if (m_bStarted)
        return;
    m_lResult = SOR_None;
    m_lReturnValue = RC_OK;
    m_unExecutionId = 0;
    SetStarted(true);
    Announce(NC_ON_START);
    (this->*begin)();
}

void SensorOperationI::Start()
{
    Begin(&SensorOperationI::OnStart);
}

void SensorOperationI::Retry()
{
    Begin(&SensorOperationI::OnRetry);
}

void SensorOperationI::Stop()
{
    if (!m_bStarted)
        return;
    OnStop();
    SetStarted(false);
    Announce(NC_ON_STOP);
}

void SensorOperationI::Announce(unsigned short event)
{
    NotifyProcedure(event, m_ulId);
}

long SensorOperationI::GetState() const
{
    return InternalGetState();
}

long SensorOperationI::GetResult() const
{
    return m_lResult;
}

SensorOperationI* SensorOperationI::GetRunningOperation()
{
    return m_bStarted ? this : nullptr;
}

void SensorOperationI::SetOperationMode(long mode)
{
    m_lMode = mode;
}

long SensorOperationI::GetOperationMode() const
{
    return m_lMode;
}

OBS::SubjectC* SensorOperationI::GetSubject()
{
    return &m_oSubject;
}

void SensorOperationI::SetParent(SensorOperationI* parent)
{
    m_poParent = parent;
}

SensorOperationI* SensorOperationI::GetParent() const
{
    return m_poParent;
}

void SensorOperationI::NotifyProcedure(unsigned short event, unsigned long operationId)
{
    if (auto* const parent = GetParent())
        parent->NotifyProcedure(event, operationId);
    else
        GetSubject()->Notify(event, operationId);
}

bool SensorOperationI::IsStarted() const
{
    return m_bStarted;
}

unsigned long SensorOperationI::GetId() const
{
    return m_ulId;
}

RetCodeT SensorOperationI::GetReturnValue() const
{
    return m_lReturnValue;
}

void SensorOperationI::ProcessSensorNotification(unsigned short, RetCodeT returnCode)
{
    m_lReturnValue = returnCode;
    OnFinish();
}

void SensorOperationI::OnStart() {}

void SensorOperationI::OnRetry()
{
    OnStart();
}

void SensorOperationI::OnStop() {}

void SensorOperationI::OnFinish()
{
    if (!m_bStarted)
        return;
    SetStarted(false);
    NotifyProcedure(m_lResult == SOR_Success ? NC_ON_SUCCESS : NC_ON_FAIL, m_ulId);
}

long SensorOperationI::InternalGetState() const
{
    enum StateT : long { Idle = 0, Running = 2, Failed = 3 };
    if (m_bStarted)
        return Running;
    return m_lResult == SOR_None || m_lResult == SOR_Success ? Idle : Failed;
}

void SensorOperationI::SetStarted(bool started)
{
    m_bStarted = started;
}

void SensorOperationI::SetResult(long result)
{
    m_lResult = result;
}

void SensorOperationI::SetExecutionId(unsigned short id)
{
    m_unExecutionId = id;
}

OBS::ObserverC* SensorOperationI::GetObserver()
{
    return &m_oObserver;
}

SensorProcedureC::SensorProcedureC(long requirement, unsigned long id)
    : SensorOperationI(id), m_lRequirement(requirement)
{}

void SensorProcedureC::AddOperation(std::unique_ptr<SensorOperationI> operation)
{
    if (!operation || IsStarted())
        return;
    operation->SetParent(this);
    m_vecOperations.push_back(std::move(operation));
}

void SensorProcedureC::Clear()
{
    if (IsStarted())
        return;
    m_vecOperations.clear();
    m_unCurrent = 0;
}

SensorOperationI* SensorProcedureC::GetOperation(unsigned long id) const
{
    for (const auto& operation : m_vecOperations) {
        if (operation->GetId() == id)
            return operation.get();
        const auto* const procedure = dynamic_cast<const SensorProcedureC*>(operation.get());
        if (auto* const inner = procedure ? procedure->GetOperation(id) : nullptr)
            return inner;
    }
    return nullptr;
}

SensorOperationI* SensorProcedureC::Current() const
{
    return m_unCurrent < m_vecOperations.size() ? m_vecOperations[m_unCurrent].get() : nullptr;
}

SensorOperationI* SensorProcedureC::GetRunningOperation()
{
    auto* const current = Current();
    return IsStarted() && current ? current->GetRunningOperation() : nullptr;
}

void SensorProcedureC::Run(std::size_t index, void (SensorOperationI::*begin)())
{
    m_unCurrent = index;
    (Current()->*begin)();
}

void SensorProcedureC::OnStart()
{
    if (!m_vecOperations.empty())
        return Run(0, &SensorOperationI::Start);
    SetResult(SOR_Success);
    OnFinish();
}

void SensorProcedureC::OnRetry()
{
    if (Current())
        Run(m_unCurrent, &SensorOperationI::Retry);
    else
        OnStart();
}

void SensorProcedureC::OnStop()
{
    if (auto* const current = Current())
        current->Stop();
}

void SensorProcedureC::Announce(unsigned short) {}

bool SensorProcedureC::OnOperationEnded()
{
    const auto& ended = *Current();
    const bool isSuccess = ended.GetResult() == SOR_Success;
    const bool isLast = m_unCurrent + 1 == m_vecOperations.size();
    const bool decidesAlone = m_lRequirement == 0 ? !isSuccess : isSuccess;
    m_lReturnValue = ended.GetReturnValue();
    if (!isLast && !decidesAlone)
        return isSuccess;
    SetResult(ended.GetResult());
    SetStarted(false);
    return true;
}

void SensorProcedureC::NotifyProcedure(unsigned short event, unsigned long operationId)
{
    const auto* const current = Current();
    const bool hasEnded = event == NC_ON_SUCCESS || event == NC_ON_FAIL;
    if (!IsStarted() || !hasEnded || !current || current->IsStarted())
        return SensorOperationI::NotifyProcedure(event, operationId);
    if (OnOperationEnded())
        SensorOperationI::NotifyProcedure(event, operationId);
    if (IsStarted())
        Run(m_unCurrent + 1, &SensorOperationI::Start);
}
} // namespace ABL
