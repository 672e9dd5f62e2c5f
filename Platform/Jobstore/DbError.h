#pragma once

#include <stdexcept>
#include <string>

namespace ODM {
// The one way in which the job database reports a failure; catch by const reference.
class DbErrorC : public std::runtime_error {
public:
    enum KindT : long {
        // The caller's mistake
        EK_NoTransaction = 20001,
        EK_ReadTransaction = 20002,
        EK_InvalidArgument = 20010,
        EK_NullReference = 20014,    // a null reference was used, an accessor is not attached
        EK_ForeignReference = 20015, // a record of another database was set

        // The state of the moment
        EK_DatabaseClosed = 30002, // the database of a reference is closed
        EK_RecordDeleted = 30003,
        EK_Locked = 30005,

        // The storage
        EK_NotFound = 40002,  // no such database, or it cannot be opened
        EK_Duplicate = 40004, // a record or database with this key exists
        EK_StorageFull = 40005,
        EK_Damaged = 40006,
        EK_NewerVersion = 40007,
        EK_WriteProtected = 40008,
        EK_Io = 40009,
        EK_Removed = 40010 // the storage device or the job's file is not there any more
    };
    DbErrorC(KindT kind, const std::string& text) : std::runtime_error(text), m_eKind(kind) {}
    long GetKind() const { return m_eKind; }

    // English, one line, with the database name; the same as what()
    const char* GetErrorString() const { return what(); }

private:
    KindT m_eKind;
};
} // namespace ODM
