#pragma once

#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace OBS {
class SubjectC;
}

namespace ODM {
enum AccessStatusT : long { AS_Closed = 0, AS_Read = 1, AS_ReadWrite = 2 };

// Value: which database, and what a list shows of it
class DbDatabaseInfoC {
public:
    const StringC& GetJobName() const { return m_strJobName; }
    void SetJobName(const StringC& value) { m_strJobName = value; }
    const StringC& GetDescription() const { return m_strDescription; }
    void SetDescription(const StringC& value) { m_strDescription = value; }
    const StringC& GetCreator() const { return m_strCreator; }
    void SetCreator(const StringC& value) { m_strCreator = value; }
    const std::string& GetDatabaseName() const { return m_strDatabaseName; } // file name without extension
    void SetDatabaseName(const std::string& value) { m_strDatabaseName = value; }
    long GetSubKind() const { return m_lSubKind; }
    void SetSubKind(long value) { m_lSubKind = value; }
    double GetCreationTime() const { return m_dCreationTime; }
    void SetCreationTime(double value) { m_dCreationTime = value; }

    // Highest access with which the process had it open when the info was read
    AccessStatusT GetMaxAccessStatus() const { return m_eMaxAccessStatus; }

    void Clear() { *this = DbDatabaseInfoC(); }

private:
    friend class DbConnectionC;
    StringC m_strJobName;
    StringC m_strDescription;
    StringC m_strCreator;
    std::string m_strDatabaseName;
    long m_lSubKind = 0;
    double m_dCreationTime = 0;
    AccessStatusT m_eMaxAccessStatus = AS_Closed;
};

// A folder with databases. A database name consists of letters, digits, '-' and '_'; anything else is
// EK_InvalidArgument.
class DbConnectionC {
public:
    // "Korvel_GeoDB4"; another name: EK_InvalidArgument
    void SelectStorageType(const char* name);

    // Folder missing: EK_NotFound. The test is asked before each change of a job that was opened by this connection: a
    // device that is out refuses it with EK_Removed.
    void Connect(const char* folder, std::function<bool()> isDeviceThere = {});

    // The folder, empty while not connected
    const std::string& GetAddress() const { return m_strAddress; }

    // A name of which there is no file yet
    std::string ProduceUniqueDatabaseName(std::string_view wish) const;

    // Makes the database name from the job name when there is none. A taken name: EK_Duplicate
    void CreateDatabase(DbDatabaseInfoC& info);

    // One that is open: EK_Locked
    void RemoveDatabase(const DbDatabaseInfoC& info);

    // { DbDatabaseInfoC info; DbJobC job; }, see DbJob.h
    struct EntryT;

    // By job name. A damaged or newer one stands under its file name, so that opening it tells what is wrong.
    std::vector<EntryT> ListDatabases() const;

    // What the list says of one
    EntryT ReadDatabase(const std::string& databaseName) const;

    // Event 0 after a database was created, removed or got another job name or sub kind
    static OBS::SubjectC& GetListSubject();

    // An open database has been found damaged, or a log was set aside; notified on any thread
    static OBS::SubjectC& GetDamageSubject();

    // The databases beside which lay a log that belonged to another file of their name, since the last call. It was set
    // aside.
    static std::vector<std::string> TakeForeignLogs();

private:
    friend class DbDatabaseC;
    std::string GetPath(const std::string& databaseName) const;
    std::string FindDatabaseName(const DbDatabaseInfoC& info) const;

    std::string m_strAddress;
    std::function<bool()> m_fnIsDeviceThere;
};

// An open job
class DbDatabaseC {
public:
    DbDatabaseC();
    ~DbDatabaseC(); // closes
    DbDatabaseC(const DbDatabaseC&) = delete;
    DbDatabaseC& operator=(const DbDatabaseC&) = delete;

    // Kept until Open has returned
    void UseConnection(DbConnectionC* connection) { m_poConnection = connection; }

    // By the database name; when the info has none, the database with that job name. A job on a write-protected device
    // is open for reading only, whatever was asked for.
    void Open(const DbDatabaseInfoC& info, long access = AS_ReadWrite);
    void Open(const char* databaseName, long access = AS_ReadWrite);

    void Close() noexcept;

    AccessStatusT GetAccessStatus() const;

    // Another number after each opening of any job: what was read before is of no use any more. 0: closed
    unsigned long GetOpening() const { return m_ulOpening; }

    // It can be read as far as that goes, but takes no more changes. Opening looks through the whole file, a large one
    // in the background.
    bool IsDamaged() const;

    // Its file is not there any more, or another took its place: it must be opened anew.
    bool IsReplaced() const;

    // When the file was written last, in a count that only compares; 0: it is not there
    long long GetFileTime() const;

    // The record is one of this job.
    bool Has(const DbRefAnyC& record) const;

    const std::string& GetDBName() const { return m_strName; }
    DbJobRefC GetJobObject() const;
    void GetJobObject(DbJobRefC& job) const { job = GetJobObject(); }

    // "SecurityLevel" is "HIGH" (default) or "LOW": then a commit need not reach the disk before it returns, for long
    // series of writes; setting it back makes everything durable. Other names are plain texts of the open database.
    StringC GetSpecificParameter(const char* name) const;
    void SetSpecificParameter(const char* name, const StringC& value);

    // After opening anew a file that has come back, maybe with more in it: the records of that opening are good again.
    void ContinueFormerRecords(unsigned long opening);

    // The file alone holds all that a commit has confirmed; after a power failure a log beside it may hold the rest.
    // Afterwards the log is empty too. Not while a transaction uses the job.
    void FlushOutWriteBuffersToFiles();

    // The same when nobody else uses the job; waits for nobody. While its device is out, this also closes the file.
    void EmptyLog() noexcept;

    // Notifies after a commit that changed the file, whoever made it: event = RecordKindT, datum = the record's unique
    // id when exactly one of the kind was created, changed or deleted, else 0 (read again).
    OBS::SubjectC& GetSubject() { return *m_poSubject; }

private:
    friend class DbObjectC;
    friend class ExtentImplC;
    const std::shared_ptr<const LinkC>& GetLink() const; // closed: EK_DatabaseClosed

    DbConnectionC* m_poConnection = nullptr;
    std::string m_strName;
    unsigned long m_ulOpening = 0;
    std::shared_ptr<LinkC> m_poLink;
    std::shared_ptr<const LinkC> m_poConstLink;
    std::map<unsigned long, std::shared_ptr<LinkC>> m_aoFormer; // by opening; with the present one
    const std::shared_ptr<OBS::SubjectC> m_poSubject;
    std::map<std::string, StringC, std::less<>> m_aoParameters;
};

// Attributes count with their code, ellipsoids, projections and transformations with their set.
enum RecordKindT : unsigned short {
    RK_Job = 1,
    RK_AbstractPoint,
    RK_TechnicalPoint,
    RK_WMXMeasurement,
    RK_InstrumentSetup,
    RK_Correction,
    RK_Calibration,
    RK_InstrumentInfo,
    RK_Application,
    RK_PointResult,
    RK_Feature,
    RK_FeatureRelation,
    RK_CodeGroup,
    RK_CodeDescriptor,
    RK_CodeInstance,
    RK_FreeCode,
    RK_JobAttachment,
    RK_TransformationSet,
    RK_GpsReferenceStation,
    RK_Road
};
} // namespace ODM
