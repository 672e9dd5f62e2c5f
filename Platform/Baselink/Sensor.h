#pragma once

#include "Baselink/Files/PathMap.h"
#include "Baselink/ReturnCode.h"
#include "Toolbox/Observer.h"

#include <filesystem>
#include <string>
#include <vector>

namespace SDI {
class PositionC;
}

namespace CPI {
class ApplCommunicatorC;

// Something the sensor does that takes time.
class OperationC {
public:
    enum StateT { ST_IDLE = 0, ST_STARTING = 1, ST_RUNNING = 2, ST_FAILED = 3 };
    virtual ~OperationC();
    virtual RetCodeT Start() = 0;
    virtual RetCodeT Stop() = 0;
    virtual StateT GetState() const = 0;

    // Event = measurement handle, datum = return code.
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    OBS::SubjectC m_oSubject;
};

// Base of the sensor programming interface.
class SensorC {
public:
    // Never null: without a sensor, one that only does the file services.
    static SensorC* GetInstance();
    SensorC(const SensorC&) = delete;
    SensorC& operator=(const SensorC&) = delete;

    // Continuous angle measurement.
    virtual bool Activate();
    virtual bool Deactivate();

    virtual unsigned short GetMeasHandleLast() const;
    virtual bool GetPosition(unsigned short unHandle, SDI::PositionC&) const;

    // Event = measurement handle, datum = return code.
    OBS::SubjectC* GetMeasSubject() { return &m_oMeasSubject; }

    // False when the instrument has been given none.
    virtual bool GetInstrumentId(std::wstring&) const;

    // PathMap.h
    bool GetPath(DeviceT, long lFileType, std::string& strPath) const;

    // With its parents; RC_OK when it exists.
    RetCodeT MakeDir(const std::filesystem::path&);

    // Empty folders only.
    RetCodeT RemoveDir(const std::filesystem::path&);

    // RC_NOT_AVAILABLE when there is none.
    RetCodeT RemoveFile(const std::filesystem::path&);

    // Replaces, safely.
    RetCodeT CopyFile(const std::filesystem::path& oFrom, const std::filesystem::path& oTo);

    // Replaces; also from one memory to another.
    RetCodeT RenameFile(const std::filesystem::path& oFrom, const std::filesystem::path& oTo);

    ApplCommunicatorC* GetApplCommunicator();

protected:
    // Registers itself as the instance.
    SensorC();
    virtual ~SensorC();

private:
    OBS::SubjectC m_oMeasSubject;
};

// GetInstance()
SensorC* Sensor();

// A configuration set as one file ".xfg": a zip of the set's ".ffg" and ".afg".
class TransferObjectC {
public:
    TransferObjectC(DeviceT, unsigned long ulSize, const std::wstring& strFileName);

    // Without extension.
    const std::wstring& GetName() const { return m_strName; }
    const std::wstring& GetFileName() const { return m_strFileName; }
    unsigned long GetSize() const { return m_ulSize; }
    DeviceT GetDevice() const { return m_eDevice; }

private:
    DeviceT m_eDevice;
    unsigned long m_ulSize;
    std::wstring m_strFileName, m_strName;
};

class TransferListC {
public:
    // System memory: the instrument's user sets; another one: the files in its folder of configuration sets.
    static std::vector<TransferObjectC> CreateConfigList(DeviceT);
};

// Into the system memory: the set becomes one of the instrument's. Out of it: it becomes a file in the device's folder
// of configuration sets. RC_SET_INCOMPL: done, without archives. RC_IVVERSION: a set of another version. RC_OVERFLOW:
// no room. RC_NO_ACTION: the set exists and may not be replaced.
RetCodeT TransferConfigObject(const TransferObjectC&, DeviceT eTo, bool bReplace, bool bActivate);
} // namespace CPI
