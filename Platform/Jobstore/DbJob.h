#pragma once

#include "Jobstore/DbCode.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbObject.h"
#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Toolbox/Text.h"

#include <set>

namespace ODM {
class DbImportMementoC;

// One per database; not deletable
class DbJobC : public DbObjectC {
public:
    enum AveragingModeEnumT : long { AV_Average = 0, AV_Absolute = 1, AV_Off = 2 };

    // Averaging limits of a new job: metres, about what two careful measurements of a point differ by
    static constexpr double LIMIT_POSITION = 0.05;
    static constexpr double LIMIT_HEIGHT = 0.075;

    const StringC& GetName() const { return m_strName; }
    void SetName(const StringC& value) { Set(m_strName, value); }
    const StringC& GetCreator() const { return m_strCreator; }
    void SetCreator(const StringC& value) { Set(m_strCreator, value); }
    const StringC& GetClient() const { return m_strClient; }
    void SetClient(const StringC& value) { Set(m_strClient, value); }
    const StringC& GetComment() const { return m_strComment; }
    void SetComment(const StringC& value) { Set(m_strComment, value); }
    long GetSubKind() const { return m_lSubKind; }
    void SetSubKind(long value) { Set(m_lSubKind, value); }
    AveragingModeEnumT GetAveragingMode() const { return m_eAveragingMode; }
    void SetAveragingMode(long value) { Set(m_eAveragingMode, static_cast<AveragingModeEnumT>(value)); }
    double GetAveragingLimitPos() const { return m_dAveragingLimitPos; }
    void SetAveragingLimitPos(double value) { Set(m_dAveragingLimitPos, value); }
    double GetAveragingLimitHgt() const { return m_dAveragingLimitHgt; }
    void SetAveragingLimitHgt(double value) { Set(m_dAveragingLimitHgt, value); }
    double GetCreationTime() const { return m_dCreationTime; }

    // Road projects: time of last use
    double GetInterseptionCircle() const { return m_dInterseptionCircle; }
    void SetInterseptionCircle(double value) { Set(m_dInterseptionCircle, value); }

    static void PrepareImport(DbImportMementoC& memento);
    static void ImportCodeDescriptors(const DbDatabaseC* from, DbDatabaseC* to, DbImportMementoC& memento,
                                      unsigned long& imported, unsigned long& skipped,
                                      const DbFilterT<DbCodeDescriptorC>* filter = nullptr);
    static void FinishImport(DbImportMementoC& memento);

private:
    friend class DbConnectionC;
    void Exchange(DbRowC& row) override;
    double m_dCreationTime = 0;
    StringC m_strName;
    StringC m_strCreator;
    StringC m_strClient;
    StringC m_strComment;
    long m_lSubKind = 0;
    AveragingModeEnumT m_eAveragingMode{};
    double m_dAveragingLimitPos = LIMIT_POSITION;
    double m_dAveragingLimitHgt = LIMIT_HEIGHT;
    double m_dInterseptionCircle = 0;
};

// Named data of an application in the job
class DbJobAttachmentC : public DbObjectC {
public:
    enum KindT : long { JA_None = 0, JA_Application = 2 };
    const StringC& GetIdentifier() const { return m_strIdentifier; }
    void SetIdentifier(const StringC& value) { Set(m_strIdentifier, value); }
    long GetKind() const { return m_lKind; }
    void SetKind(long value) { Set(m_lKind, value); }
    static DbJobAttachmentC* CreateJobAttachment(DbDatabaseC*, const DbJobAttachmentC* prototype = nullptr);
    DbGenericResultC* GetGenericResult(const char* name);
    const DbGenericResultC* PeekGenericResult(const char* name = "") const;
    void SetGenericResult(const DbGenericResultC&);

private:
    void Exchange(DbRowC& row) override;
    StringC m_strIdentifier;
    long m_lKind = 0;
};

// What an import has copied so far
class DbImportMementoC {
private:
    friend class DbJobC;
    std::set<unsigned long> m_aulImported;
};

struct DbConnectionC::EntryT {
    DbDatabaseInfoC info;
    DbJobC job;
};
} // namespace ODM
