#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace LandXmlToMqX {
class ConverterI;
}
namespace ODM {
class DbDatabaseC;
}

namespace LandXmlToMqX {
class ConverterI {
public:
    static std::unique_ptr<ConverterI> CreateInstance();
    virtual ~ConverterI() = default;
    virtual void SetInputFile(const std::filesystem::path&) = 0;

    // Open for writing, not owned
    virtual void SetTarget(ODM::DbDatabaseC* poDatabase, const std::wstring& strJobName) = 0;

    // True when the road is in the job; std::runtime_error with a text for faults of the file
    virtual bool Convert() = 0;
};
} // namespace LandXmlToMqX
