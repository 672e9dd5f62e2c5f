#pragma once

#include "Jobstore/DbObject.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <string>

namespace ODM {
class DbApplicationC;
class DbDatabaseC;
class DbGenericResultC;
class DbPointResultC;
} // namespace ODM

namespace ODM {
// One run of an application that stored results
class DbApplicationC : public DbObjectC {
public:
    // Names chosen
    enum ApplDomainKindT : long { AD_None = 0, AD_Calculation = 1, AD_Survey = 2 };

    // The application number
    using ApplTypeT = unsigned long;

    // Set at creation (name chosen)
    enum InfoFlagT : unsigned long { AI_Incomplete = 1 };

    enum LinkedObjectStatusT : unsigned long { LO_PointResults = 1, LO_Measurements = 8 };
    DbApplicationC();
    DbApplicationC(const StringC& name, long domainKind, ApplTypeT type);
    static DbApplicationC* CreateApplication(DbDatabaseC*, const DbApplicationC* prototype = nullptr);

    // The name given at construction
    const StringC& GetApplId() const;

    ApplDomainKindT GetApplDomainKind() const;
    ApplTypeT GetApplType() const;
    unsigned long GetVersion() const;
    void SetVersion(unsigned long);
    double GetCreationTime() const;
    void SetCreationTime(double);
    double GetModificationTime() const;
    void SetModificationTime(double);
    const DbInstrumentInfoRefC& GetInstrumentInfo() const;
    void SetInstrumentInfo(const DbInstrumentInfoRefC&);
    const DbWMXInstrumentSetupRefC& GetInstrumentSetup() const;
    void SetInstrumentSetup(const DbWMXInstrumentSetupRefC&);
    unsigned long GetApplInfoFlag() const;
    void ModifyApplInfoFlag(unsigned long set, unsigned long clear);
    unsigned long GetLinkedObjectStatus() const;
    void ModifyLinkedObjectStatus(unsigned long set, unsigned long clear);
    bool HasPointResults() const;
    const DbPointResultSetC* GetPointResultSet() const;
    const DbWMXMeasurementSetC* GetWMXMeasurementSet() const;
};

// What an application found out about a point
class DbPointResultC : public DbObjectC {
public:
    static DbPointResultC* CreatePointResult(DbDatabaseC*, const DbPointResultC* prototype = nullptr);
    const DbApplicationRefC& GetApplication() const;
    void SetApplication(const DbApplicationRefC&);
    const DbTechnicalPointRefC& GetTechnicalPoint() const;
    void SetTechnicalPoint(const DbTechnicalPointRefC&);
    const std::string& GetRoleName() const;
    void SetRoleName(const std::string&);
    double GetTimeStamp() const;
    void SetTimeStamp(double);
    DbGenericResultC* GetGenericResult(const char* name);

    // 2: not used for the mean
    unsigned long GetPointResultFlag() const;
    void ModifyPointResultFlag(unsigned long set, unsigned long clear);
};
} // namespace ODM
