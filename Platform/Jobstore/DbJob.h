#pragma once

#include "Jobstore/DbCode.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbObject.h"
#include "Toolbox/Text.h"

namespace ODM {
class DbGenericResultC;
class DbImportMementoC;
class DbJobAttachmentC;
class DbJobC;
} // namespace ODM
namespace SDI {
class CoordinatePointC;
}

namespace ODM {
// One per database; not deletable
class DbJobC : public DbObjectC {
public:
    enum AveragingModeEnumT : long { AV_Average = 0, AV_Absolute = 1, AV_Off = 2 };
    const StringC& GetName() const;
    void SetName(const StringC&);
    const StringC& GetCreator() const;
    void SetCreator(const StringC&);
    const StringC& GetClient() const;
    void SetClient(const StringC&);
    const StringC& GetComment() const;
    void SetComment(const StringC&);
    long GetSubKind() const;
    void SetSubKind(long);
    AveragingModeEnumT GetAveragingMode() const;
    void SetAveragingMode(long);
    double GetAveragingLimitPos() const;
    void SetAveragingLimitPos(double);
    double GetAveragingLimitHgt() const;
    void SetAveragingLimitHgt(double);
    double GetCreationTime() const;

    // Road projects: time of last use
    double GetInterseptionCircle() const;
    void SetInterseptionCircle(double v);

    bool GetInitialRectangleLocal2(SDI::CoordinatePointC& bottomLeft, SDI::CoordinatePointC& topRight) const;
    static void PrepareImport(DbImportMementoC& memento);
    static void ImportCodeDescriptors(const DbDatabaseC* from, DbDatabaseC* to, DbImportMementoC& memento,
                                      unsigned long& imported, unsigned long& skipped,
                                      const DbFilterT<DbCodeDescriptorC>* filter = nullptr);
    static void FinishImport(DbImportMementoC& memento);
};

// Named data of an application in the job
class DbJobAttachmentC : public DbObjectC {
public:
    enum KindT : long { JA_None = 0, JA_Application = 2 };
    const StringC& GetIdentifier() const;
    void SetIdentifier(const StringC&);
    long GetKind() const;
    void SetKind(long);
    static DbJobAttachmentC* CreateJobAttachment(DbDatabaseC*, const DbJobAttachmentC* prototype = nullptr);
    DbGenericResultC* GetGenericResult(const char* name);
    const DbGenericResultC* PeekGenericResult(const char* name = "") const;
    void SetGenericResult(const DbGenericResultC&);
};

// What an import has copied so far
class DbImportMementoC {
public:
    DbImportMementoC();
    ~DbImportMementoC();
};

struct DbConnectionC::EntryT {
    DbDatabaseInfoC info;
    DbJobC job;
};
} // namespace ODM
