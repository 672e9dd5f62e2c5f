#pragma once

#include <stdexcept>
#include <string>

namespace ODM {
class DbErrorC;
}

namespace ODM {
// Copyable; catch by const reference
class DbErrorC : public std::runtime_error {
public:
    enum KindT : long {
        // The caller's mistake
        EK_NoTransaction = 20001,
        EK_ReadTransaction = 20002,
        EK_InvalidArgument = 20010,
        // A null reference was used, an accessor is not attached
        EK_NullReference = 20014,
        // A record of another database was set
        EK_ForeignReference = 20015,
        // The state of the moment
        // The database of a reference is closed
        EK_DatabaseClosed = 30002,
        EK_RecordDeleted = 30003,
        EK_Locked = 30005,
        // The storage
        // No such database, or it cannot be opened
        EK_NotFound = 40002,
        // A record or database with this key exists
        EK_Duplicate = 40004,
        EK_StorageFull = 40005,
        EK_Damaged = 40006,
        EK_NewerVersion = 40007,
        EK_WriteProtected = 40008,
        EK_Io = 40009
    };
    DbErrorC(KindT kind, const std::string& text);
    long GetKind() const;

    // English, one line, with the database name; the same as what()
    const char* GetErrorString() const;
};
} // namespace ODM
