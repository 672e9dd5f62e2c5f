#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Common/Veltrak/Records/Record.h"

// What a project holds in the result part of its application record
namespace VK {
using DeviceT = ABL::AppSystemInfoC::eDevicesT;

// A job as a project names it; without a name none
struct JobT {
    StringC name;
    DeviceT device = ABL::AppSystemInfoC::DEV_Card;
    bool operator==(const JobT&) const = default;
};

class JobKeysC {
public:
    JobKeysC(ODM::DbRecordC* record, const char* name, const char* device)
        : m_oName(record, name), m_oDevice(record, device, JobT().device)
    {}

    JobT Get() const { return {m_oName, m_oDevice}; }

    void operator=(const JobT& job)
    {
        m_oName = job.name;
        m_oDevice = job.device;
    }

private:
    ODM::DbRecordC::TextT m_oName;
    ODM::DbRecordC::KeyT<DeviceT, long> m_oDevice;
};

// It has no record name.
struct DbProjectInfoAccessorC : RecordC {
    using RecordC::RecordC;

    JobKeysC DataJob{this, "_DataJobName", "_DataJobDevice"};
    JobKeysC MeasJob{this, "_MeasJobName", "_MeasJobDevice"};
    JobKeysC DTMJob{this, "_DTMJobName", "_DTMJobDevice"};
    KeyT<long> LastUsedSetout{this, "_LastUsedSetout", -1};
    KeyT<unsigned long, long> LastUsedAppl{this, "_LastUsedAppl"};
};

// The design job of one variant
struct DbJobInfoAccessorC : RecordC {
    DbJobInfoAccessorC(const char* nameKey, const char* deviceKey) : Job(this, nameKey, deviceKey) {}

    JobKeysC Job;
};

struct DbRoadJobInfoAccessorC : DbJobInfoAccessorC {
    DbRoadJobInfoAccessorC() : DbJobInfoAccessorC("_RoadJobName", "_RoadJobDevice") {}
    const char* GetAccessorName() const override { return "RoadJobInfo"; }
};
} // namespace VK
