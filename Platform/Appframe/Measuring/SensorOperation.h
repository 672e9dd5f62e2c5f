#pragma once

#include "Baselink/ReturnCode.h"
#include "Toolbox/Observer.h"

#include <memory>
#include <vector>

namespace ABL {
// A step that takes time: distance, search, fine adjustment
class SensorOperationI {
public:
    // Events of its subject
    static constexpr unsigned short NC_ON_START = 1;
    static constexpr unsigned short NC_ON_SUCCESS = 2;
    static constexpr unsigned short NC_ON_STOP = 3;
    static constexpr unsigned short NC_ON_FAIL = 4;

    // Everything but 1 counts as failed
    enum ResultT { SOR_None = 0, SOR_Success = 1, SOR_Fail = 3 };

    explicit SensorOperationI(unsigned long id);
    virtual ~SensorOperationI();
    virtual void Start();
    virtual void Retry();
    virtual void Stop();

    // 0 idle, 2 running, 3 failed
    virtual long GetState() const;

    virtual long GetResult() const;
    virtual SensorOperationI* GetRunningOperation();

    // Kept for the derived class
    virtual void SetOperationMode(long);
    virtual long GetOperationMode() const;

    // (event, operation id)
    virtual OBS::SubjectC* GetSubject();

    virtual void SetParent(SensorOperationI*);
    virtual SensorOperationI* GetParent() const;
    virtual void NotifyProcedure(unsigned short event, unsigned long operationId);
    bool IsStarted() const;
    unsigned long GetId() const;

    // Return code of the sensor; of a procedure: that of the operation that ended last
    RetCodeT GetReturnValue() const;

protected:
    // Keeps the code, OnFinish()
    virtual void ProcessSensorNotification(unsigned short handle, RetCodeT returnCode);

    virtual void OnStart();
    virtual void OnRetry();
    virtual void OnStop();
    virtual void OnFinish();
    virtual long InternalGetState() const;
    void SetStarted(bool);
    void SetResult(long);

    // From OnStart: only sensor notifications with this event are meant; 0 (as at first): all
    void SetExecutionId(unsigned short);

    // Attach it to the sensor's subject; leads to ProcessSensorNotification
    OBS::ObserverC* GetObserver();

private:
    virtual void Announce(unsigned short event);

    // Started or retried, whichever the function does
    void Begin(void (SensorOperationI::*begin)());

    const unsigned long m_ulId;
    bool m_bStarted = false;
    long m_lResult = SOR_None;
    long m_lMode = 0;
    RetCodeT m_lReturnValue = RC_OK;
    unsigned short m_unExecutionId = 0;
    SensorOperationI* m_poParent = nullptr;
    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oObserver;
    friend class SensorProcedureC;
};

// Several operations, one after another
class SensorProcedureC : public SensorOperationI {
public:
    // 0: all, in order, end at the first failure; 1: until one succeeds
    SensorProcedureC(long requirement, unsigned long id);

    // Only while not started
    void AddOperation(std::unique_ptr<SensorOperationI>);
    void Clear();

    // Searches nested procedures too; null: none
    SensorOperationI* GetOperation(unsigned long id) const;

    SensorOperationI* GetRunningOperation() override;
    void NotifyProcedure(unsigned short event, unsigned long operationId) override;

protected:
    void OnStart() override;
    void OnRetry() override;
    void OnStop() override;

private:
    // Only its operations tell
    void Announce(unsigned short event) override;

    SensorOperationI* Current() const;
    void Run(std::size_t index, void (SensorOperationI::*begin)());

    // The operation that runs, or a part of it, has ended; false: the procedure keeps it to itself
    bool OnOperationEnded();

    const long m_lRequirement;
    std::vector<std::unique_ptr<SensorOperationI>> m_vecOperations;
    std::size_t m_unCurrent = 0;
};
} // namespace ABL
