#pragma once

#include "Baselink/PathMap.h"
#include "Baselink/ReturnCode.h"

#include <filesystem>
#include <string>
#include <vector>

namespace CPI {
class ApplCommunicatorC;
class OperationC;
class SensorC;
class TransferListC;
class TransferObjectC;
} // namespace CPI
namespace OBS {
class SubjectC;
}
namespace SDI {
class PositionC;
}

namespace CPI {
// Something the sensor does that takes time
class OperationC {
public:
    enum StateT { ST_IDLE = 0, ST_STARTING = 1, ST_RUNNING = 2, ST_FAILED = 3 };
    virtual ~OperationC();
    virtual RetCodeT Start() = 0;
    virtual RetCodeT Stop() = 0;
    virtual StateT GetState() const = 0;

    // Event = measurement handle, datum = return code
    OBS::SubjectC* GetSubject();
};

// Base of the sensor programming interface
class SensorC {
public:
    // Never null: without a sensor, one that only does the file services
    static SensorC* GetInstance();

    // Continuous angle measurement
    virtual bool Activate();
    virtual bool Deactivate();

    virtual unsigned short GetMeasHandleLast() const;
    virtual bool GetPosition(unsigned short unHandle, SDI::PositionC&) const;

    // Event = measurement handle, datum = return code
    OBS::SubjectC* GetMeasSubject();

    virtual bool GetInstrumentId(std::wstring&) const;

    // PathMap.h
    bool GetPath(DeviceT, long lFileType, std::string& strPath) const;

    // With its parents; RC_OK when it exists
    RetCodeT MakeDir(const std::filesystem::path&);

    // Empty folders only
    RetCodeT RemoveDir(const std::filesystem::path&);

    // RC_NOT_AVAILABLE when there is none
    RetCodeT RemoveFile(const std::filesystem::path&);

    // Replaces, safely
    RetCodeT CopyFile(const std::filesystem::path& oFrom, const std::filesystem::path& oTo);

    // Replaces
    RetCodeT RenameFile(const std::filesystem::path& oFrom, const std::filesystem::path& oTo);

    ApplCommunicatorC* GetApplCommunicator();

protected:
    // Registers itself as the instance
    SensorC();
    virtual ~SensorC();
};

// GetInstance()
SensorC* Sensor();

// A configuration set as one file ".xfg"
class TransferObjectC {
public:
    TransferObjectC(DeviceT, unsigned long ulSize, const std::wstring& strFileName);
    const std::wstring& GetName() const;
    const std::wstring& GetFileName() const;
    unsigned long GetSize() const;
    DeviceT GetDevice() const;
};
class TransferListC {
public:
    static std::vector<TransferObjectC> CreateConfigList(DeviceT);
};
RetCodeT TransferConfigObject(const TransferObjectC&, DeviceT eTo, bool bReplace, bool bActivate);
} // namespace CPI
