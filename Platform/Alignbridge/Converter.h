#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace ODM {
class DbDatabaseC;
}

namespace LandXmlToMqX {
// A centreline has the name of its alignment, cut to so many characters.
inline constexpr std::size_t CENTRELINE_NAME = 19;

// Turns the road of a LandXML file into the features and road records of a road job.
class ConverterI {
public:
    static std::unique_ptr<ConverterI> CreateInstance();
    virtual ~ConverterI() = default;
    virtual void SetInputFile(const std::filesystem::path&) = 0;

    // Open for writing, not owned
    virtual void SetTarget(ODM::DbDatabaseC* poDatabase, const std::wstring& strJobName) = 0;

    // True when the road is in the job, in place of any road that was there; false and nothing written for a file
    // without an alignment. std::runtime_error with a text for faults of the file.
    virtual bool Convert() = 0;
};
} // namespace LandXmlToMqX
