#pragma once

#include "Jobstore/DbGenericResult.h"
#include "Jobstore/Sqlite.h"

namespace ODM {
// The generic results of one record. What is handed out stays where it is, also when the record is read again.
class ResultsC {
public:
    enum SlotT { RS_Result = 0, RS_Settings = 1 };

    ResultsC() = default;
    ResultsC(const ResultsC& other); // changed ones of a plain value

    void Reload(ConnectionC& connection, DbObjectC& host);
    void Adopt(DbObjectC& host); // they belong to a new record now
    void Write(ConnectionC& connection, const DbObjectC& host);

    // Null: the one result of the place, whatever its name. Empty: the unnamed one, else the first by name.
    DbGenericResultC* Find(int slot, const char* name) const; // null: none
    DbGenericResultC* Open(int slot, const char* name, DbObjectC& host);
    DbGenericResultC* OpenNamed(int slot, const std::string& name, DbObjectC& host);
    void Assign(const ResultsC& other, DbObjectC& host);
    static std::vector<DbGenericResultC*> FindAll(const DbObjectC& host);

private:
    struct EntryT {
        int slot;
        std::unique_ptr<DbGenericResultC> result;
        std::string storedName;
        bool stored;
    };
    EntryT& Add(int slot, const std::string& name, DbObjectC* host);
    std::vector<EntryT> m_aoEntries;
};
} // namespace ODM
