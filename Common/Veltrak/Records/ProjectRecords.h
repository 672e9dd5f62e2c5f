#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Common/Veltrak/Records/Record.h"

// What a project holds in the result part of its application record
namespace VK {
using DeviceT = ABL::AppSystemInfoC::eDevicesT;

// A job as a project names it; without a name none. Its file tells it from others of that name; older projects don't
// say it.
struct JobT {
    StringC name;
    DeviceT device = ABL::AppSystemInfoC::DEV_Card;
    std::string file{};

    bool operator==(const JobT& other) const
    {
        const bool areFilesKnown = !file.empty() && !other.file.empty();
        return device == other.device && (areFilesKnown ? file == other.file : name == other.name);
    }
};

class JobKeysC {
public:
    JobKeysC(ODM::DbRecordC* record, const char* name, const char* device, const char* file)
        : m_oName(record, name), m_oDevice(record, device, JobT().device), m_oFile(record, file)
    {}

    JobT Get() const { return {m_oName, m_oDevice, UTL::ToUtf8(m_oFile.Get())}; }

    void operator=(const JobT& job)
    {
        m_oName = job.name;
        m_oDevice = job.device;
        m_oFile = UTL::FromUtf8(job.file);
    }

private:
    ODM::DbRecordC::TextT m_oName;
    ODM::DbRecordC::KeyT<DeviceT, long> m_oDevice;
    ODM::DbRecordC::TextT m_oFile;
};

// It has no record name.
struct DbProjectInfoAccessorC : RecordC {
    using RecordC::RecordC;

    JobKeysC DataJob{this, "_DataJobName", "_DataJobDevice", "_DataJobFile"};
    JobKeysC MeasJob{this, "_MeasJobName", "_MeasJobDevice", "_MeasJobFile"};
    JobKeysC DTMJob{this, "_DTMJobName", "_DTMJobDevice", "_DTMJobFile"};
    KeyT<long> LastUsedSetout{this, "_LastUsedSetout", -1};
    KeyT<unsigned long, long> LastUsedAppl{this, "_LastUsedAppl"};
};

// The design job of one variant
struct DbJobInfoAccessorC : RecordC {
    DbJobInfoAccessorC(const char* nameKey, const char* deviceKey) : Job(this, nameKey, deviceKey, "_JobFile") {}

    JobKeysC Job;
};

struct DbRoadJobInfoAccessorC : DbJobInfoAccessorC {
    DbRoadJobInfoAccessorC() : DbJobInfoAccessorC("_RoadJobName", "_RoadJobDevice") {}
    const char* GetAccessorName() const override { return "RoadJobInfo"; }
};
} // namespace VK
