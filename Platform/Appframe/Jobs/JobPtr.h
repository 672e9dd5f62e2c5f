#pragma once

#include <memory>

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// The database of a job, which stays open as long as it is kept here, whichever jobs are active meanwhile. Members keep
// this, never a bare pointer.
class JobPtrC {
public:
    JobPtrC() = default;

    // Of an open job; another database, as that of the coordinate systems, stays its owner's.
    explicit JobPtrC(ODM::DbDatabaseC* job);
    JobPtrC& operator=(ODM::DbDatabaseC* job) { return *this = JobPtrC(job); }

    ODM::DbDatabaseC* Get() const { return m_poDatabase.get(); }
    operator ODM::DbDatabaseC*() const { return Get(); }
    ODM::DbDatabaseC* operator->() const { return Get(); }

private:
    std::shared_ptr<ODM::DbDatabaseC> m_poDatabase;
};
} // namespace ABL
