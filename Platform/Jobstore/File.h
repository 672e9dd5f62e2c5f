#pragma once

#include "Jobstore/DbDatabase.h"
#include "Jobstore/Sqlite.h"
#include "Toolbox/Observer.h"

#include <atomic>
#include <filesystem>
#include <mutex>
#include <thread>

namespace ODM {
class FileC;

// An open database as its records know it
class LinkC {
public:
    LinkC(std::shared_ptr<FileC> file, AccessStatusT access, std::shared_ptr<OBS::SubjectC> subject,
          std::function<bool()> isDeviceThere);
    ~LinkC();

    std::shared_ptr<FileC> GetFile() const; // closed: EK_DatabaseClosed
    const FileC* PeekFile() const { return m_poOpen; }
    bool IsSameFile(const LinkC& other) const { return m_poOpen && m_poOpen == other.m_poOpen; }
    void Close() noexcept;

    // One by which the same file was open before: the records of that time are good again until this closes.
    void Continue(const std::shared_ptr<LinkC>& former);

    AccessStatusT GetAccess() const { return m_eAccess; }
    bool IsDeviceThere() const { return !m_fnIsDeviceThere || m_fnIsDeviceThere(); }
    bool IsDurable() const { return m_bDurable; }
    void SetDurable(bool durable) { m_bDurable = durable; }

private:
    friend class FileC;
    mutable std::mutex m_oMutex;
    std::shared_ptr<FileC> m_poFile;
    std::atomic<const FileC*> m_poOpen;
    const AccessStatusT m_eAccess;
    std::atomic<bool> m_bDurable = true;
    const std::shared_ptr<OBS::SubjectC> m_poSubject;
    const std::function<bool()> m_fnIsDeviceThere;
    std::vector<std::shared_ptr<LinkC>> m_apoContinued;
};

// A file that this process has open, with its connections. All databases on the same file share it.
class FileC {
public:
    // Checks the file before SQLite touches it. A file on a write-protected device is opened for reading.
    static std::shared_ptr<FileC> Open(const std::filesystem::path& path);
    static std::shared_ptr<FileC> FindOpen(const std::filesystem::path& path); // null: not open in this process

    // For lists: reads a little of a job that may be closed. That one stays as it lies there; only who opens it checks
    // it, recovers it and brings it up to date. Answers the highest access with which it is open.
    static AccessStatusT Peek(const std::filesystem::path& path, const std::function<void(ConnectionC&)>& read);
    static void Create(const std::filesystem::path& path, const std::function<void(ConnectionC&)>& fill);

    FileC(std::filesystem::path path, std::string name);
    ~FileC();
    const std::string& GetName() const { return m_strName; }
    bool IsWritable() const { return m_eMode == ConnectionC::CM_Write; }

    std::unique_ptr<ConnectionC> Take();
    void GiveBack(std::unique_ptr<ConnectionC> connection);

    // After corruption was found: no more writing until the file is opened anew
    bool IsDamaged() const { return m_bDamaged; }
    void SetDamaged();

    // Through all pages and indexes, once. A large file keeps nobody waiting: that goes on in the background.
    void LookForDamage();

    // Until that has ended
    void AwaitCheck() { EndCheck(false); }

    // The file or its device is not there any more.
    bool IsGone() const;

    // It was opened for reading because its memory is full. Ends with IsOutdated: then it can be opened anew for
    // writing.
    bool LacksRoom() const { return m_bLacksRoom; }

    // Its device is out, where others may change it: it is closed, and whoever has it open reads on in a copy.
    void Leave() noexcept;
    bool IsLeft() const { return m_bLeft; }

    // Gone or left, or there is room again
    bool IsOutdated() const;

    // 0 without a file
    std::uint64_t GetSize() const;

    // Of its last change, 0 without a file
    long long GetTime() const;

    // What was written without waiting for the disk is on the disk afterwards.
    void Sync() const;

    // After a commit that the disk has in the log: the file has it too, for whoever copies the file alone. That waits
    // for no disk. The log keeps everything until the file has reached the disk, for it cannot begin anew while one
    // reads it.
    void BringIn() noexcept;

    // Waits for that; the log may begin anew.
    void EndLog() noexcept;

    // Brings everything into the one file and empties the log. False: somebody uses the job.
    bool EmptyLog(bool waits);

    // The jobs beside which lay a log of another file since the last call
    static std::vector<std::string> TakeForeignLogs();

    // The first of the next unique ids, when the job says this one. Ids of aborted transactions are not used again, for
    // somebody may still hold a reference with them.
    std::uint32_t StartIds(std::uint32_t next) const;
    void EndIds(std::uint32_t next);

    AccessStatusT GetMaxAccess() const;
    void Notify(const std::vector<std::pair<unsigned short, unsigned long>>& events);

private:
    friend class LinkC;
    void OpenChecked();
    bool IsListChanged(ConnectionC& connection); // the job has another name or sub kind than at the last call
    void ReadCopy();
    bool HasRoom() const;
    void CheckIntegrity(std::stop_token);
    void EndCheck(bool abort);
    void StopReadingLog() noexcept;
    void TouchLog() const;

    const std::filesystem::path m_oPath;
    std::filesystem::path m_oOpened; // differs for a copy
    const std::string m_strName;
    ConnectionC::ModeT m_eMode = ConnectionC::CM_Write;
    bool m_bLacksRoom = false;
    std::atomic<bool> m_bLeft = false;
    std::uint64_t m_uiDevice = 0;
    std::uint64_t m_uiNode = 0;
    std::atomic<bool> m_bDamaged = false;
    std::uint32_t m_uiNextId = 0;
    mutable std::mutex m_oMutex;
    std::string m_strListed;
    std::vector<std::unique_ptr<ConnectionC>> m_apoIdle;
    std::vector<const LinkC*> m_apoLinks;
    std::mutex m_oLogMutex;
    std::unique_ptr<ConnectionC> m_poLogReader;
    std::unique_ptr<ConnectionC> m_poCopier;
    std::mutex m_oCheckMutex;
    bool m_bChecked = false;
    std::jthread m_oCheck;
};
} // namespace ODM
