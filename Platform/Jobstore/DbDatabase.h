#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <string>
#include <string_view>
#include <vector>

namespace OBS {
class SubjectC;
}
namespace ODM {
class DbConnectionC;
class DbDatabaseC;
class DbDatabaseInfoC;
} // namespace ODM

namespace ODM {
enum AccessStatusT : long { AS_Closed = 0, AS_Read = 1, AS_ReadWrite = 2 };

// Value: which database, and what a list shows of it
class DbDatabaseInfoC {
public:
    const StringC& GetJobName() const;
    void SetJobName(const StringC&);
    const StringC& GetDescription() const;
    void SetDescription(const StringC&);
    const StringC& GetCreator() const;
    void SetCreator(const StringC&);
    const std::string& GetDatabaseName() const;
    void SetDatabaseName(const std::string&);
    long GetSubKind() const;
    void SetSubKind(long);
    double GetCreationTime() const;
    void SetCreationTime(double);

    // Highest access with which the process had it open when the info was read
    AccessStatusT GetMaxAccessStatus() const;

    void Clear();
};

// A folder with databases
class DbConnectionC {
public:
    // "Korvel_GeoDB4"; another name: EK_InvalidArgument
    void SelectStorageType(const char* name);

    // Folder missing: EK_NotFound
    void Connect(const char* folder);

    // The folder, empty while not connected
    const std::string& GetAddress() const;

    std::string ProduceUniqueDatabaseName(std::string_view wish) const;
    void CreateDatabase(DbDatabaseInfoC& info);
    void RemoveDatabase(const DbDatabaseInfoC& info);

    // { DbDatabaseInfoC info; DbJobC job; }, see DbJob.h
    struct EntryT;

    // By job name
    std::vector<EntryT> ListDatabases() const;

    // Event 0 after a database was created, removed or got another job name or sub kind
    static OBS::SubjectC& GetListSubject();
};

class DbDatabaseC {
public:
    // Kept until Open has returned
    void UseConnection(DbConnectionC* connection);

    void Open(const DbDatabaseInfoC& info, long access = AS_ReadWrite);
    void Open(const char* databaseName, long access = AS_ReadWrite);

    // Also done by the destructor
    void Close() noexcept;

    AccessStatusT GetAccessStatus() const;
    const std::string& GetDBName() const;
    DbJobRefC GetJobObject() const;
    void GetJobObject(DbJobRefC& job) const;
    StringC GetSpecificParameter(const char* name) const;
    void SetSpecificParameter(const char* name, const StringC& value);

    // Afterwards the one file holds everything
    void FlushOutWriteBuffersToFiles();

    // Changes, see "Change notification"
    OBS::SubjectC& GetSubject();
};
} // namespace ODM
